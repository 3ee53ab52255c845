#include "ui/widgets/ZevRadialMenu.h"

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/scene/PersonsAct.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/EventTrigger.h"

namespace zevrin::ui::widgets {

using namespace engine;

namespace {

constexpr int kPageSize = 11;

template <class T>
T& GetOrAdd(SceneObject& object) {
  T* found = object.Get<T>();
  return found ? *found : object.Add<T>();
}

void CheckRect(const SceneObject& object, const std::string& kind) {
  if (object.Get<RectTransform>()) return;
  LogError("Radial Menu: Rect Transform for radial " + kind + ' ' + object.name +
           " could not be found. Please ensure this is an object parented to a canvas.");
}

Vector2 Stick() {
  if (const auto* stick = Input::Current("Joystick")) return stick->Get("stick").Read<Vector2>();
  if (const auto* pad = Input::Current("Gamepad")) return pad->Get("leftStick").Read<Vector2>();
  return Vector2::zero;
}

bool WasSubmitted() {
  const auto* mouse = Input::Current<Mouse>();
  const auto* keyboard = Input::Current<Keyboard>();
  return (mouse && mouse->Button(MouseButton::Left).WasPressed()) ||
         (keyboard && keyboard->WasPressed(Key::Enter));
}

}  // namespace

void ZevRadialMenuElement::WhenCreated() {
  CheckRect(Owner(), "element");
  GetOrAdd<CanvasGroup>(Owner());
  if (!button) LogError("Radial Menu: No button attached to " + Owner().name + '!');
}

void ZevRadialMenuElement::WhenStarted() {
  if (parentRM->useLazySelection) {
    GetOrAdd<CanvasGroup>(Owner()).blocksRaycasts = false;
    return;
  }
  auto& trigger = GetOrAdd<EventTrigger>(button->Owner());
  trigger.OnEnter.Add(this, &ZevRadialMenuElement::ShowCaption);
  trigger.OnExit.Add(this, &ZevRadialMenuElement::ClearCaption);
}

void ZevRadialMenuElement::setAllAngles(float offset, float baseOffset) {
  angleOffset = offset;
  angleMin = offset - baseOffset / 2;
  angleMax = offset + baseOffset / 2;
  GetTransform().SetRotation(Quaternion::Euler(0, 0, -offset));
  if (!keepChildRotation) return;
  for (Transform* child : GetTransform().Children()) child->SetRotation(Quaternion::identity);
}

void ZevRadialMenuElement::highlightThisElement(const PointerEvent& pointer) {
  Tell(button->Owner(), &SelectHandler::OnSelect);
  button->OnPointerEnter(pointer);  // being selected has no look of its own
  active_ = true;
  ShowCaption();
}

void ZevRadialMenuElement::unHighlightThisElement(const PointerEvent& pointer) {
  Tell(button->Owner(), &SelectHandler::OnDeselect);
  button->OnPointerExit(pointer);
  active_ = false;
  if (!parentRM->useLazySelection) setParentMenuLable(" ");
}

void ZevRadialMenuElement::setParentMenuLable(const std::string& text) {
  if (parentRM->textLabel) parentRM->textLabel->text = text;
}

void ZevRadialMenuElement::clickMeTest() const {
  LogInfo(ToText(assignedIndex));
}

void ZevRadialMenu::WhenCreated() {
  CheckRect(Owner(), "menu");
  if (useSelectionFollower && !selectionFollowerContainer) {
    LogError("Radial Menu: Selection follower container is unassigned on " + Owner().name +
             ", which has the selection follower enabled.");
  }
  ArrangeElements();
}

void ZevRadialMenu::ArrangeElements() {
  ShowPage();
  for (std::size_t i = 0; i < elements.size(); ++i) {
    const auto which = "Radial Menu: element " + ToText(i) + " in the radial menu " + Owner().name;
    const auto& element = elements[i];
    if (!element) {
      LogError(which + " is null!");
      continue;
    }
    LogInfo(which + " is set");
    element->parentRM = this;
    element->setAllAngles(globalOffset + static_cast<float>(i) * angleOffset, angleOffset);
    element->assignedIndex = static_cast<int>(i);
  }
}

void ZevRadialMenu::ShowPage() {
  for (std::size_t i = 0; i < elements.size(); ++i) {
    if (elements[i]) elements[i]->Owner().SetActive(static_cast<int>(i) / kPageSize == page_);
  }
}

void ZevRadialMenu::SelectPage(int p) {
  if (std::exchange(page_, p) != p) ShowPage();
}

void ZevRadialMenu::SelectPrevPage() {
  page_ == 0 ? Owner().SetActive(false) : SelectPage(page_ - 1);
}

void ZevRadialMenu::OnElementClick(int n) {
  LogInfo("[ZevRadialMenu] OnElementClick: " + ToText(n), this);
  ElementClickAction.Raise(n);
}

void ZevRadialMenu::WhenStarted() {
  if (!useGamepad) return;
  EventSystem::Select(&Owner());
  TurnFollower(globalOffset);
}

void ZevRadialMenu::EachFrame() {
  if (const auto direction = Direction()) {
    currentAngle_ = *direction - globalOffset + angleOffset / 2;
    TurnFollower(*direction);
  }
  if (useLazySelection && angleOffset > 0) SelectByAngle();
}

std::optional<float> ZevRadialMenu::Direction() const {
  const auto* mouse = Input::Current<Mouse>();
  if (useGamepad ? Stick() == Vector2::zero : !mouse) return std::nullopt;
  const Vector2 way =
      useGamepad ? Stick() : mouse->Position() - static_cast<Vector2>(GetTransform().Position());
  return 90 - std::atan2(way.y, way.x) * kRadiansToDegrees;
}

void ZevRadialMenu::TurnFollower(float degrees) {
  if (!useSelectionFollower || !selectionFollowerContainer) return;
  selectionFollowerContainer->SetRotation(Quaternion::Euler(0, 0, -degrees));
}

void ZevRadialMenu::SelectByAngle() {
  // The elements of later pages go on round the circle.
  const double first = static_cast<double>(page_) * kPageSize;
  const float angle = Repeat(currentAngle_ - static_cast<float>(first) * angleOffset, 360);
  const int index = FloorToInt(first + angle / angleOffset);
  if (index < 0 || index >= std::ssize(elements)) return;
  const auto element = elements[static_cast<std::size_t>(index)];
  if (!element || !element->Owner().IsActive()) return;

  const auto before = std::exchange(highlighted_, element);
  if (!element->IsHighlighted()) element->highlightThisElement({});
  if (before && before != element) before->unHighlightThisElement({});
  if (!WasSubmitted()) return;
  const PersonsAct act(PersonsAct::Kind::Key);
  Tell(element->button->Owner(), &SubmitHandler::OnSubmit);
}

}  // namespace zevrin::ui::widgets
