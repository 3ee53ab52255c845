#include "map/MapPointer.h"

#include "engine/input/Input.h"
#include "engine/input/Touchscreen.h"
#include "engine/ui/EventSystem.h"

namespace zevrin::map {

using engine::Input, engine::Mouse, engine::TouchList;

engine::Vector2 MapPointer::Position() {
  if (const auto touches = TouchList::Active(); !touches.empty()) return touches[0].position;
  const auto* mouse = Input::Current<Mouse>();
  return mouse ? mouse->Position() : engine::Vector2::zero;
}

bool MapPointer::WasPressed() {
  if (const auto touches = TouchList::Active(); !touches.empty()) {
    return touches.size() == 1 && touches[0].phase == engine::TouchPhase::Began;
  }
  const auto* mouse = Input::Current<Mouse>();
  return mouse && mouse->Button(engine::MouseButton::Left).WasPressed();
}

bool MapPointer::IsOverCanvas() {
  const auto touches = TouchList::Active();
  return engine::EventSystem::IsPointerOver(touches.empty() ? engine::PointerEvent::kMouse
                                                            : touches[0].id);
}

}  // namespace zevrin::map
