#include "player/AbstractPawn.h"

namespace zevrin::player {

using namespace engine;

void AbstractPawn::SetLookRotation(const Quaternion& rotation) {
  if (std::isfinite(Dot(rotation, rotation))) lookRotation_ = rotation;
}

void AbstractPawn::SetMoveDirection(const Vector3& direction) {
  if (!isMoveDirectionOverridden_ && IsNumber(direction)) moveDirection_ = direction;
  isMoveDirectionOverridden_ = false;
}

void AbstractPawn::AddMoveDirection(const Vector3& direction) {
  if (!IsNumber(direction)) return;
  moveDirection_ = direction;
  isMoveDirectionOverridden_ = true;
}

Vector3 AbstractPawn::WantedDirection() const {
  return moveDirectionSpace == Space::Self ? lookRotation_ * moveDirection_ : moveDirection_;
}

std::optional<Quaternion> AbstractPawn::TurnToLook(const Transform& body, bool isStanding,
                                                   float snapAngle) const {
  const Vector3 up = GetTransform().Up();
  const Vector3 look = ProjectOnPlane(lookRotation_ * Vector3::forward, up);
  const Vector3 forward = ProjectOnPlane(body.Forward(), up);
  if (isStanding && Angle(look, forward) < snapAngle) return std::nullopt;
  return Quaternion::LookRotation(look, up);
}

}  // namespace zevrin::player
