/*
 * Steers a camera by keyboard and mouse, and by routines that fly it without either. EachFrame
 * reads the devices and hands them to the helpers; those that look, zoom and steer run only while
 * a click has given the component focus, whereas bookmarks and the pivot work without it. Both
 * kinds of flight meet in Fly, ScaleSpeed and the pair yaw_ and pitch_, from which Look makes the
 * rotation. Routines are started through Begin, so one flight replaces another.
 */
#include "ui/motion/FlyingCamera.h"

#include <limits>

#include "engine/core/Console.h"
#include "engine/input/Cursor.h"
#include "engine/input/Input.h"
#include "engine/input/LegacyInput.h"
#include "engine/json/MathForms.h"
#include "engine/loop/FrameSeconds.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/SceneKey.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::ui::motion {

using engine::FrameSeconds, engine::Key, engine::Keyboard, engine::KeyCode, engine::LegacyInput,
    engine::LogInfo, engine::Mouse, engine::Preferences, engine::Quaternion, engine::Routine,
    engine::Transform, engine::Vector3;

namespace {

// Two held keys cancel out: 1 - 1 gives 0.
float Axis(const Keyboard& keys, Key less, Key more) {
  return static_cast<float>(keys.IsPressed(more) - keys.IsPressed(less));
}

// One notch up gives 1.05, one down 0.95, and a still wheel 1, which leaves the speed as it is.
float SpeedFactorOfWheel(float notches) {
  return 1 + 0.05f * notches;
}

}  // namespace

void FlyingCamera::GoForward() {
  SetEnabled(true);
  Begin(FlyStraight());
}

void FlyingCamera::UpdateCameraInfo(const std::string& name) {
  const engine::SceneKey place(*this, name);
  if (!place.IsFree()) return;
  const std::string& key = place.Text();
  Transform& own = GetTransform();
  // Saving is tested first, before the look-up below: a bookmark that does not exist yet can be
  // set, and Ctrl wins over Alt.
  if (LegacyInput::IsHeld(KeyCode::LeftControl) || LegacyInput::IsHeld(KeyCode::LeftCommand)) {
    if (!place.HasRoom()) return;
    Preferences::Set(key, WriteJson(engine::ToJson(TransformInfo{own.Position(), own.Rotation()})));
    return LogInfo("Camera Info Saved: " + key, this);
  }
  if (!Preferences::Has(key)) return;
  const auto info = engine::FromJson<TransformInfo>(engine::ParseJson(Preferences::Text(key)));
  LogInfo("Camera Info Loaded: " + key, this);
  if (LegacyInput::IsHeld(KeyCode::LeftAlt)) return Begin(FlyTo(info, 3));
  own.SetPositionAndRotation(info.position, info.rotation);
  TakeAngles();
}

// Takes the place by value, since the routine runs on after the caller's own copy is gone. It
// moves the position itself but only leads yaw_ and pitch_ towards the goal; Look turns those into
// a rotation. It ends within about 0.32 metres, the root of 0.1.
Routine FlyingCamera::FlyTo(TransformInfo info, float smoothTime) {
  constexpr float kAnySpeed = std::numeric_limits<float>::infinity();
  const Vector3 angles = EulerAngles(info.rotation);
  // These carry the damping from one frame to the next, so they must live outside the loop.
  Vector3 velocity, turning;
  while (SquaredLength(GetTransform().Position() - info.position) > 0.1f) {
    const float seconds = FrameSeconds();
    GetTransform().SetPosition(SmoothDamp(GetTransform().Position(), info.position, velocity,
                                          smoothTime, kAnySpeed, seconds));
    yaw_ = engine::SmoothDampAngle(yaw_, angles.y, turning.y, smoothTime, kAnySpeed, seconds);
    pitch_ = engine::SmoothDampAngle(pitch_, angles.x, turning.x, smoothTime, kAnySpeed, seconds);
    co_await engine::NextFrame();
  }
}

