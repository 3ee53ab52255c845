#pragma once
#include "engine/animation/Animator.h"
#include "engine/scene/Types.h"

namespace zevrin::player::input {

/// Keeps its object at the head of a human body, without turning it.
class SnapToHeadBehaviour : public engine::Component {
 public:
  engine::Ref<engine::Animator> animator;
  engine::Vector3 offset;  // in the head's axes

  /// Not while the animator doesn't run.
  void SnapToHumanoidHead();

 protected:
  void EachFrameLate() override { SnapToHumanoidHead(); }
};
BOOST_DESCRIBE_STRUCT(SnapToHeadBehaviour, (), (animator, offset, SnapToHumanoidHead))

}  // namespace zevrin::player::input
