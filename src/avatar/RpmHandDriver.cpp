/*
 * Drives the hand's bones from tracked joint poses and hands them back to the animator when
 * tracking stops. Setup finds the model's bones by path and records them in
 * jointTransformReferences; JointLocalPoses runs parallel to that list, index by index. Joint
 * updates only fill the poses, and ApplyPoses() writes them to the bones late in the frame.
 * Tracking changes merely set a flag, which ApplyPoses() compares with the last one it acted on.
 */
#include "avatar/RpmHandDriver.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

using engine::LogInfo, engine::LogWarning;
using engine::Transform;

namespace {

struct JointPath {
  HandJoint joint;
  std::string path;  // below the hand bone
};

/// Older models have neither a palm nor the bones within it.
std::vector<JointPath> JointPaths(const std::string& side, bool hasPalm) {
  std::vector<JointPath> paths;
  if (hasPalm) paths.push_back({HandJoint::Palm, side + "Palm"});
  // Counts along the HandJoint values, which therefore have to follow Palm finger by finger in the
  // order below, with four bones for the thumb and five for the others.
  int joint = static_cast<int>(HandJoint::Palm);
  for (const std::string finger : {"Thumb", "Index", "Middle", "Ring", "Pinky"}) {
    std::string path;
    for (int bone = finger == "Thumb" ? 1 : 0; bone <= 4; ++bone) {
      ++joint;
      // The joint is counted before it is skipped, so Index1 is Palm + 6 with or without a palm.
      if (bone == 0 && !hasPalm) continue;
      if (!path.empty()) path += '/';
      // Each path goes on from the bone before: without a palm, "LeftHandIndex1" and then
      // "LeftHandIndex1/LeftHandIndex2".
      path += side + "Hand" + finger + std::to_string(bone);
      paths.push_back({static_cast<HandJoint>(joint), path});
    }
  }
  return paths;
}

}  // namespace

void RpmHandDriver::WhenCreated() {
  if (handTrackingEvents) {
    // The present state is read as well, because the event is only heard from here on.
    handIsTracked_ = handTrackingEvents->IsTracked();
    handTrackingEvents->trackingChanged.Add(this, &RpmHandDriver::WhenTrackingChanged);
    handTrackingEvents->jointsUpdated.Add(this, &RpmHandDriver::FollowJoints);
  }
  if (!handBone) return;
  SetBoneReferences();
  InvokeInitializeFromSerializedReferences();
}

void RpmHandDriver::SetupFromBone(engine::Ref<Transform> bone) {
  handBone = bone;
  if (bone) {
    LogInfo("[RpmHandDriver] Setting up RPM Hand Driver for " + bone->Owner().name);
    // Undoes what EachFrame() does to a driver without a hand bone.
    SetEnabled(true);
    Owner().SetActive(true);
  }
  SetBoneReferences();
  InvokeInitializeFromSerializedReferences();
}

void RpmHandDriver::SetBoneReferences() {
  jointTransformReferences.clear();
  if (!handBone) {
    return LogWarning("[RpmHandDriver] Hand bone is null, so clear references", this);
  }
  const bool hasPalm = handBone->Find("LeftPalm") || handBone->Find("RightPalm");
  // A bone whose name lacks "LeftHand" counts as a right hand.
  const bool isLeft = handBone->Owner().name.find("LeftHand") != std::string::npos;
  for (const auto& [joint, path] : JointPaths(isLeft ? "Left" : "Right", hasPalm)) {
    if (auto* bone = handBone->Find(path)) {
      // The rest pose is the one the bone has at this moment, and PutBonesBack() returns to it.
      jointTransformReferences.push_back(
          {joint, bone, {bone->LocalPosition(), bone->LocalRotation()}});
    } else {
      LogWarning("[RpmHandDriver] Joint transform not found: " + path, this);
    }
  }
}

void RpmHandDriver::InvokeInitializeFromSerializedReferences() {
  JointLocalPoses.clear();
  for (const auto& [joint, bone, atRest] : jointTransformReferences) {
    // An empty reference still gets a pose, so that both lists keep the same indices.
    JointLocalPoses.push_back(bone ? engine::Pose{bone->LocalPosition(), bone->LocalRotation()}
                                   : engine::Pose{});
  }
}

void RpmHandDriver::FollowJoints() {
  const TrackedHand& hand = handTrackingEvents->Hand();
  const auto& joints = jointTransformReferences;
  JointLocalPoses.resize(joints.size());
  for (std::size_t i = 0; i < joints.size(); ++i) {
    // The joints of a finger follow each other; its first one hangs on the wrist.
    const bool goesOn = i > 0 && joints[i].bone && joints[i - 1].bone == joints[i].bone->Parent();
    // Palm and Index0 both lie directly below the hand bone, so Index0 is measured from the wrist
    // and not from the palm before it in the list.
    const engine::Pose& above = hand[goesOn ? joints[i - 1].joint : HandJoint::Wrist];
    const engine::Pose& pose = hand[joints[i].joint];
    // Undoing the upper joint's rotation turns both the offset and the rotation into its space,
    // which is what the bones' local values need.
    const engine::Quaternion back = Inverse(above.rotation);
    JointLocalPoses[i] = {back * (pose.position - above.position), back * pose.rotation};
  }
}

void RpmHandDriver::OnEnableOverride() {
  InvokeInitializeFromSerializedReferences();
  handIsTracked_ = true;
}

engine::Animator* RpmHandDriver::animator() const {
  return handBone ? handBone->Owner().Get<engine::Animator>() : nullptr;
}

void RpmHandDriver::EnableAnimator(bool b) {
  auto* found = animator();
  if (!found) return;
  if (!b) {
    LogInfo("[RpmHandDriver] " + Owner().name + " disabling Animator on " + handBone->Owner().name +
            " to control bones");
  }
  found->SetEnabled(b);
}

void RpmHandDriver::EachFrame() {
  if (handBone) return;
  LogWarning("[RpmHandDriver] " + Describe() + " hand bone is null, so disabling", this);
  SetEnabled(false);
  Owner().SetActive(false);
}

// The animator doesn't move them, and turns them from where it first finds them.
void RpmHandDriver::PutBonesBack() {
  for (const auto& [joint, bone, atRest] : jointTransformReferences) {
    if (!bone) continue;
    bone->SetLocalPosition(atRest.position);
    bone->SetLocalRotation(atRest.rotation);
  }
}

void RpmHandDriver::ApplyPoses() {
  // Only a change touches the animator, so a hand that was never tracked leaves it as it is.
  if (handIsTracked_ != handWasTracked_) {
    handWasTracked_ = handIsTracked_;
    // The animator has to be off while tracked, or both would move the same bones.
    EnableAnimator(!handIsTracked_);
    if (!handIsTracked_) PutBonesBack();
  }
  if (!handIsTracked_) return;
  // Others may write the poses too, so the lists can differ in length; surplus entries are
  // ignored.
  const std::size_t count = std::min(jointTransformReferences.size(), JointLocalPoses.size());
  for (std::size_t i = 0; i < count; ++i) {
    const auto& bone = jointTransformReferences[i].bone;
    if (!bone) continue;
    bone->SetLocalPosition(JointLocalPoses[i].position);
    bone->SetLocalRotation(JointLocalPoses[i].rotation);
  }
}

}  // namespace zevrin::avatar
