#pragma once
#include <boost/describe/class.hpp>

#include "avatar/IStateEventsReceiver.h"
#include "engine/core/Ref.h"

namespace zevrin::avatar {

/// Tells the animator's object by name what a state of it does. "Landing" sends the messages
/// "OnEnterLanding" and "OnExitLanding"; the object's first IStateEventsReceiver hears more.
class StateBroadcaster : public engine::StateBehaviour {
 public:
  std::string behaviourName;

  using State = engine::AnimatorStateInfo;
  void WhenEntered(engine::Animator& animator, const State& state, int layer) override;
  void EachFrame(engine::Animator& animator, const State& state, int layer) override;
  void WhenLeft(engine::Animator& animator, const State& state, int layer) override;
  void WhenMoving(engine::Animator& animator, const State& state, int layer) override;
  void WhenInverseKinematics(engine::Animator& animator, const State& state, int layer) override;

 private:
  engine::Ref<IStateEventsReceiver> receiver_;
};
BOOST_DESCRIBE_STRUCT(StateBroadcaster, (), (behaviourName))

}  // namespace zevrin::avatar
