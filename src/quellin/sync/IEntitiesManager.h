#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>

#include "quellin/core/EntityMap.h"
#include "quellin/foundation/Channel.h"
#include "quellin/foundation/ComponentUpdates.h"
#include "quellin/sync/NetworkEntityState.h"

namespace quellin::sync {

/// Which entity each networked object of a bridge stands for.
class IEntitiesManager {
 public:
  using Entities = core::EntityMap<std::shared_ptr<NetworkEntityState>>;

  /// What an object becomes when it joins the network.
  struct Joined {
    std::shared_ptr<NetworkEntityState> state;  // none: it has no entity
    bool mustBeDisabled = false;                // only the server may have such an object

    // Of an entity that others had made already.
    std::optional<ComponentUpdates> updates;
    std::optional<std::uint32_t> lod;
    std::optional<ChannelID> channel;
  };

  /// Finds the entity that waits for this object, or makes a new one.
  virtual Joined SyncNetworkEntityState(QuellinSync& sync) = 0;
  // What arrived before the object was there.
  virtual void ApplyDelayedUpdates(const Entity& entity) = 0;
  virtual void ApplyDelayedCommands(const Entity& entity) = 0;

  /// Forgets the entity, and ends it for everybody when this client decides over it.
  virtual void DestroyAuthorityNetworkEntityState(const NetworkEntityState& state) = 0;
  /// The object goes, but its entity stays. Another one that has its id may stand for that later.
  virtual void LeaveBehind(QuellinSync& sync) = 0;

  /// Those that an object stands for. Whoever lets objects do something meanwhile walks a copy.
  virtual const Entities& NetworkEntities() const = 0;
  /// Whether an entity with this unique id waits for its object.
  virtual bool HasUnsyncedEntity(std::string_view uniqueId) const = 0;
  /// An object of this client's own goes. Where somebody else looks after its entity, or does so
  /// after an outage, that ends once this client has it back.
  virtual void EndOnceBack(const QuellinSync& sync) = 0;

  /// None when no object stands for the entity.
  std::shared_ptr<NetworkEntityState> GetNetworkEntityStateForEntity(const Entity& entity) const {
    const auto* found = NetworkEntities().Find(entity);
    return found ? *found : nullptr;
  }

 protected:
  ~IEntitiesManager() = default;
};

}  // namespace quellin::sync
