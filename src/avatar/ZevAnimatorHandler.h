#pragma once
#include "avatar/AnimatorStatesHandler.h"

namespace zevrin::avatar {

/// Tells the animator which gesture the avatar plays, and lets its right arm point where the player
/// looks. On the object of the animator; the arm needs inverse kinematics on the second layer.
class ZevAnimatorHandler : public engine::Component {
 public:
  float lerpSpeed = 2;          // how fast the arm follows, per second
  float maxPointingAngle = 45;  // degrees aside; farther it doesn't point
  float handIKWeight = 0.2f;
  float handIKRotationWeight = 0.2f;
  float rotationWeightMod = 0.5f;  // the arm's share of the turn
  engine::Quaternion additionalRotation = engine::Quaternion::identity;  // of the hand

  /// A new avatar starts with its gesture only after a second, when its animator has settled.
  void SetActionID(int id);
  void SetPointing(bool isPointing) { isPointing_ = isPointing; }

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  void Point(engine::Animator* animator, int layer);

  engine::Ref<engine::Animator> animator_;
  engine::Ref<AnimatorStatesHandler> states_;
  double createdAt_ = 0;
  bool hasSettled_ = false;
  int actionId_ = 0;
  bool isPointing_ = false;
  engine::Vector3 handPosition_;  // in the model's space
  float handWeight_ = 0;
  float handRotationWeight_ = 0;
};
BOOST_DESCRIBE_STRUCT(ZevAnimatorHandler, (),
                      (lerpSpeed, maxPointingAngle, handIKWeight, handIKRotationWeight,
                       rotationWeightMod, additionalRotation, SetActionID, SetPointing))

}  // namespace zevrin::avatar
