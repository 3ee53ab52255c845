#pragma once
#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"

namespace zevrin::avatar {

/// Keeps the feet of a human model on uneven ground: each foot goes to the ground below it and
/// takes its slope, and the model sinks below its parent until the lower foot can reach. On the
/// object of the animator, whose base layer needs inverse kinematics. It switches itself off and on
/// by the messages of jumps, landings and climbs.
class HumanoidFootPlacement : public engine::Component {
 public:
  bool active = true;
  float customTranslation = 0;      // metres that feet stand higher
  float bodyTranslationSpeed = 10;  // how fast the model sinks and rises, per second
  float footTranslationSpeed = 10;
  float footRadius = 0.1f;
  float maxDown = 0.4f;                            // metres below a foot
  float maxUp = 0.9f;                              // and above it
  float maxFootAngle = 30;                         // degrees
  engine::Vector3 kneeLocalOffset{0, 0.5f, 0.5f};  // from the foot to where the knee points
  float kneeHintWeight = 0.5f;
  engine::LayerMask collisionMask;             // what counts as ground
  engine::Vector3 leftFootAdditionalRotation;  // degrees
  engine::Vector3 rightFootAdditionalRotation;
  engine::Event<bool> leftFootDownEvent;
  engine::Event<bool> rightFootDownEvent;
  bool useTranslation = true;
  bool useRotation = true;

  void SwitchFootPlacement();
  void EnableFootplacement() { active = true; }
  void DisableFootplacement();

  // For those who know when a foot comes down, by the clips' events for instance.
  float leftFootDistance = 0;  // from the ground; only for the log
  float rightFootDistance = 0;
  bool IsLeftFootDown() const { return left_.isDown; }
  void SetLeftFootDown(bool isDown);
  bool IsRightFootDown() const { return right_.isDown; }
  void SetRightFootDown(bool isDown);

  // Messages.
  void OnJump() { active = false; }
  void OnExitLanding() { active = true; }
  void OnClimbing(bool isClimbing) { isClimbing_ = isClimbing; }
  void OnGrounded(bool isGrounded);

 protected:
  void WhenStarted() override;
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  struct Foot {
    engine::Ref<engine::Transform> bone;
    bool hasGround = false;
    float rise = 0;              // of the ground above the model
    engine::Vector3 ground;      // where it was last found
    engine::Vector3 normal;      // follows that of the ground
    engine::Vector3 goal;        // in the parent's space
    engine::Vector3 smoothGoal;  // follows it up and down
    float weight = 0;
    bool isDown = false;
  };

  void PlaceFeet(engine::Animator* animator, int layer);
  void FindGround(Foot& foot, float seconds) const;
  void Follow(Foot& foot, float seconds) const;
  void Reach(const Foot& foot, const engine::Vector3& additionalRotation,
             engine::LimbGoal& goal) const;
  void SinkTo(const Foot& lower);
  void SetDown(Foot& foot, bool isDown, const char* name, float distance);

  Foot left_, right_;
  engine::Ref<engine::Transform> parent_;
  bool isGrounded_ = false;
  bool isClimbing_ = false;
  float originalTranslation_ = 0;  // the height of the model below its parent
  float bodyTranslation_ = 0;      // the one it goes to
  engine::Vector3 localPosition_;
};
BOOST_DESCRIBE_STRUCT(HumanoidFootPlacement, (),
                      (active, customTranslation, bodyTranslationSpeed, footTranslationSpeed,
                       footRadius, maxDown, maxUp, maxFootAngle, kneeLocalOffset, kneeHintWeight,
                       collisionMask, leftFootAdditionalRotation, rightFootAdditionalRotation,
                       leftFootDownEvent, rightFootDownEvent, useTranslation, useRotation,
                       SwitchFootPlacement, EnableFootplacement, DisableFootplacement, OnJump,
                       OnExitLanding, OnClimbing, OnGrounded))

}  // namespace zevrin::avatar
