#include "rooms/Passenger.h"

namespace zevrin::rooms {

using engine::Transform;
using quellin::sync::QuellinSync;

void Passenger::WhenCreated() {
  sync_ = &Owner().Need<QuellinSync>();
  pawn_ = &Owner().Need<player::GlidelCapsulePawn>();
  sitting_ = Owner().Get<player::SittingBehaviour>();
}

void Passenger::EachFrameLate() {
  // Who jumps comes down again before anybody could see him leave.
  if (sync_->HasStateAuthority() && pawn_->IsGrounded()) {
    Transform* const vehicle = FindVehicle();
    if (vehicle != sync_->place.Vehicle()) sync_->place.Ride(vehicle);
  }
  sync_->place.StayAboard();
}

/// One that only its maker's client keeps would take its passengers with it.
Transform* Passenger::FindVehicle() const {
  const auto* seat = sitting_ ? sitting_->Seat() : nullptr;
  const auto* under = seat ? seat : pawn_->Platform();
  auto* vehicle = under ? under->Owner().GetUpwards<QuellinSync>() : nullptr;
  const bool isShared = vehicle && vehicle->lifetimeType == quellin::sync::LifetimeType::Persistent;
  return isShared && Same(vehicle->GetTransform().Scale(), engine::Vector3::one)
             ? &vehicle->GetTransform()
             : nullptr;
}

}  // namespace zevrin::rooms
