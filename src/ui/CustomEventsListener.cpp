/*
 * Raises events from a list, found by name or by number; both ways end in the same range check.
 */
#include "ui/CustomEventsListener.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::ui {

void CustomEventsListener::invokeCustomEvent(const std::string& name) {
  const auto found = std::ranges::find(customEvents, name, &EngineEventExposed::name);
  // Without a match the number equals the list's size, which that check turns away.
  invokeCustomEventN(static_cast<int>(found - customEvents.begin()));
}

void CustomEventsListener::invokeCustomEventN(int index) {
  if (index < 0 || index >= std::ssize(customEvents)) return;
  auto& [name, action] = customEvents[static_cast<std::size_t>(index)];
  engine::LogInfo(Owner().name + " Invoke custom event " + name, this);
  action.Raise();
}

}  // namespace zevrin::ui