// One round takes 360 / 60 = 6 seconds. Each place is worked out from the first offset, not from
// the last place, so errors do not add up and the radius holds. The view is along the reversed
// offset, towards the pivot.
Routine FlyingCamera::FlyAroundPivot() {
  constexpr float kDegreesASecond = 60;
  const Vector3 offset = GetTransform().Position() - pivot_;
  for (float degrees = 0; degrees < 360;) {
    const Vector3 turned = Quaternion::AngleAxis(-degrees, Vector3::up) * offset;
    GetTransform().SetPositionAndRotation(pivot_ + turned, Quaternion::LookRotation(-turned));
    TakeAngles();
    degrees += kDegreesASecond * FrameSeconds();
    co_await engine::NextFrame();
  }
}

Routine FlyingCamera::FlyStraight() {
  LogInfo("GoForwardRoutine", this);
  while (true) {
    ScaleSpeed(SpeedFactorOfWheel(LegacyInput::MouseScroll().y));
    Fly(Vector3::forward, accelerationRate);
    co_await engine::NextFrame();
  }
}

void FlyingCamera::WhenStarted() {
  camera_ = Owner().Get<engine::Camera>();
  targetFieldOfView_ = camera_->fieldOfView;
  TakeAngles();
}

// Escape comes last, so that it also ends a flight begun by a bookmark or the pivot in the same
// frame.
void FlyingCamera::EachFrame() {
  const auto* keys = engine::Input::Current<Keyboard>();
  const auto* mouse = engine::Input::Current<Mouse>();
  if (!keys || !mouse) return;
  UseBookmarks(*keys);
  if (mouse->Button(engine::MouseButton::Left).WasPressed()) {
    SetFocused(true);
    // Speed left over from before the click would otherwise carry the camera on.
    velocity_ = {};
  }
  if (isFocused_) {
    Look(*keys, *mouse);
    Zoom(*keys);
    Steer(*keys, *mouse);
  }
  UsePivot(*keys);
  if (keys->WasPressed(Key::Escape)) {
    Stop();
    SetFocused(false);
  }
}

void FlyingCamera::WhenDisabled() {
  if (isFocused_) SetFocused(false);  // nobody would hear Escape any more
}

// Stops first, as two routines at once would both move the camera.
void FlyingCamera::Begin(Routine routine) {
  Stop();
  StartRoutine(std::move(routine));
}

void FlyingCamera::SetFocused(bool focused) {
  isFocused_ = focused;
  if (!hideCursor) return;
  engine::Cursor::SetVisible(!focused);
  engine::Cursor::SetLock(focused ? engine::CursorLock::Locked : engine::CursorLock::None);
}

// Must follow a rotation that is set directly, or Look would turn the camera back to the old
// angles.
void FlyingCamera::TakeAngles() {
  const Vector3 angles = GetTransform().Angles();
  yaw_ = angles.y;
  pitch_ = angles.x;
}

void FlyingCamera::UseBookmarks(const Keyboard& keys) {
  for (int i = 0; i < 10; ++i) {  // as they lie on the keyboard: 1 to 9, then 0
    // Counts on the digit keys following each other in Key, with 0 behind 9. For i = 9 the name
    // ends in (9 + 1) % 10 = 0.
    if (!keys.WasPressed(static_cast<Key>(static_cast<int>(Key::Digit1) + i))) continue;
    return UpdateCameraInfo(engine::Scenes::Active().Name() + "_Cam" +
                            std::to_string((i + 1) % 10));
  }
}

