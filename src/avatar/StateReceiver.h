#pragma once
#include "avatar/IStateEventsReceiver.h"
#include "ui/CustomEventsListener.h"

namespace zevrin::avatar {

/// Raises events when states of its object's animator begin and end. Of a broadcaster "Wave" it
/// knows the names "Wave", "WaveEnter", "OnEnterWave", "OnEnterWaveEnter" and "OnExitWaveExit".
class StateReceiver : public ui::CustomEventsListener, public IStateEventsReceiver {
 public:
  void OnBehaviourEnter(engine::Animator& animator, const State& state, int layer,
                        const std::string& name) override;
  void OnBehaviourExit(engine::Animator& animator, const State& state, int layer,
                       const std::string& name) override;
};
BOOST_DESCRIBE_STRUCT(StateReceiver, (ui::CustomEventsListener), ())

}  // namespace zevrin::avatar
