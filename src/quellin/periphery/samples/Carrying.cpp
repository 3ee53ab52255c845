/*
 * Lets networked characters take, hold and throw crates. Picking up starts with authority:
 * RequestPickup asks for it, OnStateAuthority completes the pending request, and ConfirmPickup
 * raises PickupValidated. Grab then attaches the crate to a socket, and its Drop undoes this.
 * While isBeingCarried is set, requests from others are refused, so Drop has to clear it through
 * Release.
 */
#include "quellin/periphery/samples/Carrying.h"

#include <utility>

#include "engine/loop/Clock.h"

namespace quellin::periphery::samples {

using engine::Clock, engine::ForceMode, engine::Ref, sync::QuellinSync;

void Grabbable::WhenEnabled() {
  sync_ = Owner().Get<QuellinSync>();
  sync_->OnAuthorityRequested = [this](auto&&...) { return !isBeingCarried; };
  sync_->OnAuthorityRequestRejected.Add(this, &Grabbable::OnRequestRejected);
  sync_->OnStateAuthority.Add(this, &Grabbable::OnStateAuthority);
  sync_->OnStateRemote.Add(this, &Grabbable::OnStateRemote);
  // Puts a crate that is already remote into the state OnStateRemote would give it, without
  // waiting for a change.
  if (!sync_->HasStateAuthority()) OnStateRemote();
}

void Grabbable::WhenDisabled() {
  if (!sync_) return;
  sync_->OnAuthorityRequested = nullptr;
  sync_->OnAuthorityRequestRejected.Remove(this, &Grabbable::OnRequestRejected);
  sync_->OnStateAuthority.Remove(this, &Grabbable::OnStateAuthority);
  sync_->OnStateRemote.Remove(this, &Grabbable::OnStateRemote);
}

void Grabbable::RequestPickup() {
  if (sync_->HasStateAuthority()) return ConfirmPickup();
  // Set before asking, so that a handover during the call already finds it. If the request fails
  // it is cleared, or a later handover would count as a pickup.
  pickupRequested_ = true;
  if (!sync_->RequestAuthority(AuthorityType::Full)) pickupRequested_ = false;
}

void Grabbable::ConfirmPickup() {
  isBeingCarried = true;
  PickupValidated.Raise(true);
}

bool Grabbable::CanChangeAuthority() const {
  return Clock::Now() - lastAuthorityChangeTime_ > 1;
}

void Grabbable::SetHeld(bool held) {
  Body().isKinematic = held;
  Ref(Owner().GetDownwards<engine::Collider>(engine::Seen::All))->SetEnabled(!held);
}

void Grabbable::OnStateAuthority() {
  lastAuthorityChangeTime_ = Clock::Now();
  // Reading the flag also clears it, so one request confirms one pickup. Authority gained
  // otherwise, as by a bump, leaves the crate loose.
  if (std::exchange(pickupRequested_, false)) return ConfirmPickup();
  SetHeld(false);
  Release();
}

void Grabbable::OnStateRemote() {
  lastAuthorityChangeTime_ = Clock::Now();
  Body().isKinematic = true;
}

void Grabbable::WhenContactBegan(const engine::Contact& contact) {
  if (!sync_ || sync_->HasStateAuthority() || isBeingCarried || !CanChangeAuthority()) return;
  if (contact.Object().tag != "Player") return;
  const auto* player = contact.Object().Get<QuellinSync>();
  // Only the client that decides over the bumping player asks for the crate.
  if (player && player->HasStateAuthority()) sync_->RequestAuthority(AuthorityType::Full);
}

void Grab::PickUp(Ref<Grabbable> target) {
  if (held_ && held_ != target) Drop(0);
  target->SetHeld(true);
  held_ = target;
  animator->SetBool("CarryingBig", true);
  engine::Transform& crate = target->GetTransform();
  crate.SetParent(holdSocket.Get());
  // The local pose is relative to the parent, so the socket has to be set first.
  crate.SetLocalPosition({});
  crate.SetLocalRotation(engine::Quaternion::identity);
}

void Grab::Drop(float throwStrength) {
  if (animator) animator->SetBool("CarryingBig", false);
  const Ref crate = std::exchange(held_, nullptr);
  if (!crate) return;
  crate->GetTransform().SetParent(nullptr);
  // Must come before the forces below, because a kinematic body does not respond to them.
  crate->SetHeld(false);
  crate->Release();
  crate->Body().AddForce(GetTransform().Forward() * throwStrength, ForceMode::VelocityChange);
  crate->Body().AddTorque(GetTransform().Right() * -throwStrength, ForceMode::VelocityChange);
}

void Grab::WhenDisabled() {
  if (held_) Drop(0);
}

}  // namespace quellin::periphery::samples
