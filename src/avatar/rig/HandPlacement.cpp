/*
 * Sets the goals of both hands whenever HumanoidIK asks for them. One class feels for a wall by
 * ray, puts each hand at the point of the wall nearest its shoulder and fades its weight; the
 * other copies the poses of its targets. The wall's directions and each hand's last goal outlive
 * the call, so a hand can let go gradually once the wall is gone.
 */
#include "avatar/rig/HandPlacement.h"

#include "avatar/AnimatorStatesHandler.h"
#include "avatar/rig/ModelHand.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar::rig {

using namespace engine;

namespace {

constexpr float kFadeRate = 5;  // a second

LimbGoal GoalAt(const Vector3& position, const Quaternion& rotation, float weight) {
  return {.position = position,
          .positionWeight = weight,
          .rotation = rotation,
          .rotationWeight = weight};
}

}  // namespace

void HumanoidHandPlacement::SetGoals(BodyGoals& goals, float seconds) {
  const auto wall = FindWall();
  // Without a wall both directions keep their last values, which the fading hands still use. For a
  // normal of (0, 0, -1), aside_ is (1, 0, 0), and 100 degrees turn the fingers to about (0, 0.98,
  // 0.17): up, and a little into the wall.
  if (wall) {
    aside_ = Cross(wall->normal, Vector3::up);
    fingers_ = Quaternion::AngleAxis(handsAngle, aside_) * wall->normal;
  }
  goals.leftHand = Place(left_, leftArmRootLocal, wall, kFadeRate * seconds);
  goals.leftHand.rotation = Lay("LeftHand", aside_);
  goals.rightHand = Place(right_, rightArmRootLocal, wall, kFadeRate * seconds);
  goals.rightHand.rotation = Lay("RightHand", -aside_);
}

Quaternion HumanoidHandPlacement::Lay(const char* hand, const Vector3& thumb) const {
  const Quaternion wanted = Quaternion::LookRotation(fingers_, thumb);
  const Transform* bone = animator_->Bone(hand);
  // Models differ in the axes of their hand bones, so the lie of this one's fingers is taken out:
  // the result times that lie gives `wanted`.
  return bone ? wanted * Inverse(LieOfFingers(*bone)) : wanted;
}

std::optional<CastHit> HumanoidHandPlacement::FindWall() const {
  const Transform& model = GetTransform();
  const Ref states = Owner().Get<AnimatorStatesHandler>();
  const float radius = characterControllerRadius;
  const Vector3 origin =
      model.Position() + model.Up() * charHeight - states->LookDirOnGround() * radius;
  for (const CastHit& hit : Physics::RaycastAll(origin, model.Forward(), charHeight + radius,
                                                {collisionMask, Triggers::Ignored})) {
    // At least 0.5 means that the wall faces the model to within 60 degrees.
    const bool facesIt = Dot(-hit.normal, model.Forward()) >= 0.5f;
    if (facesIt && hit.distance <= 3 * radius && hit.collider->Owner().tag != "Player") return hit;
  }
  return {};
}

LimbGoal HumanoidHandPlacement::Place(Hand& hand, const Vector3& armRoot,
                                      const std::optional<CastHit>& wall, float step) const {
  const Transform& model = GetTransform();
  const Vector3 shoulder = model.ToWorldPoint(armRoot);
  std::optional<Vector3> target;
  if (wall) {
    target = wall->point + ProjectOnPlane(shoulder - wall->point, wall->normal) +
             wall->normal * normalOffset;
  }
  // With frames of 0.02 s the step is 0.1: the weight rises evenly to 1 in ten frames, but falls
  // by a tenth of what is left, 1, 0.9, 0.81.
  if (target && Distance(*target, shoulder) < handBlockDistance) {
    hand = {model.ToLocalPoint(*target), Clamp01(hand.weight + step)};
  } else {
    hand.weight = Lerp(hand.weight, 0, step);
  }
  // The rotation is a blank that SetGoals fills in right after.
  return GoalAt(model.ToWorldPoint(hand.goal), {}, hand.weight);
}

void HumanoidTargetHandPlacement::SetGoals(BodyGoals& goals, float) {
  const auto pin = [](LimbGoal& hand, const Ref<Transform>& target) {
    if (target) hand = GoalAt(target->Position(), target->Rotation(), 1);
  };
  pin(goals.leftHand, leftHandTarget);
  pin(goals.rightHand, rightHandTarget);
}

}  // namespace zevrin::avatar::rig
