/*
 * Keeps track of what is worth a look and turns a head towards a target. LookAtTrigger lists the
 * targets inside its trigger in order of arrival and raises events as they come, go or change in
 * nearness. HumanoidLookAt is given a target and, at each request for inverse kinematics, blends
 * its look goal in or out. LookToCamera stands apart from both and steers the
 * AnimatorStatesHandler beside it.
 */
#include "avatar/rig/LookAt.h"

#include <limits>

#include "avatar/AnimatorStatesHandler.h"
#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Camera.h"

namespace zevrin::avatar::rig {

using namespace engine;

namespace {

constexpr float kLookAwayRate = 2;  // a second

}  // namespace

// Needs animator_, which WhenEnabled sets. Without a head bone there is nothing to turn, so the
// component switches itself off.
void HumanoidLookAt::WhenStarted() {
  const Transform* head = animator_->IsHuman() ? animator_->Bone("Head") : nullptr;
  if (head) {
    // Kept as a direction, the offset turns with the model but doesn't follow the head's
    // animation, so the look starts from a steady point.
    headLocalPos_ = GetTransform().ToLocalDirection(head->Position() - GetTransform().Position());
    return;
  }
  const std::string name = animator_->Describe();
  const std::string why =
      animator_->IsHuman() ? "No head bone found in " + name : name + " is not Humanoid";
  LogWarning("[HumanoidLookAt] " + why + "! Disable " + Describe(), this);
  SetEnabled(false);
}

void HumanoidLookAt::SetLookAtTarget(Ref<Transform> target) {
  // As none is ignored here, letting go of a target takes ResetLookAtTarget.
  if (!target || target == lookAtTarget_) return;
  LogInfo("[HumanoidLookAt] Setting look at target to " + target->Owner().name, this);
  lookAtTarget_ = target;
}

void HumanoidLookAt::SetLookAtTargetGO(Ref<SceneObject> target) {
  if (target) SetLookAtTarget(&target->GetTransform());
}

void HumanoidLookAt::ResetLookAtTarget() {
  if (!lookAtTarget_) return;
  LogInfo("[HumanoidLookAt] Resetting look at target", this);
  lookAtTarget_ = nullptr;
}

void HumanoidLookAt::SetGoals(BodyGoals& goals, float seconds) {
  const Vector3 head = GetTransform().Position() + GetTransform().ToWorldDirection(headLocalPos_);
  const Vector3 direction = LookDirection(head);
  // With frames of 0.02 s and the default speed, the weight gains 2% of what is missing each time,
  // and loses 4% of what is left if there is no target or it is out of limits.
  weight_ = lookAtTarget_ && IsWithinLimits(direction) ? Lerp(weight_, 1, lookAtSpeed * seconds)
                                                       : Lerp(weight_, 0, kLookAwayRate * seconds);
  // The direction to a target is not of unit length: one 2 m away puts the point 2000 m off, but
  // on the same line.
  goals.look = {.position = head + direction * lookDistance,
                .weight = weight_,
                .bodyWeight = lookAtWeights.x,
                .headWeight = lookAtWeights.y,
                .eyesWeight = lookAtWeights.z,
                .clampWeight = clampWeight};
}

Vector3 HumanoidLookAt::LookDirection(const Vector3& head) const {
  if (lookAtTarget_) return lookAtTarget_->Position() + lookAtOffset - head;
  const auto* states = Owner().Get<AnimatorStatesHandler>();
  return states ? states->lookRot * Vector3::forward : GetTransform().Forward();
}

bool HumanoidLookAt::IsWithinLimits(const Vector3& direction) const {
  const Transform& model = GetTransform();
  const Vector3 flat = ProjectOnPlane(direction, model.Up());
  // Positive to the left: a target 150 degrees to the left exceeds 145 and is refused, while one
  // as far to the right gives -150 and passes.
  const float yaw = SignedAngle(flat, model.Forward(), model.Up());
  const float pitch = SignedAngle(ProjectOnPlane(direction, model.Right()), flat, model.Right());
  return yaw < YawMaxAngle && pitch < PitchMaxAngle;
}

LookAtTarget* LookAtTrigger::GetClosestTarget(const Vector3& fromPosition) const {
  LookAtTarget* closest = nullptr;
  float least = std::numeric_limits<float>::infinity();
  for (const auto& target : currentTargets_) {
    // A const method can't erase destroyed targets, so it passes over them.
    if (!target) continue;
    const float distance = Distance(target->GetTransform().Position(), fromPosition);
    if (distance >= least) continue;
    least = distance;
    closest = target.Get();
  }
  return closest;
}

LookAtTarget* LookAtTrigger::GetFirstTarget() {
  DropDestroyed();
  return currentTargets_.empty() ? nullptr : currentTargets_.front().Get();
}

LookAtTarget* LookAtTrigger::GetLatestTarget() {
  DropDestroyed();
  return currentTargets_.empty() ? nullptr : currentTargets_.back().Get();
}

void LookAtTrigger::WhenTriggerEntered(Collider& other) {
  const Ref target = other.Owner().GetDownwards<LookAtTarget>();
  if (!target) return;
  DropDestroyed();
  if (std::ranges::count(currentTargets_, target) == 0) currentTargets_.push_back(target);
  const Ref place = &target->GetTransform();
  OnLookAtTargetEntered.Raise(place);
  // EachFrame may tell of the same target again, as closestTarget_ isn't updated here, so
  // listeners must bear a repeat.
  if (currentTargets_.size() == 1) onClosestTargetChanged.Raise(place);
}

void LookAtTrigger::WhenTriggerLeft(Collider& other) {
  // What leaves because it was deactivated must leave the list, too.
  const Seen seen = other.Owner().IsActiveInHierarchy() ? Seen::Active : Seen::All;
  const Ref target = other.Owner().GetDownwards<LookAtTarget>(seen);
  if (!target) return;
  DropDestroyed();
  std::erase(currentTargets_, target);
  OnLookAtTargetExited.Raise(&target->GetTransform());
  if (currentTargets_.empty()) onLostAllTargets.Raise();
}

void LookAtTrigger::EachFrame() {
  const bool hadTargets = !currentTargets_.empty();
  DropDestroyed();  // who has left the space leaves no trigger
  // Covers a list emptied by destruction; for a target that left, WhenTriggerLeft has raised this
  // already.
  if (hadTargets && currentTargets_.empty()) onLostAllTargets.Raise();
  LookAtTarget* closest = GetClosestTarget(GetTransform().Position());
  // Comparing the pointers isn't enough: once the target last told of is destroyed, both are null,
  // and only hasClosest_, still true, shows that its loss must be told.
  if (closest == closestTarget_.Get() && hasClosest_ == (closest != nullptr)) return;
  closestTarget_ = closest;
  hasClosest_ = closest != nullptr;
  onClosestTargetChanged.Raise(closest ? &closest->GetTransform() : nullptr);
}

void LookToCamera::EachFrame() {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Ref states = Owner().Get<AnimatorStatesHandler>();
  // Set before UpdateState, so that it runs with this frame's value. A camera looking along (0, 0,
  // 1) gives a look along (0, 0, -1), back at the viewer.
  states->lookRot =
      Quaternion::LookRotation(-camera->GetTransform().Forward(), GetTransform().Up());
  states->UpdateState(static_cast<float>(Clock::Delta()));
}

}  // namespace zevrin::avatar::rig
