/*
 * Casts a sphere down from above each foot, derives goals for the legs from what it hits, and
 * lowers the model towards the ground of the lower foot. PlaceFeet runs on the animator's inverse
 * kinematics event and sets the goals and bodyTranslation_; EachFrameLate then eases the model to
 * that height. Foot goals are kept in the parent's space, so smoothing doesn't make the feet trail
 * behind when the parent moves.
 */
#include "avatar/HumanoidFootPlacement.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

using namespace engine;

void HumanoidFootPlacement::WhenStarted() {
  const Ref<Animator> animator = Owner().Get<Animator>();
  if (!animator->IsHuman()) {
    LogWarning(animator->Describe() + " is not Humanoid! Disable " + Describe(), this);
    SetEnabled(false);
    return;
  }
  Transform& model = GetTransform();
  // A model without a parent serves as its own.
  parent_ = model.Parent() ? model.Parent() : &model;
  localPosition_ = model.LocalPosition();
  originalTranslation_ = localPosition_.y;
  left_.bone = animator->Bone("LeftFoot");
  right_.bone = animator->Bone("RightFoot");
  for (Foot* foot : {&left_, &right_}) {
    // Smoothing starts from where the foot is, not from the parent's origin.
    if (foot->bone) foot->smoothGoal = parent_->ToLocalPoint(foot->bone->Position());
  }
  animator->OnInverseKinematics.Add(this, &HumanoidFootPlacement::PlaceFeet);
}

void HumanoidFootPlacement::PlaceFeet(Animator* animator, int layer) {
  // The base layer only, or the smoothing below would advance once for each layer.
  if (layer != 0 || !active || !parent_ || animator->IsSlowed()) return;
  left_.bone = animator->Bone("LeftFoot");
  right_.bone = animator->Bone("RightFoot");
  if (!left_.bone || !right_.bone) {
    bodyTranslation_ = originalTranslation_;
    return;
  }
  const auto seconds = static_cast<float>(Clock::Delta());
  for (Foot* foot : {&left_, &right_}) {
    FindGround(*foot, seconds);
    Follow(*foot, seconds);
  }
  SinkTo(left_.rise < right_.rise ? left_ : right_);
  BodyGoals& goals = animator->Goals(layer);
  Reach(left_, leftFootAdditionalRotation, goals.leftFoot);
  Reach(right_, rightFootAdditionalRotation, goals.rightFoot);
}

void HumanoidFootPlacement::FindGround(Foot& foot, float seconds) const {
  const Vector3 up = GetTransform().Up(), down = -parent_->Up();
  // With the default values this is 0.1 + 0.9 = 1 metre above the foot, so that ground higher than
  // the foot, such as a step, is found too.
  const Vector3 origin = foot.bone->Position() - down * (footRadius + maxUp);
  const auto hit = Physics::SphereCast(origin, footRadius, down * (maxDown - footRadius),
                                       maxDown + maxUp, {collisionMask, Triggers::Ignored});
  // A hit on the parent or anything under it is the character itself and doesn't count as ground.
  foot.hasGround = hit && !hit->collider->GetTransform().IsBelowOrSame(*parent_);
  foot.rise = 0;
  if (!foot.hasGround) return;

  // Negative where the ground lies below the model.
  foot.rise = std::min(Dot(hit->point - GetTransform().Position(), up), maxUp);
  foot.ground = hit->point;
  // Limits the tilt: with 30 degrees allowed, a slope of 45 tilts the foot by 30.
  const Vector3 normal = RotateTowards(up, hit->normal, maxFootAngle);
  foot.normal = Lerp(foot.normal, normal, footTranslationSpeed * seconds);
}

