/*
 * Gives small components of a scene their behaviour, polling the state they depend on from frame
 * to frame. PlayerKeys and DragToLook decide in the normal frame step who gets keys, wheel and
 * pointer. Following, facing the camera and showing a text's background wait for the late step, so
 * that they work with what the frame has already moved or written. RegisterSceneComponents() makes
 * the types known to the engine, with the components that some of them require.
 */
#include "app/SceneComponents.h"

#include "app/PlayerAvatar.h"
#include "engine/input/Cursor.h"
#include "engine/input/Input.h"
#include "engine/input/Mouse.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Application.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Numbers.h"
#include "engine/ui/Camera.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "player/ZevPawnInput.h"
#include "player/input/CameraZoom.h"
#include "player/interaction/InputLocks.h"

namespace zevrin::app {

// With startsAnew a hidden copy goes at once, so that the next test finds none and a new one is
// made. A copy that is still active is kept.
void ScreenOnDemand::Open() {
  if (startsAnew && screen_ && !screen_->IsActive()) engine::DestroyNow(screen_.Get());
  if (!screen_) {
    const auto* original = engine::Template(key);
    if (!original) return;
    screen_ = &engine::Copy(*original, &GetTransform());
  }
  screen_->SetActive(true);
}

// The reference is emptied first, so an Open() right after this makes a new copy.
void ScreenOnDemand::Close() {
  if (screen_) engine::Destroy(std::exchange(screen_, {}).Get());
}

using engine::Camera, engine::Cursor, engine::CursorLock, engine::MouseButton;
using player::interaction::LockInputManager;

void PlayerKeys::EachFrame() {
  const bool isFree = engine::Application::HasFocus() && !engine::InputField::Focused() &&
                      !LockInputManager::LatestRequester();
  auto& input = *Owner().Get<player::ZevPawnInput>();
  // Called only when the state differs, not in each frame.
  if (input.isActive != isFree) input.LockInput(!isFree);
  if (auto* zoom = Owner().GetDownwards<player::input::BaseCameraZoom>())
    zoom->AllowInput(isFree && !engine::EventSystem::IsPointerOver());
}

void DragToLook::EachFrame() {
  constexpr float kClickPixels = 4;  // a press that moves less is meant for what lies there
  const auto* mouse = engine::Input::Current<engine::Mouse>();
  const auto is = [mouse](auto state) {
    return mouse && ((mouse->Button(MouseButton::Left).*state)() ||
                     (mouse->Button(MouseButton::Right).*state)());
  };
  // Without a mouse is() gives false, so losing the mouse during a drag also ends it and frees the
  // pointer.
  if (!is(&engine::InputControl::IsPressed)) return Let();
  // A press that begins over the interface leaves pressed_ empty, so moving off it doesn't turn
  // the view.
  if (is(&engine::InputControl::WasPressed) && !engine::EventSystem::IsPointerOver()) {
    pressed_ = mouse->Position();
  }
  // Moving 3 pixels is still a click, 4 begin a drag.
  if (isDragging_ || !pressed_ || Distance(mouse->Position(), *pressed_) < kClickPixels) return;
  isDragging_ = true;
  Cursor::SetLock(CursorLock::Locked);
}

void DragToLook::Let() {
  pressed_.reset();
  if (std::exchange(isDragging_, false)) Cursor::SetLock(CursorLock::None);
}

// The offset is taken once, in world axes: a leader who turns on the spot doesn't swing the
// companion around.
void Companion::WhenStarted() {
  beside_ = GetTransform().Position() - leader->Position();
}

void Companion::EachFrameLate() {
  constexpr float kSeconds = 0.15f;
  GetTransform().SetPosition(engine::SmoothDamp(
      GetTransform().Position(), leader->Position() + beside_, velocity_, kSeconds,
      std::numeric_limits<float>::infinity(), static_cast<float>(engine::Clock::Delta())));
}

void FacesCamera::EachFrameLate() {
  if (const Camera* camera = Camera::Main()) {
    GetTransform().SetRotation(camera->GetTransform().Rotation());
  }
}

void Fitting::Turn(bool isFaced) {
  if (PlayerAvatar::Current) PlayerAvatar::Current->SetFaced(isFaced);
}

void BehindText::EachFrameLate() {
  Owner().Need<engine::Image>().SetEnabled(!label->text.empty());
}

void Counter::Add(int amount) {
  count += amount;
  Owner().Need<engine::Label>().text = text + engine::ToText(count);
}

void RegisterSceneComponents() {
  engine::Types::Add<ScreenOnDemand>();
  engine::Types::Add<PlayerKeys>().Requires<player::ZevPawnInput>();
  engine::Types::Add<Companion>();
  engine::Types::Add<DragToLook>();
  engine::Types::Add<FacesCamera>();
  engine::Types::Add<BehindText>().Requires<engine::Image>();
  engine::Types::Add<Fitting>();
  engine::Types::Add<Counter>();
}

}  // namespace zevrin::app
