#include "app/DragToLook.h"

#include "engine/input/Cursor.h"
#include "engine/input/Input.h"
#include "engine/input/Mouse.h"
#include "engine/ui/EventSystem.h"

namespace zevrin::app {

using engine::Cursor, engine::CursorLock, engine::MouseButton;

namespace {

/// On a canvas, or by what he drags.
bool IsPressTaken() {
  const auto* event = engine::EventSystem::Find(engine::PointerEvent::kMouse);
  return engine::EventSystem::IsPointerOver() || (event && event->dragged);
}

bool Is(const engine::Mouse* mouse, bool (engine::InputControl::*state)() const) {
  return mouse && ((mouse->Button(MouseButton::Left).*state)() ||
                   (mouse->Button(MouseButton::Right).*state)());
}

}  // namespace

void DragToLook::EachFrame() {
  constexpr float kClickPixels = 4;  // a press that moves less is meant for what lies there
  const auto* mouse = engine::Input::Current<engine::Mouse>();
  if (!mouse) return;
  if (Is(mouse, &engine::InputControl::WasPressed) && !IsPressTaken()) pressed_ = mouse->Position();
  if (isDragging_ || !pressed_ || Distance(mouse->Position(), *pressed_) < kClickPixels) return;
  isDragging_ = true;
  Cursor::SetLock(CursorLock::Locked);
}

/// The last picture of a drag has turned him, too.
void DragToLook::EachFrameLate() {
  if (!Is(engine::Input::Current<engine::Mouse>(), &engine::InputControl::IsPressed)) Let();
}

void DragToLook::Let() {
  pressed_.reset();
  if (std::exchange(isDragging_, false)) Cursor::SetLock(CursorLock::None);
}

}  // namespace zevrin::app
