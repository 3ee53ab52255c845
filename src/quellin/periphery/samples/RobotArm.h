#pragma once
#include <boost/describe/class.hpp>

#include "engine/physics/Contacts.h"
#include "engine/ui/Button.h"
#include "quellin/periphery/samples/Gestures.h"

namespace quellin::periphery::samples {

/// Turns an arm, and moves the place that its hand reaches for, as three axes say.
class RobotArm : public engine::Component {
 public:
  engine::Ref<engine::InputAction> rotateBaseAction, climbAction, protrudeAction;
  engine::Ref<engine::Transform> armBase, handIKtarget;
  float baseRotationSpeed = 70;  // degrees a second
  float moveSpeed = 3;           // metres a second

 protected:
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  void KeepInReach();
};
BOOST_DESCRIBE_STRUCT(RobotArm, (),
                      (rotateBaseAction, climbAction, protrudeAction, armBase, handIKtarget,
                       baseRotationSpeed, moveSpeed))

/// The arm's claw: takes what is tagged "Grabbable" and lies in its trigger, and lets go of it.
class RobotArmHand : public engine::Component, public engine::TriggerListener {
 public:
  engine::Ref<engine::InputAction> pickupAction;
  engine::Ref<engine::Animator> animatorComponent;
  engine::Ref<sync::QuellinSync> sync;
  engine::Ref<engine::Transform> grabbableObject;  // in reach, or held
  bool isCarryingObject = false;
  engine::Vector3 localPositionOnAttach{0, 0.25f, 0};
  engine::Vector3 localRotationOnAttach{-180, 180, 180};

  void WhenTriggerEntered(engine::Collider& other) override;
  void WhenTriggerLeft(engine::Collider& other) override;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OpenOrClose();
  void Take();
  void LetGo();
};
BOOST_DESCRIBE_STRUCT(RobotArmHand, (),
                      (pickupAction, animatorComponent, sync, grabbableObject, isCarryingObject,
                       localPositionOnAttach, localRotationOnAttach))

/// Lets the player take over the arm and its crate, and tells him whether he has them.
class RobotArmAuthority : public engine::Component {
 public:
  engine::Ref<sync::QuellinSync> robotArm, crate;
  engine::Ref<engine::SceneObject> authorityMessage, remoteMessage;
  engine::Ref<engine::Button> requestAuthorityButton;

  void RequestAuthority();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnCrateAuthority() { Show(true); }
  void OnCrateRemote() { Show(false); }
  void OnCrateRefused() { requestAuthorityButton->interactable = !crate->HasStateAuthority(); }
  void Show(bool hasAuthority);
};
BOOST_DESCRIBE_STRUCT(RobotArmAuthority, (),
                      (robotArm, crate, authorityMessage, remoteMessage, requestAuthorityButton,
                       RequestAuthority))

}  // namespace quellin::periphery::samples
