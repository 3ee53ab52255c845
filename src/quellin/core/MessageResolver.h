#pragma once
#include <vector>

#include "quellin/core/IEntityRegistry.h"
#include "quellin/foundation/EntityMessages.h"

namespace quellin::core {

/// Decides whether a received command or input can be delivered now: its entity and all that it
/// refers to are known, and a command for the state authority finds it here.
class MessageResolver {
 public:
  explicit MessageResolver(const IEntityRegistry& entityRegistry)
      : entityRegistry_(entityRegistry) {}

  bool IsResolvable(const IEntityCommand& command);
  bool IsResolvable(const IEntityInput& input) { return AreEntitiesKnown(input); }

 private:
  bool AreEntitiesKnown(const IEntityMessage& message);

  const IEntityRegistry& entityRegistry_;
  std::vector<Entity> refs_;  // scratch
};

}  // namespace quellin::core
