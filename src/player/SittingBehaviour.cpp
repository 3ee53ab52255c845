/*
 * Keeps the sitting state, stops the pawn's body from turning meanwhile, and in the late pass
 * moves the pawn along with its seat.
 */
#include "player/SittingBehaviour.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::player {

void SittingBehaviour::WhenCreated() {
  if (!capsulePawn) capsulePawn = Owner().Get<GlidelCapsulePawn>();
}

// The pawn isn't moved yet: it is carried only once the seat leaves the place noted here.
void SittingBehaviour::SetSeat(engine::Transform& seat) {
  seat_ = &seat;
  seatPlace_ = seat.Position();
  isCarried_ = false;
}

void SittingBehaviour::SetSitting(bool sits) {
  if (!sits) seat_ = nullptr;
  if (std::exchange(isSitting_, sits) != sits) OnSittingChanged.Raise(sits);
}

void SittingBehaviour::SetIsSitting(bool sits, SittingMode mode) {
  SetSitting(sits);
  sittingMode = mode;
}

void SittingBehaviour::EachFrame() {
  const bool isOwn = !capsulePawn->isKinematic;  // others' clients say when they stand up
  if (isOwn && capsulePawn->CurrentSpeed() > 0.1f) SetSitting(false);
  auto& mode = capsulePawn->rotationMode;
  if (isSitting_ || capsulePawn->actionId > 0) {
    // From the second frame on the mode is already None; saving that would lose the one to return
    // to.
    if (mode != PawnRotationMode::None) usualRotationMode_ = mode;
    mode = PawnRotationMode::None;
  } else if (usualRotationMode_ != PawnRotationMode::None) {
    mode = usualRotationMode_;
  }
}

void SittingBehaviour::EachFrameLate() {
  constexpr float kAway = 1;  // metres
  if (!Seat()) return;
  engine::Transform& pawn = capsulePawn->GetTransform();
  // Measured from the seat's last place, so a fast seat doesn't shake off its sitter, but a pawn
  // put elsewhere is let go.
  if (Distance(pawn.Position(), seatPlace_) > kAway) {
    seat_ = nullptr;
    return;
  }
  const engine::Vector3 before = std::exchange(seatPlace_, seat_->Position());
  isCarried_ |= before != seatPlace_;
  if (!isCarried_) return;
  // Only the heading is taken over, so a tilting seat leaves the pawn upright.
  const auto heading = engine::Quaternion::Euler(0, seat_->Angles().y, 0);
  pawn.SetPositionAndRotation(seatPlace_, heading);
}

}  // namespace zevrin::player
