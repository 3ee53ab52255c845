#include "engine/animation/InverseKinematics.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/Skeleton.h"

namespace engine {
namespace {

void TurnTowards(Transform& joint, const Vector3& from, const Vector3& to) {
  joint.SetRotation(Quaternion::FromTo(from, to) * joint.Rotation());
}

Limb FindLimb(const Skeleton& skeleton, const std::string& side, const char* upper,
              const char* lower, const char* end) {
  return {skeleton.Bone(side + upper), skeleton.Bone(side + lower), skeleton.Bone(side + end)};
}

// Turns a bone that faces one way; returns which way it faces then.
Vector3 LookAt(Transform* bone, const Vector3& facing, const Transform& body, const LookGoal& goal,
               float share) {
  const float weight = Clamp01(goal.weight * share);
  if (!bone || weight == 0) return facing;
  const Vector3 wanted = Normalized(goal.position - bone->Position());
  const float mostDegrees = 180 * (1 - Clamp01(goal.clampWeight));
  const Vector3 seen = RotateTowards(body.Forward(), wanted, mostDegrees);
  const Quaternion turn = Slerp(Quaternion::identity, Quaternion::FromTo(facing, seen), weight);
  bone->SetRotation(turn * bone->Rotation());
  return turn * facing;
}

}  // namespace

void Reach(const Limb& limb, const LimbGoal& goal, const Vector3& forward) {
  if (!limb || (goal.positionWeight <= 0 && goal.rotationWeight <= 0)) return;
  const Quaternion rotation = limb.end->Rotation();
  if (goal.positionWeight > 0) {
    const Vector3 root = limb.upper->Position(), joint = limb.lower->Position(),
                  end = limb.end->Position();
    const float upperLength = Distance(root, joint), lowerLength = Distance(joint, end);
    const Vector3 way = Lerp(end, goal.position, goal.positionWeight) - root;
    const Vector3 direction = Normalized(way);
    const float distance =
        std::clamp(Length(way), std::abs(upperLength - lowerLength), upperLength + lowerLength);
    if (distance <= 0 || upperLength <= 0 || direction == Vector3::zero) return;

    // The joint lies beside the way to the end, on the side where it was or is wanted.
    const Vector3 side = Lerp(joint, goal.hint, goal.hintWeight) - root;
    Vector3 out = Normalized(ProjectOnPlane(side, direction));
    if (out == Vector3::zero) out = Normalized(ProjectOnPlane(forward, direction));
    const float along =
        (upperLength * upperLength + distance * distance - lowerLength * lowerLength) /
        (2 * distance);
    const float beside = std::sqrt(std::max(upperLength * upperLength - along * along, 0.f));
    TurnTowards(*limb.upper, joint - root, direction * along + out * beside);
    TurnTowards(*limb.lower, limb.end->Position() - limb.lower->Position(),
                root + direction * distance - limb.lower->Position());
  }
  limb.end->SetRotation(Lerp(rotation, goal.rotation, goal.rotationWeight));
}

void Reach(const Skeleton& skeleton, const Transform& body, const BodyGoals& goals) {
  const auto isIdle = [](const LimbGoal& goal) {
    return goal.positionWeight <= 0 && goal.rotationWeight <= 0;
  };
  const LookGoal& look = goals.look;
  if (look.weight == 0 && isIdle(goals.leftFoot) && isIdle(goals.rightFoot) &&
      isIdle(goals.leftHand) && isIdle(goals.rightHand)) {
    return;
  }
  const Vector3 forward = body.Forward();
  Vector3 facing = LookAt(skeleton.Bone("Spine"), forward, body, look, look.bodyWeight);
  facing = LookAt(skeleton.Bone("Head"), facing, body, look, look.headWeight);
  LookAt(skeleton.Bone("LeftEye"), facing, body, look, look.eyesWeight);
  LookAt(skeleton.Bone("RightEye"), facing, body, look, look.eyesWeight);

  const auto foot = [&](const char* side) {
    return FindLimb(skeleton, side, "UpperLeg", "LowerLeg", "Foot");
  };
  const auto hand = [&](const char* side) {
    return FindLimb(skeleton, side, "UpperArm", "LowerArm", "Hand");
  };
  // Knees bend forwards, elbows backwards.
  Reach(foot("Left"), goals.leftFoot, forward);
  Reach(foot("Right"), goals.rightFoot, forward);
  Reach(hand("Left"), goals.leftHand, -forward);
  Reach(hand("Right"), goals.rightHand, -forward);
}

}  // namespace engine
