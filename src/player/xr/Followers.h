#pragma once
#include "engine/physics/ConfigurableJoint.h"
#include "engine/xr/XRInteraction.h"

namespace zevrin::player::xr {

/// Pulls the Rigidbody of its object after a target by strong springs, as a hand that walls stop
/// after its controller. Once it has been switched off, the body only turns with the target.
class RigidbodyFollowTarget : public engine::Component {
 public:
  engine::Ref<engine::Transform> targetTransform;

  /// The layers that bump into one.
  static engine::LayerMask GetCollisionLayer(int layer);
  /// Those for its object's layer, as they were found at its creation or by GetCollisonMask().
  engine::LayerMask CollisionMask() const { return collisionMask_; }
  void GetCollisonMask();

 protected:
  virtual bool IsInWorldSpace() const { return false; }

  void WhenCreated() override;
  void WhenEnabled() override;
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  engine::Ref<engine::Rigidbody> body_;
  engine::Ref<engine::ConfigurableJoint> joint_;
  engine::LayerMask collisionMask_;
  engine::Quaternion parentStartRotation_ = engine::Quaternion::identity;
};
BOOST_DESCRIBE_STRUCT(RigidbodyFollowTarget, (), (targetTransform, GetCollisonMask))

/// The same, with its springs along the world's axes.
class RigidbodyFollowTargetJoint : public RigidbodyFollowTarget {
 protected:
  bool IsInWorldSpace() const override { return true; }
};
BOOST_DESCRIBE_STRUCT(RigidbodyFollowTargetJoint, (RigidbodyFollowTarget), ())

/// Gives the Rigidbody of its object the speed to reach a target in each physics step.
class VelocityFollowTarget : public engine::Component {
 public:
  engine::Ref<engine::Transform> targetTransform;
  bool trackPosition = true;
  bool trackRotation = true;
  float k_VelocityPredictionFactor = 0.6f;  // the share of its speeds that it keeps
  float k_AngularVelocityDamping = 0.95f;   // the share of the missing turn that it makes

 protected:
  void WhenStarted() override;
  void EachPhysicsStep() override;

 private:
  engine::Ref<engine::Rigidbody> body_;
};
BOOST_DESCRIBE_STRUCT(VelocityFollowTarget, (),
                      (targetTransform, trackPosition, trackRotation, k_VelocityPredictionFactor,
                       k_AngularVelocityDamping))

/// A handle that jumps back to where it began when it is let go.
class XRGrabInteractableSpring : public engine::Component {
 public:
  engine::Ref<engine::XRGrabInteractable> grabInteractable;
  engine::Event<engine::XRInteraction> onSelectEntered;
  engine::Event<engine::XRInteraction> onSelectExited;  // it is back by then

 protected:
  void WhenCreated() override;

 private:
  void WhenTaken(engine::XRInteraction interaction);
  void WhenLetGo(engine::XRInteraction interaction);

  engine::Pose start_;  // in its parent's space
};
BOOST_DESCRIBE_STRUCT(XRGrabInteractableSpring, (),
                      (grabInteractable, onSelectEntered, onSelectExited))

}  // namespace zevrin::player::xr
