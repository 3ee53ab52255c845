/*
 * Logs an asset's message, followed by the event's argument as text.
 */
#include "world/props/SharedAssets.h"

#include "engine/core/Console.h"

namespace zevrin::world::props {

using namespace engine;

void AtomActionLog::Do(const Value& argument) const {
  const auto* object = argument.Exactly<Ref<Object>>();
  // An empty object reference counts as missing too, not just a none value.
  const bool isMissing = argument.IsNone() || (object && !*object);
  LogInfo("[AtomActionLog] " + logMessage + (isMissing ? "" : " " + argument.ToText()));
}

}  // namespace zevrin::world::props