void HumanoidFootPlacement::Follow(Foot& foot, float seconds) const {
  const Vector3 up = GetTransform().Up();
  // Without ground the foot stays where the clip has it.
  const float rise = foot.hasGround ? foot.rise + customTranslation : 0;
  foot.goal = parent_->ToLocalPoint(foot.bone->Position() + up * rise);
  // Fades in and out, so that a foot doesn't snap when ground appears or ends.
  foot.weight = Lerp(foot.weight, foot.hasGround ? 1 : 0, 2 * seconds);

  // Only the lag along the up axis is kept; sideways the foot follows the clip at once. If the
  // goal jumps up by 0.3, at speed 10 and 0.02 seconds a share of 0.2 is made up, so the foot
  // rises 0.06 in that frame.
  const Vector3 behind = Project(foot.smoothGoal - foot.goal, parent_->ToLocalDirection(up));
  foot.smoothGoal = Lerp(foot.goal + behind, foot.goal, footTranslationSpeed * seconds);
}

void HumanoidFootPlacement::SinkTo(const Foot& lower) {
  const float ground = parent_->ToLocalPoint(lower.ground).y;
  // Sinks at most maxDown and never rises above the original height. With 0 and 0.4, ground at
  // -0.25 gives -0.25, at -0.7 gives -0.4, and at 0.2 gives 0.
  const float sunken =
      std::max(originalTranslation_ - maxDown, std::min(originalTranslation_, ground));
  bodyTranslation_ = isGrounded_ ? sunken : 0;
}

void HumanoidFootPlacement::Reach(const Foot& foot, const Vector3& additionalRotation,
                                  LimbGoal& goal) const {
  goal.position = parent_->ToWorldPoint(foot.smoothGoal);
  goal.positionWeight = foot.weight;
  // The knee hint is left alone too, as it is derived from the goal's rotation.
  if (!useRotation) return;
  // Read from the right: the additional turn in the foot's own axes, the clip's rotation, then the
  // tilt from upright to the slope.
  goal.rotation = Quaternion::FromTo(GetTransform().Up(), foot.normal) * foot.bone->Rotation() *
                  Quaternion::Euler(additionalRotation);
  goal.rotationWeight = foot.weight;
  goal.hint = goal.position + goal.rotation * kneeLocalOffset;
  goal.hintWeight = foot.weight * kneeHintWeight;
}

void HumanoidFootPlacement::EachFrameLate() {
  if (!useTranslation) return;
  const float share = bodyTranslationSpeed * static_cast<float>(Clock::Delta());
  localPosition_.y = Lerp(localPosition_.y, bodyTranslation_, share);
  // Writes x and z as well, from localPosition_, so other moves of the model within its parent
  // don't last while this runs.
  GetTransform().SetLocalPosition(localPosition_);
}

void HumanoidFootPlacement::WhenDisabled() {
  DisableFootplacement();
  localPosition_ = {0, originalTranslation_, 0};
}

void HumanoidFootPlacement::SwitchFootPlacement() {
  if (active) {
    DisableFootplacement();
  } else {
    EnableFootplacement();
  }
}

void HumanoidFootPlacement::DisableFootplacement() {
  active = false;
  // Sets only the target: EachFrameLate doesn't look at active and eases the model back.
  bodyTranslation_ = originalTranslation_;
}

void HumanoidFootPlacement::OnGrounded(bool isGrounded) {
  isGrounded_ = isGrounded;
  // Touching ground during a climb doesn't switch it on, and leaving the ground doesn't switch it
  // off here.
  if (isGrounded && !isClimbing_) active = true;
}

void HumanoidFootPlacement::SetLeftFootDown(bool isDown) {
  SetDown(left_, isDown, "Left", leftFootDistance);
}

void HumanoidFootPlacement::SetRightFootDown(bool isDown) {
  SetDown(right_, isDown, "Right", rightFootDistance);
}

void HumanoidFootPlacement::SetDown(Foot& foot, bool isDown, const char* name, float distance) {
  // Repeated reports of the same state raise no event. The new state is stored first, so listeners
  // already see it.
  if (std::exchange(foot.isDown, isDown) == isDown) return;
  LogInfo(name + (" foot down: " + ToText(isDown)) + ", distance: " + ToText(distance), this);
  (&foot == &left_ ? leftFootDownEvent : rightFootDownEvent).Raise(isDown);
}

}  // namespace zevrin::avatar
