#pragma once
#include "engine/physics/Rigidbody.h"

namespace engine {

/// A damped spring. Without force it does nothing.
struct JointDrive {
  float positionSpring = 0;  // newtons for each metre; for turning, newton metres for each radian
  float positionDamper = 0;  // the same for their speeds
  float maximumForce = 0;    // may be infinite

  friend bool operator==(const JointDrive&, const JointDrive&) = default;
};
BOOST_DESCRIBE_STRUCT(JointDrive, (), (positionSpring, positionDamper, maximumForce))

/// Hangs the Rigidbody of its object on springs that pull it to a place in the world. Walls still
/// stop it.
class ConfigurableJoint : public Component {
 public:
  /// The point in the world that targets count from. Set to where the body is when the joint
  /// starts, unless that is switched off.
  Vector3 connectedAnchor;
  bool autoConfigureConnectedAnchor = true;

  /// From the anchor, and from how the body was turned at the start; in the world's axes. They say
  /// how the world shall move against the body, and only with `swapBodies` how the body shall.
  Vector3 targetPosition;
  Quaternion targetRotation = Quaternion::identity;
  bool swapBodies = false;

  /// Along the axes that the body had at the start, or along those of the world.
  JointDrive xDrive, yDrive, zDrive;
  bool configuredInWorldSpace = false;
  /// Turns it the shortest way, as if its mass lay a metre from the axis.
  JointDrive slerpDrive;

 protected:
  void WhenStarted() override;
  void EachPhysicsStep() override;

 private:
  void Pull(Rigidbody& body) const;
  void Turn(Rigidbody& body) const;

  Quaternion startRotation_ = Quaternion::identity;
};
BOOST_DESCRIBE_STRUCT(ConfigurableJoint, (),
                      (connectedAnchor, autoConfigureConnectedAnchor, targetPosition,
                       targetRotation, swapBodies, xDrive, yDrive, zDrive, configuredInWorldSpace,
                       slerpDrive))

/// The shortest turn from one rotation to another: its axis, as long as it has radians.
Vector3 TurnBetween(const Quaternion& from, const Quaternion& to);

}  // namespace engine
