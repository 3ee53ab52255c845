#include "avatar/StateReceiver.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

void StateReceiver::OnBehaviourEnter(engine::Animator&, const State&, int,
                                     const std::string& name) {
  invokeCustomEvent(name);
  invokeCustomEvent(name + "Enter");
}

void StateReceiver::OnBehaviourExit(engine::Animator&, const State&, int, const std::string& name) {
  invokeCustomEvent(name + "Exit");
}

void StateReceiver::invokeCustomEvent(const std::string& name) {
  const auto found = std::ranges::find(customEvents, name, &EngineEventExposed::name);
  Invoke(static_cast<std::size_t>(found - customEvents.begin()));
}

void StateReceiver::invokeCustomEventN(int index) {
  if (index >= 0) Invoke(static_cast<std::size_t>(index));
}

void StateReceiver::Invoke(std::size_t index) {
  if (index >= customEvents.size()) return;
  engine::LogInfo(Owner().name + " Invoke custom event " + customEvents[index].name, this);
  customEvents[index].action.Raise();
}

}  // namespace zevrin::avatar
