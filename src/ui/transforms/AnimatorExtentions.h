#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/animation/Animator.h"

namespace zevrin::ui::transforms {

void SetBoolTrue(engine::Animator& animator, const std::string& paramName);
void SetBoolFalse(engine::Animator& animator, const std::string& paramName);

/// Lets scene events set the flags of its object's animator. Without one nothing happens.
class AnimatorExt : public engine::Component {
 public:
  void SetBoolTrue(const std::string& paramName);
  void SetBoolFalse(const std::string& paramName);
  void ToggleBool(const std::string& paramName);
};
BOOST_DESCRIBE_STRUCT(AnimatorExt, (), (SetBoolTrue, SetBoolFalse, ToggleBool))

/// Also binds the animator anew when the object's children change. One that has moved elsewhere, as
/// onto a bone, stays where it is in the world while the body goes back to rest.
class AnimatorExtention : public AnimatorExt {
 public:
  bool rebindOnChildrenChange = true;

 protected:
  void WhenStarted() override;
  void WhenChildrenChanged() override;

 private:
  engine::Ref<engine::Animator> animator;
  std::vector<engine::Ref<engine::Transform>> children;
};
BOOST_DESCRIBE_STRUCT(AnimatorExtention, (AnimatorExt), (rebindOnChildrenChange))

/// Lets the animator of its object go on where it was when that is activated again.
class SaveAnimatorState : public engine::Component {
 protected:
  void WhenStarted() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  engine::Ref<engine::Animator> _animator;
  std::vector<engine::AnimatorStateInfo> _stateInfoByLayer;
  std::vector<engine::AnimatorParameter> _parameterValues;
};

/// The first time, its state begins anywhere in its round: so that many don't move in step.
class RandomizeAnimationCycleOffset : public engine::StateBehaviour {
 public:
  void WhenEntered(engine::Animator& animator, const engine::AnimatorStateInfo& state,
                   int layer) override;

 private:
  bool _hasRandomized = false;
};

}  // namespace zevrin::ui::transforms
