#pragma once
#include "engine/animation/Animator.h"

namespace zevrin::avatar::rig {

/// Sets goals of the base layer of the animator on its object, while it is switched on. That layer
/// must ask for inverse kinematics.
class HumanoidIK : public engine::Component {
 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
  virtual void SetGoals(engine::BodyGoals& goals, float seconds) = 0;

  engine::Ref<engine::Animator> animator_;

 private:
  void WhenAsked(engine::Animator* animator, int layer);
};

/// Only marks a model.
class HumanoidIKHelpers : public engine::Component {};

}  // namespace zevrin::avatar::rig
