#pragma once
#include <string>

#include "engine/animation/Animator.h"

namespace zevrin::avatar {

/// Keeps its object where a bone of a human model is.
class HumanoidBoneAttachment : public engine::Component {
 public:
  std::string humanBodyBone = "Hips";
  engine::Ref<engine::Animator> animator;
  engine::Vector3 positionOffset;  // in the world's axes
  engine::Vector3 rotationOffset;  // degrees
  bool applyPosition = false;
  bool applyRotation = false;

 protected:
  void EachFrameLate() override;
};
BOOST_DESCRIBE_STRUCT(HumanoidBoneAttachment, (),
                      (humanBodyBone, animator, positionOffset, rotationOffset, applyPosition,
                       applyRotation))

}  // namespace zevrin::avatar
