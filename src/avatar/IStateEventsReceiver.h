#pragma once
#include <string>

#include "engine/animation/StateBehaviour.h"

namespace zevrin::avatar {

/// Implemented by a component that wants to hear, from the StateBroadcasters of its object's
/// animator, what the animator's states do. Each says by what name.
class IStateEventsReceiver {
 public:
  virtual ~IStateEventsReceiver() = default;

  using State = engine::AnimatorStateInfo;
  virtual void OnBehaviourEnter(engine::Animator&, const State&, int /*layer*/,
                                const std::string& /*name*/) {}
  virtual void OnBehaviourUpdate(engine::Animator&, const State&, int /*layer*/,
                                 const std::string& /*name*/) {}
  virtual void OnBehaviourExit(engine::Animator&, const State&, int /*layer*/,
                               const std::string& /*name*/) {}
  virtual void OnBehaviourMove(engine::Animator&, const State&, int /*layer*/,
                               const std::string& /*name*/) {}
  virtual void OnBehaviourIK(engine::Animator&, const State&, int /*layer*/,
                             const std::string& /*name*/) {}
};

}  // namespace zevrin::avatar