void FlyingCamera::Look(const Keyboard& keys, const Mouse& mouse) {
  constexpr float kOfPixel = 0.02f;
  const float ofKey = xSpeed * FrameSeconds() * 0.2f;
  // The mouse delta already covers the whole frame and is not multiplied by time; the arrow keys
  // are. With xSpeed 120 they turn by 120 * 0.2 = 24 degrees a second.
  yaw_ += mouse.Delta().x * xSpeed * kOfPixel + Axis(keys, Key::LeftArrow, Key::RightArrow) * ofKey;
  pitch_ += -mouse.Delta().y * ySpeed * kOfPixel + Axis(keys, Key::UpArrow, Key::DownArrow) * ofKey;
  Transform& own = GetTransform();
  own.SetRotation(
      Lerp(own.Rotation(), Quaternion::Euler(pitch_, yaw_, 0), rotationLerpSpeed * FrameSeconds()));
}

void FlyingCamera::Zoom(const Keyboard& keys) {
  float& field = camera_->fieldOfView;
  const bool wider = keys.WasPressed(Key::PageUp) || keys.WasPressed(Key::J);
  if (wider || keys.WasPressed(Key::PageDown) || keys.WasPressed(Key::K)) {
    // Steps from the present field, not from the last target: from 60 the target is 65, and a
    // second press on reaching 62 makes it 67, not 70.
    targetFieldOfView_ = std::clamp(field + (wider ? 5.f : -5.f), 1.f, 120.f);
  }
  field = engine::Lerp(field, targetFieldOfView_, fovLerpSpeed * FrameSeconds());
}

void FlyingCamera::Steer(const Keyboard& keys, const Mouse& mouse) {
  constexpr float kSpeedStep = 1.2f;
  if (keys.WasPressed(Key::NumpadPlus) || keys.WasPressed(Key::Equals)) {
    ScaleSpeed(kSpeedStep);
  } else if (keys.WasPressed(Key::NumpadMinus) || keys.WasPressed(Key::Minus)) {
    ScaleSpeed(1 / kSpeedStep);
  }
  // Scales only the step that Fly takes, so targetSpeed is unchanged when the key is let go. Shift
  // wins over C.
  speedFactor_ = keys.IsPressed(Key::LeftShift) ? 3 : keys.IsPressed(Key::C) ? 0.5f : 1;

  constexpr Key kMoving[] = {Key::W, Key::A, Key::S, Key::D, Key::Q, Key::E};
  const bool isMoving = std::ranges::any_of(kMoving, [&](Key key) { return keys.IsPressed(key); });
  if (isMoving) ScaleSpeed(SpeedFactorOfWheel(mouse.Scroll().y));
  // With no key held the direction is zero, and Fly lets the velocity die away at
  // decelerationRate.
  Fly({Axis(keys, Key::A, Key::D), Axis(keys, Key::Q, Key::E), Axis(keys, Key::S, Key::W)},
      isMoving ? accelerationRate : decelerationRate);
}

void FlyingCamera::UsePivot(const Keyboard& keys) {
  constexpr float kReach = 1000;
  if (keys.WasPressed(Key::T)) {
    const auto hit =
        engine::Physics::Raycast(GetTransform().Position(), GetTransform().Forward(), kReach);
    // A ray that hits nothing keeps the earlier pivot, and letting go of T then circles that one.
    if (hit) pivot_ = hit->point;
  }
  if (keys.WasReleased(Key::T) && !Same(pivot_, Vector3::zero)) Begin(FlyAroundPivot());
}

void FlyingCamera::ScaleSpeed(float factor) {
  // The outer max also gives 0 for a negative maxSpeed, where std::clamp would be undefined.
  targetSpeed = std::max(0.f, std::min(targetSpeed * factor, maxSpeed));
}

void FlyingCamera::Fly(const Vector3& direction, float rate) {
  // Closes a share of the gap each frame: for speed 5, rate 10 and frames of 0.02 seconds, 0
  // becomes 1, then 1.8. As the velocity is along the camera's own axes, a turn bends the flight
  // with it.
  velocity_ = Lerp(velocity_, direction * targetSpeed, rate * FrameSeconds());
  GetTransform().Move(GetTransform().ToWorldVector(velocity_ * (FrameSeconds() * speedFactor_)));
}

}  // namespace zevrin::ui::motion
