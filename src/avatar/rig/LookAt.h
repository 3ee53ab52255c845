#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "avatar/rig/HumanoidIK.h"
#include "engine/physics/Contacts.h"

namespace zevrin::avatar::rig {

/// Turns the head of a human model towards a target, with some of the body and the eyes.
class HumanoidLookAt : public HumanoidIK {
 public:
  engine::Vector3 lookAtWeights{0.2f, 0.6f, 1};  // of body, head and eyes
  engine::Vector3 lookAtOffset;                  // from the target, in the world's axes
  float clampWeight = 0.5f;                      // see LookGoal
  float lookAtSpeed = 1;                         // how fast it turns there, a second
  // In degrees. These limit signed angles: to the left and up, not to the right and down.
  float YawMaxAngle = 145;
  float PitchMaxAngle = 90;
  float lookDistance = 1000;

  /// None changes nothing.
  void SetLookAtTarget(engine::Ref<engine::Transform> target);
  void SetLookAtTargetGO(engine::Ref<engine::SceneObject> target);
  void ResetLookAtTarget();

 protected:
  void WhenStarted() override;
  void SetGoals(engine::BodyGoals& goals, float seconds) override;

 private:
  engine::Vector3 LookDirection(const engine::Vector3& head) const;
  bool IsWithinLimits(const engine::Vector3& direction) const;

  engine::Ref<engine::Transform> lookAtTarget_;
  engine::Vector3 headLocalPos_;
  float weight_ = 0;
};
BOOST_DESCRIBE_STRUCT(HumanoidLookAt, (),
                      (lookAtWeights, lookAtOffset, clampWeight, lookAtSpeed, YawMaxAngle,
                       PitchMaxAngle, lookDistance, SetLookAtTarget, SetLookAtTargetGO,
                       ResetLookAtTarget))

/// Marks what is worth a look, at or below an object with a collider.
class LookAtTarget : public engine::Component {};

/// Knows what is worth a look within the trigger on its object.
class LookAtTrigger : public engine::Component, public engine::TriggerListener {
 public:
  engine::Event<engine::Ref<engine::Transform>> OnLookAtTargetEntered;
  engine::Event<engine::Ref<engine::Transform>> OnLookAtTargetExited;
  engine::Event<engine::Ref<engine::Transform>> onClosestTargetChanged;  // may be none
  engine::Event<> onLostAllTargets;

  /// None if there is none. Of two that are as near, the one that came first.
  LookAtTarget* GetClosestTarget(const engine::Vector3& fromPosition) const;
  LookAtTarget* GetFirstTarget();
  LookAtTarget* GetLatestTarget();

  void WhenTriggerEntered(engine::Collider& other) override;
  void WhenTriggerLeft(engine::Collider& other) override;

 protected:
  void EachFrame() override;

 private:
  void DropDestroyed() { std::erase(currentTargets_, nullptr); }

  std::vector<engine::Ref<LookAtTarget>> currentTargets_;  // as they came
  engine::Ref<LookAtTarget> closestTarget_;
  bool hasClosest_ = false;  // as was told; that one may have gone since
};
BOOST_DESCRIBE_STRUCT(LookAtTrigger, (),
                      (OnLookAtTargetEntered, OnLookAtTargetExited, onClosestTargetChanged,
                       onLostAllTargets))

/// Lets the AnimatorStatesHandler on its object look towards whoever sees the main camera's
/// picture.
class LookToCamera : public engine::Component {
 protected:
  void EachFrame() override;
};

}  // namespace zevrin::avatar::rig
