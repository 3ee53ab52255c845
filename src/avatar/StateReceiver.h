#pragma once
#include <vector>

#include "avatar/IStateEventsReceiver.h"
#include "engine/scene/Types.h"

namespace zevrin::avatar {

/// An event that scenes find by its name.
struct EngineEventExposed {
  std::string name;
  engine::Event<> action;
};
BOOST_DESCRIBE_STRUCT(EngineEventExposed, (), (name, action))

/// Raises events when states of its object's animator begin and end. Of a broadcaster "Wave" it
/// knows the names "Wave", "WaveEnter", "OnEnterWave", "OnEnterWaveEnter" and "OnExitWaveExit".
class StateReceiver : public engine::Component, public IStateEventsReceiver {
 public:
  std::vector<EngineEventExposed> customEvents;

  void OnBehaviourEnter(engine::Animator& animator, const State& state, int layer,
                        const std::string& name) override;
  void OnBehaviourExit(engine::Animator& animator, const State& state, int layer,
                       const std::string& name) override;

  /// The first of that name, or that place in the list. Nothing happens when there is none.
  void invokeCustomEvent(const std::string& name);
  void invokeCustomEventN(int index);

 private:
  void Invoke(std::size_t index);
};
BOOST_DESCRIBE_STRUCT(StateReceiver, (), (customEvents, invokeCustomEvent, invokeCustomEventN))

}  // namespace zevrin::avatar
