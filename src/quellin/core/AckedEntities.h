#pragma once
#include <cstdint>
#include <vector>

#include "quellin/core/EntityMap.h"
#include "quellin/foundation/EntityUpdates.h"
#include "quellin/foundation/Signal.h"

namespace quellin::core {

/// What the server is known to have: which entities, and which of their components.
class AckedEntities {
 public:
  Signal<Entity> OnEntityAcked;  // something that was sent about it has arrived

  /// The server itself has told of the entity. It may have components that this client never sent.
  void AddReceived(const Entity& entity) { entities_[entity].isReceived = true; }
  void Remove(const Entity& entity) { entities_.Remove(entity); }
  void Clear() { entities_.Clear(); }

  /// An update has arrived at the server.
  void Acknowledge(const Entity& entity, const OutgoingEntityUpdate& update);

  bool Contains(const Entity& entity) const { return entities_.Contains(entity); }
  bool MayHaveComponent(const Entity& entity, std::uint32_t componentType) const;

 private:
  struct Known {
    bool isReceived = false;
    std::vector<std::uint32_t> components;  // that this client sent
  };
  EntityMap<Known> entities_;
};

}  // namespace quellin::core
