#pragma once
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/math/Quaternion.h"
#include "engine/scene/Scene.h"
#include "quellin/core/IClient.h"
#include "quellin/sync/SpawnInfo.h"

namespace quellin::sync {

class QuellinSyncConfig;

/// Reads and makes the components that every schema begins with. Through them the replication
/// server learns where an entity is, what it is a copy of, whose child it is and who wants to see
/// it.
class Impl {
 public:
  /// What a new entity consists of, but for the values of the object's members.
  static std::vector<ComponentData> CreateInitialComponents(const QuellinSync& sync,
                                                            std::string_view uniqueId,
                                                            bool isFromGroup,
                                                            AbsoluteSimulationFrame frame);
  /// What object a new entity asks for in a scene; none for one that has no object.
  static std::optional<SpawnInfo> GetSpawnInfo(const IncomingEntityUpdate& update,
                                               engine::Scene scene, const Logger& logger);

  /// What it is a copy of; none, too, when that is unknown in the scene.
  static QuellinSyncConfig* FindTemplate(const IncomingEntityUpdate& update, engine::Scene scene);

  /// The server tells which queries of this client it has answered.
  struct QuerySynced {
    bool live;
    bool global;
  };
  static std::optional<QuerySynced> ReceiveInternalCommand(IEntityCommand& command);

  static ComponentData CreateConnectedEntityUpdateInternal(Entity parent,
                                                           const engine::Vector3& position,
                                                           const engine::Quaternion& rotation,
                                                           const engine::Vector3& scale,
                                                           AbsoluteSimulationFrame frame);
  static ComponentData CreateConnectionSceneUpdateInternal(std::uint32_t scene,
                                                           AbsoluteSimulationFrame frame);

  // Send a component of an entity, or remove it.
  static void UpdateTag(core::IClient& client, const Entity& entity, std::string_view tag,
                        AbsoluteSimulationFrame frame);
  static void RemoveTag(core::IClient& client, const Entity& entity);
  static void UpdateLiveQuery(core::IClient& client, const Entity& entity, float radius,
                              float buffer, const engine::Vector3& position,
                              AbsoluteSimulationFrame frame);
  static void RemoveLiveQuery(core::IClient& client, const Entity& entity);
  static void AddGlobalQuery(core::IClient& client, const Entity& entity);
  static void RemoveGlobalQuery(core::IClient& client, const Entity& entity);
  static void UpdateTagQuery(core::IClient& client, const Entity& entity, std::string_view tag,
                             AbsoluteSimulationFrame frame);
  static void RemoveTagQuery(core::IClient& client, const Entity& entity);
};

}  // namespace quellin::sync
