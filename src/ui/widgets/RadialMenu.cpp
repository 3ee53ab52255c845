/*
 * Chooses a button by the direction from the menu's centre to the pointer. EachFrame() finds the
 * sector, colours the buttons and remembers the choice; a click then only triggers what the last
 * frame chose, whatever position the click itself reports. The buttons share the menu's canvas
 * group, which decides whether the menu counts as open.
 */
#include "ui/widgets/RadialMenu.h"

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/input/Touchscreen.h"
#include "engine/platform/Device.h"
#include "engine/platform/Screen.h"
#include "engine/text/Format.h"

namespace zevrin::ui::widgets {

using namespace engine;

namespace {

bool IsOpen(const CanvasGroup& group) {
  return group.interactable || group.blocksRaycasts;
}

/// The first finger on a phone, else the mouse; whichever there is.
std::optional<Vector3> PointerPlace() {
  constexpr int kTouchSlots = 10;
  const bool isPhone = Device::IsPhone();
  const auto* mouse = Input::Current<Mouse>();
  const auto* screen = Input::Current<Touchscreen>();
  if (!screen && !mouse) return std::nullopt;
  const auto touch = screen ? screen->Get("primaryTouch/position").Read<Vector2>() : Vector2{};
  // The mouse is read only if there is one: without it, the function has returned already or the
  // finger is taken. A phone without a touchscreen falls back to the mouse.
  const Vector2 point = screen && (isPhone || !mouse) ? touch : mouse->Position();
  const Vector3 place{point.x, point.y, 0};
  if (screen) {
    LogInfo(Format("position:{0} isMobile:{1} Touchscreen touches:{2} primaryTouch:{3}", place,
                   isPhone, kTouchSlots, touch));
  }
  return place;
}

}  // namespace

void RadialButton::SetInteractable(bool canInteract) {
  isInteractable = canInteract;
  targetGraphic->color = canInteract ? normalColor : disabledColor;
}

void RadialButton::SelectMe() {
  // A button that is not interactable keeps its disabled colour, whatever the pointer does.
  if (isInteractable) targetGraphic->color = selectedColor;
}

void RadialButton::DeselectMe() {
  if (isInteractable) targetGraphic->color = normalColor;
}

void RadialButton::ClickMe() {
  if (isInteractable && IsOpen(*canvasGroup_)) onClick.Raise();
}

void RadialMenu::WhenCreated() {
  // Needed before any click, as ClickMe() asks this group whether the menu is open.
  for (const auto& button : buttons) button->Construct(canvasGroup);
  // The radius is meant for a height of 1080: at 540 it is halved. This happens once, so a later
  // change of height has no effect.
  if (isScaleMinRadiusWithHeight) minRadius *= static_cast<float>(Screen::Height()) / 1080;
}

void RadialMenu::EachFrame() {
  // Without buttons the sector below would be a division by zero.
  if (buttons.empty() || !IsOpen(*canvasGroup)) return;
  const auto pointer = PointerPlace();
  if (!pointer) return;
  const Vector3 way = *pointer - GetTransform().Position();
  isClickAllowed_ = Length(way) >= minRadius && Length(way) <= maxRadius;
  // Outside the ring nothing can be clicked, and the button chosen last loses its highlight.
  if (!isClickAllowed_) return buttons.at(activeElement_)->DeselectMe();

  const float sector = 360 / static_cast<float>(buttons.size());
  // Half a sector is added so that the first button lies around the top and does not begin there.
  // With four buttons and no offset, -40 becomes 5 and gives button 0, while 50 becomes 95 and
  // gives button 1.
  const float angle = SignedAngle(Vector3::up, way, Vector3::forward) + angleOffset + sector / 2;
  // Repeat() folds negative angles: -60 + 45 = -15 becomes 345, button 3. The remainder keeps the
  // index in range should rounding yield the count itself.
  activeElement_ = static_cast<std::size_t>(Repeat(angle, 360) / sector) % buttons.size();
  for (std::size_t i = 0; i < buttons.size(); ++i) {
    i == activeElement_ ? buttons[i]->SelectMe() : buttons[i]->DeselectMe();
  }
}

void RadialMenu::OnPointerClick(const PointerEvent&) {
  if (isClickAllowed_) buttons.at(activeElement_)->ClickMe();
}

}  // namespace zevrin::ui::widgets
