#pragma once
#include <memory>
#include <string>

#include "quellin/bridge/QuellinClientConnectionManager.h"
#include "quellin/sync/IEntitiesManager.h"

namespace quellin::bridge {

class QuellinBridge;
using sync::InterpolationLoop;
using sync::NetworkEntityState;

/// Keeps entities and networked objects together. It makes the objects that others' entities ask
/// for and the entities of this client's objects, and hands on what arrives for them.
class EntitiesManager final : public sync::IEntitiesManager {
 public:
  explicit EntitiesManager(QuellinBridge& bridge);
  ~EntitiesManager();

  Joined SyncNetworkEntityState(QuellinSync& sync) override;
  void ApplyDelayedUpdates(const Entity& entity) override;
  void ApplyDelayedCommands(const Entity& entity) override;
  void DestroyAuthorityNetworkEntityState(const NetworkEntityState& state) override;
  void UpdateInterpolationLoopConfig(QuellinSync& sync, InterpolationLoop newLocation) override;
  const Entities& NetworkEntities() const override { return networkEntities_; }
  bool HasUnsyncedEntity(std::string_view uniqueId) const override;

  /// This client's own connection, once it has arrived.
  const Entity& ConnectionEntityID() const { return connectionEntityID_; }

 private:
  QuellinBridge& bridge_;
  Entities networkEntities_;
  Entity connectionEntityID_;
};

}  // namespace quellin::bridge
