/*
 * Steers a Rigidbody towards a target by adding to its velocities in each physics step. Pull()
 * handles the place with one drive for each of three axes, Turn() the rotation with a single
 * drive, and both leave the reckoning to Gain(). WhenStarted() must have run before, as it takes
 * the start rotation that the target rotation builds on.
 */
#include "engine/physics/ConfigurableJoint.h"

#include "engine/loop/Clock.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

// What a drive adds to a velocity in one step. It counts with its force at the end of the step, so
// that no spring is too stiff.
Vector3 Gain(const JointDrive& drive, const Vector3& way, const Vector3& velocity, float mass) {
  const auto seconds = static_cast<float>(Clock::FixedDelta());
  const float resistance = drive.positionDamper + drive.positionSpring * seconds;
  // With a spring of 100, no damper, a mass of 1 and steps of 0.02 s, at rest and 1 m away: the
  // resistance is 2, the force 100 / 1.04 = 96.2 and the gain 1.92 m/s.
  const Vector3 force =
      (way * drive.positionSpring - velocity * resistance) * (mass / (mass + resistance * seconds));
  return ClampLength(force, drive.maximumForce) * (seconds / mass);
}

}  // namespace

Vector3 TurnBetween(const Quaternion& from, const Quaternion& to) {
  const auto [degrees, axis] = ToAngleAxis(to * Inverse(from));
  // A turn of 270 degrees becomes one of -90, the shorter way round.
  return axis * ((degrees > 180 ? degrees - 360 : degrees) * kDegreesToRadians);
}

void ConfigurableJoint::WhenStarted() {
  startRotation_ = GetTransform().Rotation();
  if (autoConfigureConnectedAnchor) connectedAnchor = GetTransform().Position();
}

void ConfigurableJoint::EachPhysicsStep() {
  auto* body = Owner().Get<Rigidbody>();
  // Gain() divides by the mass, so it must be above 0.
  if (!body || body->isKinematic || !(body->mass > 0) || !Physics::IsRunning()) return;
  Pull(*body);
  Turn(*body);
}

void ConfigurableJoint::Pull(Rigidbody& body) const {
  const Vector3 goal = connectedAnchor + (swapBodies ? targetPosition : -targetPosition);
  const Vector3 way = goal - body.Position();
  Vector3 velocity = body.Velocity();  // as it would be after the step
  // The gravity of the coming step is counted in, so that the drive works against it at once.
  if (body.useGravity) velocity += Physics::Gravity() * static_cast<float>(Clock::FixedDelta());

  const Quaternion axes = configuredInWorldSpace ? Quaternion::identity : startRotation_;
  const auto along = [&](const Vector3& axis, const JointDrive& drive) {
    return Gain(drive, Project(way, axes * axis), Project(velocity, axes * axis), body.mass);
  };
  const Vector3 gain =
      along(Vector3::right, xDrive) + along(Vector3::up, yDrive) + along(Vector3::forward, zDrive);
  if (!Same(gain, Vector3::zero)) body.SetVelocity(body.Velocity() + gain);
}

void ConfigurableJoint::Turn(Rigidbody& body) const {
  const Quaternion goal = (swapBodies ? targetRotation : Inverse(targetRotation)) * startRotation_;
  const Vector3 gain =
      Gain(slerpDrive, TurnBetween(body.Rotation(), goal), body.AngularVelocity(), body.mass);
  if (!Same(gain, Vector3::zero)) body.SetAngularVelocity(body.AngularVelocity() + gain);
}

}  // namespace engine
