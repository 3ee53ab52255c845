#pragma once
#include <string>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/scene/Types.h"

namespace zevrin::avatar {

/// Whether a watched state plays, and whether the animator is on its way there.
struct WatchedState {
  bool active = false;
  bool transiting = false;
};

struct AnimationStateReflection : WatchedState {
  std::string name;  // of a state, or its path
  engine::Event<> onStateEnter, onStateExit, onStateTransition;
};
BOOST_DESCRIBE_STRUCT(AnimationStateReflection, (),
                      (name, onStateEnter, onStateExit, onStateTransition))

struct AnimationStateGroup : WatchedState {
  std::string tag;  // of its states
  engine::Event<> onGroupEnter, onGroupExit, onGroupTransition;
};
BOOST_DESCRIBE_STRUCT(AnimationStateGroup, (), (tag, onGroupEnter, onGroupExit, onGroupTransition))

/// Watches its object's animator and raises events when states, or groups of them, begin to play,
/// end, and come next.
class AnimatorStateEvents : public engine::Component {
 public:
  int animationLayers = 0;  // the last layer that is watched; below 0: none
  std::vector<AnimationStateReflection> states;
  std::vector<AnimationStateGroup> groups;

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Ref<engine::Animator> animator_;
};
BOOST_DESCRIBE_STRUCT(AnimatorStateEvents, (), (animationLayers, states, groups))

}  // namespace zevrin::avatar
