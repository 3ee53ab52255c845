/*
 * Late in each frame, takes over the named bone's position, rotation or both, with the offsets.
 */
#include "avatar/HumanoidBoneAttachment.h"

namespace zevrin::avatar {

using engine::Quaternion;

void HumanoidBoneAttachment::EachFrameLate() {
  const engine::Ref<engine::Transform> bone = animator->Bone(humanBodyBone);
  if (applyPosition) GetTransform().SetPosition(bone->Position() + positionOffset);
  if (applyRotation) {
    // On the right, so it turns about the bone's axes.
    GetTransform().SetRotation(bone->Rotation() * Quaternion::Euler(rotationOffset));
  }
}

}  // namespace zevrin::avatar
