/*
 * Three ways to tie an object to something else. RigidbodyFollowTarget hands the target's pose to
 * a joint each late frame and lets its drives pull the body, while VelocityFollowTarget works out
 * the body's speeds itself in each physics step. XRGrabInteractableSpring follows nothing, but
 * returns to its first local pose when the grab ends and passes the grab's events on.
 */
#include "player/xr/Followers.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::player::xr {

using namespace engine;

constexpr JointDrive kStrongDrive{5000, 50, std::numeric_limits<float>::infinity()};

LayerMask RigidbodyFollowTarget::GetCollisionLayer(int layer) {
  return Physics::LayersCollidingWith(layer);
}

void RigidbodyFollowTarget::GetCollisonMask() {
  collisionMask_ = GetCollisionLayer(Owner().layer);
}

void RigidbodyFollowTarget::WhenCreated() {
  if (const Transform* parent = GetTransform().Parent()) parentStartRotation_ = parent->Rotation();
  body_ = Owner().Get<Rigidbody>();
  GetCollisonMask();
  joint_ = Owner().Get<ConfigurableJoint>();
  if (!joint_) joint_ = &Owner().Add<ConfigurableJoint>();
  // IsInWorldSpace() is virtual and answers for the derived class here, as the object is fully
  // built by now.
  joint_->configuredInWorldSpace = IsInWorldSpace();
  joint_->swapBodies = true;
  joint_->autoConfigureConnectedAnchor = false;
  joint_->slerpDrive = joint_->xDrive = joint_->yDrive = joint_->zDrive = kStrongDrive;
  // Until it has seen its target, it must not be pulled to the middle of the world.
  joint_->targetPosition = GetTransform().Position();
}

void RigidbodyFollowTarget::WhenEnabled() {
  // A body at rest may be asleep and would not answer to the joint until something woke it.
  if (joint_ && body_) body_->Wake();
}

void RigidbodyFollowTarget::EachFrameLate() {
  if (!joint_ || !targetTransform) return;
  joint_->targetPosition = targetTransform->Position();
  // The parent's rotation from creation is taken out of the target's. With both turned by 90
  // degrees about the same axis, nothing is left to turn. Later turns of the parent don't count.
  joint_->targetRotation = targetTransform->Rotation() * Inverse(parentStartRotation_);
}

void RigidbodyFollowTarget::WhenDisabled() {
  // The slerpDrive is left as it is, and WhenEnabled() doesn't set these three again, so turning
  // is all that remains.
  if (joint_) joint_->xDrive = joint_->yDrive = joint_->zDrive = {};
}

void VelocityFollowTarget::WhenStarted() {
  body_ = Owner().Get<Rigidbody>();
}

void VelocityFollowTarget::EachPhysicsStep() {
  if (!body_ || !targetTransform) return;
  const auto corrected = [this](const Vector3& velocity, const Vector3& way) {
    // The speed that covers the whole way in one step: 0.1 m in 0.02 s asks for 5 m/s. A body
    // already moving at 1 m/s that way gets 0.6 + 5 = 5.6.
    const Vector3 correction = way / static_cast<float>(Clock::FixedDelta());
    // A step of zero length makes the division infinite or NaN; the correction is then dropped, so
    // that it can't get into the body's speed.
    return velocity * k_VelocityPredictionFactor + (IsNumber(correction) ? correction : Vector3());
  };
  if (trackPosition) {
    // Measured from the centre of mass, so that point is brought to the target and not the
    // object's origin.
    const Vector3 way = targetTransform->Position() - body_->WorldCenterOfMass();
    body_->SetVelocity(corrected(body_->Velocity(), way));
  }
  if (trackRotation) {
    const Vector3 turn = TurnBetween(body_->Rotation(), targetTransform->Rotation());
    body_->SetAngularVelocity(corrected(body_->AngularVelocity(), turn * k_AngularVelocityDamping));
  }
}

void XRGrabInteractableSpring::WhenCreated() {
  start_ = {GetTransform().LocalPosition(), GetTransform().LocalRotation()};
  if (!grabInteractable) return;
  grabInteractable->OnSelectEntered.Add(this, &XRGrabInteractableSpring::WhenTaken);
  grabInteractable->OnSelectExited.Add(this, &XRGrabInteractableSpring::WhenLetGo);
}

void XRGrabInteractableSpring::WhenTaken(XRInteraction interaction) {
  LogInfo("Select entered", this);
  onSelectEntered.Raise(interaction);
}

void XRGrabInteractableSpring::WhenLetGo(XRInteraction interaction) {
  LogInfo("Select exited");
  // Back in place before the event is raised, so that listeners find the handle where it began.
  GetTransform().SetLocalPosition(start_.position);
  GetTransform().SetLocalRotation(start_.rotation);
  onSelectExited.Raise(interaction);
}

}  // namespace zevrin::player::xr
