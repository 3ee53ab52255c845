/*
 * Lets a model's hand copy the finger poses of the built-in hand although their bones have other
 * axes. The constructor notes the pose at rest and fromLeader_, the turn from the leader's axes
 * into the model's; Follow then turns each bone to point as the leader's joint does.
 */
#include "avatar/rig/ModelHand.h"

#include "avatar/rig/BonePaths.h"

namespace zevrin::avatar::rig {

using namespace engine;

Quaternion LieOfFingers(const Transform& hand) {
  const auto knuckle = [&](const char* finger) {
    const auto* bone = FindPathOrChild(hand, hand.Owner().name + finger + "1");
    return bone ? hand.ToLocalPoint(bone->Position()) : Vector3();
  };
  return Quaternion::LookRotation(knuckle("Middle") + knuckle("Ring"),
                                  knuckle("Index") - knuckle("Pinky"));
}

ModelHand::ModelHand(const RpmHandDriver& leader, Transform& hand)
    : hand_(&hand),
      leader_(leader.handBone),
      fromLeader_(LieOfFingers(hand) * Inverse(LieOfFingers(*leader_))) {
  const auto& joints = leader.jointTransformReferences;
  for (std::size_t i = 1; i < joints.size(); ++i) {
    const auto& joint = joints[i - 1].bone;
    if (joints[i].bone->Parent() != joint) continue;  // a finger ends there
    auto* bone = FindPathOrChild(hand, joint->Owner().name);
    const Quaternion atRest = bone ? Inverse(hand.Rotation()) * bone->Rotation() : Quaternion();
    // Listed even if the model lacks the bone, since Follow needs this joint's turn for those
    // further out.
    bones_.push_back(
        {bone, joint, joints[i].bone, fromLeader_ * joints[i].atRest.position, atRest});
  }
}

void ModelHand::Follow(const HumanoidTargetHandPlacement* pins) const {
  if (pins && pins->IsEnabled()) {
    const bool isLeft = hand_->Owner().name.starts_with("Left");
    const auto& pin = isLeft ? pins->leftHandTarget : pins->rightHandTarget;
    // The pin is meant for the built-in hand, so the turn between the two hands is taken out.
    if (pin) hand_->SetRotation(pin->Rotation() * Inverse(fromLeader_));
  }
  const Quaternion fromWorld = fromLeader_ * Inverse(leader_->Rotation());
  Quaternion turn;
  for (const Bone& each : bones_) {
    if (each.leader->Parent() == leader_) turn = Quaternion::identity;
    const Vector3 way = fromWorld * (each.next->Position() - each.leader->Position());
    // The turn builds up along a finger: with the first joint bent by 30 degrees and the next by
    // 20 more, it is 30, then 50. This needs the joints in order from the hand outwards.
    turn = Quaternion::FromTo(turn * each.wayAtRest, way) * turn;
    if (each.bone) each.bone->SetRotation(hand_->Rotation() * turn * each.atRest);
  }
}

}  // namespace zevrin::avatar::rig
