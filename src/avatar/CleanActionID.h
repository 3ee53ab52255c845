#pragma once
#include <boost/describe/class.hpp>

#include "engine/animation/Animator.h"

namespace zevrin::avatar {

/// Ends the gesture of an avatar when a state of its animator begins or ends.
class CleanActionID : public engine::StateBehaviour {
 public:
  bool cleanOnStateEnter = false;
  bool cleanOnStateExit = false;

  using State = engine::AnimatorStateInfo;
  void WhenEntered(engine::Animator& animator, const State&, int) override {
    if (cleanOnStateEnter) animator.SetInteger("ActionID", 0);
  }
  void WhenLeft(engine::Animator& animator, const State&, int) override {
    if (cleanOnStateExit) animator.SetInteger("ActionID", 0);
  }
};
BOOST_DESCRIBE_STRUCT(CleanActionID, (), (cleanOnStateEnter, cleanOnStateExit))

}  // namespace zevrin::avatar
