/*
 * While the component is enabled, listens for the animator's request for inverse kinematics, and
 * for layer 0 lets the derived class's SetGoals fill in the goals, given the frame's seconds.
 */
#include "avatar/rig/HumanoidIK.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar::rig {

void HumanoidIK::WhenEnabled() {
  animator_ = Owner().Get<engine::Animator>();
  animator_->OnInverseKinematics.Add(this, &HumanoidIK::WhenAsked);
}

void HumanoidIK::WhenDisabled() {
  if (animator_) animator_->OnInverseKinematics.Remove(this, &HumanoidIK::WhenAsked);
}

void HumanoidIK::WhenAsked(engine::Animator* animator, int layer) {
  if (layer == 0) SetGoals(animator->Goals(), static_cast<float>(engine::Clock::Delta()));
}

}  // namespace zevrin::avatar::rig
