/*
 * Turns objects frame by frame: speeds in degrees a second are multiplied by the length of the
 * frame, so the pace doesn't depend on the frame rate. Rotator instead hands its angle and time to
 * a single endless tween at its start. ConstantRotation turns in the late step and chooses its own
 * measure of a frame.
 */
#include "ui/motion/Rotations.h"

#include "engine/animation/Tween.h"
#include "engine/loop/FrameSeconds.h"

namespace zevrin::ui::motion {

using engine::FrameSeconds, engine::Quaternion, engine::Transform;

void Rotator::WhenStarted() {
  engine::Tween::LocalAngles(GetTransform(), {0, dir ? 360.f : -360.f, 0}, speed,
                             {.ease = engine::Ease::Linear, .rounds = 0});
}

void RotationBehaviour::EachFrame() {
  GetTransform().Turn(rotationSpeed * FrameSeconds());
}

void RotateBehaviour::ResetRotation() {
  if (initialRotation_) GetTransform().SetRotation(*initialRotation_);
}

void RotateBehaviour::WhenEnabled() {
  // Kept from the first enabling on; a later one, perhaps of a turned object, must not replace it.
  if (!initialRotation_) initialRotation_ = GetTransform().Rotation();
}

void RotateBehaviour::EachFrame() {
  RotateDegrees(RotationAmount * FrameSeconds());
}

void RotateBehaviour::WhenDisabled() {
  if (resetOnDisable) ResetRotation();
}

void RectRotator::EachFrame() {
  GetTransform().Turn({0, 0, rotateSpeed * FrameSeconds()});
}

void ConstantRotation::EachFrameLate() {
  const auto turn = Quaternion::AngleAxis(degreePerSecond * TimeStep(), rotationAxis);
  Transform& own = GetTransform();
  // The order of the factors chooses the axes: a turn on the left is about the world's axis, on
  // the right about the object's own.
  if (space == Space::World) {
    own.SetRotation(turn * own.Rotation());
  } else {
    own.SetLocalRotation(own.LocalRotation() * turn);
  }
}

float ConstantRotation::TimeStep() {
  constexpr float kShareOfNewestFrame = 0.2f;
  switch (updateType) {
    case UpdateType::DeltaTime:
      break;
    case UpdateType::SmoothDeltaTime:
      // The first frame counts as it is. After that a step of 0.02 and a frame of 0.07 give 0.03.
      smoothStep_ =
          engine::Lerp(smoothStep_.value_or(FrameSeconds()), FrameSeconds(), kShareOfNewestFrame);
      return *smoothStep_;
    case UpdateType::UnscaledDeltaTime:
      return static_cast<float>(engine::Clock::UnscaledDelta());
    case UpdateType::Constant:
      return 0.01666f;
  }
  return FrameSeconds();
}

void TopFoldout::WhenStarted() {
  const auto all = Owner().GetAllDownwards<Transform>();
  // The list begins with this object's own transform, which must not be moved as a piece.
  pieces_.assign(all.begin() + 1, all.end());
}

void TopFoldout::EachFrame() {
  Transform& own = GetTransform();
  for (const auto& piece : pieces_) {
    // The place is set anew and not added to, so pieces don't drift outwards. A destroyed piece is
    // passed over.
    if (piece) piece->SetLocalPosition(own.ToLocalDirection(piece->Up()) * PieceOffset);
  }
  own.Turn({0, RotationSpeed * FrameSeconds(), 0});
}

}  // namespace zevrin::ui::motion
