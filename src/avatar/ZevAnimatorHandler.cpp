/*
 * Sends the gesture number to the animator and steers the right hand's goal towards where the
 * player looks. SetActionID() and SetPointing() store what is wanted; EachFrame() delivers the
 * first gesture late, and Point() runs from the animator's inverse kinematics callback, which only
 * a humanoid gets.
 */
#include "avatar/ZevAnimatorHandler.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

using namespace engine;

void ZevAnimatorHandler::WhenCreated() {
  createdAt_ = Clock::Now();
  animator_ = Owner().Get<Animator>();
  states_ = Owner().Get<AnimatorStatesHandler>();
  if (animator_->IsHuman()) {
    animator_->OnInverseKinematics.Add(this, &ZevAnimatorHandler::Point);
  } else {
    LogWarning(animator_->Describe() + " is not Humanoid! Disable " + Describe(), this);
    SetEnabled(false);
  }
}

void ZevAnimatorHandler::EachFrame() {
  if (hasSettled_ || Clock::Now() <= createdAt_ + 1) return;
  hasSettled_ = true;
  // Delivers the last number set while waiting, or 0 if there was none.
  SetActionID(actionId_);
}

void ZevAnimatorHandler::SetActionID(int id) {
  actionId_ = id;
  if (hasSettled_) animator_->SetInteger("ActionID", id);
}

void ZevAnimatorHandler::Point(Animator* animator, int layer) {
  if (layer != 1) return;
  if (animator->IsSlowed() && !isPointing_) {
    // Drops the weights at once instead of fading them, so that later pointing starts from zero.
    handWeight_ = handRotationWeight_ = 0;
    return animator->SetBool("isPointing", false);
  }
  const Transform& model = GetTransform();
  const Quaternion& look = states_->lookRot;
  Vector3 turn = EulerAngles(Inverse(model.Rotation()) * look);
  // Brings the angle to -180 to 180, so 300 becomes -60 and compares properly with the limit.
  turn.y = DeltaAngle(0, turn.y);
  const bool points = isPointing_ && std::abs(turn.y) <= maxPointingAngle;
  animator->SetBool("isPointing", points);
  // With the default values, a turn of 30 moves the arm by 15 degrees, and -60 is clamped to -45
  // and gives -22.5.
  turn.y = rotationWeightMod * std::clamp(turn.y, -maxPointingAngle, maxPointingAngle);

  const Transform* upperArm = animator->Bone("RightUpperArm");
  const Transform* rightHand = animator->Bone("RightHand");
  if (!upperArm || !rightHand) return;  // a model need not be a whole body
  const Vector3 shoulder = upperArm->Position();
  const Vector3 hand = rightHand->Position();
  const Vector3 arm = model.ToLocalPoint(hand) - model.ToLocalPoint(shoulder);
  const Vector3 wanted =
      model.ToLocalPoint(shoulder + model.Rotation() * Quaternion::Euler(turn) * arm);

  const float share = lerpSpeed * static_cast<float>(Clock::Delta());
  // Smoothed in the model's space, so the hand doesn't lag behind when the avatar itself moves.
  handPosition_ = Lerp(handPosition_, wanted, share);
  // When pointing ends, the weight fades to 0 and the arm sinks back gradually.
  handWeight_ = Lerp(handWeight_, points ? handIKWeight : 0, share);
  handRotationWeight_ = Lerp(handRotationWeight_, points ? handIKRotationWeight : 0, share);
  LimbGoal& goal = animator->Goals(layer).rightHand;
  goal.position = model.ToWorldPoint(handPosition_);
  goal.positionWeight = handWeight_;
  goal.rotation = look * additionalRotation;
  goal.rotationWeight = handRotationWeight_;
}

}  // namespace zevrin::avatar
