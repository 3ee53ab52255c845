#pragma once
#include <string_view>

#include "engine/scene/Transform.h"

namespace engine {

class Skeleton;

/// Where a hand or foot is to go in the world, each with a weight from 0 to 1.
struct LimbGoal {
  Vector3 position;
  float positionWeight = 0;
  Quaternion rotation = Quaternion::identity;
  float rotationWeight = 0;
  Vector3 hint;  // the elbow or knee points there
  float hintWeight = 0;
};

/// What the body looks at. Spine, head and eyes each turn by their share of the weight.
struct LookGoal {
  Vector3 position;
  float weight = 0;
  float bodyWeight = 0;
  float headWeight = 1;
  float eyesWeight = 0;
  float clampWeight = 0.5f;  // 0: they turn as far as it takes, 1: not at all
};

struct BodyGoals {
  LimbGoal leftFoot, rightFoot, leftHand, rightHand;
  LookGoal look;
};

/// Three joints of an arm or leg.
struct Limb {
  Transform* upper = nullptr;
  Transform* lower = nullptr;
  Transform* end = nullptr;

  explicit operator bool() const { return upper && lower && end; }
};

/// Bends a limb so that its end comes to its goal, or as near as its length allows. The end keeps
/// its rotation where the goal has none. A straight limb bends towards `forward`.
void Reach(const Limb& limb, const LimbGoal& goal, const Vector3& forward);

/// Moves a human body towards its goals. Bones that it does not have are left out.
void Reach(const Skeleton& skeleton, const Transform& body, const BodyGoals& goals);

/// The bones that Reach() turns.
inline constexpr std::string_view kReachingBones[] = {
    "Spine",    "Head",          "LeftEye",       "RightEye",  "LeftUpperArm", "LeftLowerArm",
    "LeftHand", "RightUpperArm", "RightLowerArm", "RightHand", "LeftUpperLeg", "LeftLowerLeg",
    "LeftFoot", "RightUpperLeg", "RightLowerLeg", "RightFoot"};

}  // namespace engine
