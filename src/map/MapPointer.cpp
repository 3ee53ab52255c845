/*
 * Answers where the pointer is and what it presses, whichever device is in use. In general a touch
 * goes before a headset's hand and a hand before the mouse, so later devices are asked only when
 * the earlier ones are absent. The panel checks look at touches and mouse alone.
 */
#include "map/MapPointer.h"

#include "engine/input/Input.h"
#include "engine/input/Touchscreen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RayPointer.h"

namespace zevrin::map {

using engine::Input, engine::Mouse, engine::MouseButton, engine::RayPointer, engine::TouchList;

namespace {

/// Of those that wear a headset, the one that points at something; the right one before the left.
const RayPointer* Hand() {
  const RayPointer* found = nullptr;
  for (const RayPointer* hand : RayPointer::All()) {
    // A later hand replaces an earlier one unless only the earlier has a target. If neither has
    // one, the last in the list is returned, so null means that there are no hands.
    if (!found || hand->Target() || !found->Target()) found = hand;
  }
  return found;
}

bool IsOverPanel(int pointer) {
  const auto* event = engine::EventSystem::Find(pointer);
  if (!event || !event->target || !event->isOnCanvas) return false;
  const auto* canvas = event->target->GetUpwards<engine::Canvas>();
  // Canvases that stand in the world do not count as panels.
  return canvas && canvas->renderMode != engine::RenderMode::World;
}

}  // namespace

engine::Vector2 MapPointer::Position() {
  if (const auto touches = TouchList::Active(); !touches.empty()) return touches[0].position;
  if (const auto* hand = Hand()) {
    const auto* event = engine::EventSystem::Find(hand->Pointer());
    // A hand without an event yields zero rather than falling back to the mouse.
    return event ? event->position : engine::Vector2::zero;
  }
  const auto* mouse = Input::Current<Mouse>();
  return mouse ? mouse->Position() : engine::Vector2::zero;
}

bool MapPointer::IsAnywhere() {
  // With a touch, or with no hand at all, the answer is true; only a hand that points at nothing
  // makes it false.
  const auto* hand = TouchList::Active().empty() ? Hand() : nullptr;
  const auto* event = hand ? engine::EventSystem::Find(hand->Pointer()) : nullptr;
  return !hand || (event && event->target);
}

bool MapPointer::WasPressed() {
  if (const auto touches = TouchList::Active(); !touches.empty()) {
    // A second finger means no press, even if it has just come down.
    return touches.size() == 1 && touches[0].phase == engine::TouchPhase::Began;
  }
  if (const auto* hand = Hand()) return hand->WasPressed();
  const auto* mouse = Input::Current<Mouse>();
  return mouse && mouse->Button(MouseButton::Left).WasPressed();
}

bool MapPointer::IsOverCanvas() {
  const auto touches = TouchList::Active();
  const auto* hand = Hand();
  return engine::EventSystem::IsPointerOver(!touches.empty() ? touches[0].id
                                            : hand           ? hand->Pointer()
                                                             : engine::PointerEvent::kMouse);
}

bool MapPointer::IsMouseOverPanel() {
  return IsOverPanel(engine::PointerEvent::kMouse);
}

bool MapPointer::HasPressedPanel() {
  // Looks at each touch, so unlike in WasPressed a further finger that lands on a panel counts
  // too.
  for (const auto& touch : TouchList::Active()) {
    if (touch.phase == engine::TouchPhase::Began && IsOverPanel(touch.id)) return true;
  }
  const auto* mouse = Input::Current<Mouse>();
  const bool isPressed = mouse && (mouse->Button(MouseButton::Left).WasPressed() ||
                                   mouse->Button(MouseButton::Right).WasPressed());
  return isPressed && IsMouseOverPanel();
}

}  // namespace zevrin::map
