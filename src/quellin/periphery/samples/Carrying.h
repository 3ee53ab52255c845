#pragma once
#include <boost/describe/class.hpp>

#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Contacts.h"
#include "engine/physics/Rigidbody.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::periphery::samples {

/// A networked crate with a body and a collider. Whoever picks it up or bumps into it comes to
/// decide over it, unless somebody is carrying it.
class Grabbable : public engine::Component, public engine::ContactListener {
 public:
  bool isBeingCarried = false;  // replicates
  engine::Event<bool> PickupValidated;

  /// Granted at once, or when the crate has been handed over.
  void RequestPickup();
  void ConfirmPickup();
  void Release() { isBeingCarried = false; }
  /// Whether it has been in the same hands for long enough to be taken by a bump.
  bool CanChangeAuthority() const;

  /// A held crate neither falls nor is in the way.
  void SetHeld(bool held);
  engine::Rigidbody& Body() const { return *engine::Ref(Owner().Get<engine::Rigidbody>()); }

  void WhenContactBegan(const engine::Contact& contact) override;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnRequestRejected() { pickupRequested_ = false; }
  void OnStateAuthority();
  void OnStateRemote();

  engine::Ref<sync::QuellinSync> sync_;
  bool pickupRequested_ = false;
  double lastAuthorityChangeTime_ = 0;
};
BOOST_DESCRIBE_STRUCT(Grabbable, (),
                      (isBeingCarried, PickupValidated, RequestPickup, ConfirmPickup, Release))

/// On a character: holds a crate whose pickup was granted, and throws it.
class Grab : public engine::Component {
 public:
  engine::Ref<engine::Animator> animator;
  engine::Ref<engine::Transform> holdSocket;

  bool IsCarryingSomething() const { return static_cast<bool>(held_); }
  void PickUp(engine::Ref<Grabbable> target);
  /// Forwards, at so many metres a second.
  void Drop(float throwStrength);

 protected:
  void WhenDisabled() override;

 private:
  engine::Ref<Grabbable> held_;
};
BOOST_DESCRIBE_STRUCT(Grab, (), (animator, holdSocket, PickUp, Drop))

}  // namespace quellin::periphery::samples
