/*
 * Moves and turns scene objects, either a little in each frame or by tweens that run on their own.
 * The frame-driven ones scale by the frame's seconds or read the clock, so their pace doesn't hang
 * on the frame rate. Hopper chains its tweens through callbacks: a rise, then a turn and a jump
 * together, then an event.
 */
#include "world/props/Movers.h"

#include "engine/loop/FrameSeconds.h"
#include "engine/ui/Camera.h"
#include "world/props/Tweens.h"

namespace zevrin::world::props {

using namespace engine;

void LookUp::EachFrame() {
  // Dropping the vertical part leaves the heading: a forward of (0, 0.6, 0.8) becomes (0, 0, 0.8),
  // then (0, 0, 1).
  const Vector3 heading = Normalized(ProjectOnPlane(GetTransform().Forward(), Vector3::up));
  GetTransform().SetRotation(Quaternion::LookRotation(heading));
}

void BillBoard::EachFrameLate() {
  const Camera* camera = Camera::Main();
  // It copies the camera's rotation rather than facing its position, so such objects all stand
  // parallel.
  if (camera) GetTransform().SetRotation(camera->GetTransform().Rotation());
}

void Rotator2::EachFrame() {
  const auto turn = [this](const Vector3& axis, float sense) {
    if (sense != 0) GetTransform().Turn(axis * (sense * speed * FrameSeconds()));
  };
  // The flags subtract to 1, 0 or -1, so an axis marked both ways stands still.
  turn(Vector3::right, ForwardX - ReverseX);
  turn(Vector3::up, ForwardY - ReverseY);
  turn(Vector3::forward, ForwardZ - ReverseZ);
}

void RotateLeaves::StartTimer() {
  IsRotating = true;
  Timer = kSeconds;
}

void RotateLeaves::EachFrame() {
  if (!IsRotating) return;
  Timer -= FrameSeconds();
  IsRotating = Timer > 0;
  if (!IsRotating) return;
  // At 360 / 36 the leaves turn 10 degrees a second.
  for (const auto& leaf : leaves) leaf->Turn({0, 360 / kSeconds * FrameSeconds(), 0}, true);
}

void MoveUpAndDown::EachFrame() {
  Vector3 place = GetTransform().Position();
  place.y = middle_ + height * static_cast<float>(std::sin(Clock::Now() * speed));
  GetTransform().SetPosition(place);
}

void MoveToTargetBehaviour::MoveToTarget(float duration) {
  Tween::Jump(GetTransform(), _target->Position(), 0.1f, duration);
}

Routine MoveToTargetBehaviour::StartOver() {
  Tween::StopAll(GetTransform());
  // The old tweens are stopped and the frame is over before the place is reset, so the new jump
  // begins from the start position.
  co_await EndOfFrame();
  GetTransform().SetLocalPosition(startPosition_);
  MoveToTarget(2);
}

void MoveToTargetBehaviour::EachFrame() {
  if (!_isWindingX) return;
  Vector3 place = GetTransform().LocalPosition();
  // This sets x outright: by default it swings between -20 and 20 in the parent's space, whatever
  // the start position was.
  place.x = static_cast<float>(std::cos(Clock::Now() * 4) * _windingSpeed);
  GetTransform().SetLocalPosition(place);
}

void Hopper::WhenCreated() {
  awakePosition_ = GetTransform().Position();
  awakeRotation_ = GetTransform().Rotation();
}

void Hopper::SetIsOnPlace(bool isOnPlace) {
  // Setting the value it already has starts no move.
  if (std::exchange(_IsOnPlace, isOnPlace) == isOnPlace) return;
  SwitchBetweenPositions(isOnPlace, kSeconds);
}

void Hopper::SwitchBetweenPositions(bool toTarget, float duration) {
  // The hop starts only when the rise is done, so a move of 2 seconds a half takes 4.
  RaiseTo(GetTransform(), 2, duration, [self = Ref(this), toTarget, duration] {
    if (self) self->Hop(toTarget, duration);
  });
}

void Hopper::Hop(bool toTarget, float duration) {
  const auto tell = [self = Ref(this), toTarget] {
    if (self) (toTarget ? self->onMoveToTargetFinished : self->onMoveToDefaultFinished).Raise();
  };
  TurnTo(GetTransform(), toTarget ? Target().Rotation() : awakeRotation_, duration);
  Tween::Jump(GetTransform(), toTarget ? Target().Position() : awakePosition_, 0.6f, duration,
              {.whenDone = tell});
}

void CCGameIceFall::EachFrame() {
  if (!IsStartTimerFall) return;
  // With the defaults the first run sinks from 0.4 to about 3.4 seconds and is put back at 4.
  TimerFall -= FrameSeconds();
  if (TimerFall < 0) Fall(FrameSeconds());
  TimerReset -= FrameSeconds();
  if (TimerReset >= 0) return;
  GetTransform().SetPosition(startPosition_);
  TimerFall = 1;
  TimerReset = 4;
  IsStartTimerFall = false;
}

void CCGameIceFall::Fall(float seconds) {
  elapsedTime_ += seconds;
  const bool isDown = elapsedTime_ >= duration;
  const float share = isDown ? 1 : elapsedTime_ / duration;
  GetTransform().SetPosition(startPosition_ - Vector3::up * (moveDistance * share));
  if (!isDown) return;
  elapsedTime_ = 0;
  // A fresh wait keeps the block down; otherwise the next frame would begin the fall again from
  // the top.
  TimerFall = 1;
}

}  // namespace zevrin::world::props
