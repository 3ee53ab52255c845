#pragma once
#include <boost/describe/class.hpp>
#include <optional>

#include "avatar/rig/HumanoidIK.h"
#include "engine/physics/Physics.h"

namespace zevrin::avatar::rig {

/// Puts both hands against a wall that the model stands close before. It needs the model's
/// AnimatorStatesHandler beside it. Lengths are metres.
class HumanoidHandPlacement : public HumanoidIK {
 public:
  engine::LayerMask collisionMask{1};  // what counts as a wall
  // The shoulders, in the model's space.
  engine::Vector3 leftArmRootLocal{-0.25f, 0.9f, 0};
  engine::Vector3 rightArmRootLocal{0.25f, 0.9f, 0};
  float handBlockDistance = 0.3f;  // how far from its shoulder a hand reaches out
  float charHeight = 1.34f;        // where it feels for a wall
  float normalOffset = 0.05f;      // between hand and wall
  float handsAngle = 100;          // degrees by which the fingers are turned from the wall's normal
  float characterControllerRadius = 0.3f;

 protected:
  void SetGoals(engine::BodyGoals& goals, float seconds) override;

 private:
  struct Hand {
    engine::Vector3 goal;  // in the model's space; it stays while the hand lets go
    float weight = 0;
  };

  std::optional<engine::CastHit> FindWall() const;
  engine::LimbGoal Place(Hand& hand, const engine::Vector3& armRoot,
                         const std::optional<engine::CastHit>& wall, float step) const;

  /// How a hand is turned whose palm lies on the wall.
  engine::Quaternion Lay(const char* hand, const engine::Vector3& thumb) const;

  Hand left_, right_;
  engine::Vector3 fingers_ = engine::Vector3::up;   // where they point
  engine::Vector3 aside_ = engine::Vector3::right;  // along the wall, to the right
};
BOOST_DESCRIBE_STRUCT(HumanoidHandPlacement, (),
                      (collisionMask, leftArmRootLocal, rightArmRootLocal, handBlockDistance,
                       charHeight, normalOffset, handsAngle, characterControllerRadius))

/// Pins hands to objects. One without a target moves with the rest of the body.
class HumanoidTargetHandPlacement : public HumanoidIK {
 public:
  engine::Ref<engine::Transform> leftHandTarget, rightHandTarget;

 protected:
  void SetGoals(engine::BodyGoals& goals, float seconds) override;
};
BOOST_DESCRIBE_STRUCT(HumanoidTargetHandPlacement, (), (leftHandTarget, rightHandTarget))

}  // namespace zevrin::avatar::rig
