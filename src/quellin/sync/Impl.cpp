/*
 * Translates between a networked object and the built-in component records that describe its
 * entity. NewRecord fills outgoing records field by field, and they either go back to the caller
 * or straight to the client through Send. Read picks incoming records apart by the same field
 * positions. CreateInitialComponents and GetSpawnInfo are two ends of one path: the position,
 * asset id and unique id that the first writes are what the second looks for. Nothing is kept
 * between calls, but a schema instance must exist before a record is made.
 */
#include "quellin/sync/Impl.h"

#include <algorithm>
#include <array>

#include "quellin/bindings/ISchema.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/QuellinSyncBaked.h"
#include "quellin/sync/QuellinSyncConfigRegistry.h"

namespace quellin::sync {
namespace {

using bindings::ISchema;
using bindings::SchemaField;
using interpolation::Text, interpolation::UntypedValue;

/// A record that carries values for its first fields, all of one frame.
ComponentData NewRecord(std::uint32_t componentType, AbsoluteSimulationFrame frame,
                        std::initializer_list<UntypedValue> values) {
  const auto record = ISchema::Instance()->NewComponent(componentType);
  auto field = record->Fields().begin();
  // Values land in schema order, so callers must list them in that order and give no more than the
  // component has fields.
  for (const auto& value : values) *field++ = {value, frame};
  // One bit for each value given, from the lowest up: three values give (1 << 3) - 1 = 0b111, and
  // an empty list gives 0.
  record->fieldsMask = (1u << values.size()) - 1;
  return record;
}

// T must be exactly the type the field holds, or std::get throws. The reference points into the
// record and is good only as long as that is.
template <class T>
const T& Read(const ComponentData& record, int position) {
  const SchemaField field{record->GetComponentType(), position};
  return std::get<T>(field.In(*record).value);
}

/// Tags of an entity are parted by bars.
Text TagsText(std::string_view tag) {
  // Works on a copy, so the caller's text stays as it is: "red,blue" is sent as "red|blue".
  std::string text(tag);
  std::ranges::replace(text, ',', '|');
  return std::make_shared<const std::string>(std::move(text));
}

void Send(core::IClient& client, const Entity& entity, ComponentData record) {
  client.UpdateComponents(entity, std::array{std::move(record)});
}
void Remove(core::IClient& client, const Entity& entity, std::uint32_t componentType) {
  client.RemoveComponents(entity, std::array{componentType});
}

}  // namespace

std::vector<ComponentData> Impl::CreateInitialComponents(const QuellinSync& sync,
                                                         std::string_view uniqueId,
                                                         bool isFromGroup,
                                                         AbsoluteSimulationFrame frame) {
  std::vector<ComponentData> records;
  records.push_back(NewRecord(BuiltIn::WorldPosition, frame, {sync.GetQuellinPosition()}));
  // The config must be set by now; it is used without a check.
  const std::int32_t assetId = sync.quellinSyncConfig->GetNetworkAssetId();
  records.push_back(NewRecord(BuiltIn::AssetId, frame, {assetId, isFromGroup}));
  if (!uniqueId.empty()) {
    const Text uuid = std::make_shared<const std::string>(uniqueId);
    records.push_back(NewRecord(BuiltIn::UniqueID, frame, {uuid}));
  }
  if (sync.lifetimeType == LifetimeType::Persistent) {
    // A record without values still says something: that the entity has the component at all.
    records.push_back(NewRecord(BuiltIn::Persistence, frame, {}));
  }
  if (sync.preserveChildren) records.push_back(NewRecord(BuiltIn::PreserveChildren, frame, {}));
  const QuellinSyncBaked* baked = sync.BakedScript();
  // Either the object's own setting or the baked script's is enough.
  if (sync.isGlobal || (baked && baked->isGlobal)) {
    records.push_back(NewRecord(BuiltIn::Global, frame, {}));
  }
  if (!baked) return records;
  if (!sync.archetype.generatesArchetypeDefinition) return records;
  if (baked->archetype) {
    records.push_back(NewRecord(BuiltIn::ArchetypeComponent, frame, {*baked->archetype}));
  } else {
    // Only a warning: the entity is still made, just without its archetype record.
    sync.logger().Warning(log::Warning::ToolkitBakedSyncCreateEntityMissingArchetype,
                          TextOf("Unable to find archetype ", baked->name,
                                 " in dictionary. Please, bake manually (quellin > Bake)"));
  }
  return records;
}

std::optional<SpawnInfo> Impl::GetSpawnInfo(const IncomingEntityUpdate& update, engine::Scene scene,
                                            const Logger& logger) {
  SpawnInfo info;
  bool hasPosition = false, hasTemplate = false;
  // The order of the records matters: the AssetId case looks at info.uniqueId, which is filled
  // only if the UniqueID record came earlier.
  for (const auto& change : update.components.Updates().SortedValues()) {
    const ComponentData& record = change.data;
    switch (record->GetComponentType()) {
      case BuiltIn::WorldPosition:
        info.position = Read<engine::Vector3>(record, 0);
        hasPosition = true;
        break;
      case BuiltIn::WorldOrientation:
        info.rotation = Read<engine::Quaternion>(record, 0);
        break;
      case BuiltIn::AssetId: {
        const auto* config = FindTemplate(update, scene);
        // What has an id may be of a scene that others have added to theirs.
        if (!config && !info.uniqueId.empty()) break;
        if (!config) {
          logger.Error(
              log::Error::ToolkitSpawnInfoMissingConfigSync,
              "Can't find Sync Config for Network Asset ID: " +
                  QuellinSyncConfig::NetworkAssetIdToString(Read<std::int32_t>(record, 0)) +
                  ". Is a template with this id registered? This client may be outdated.");
          // Leaves the switch, not the loop. The remaining records are still read, and a
          // Connection among them can still make the result valid.
          break;
        }
        info.assetId = config->id;
        info.isFromGroup = Read<bool>(record, 1);
        hasTemplate = true;
        break;
      }
      case BuiltIn::ConnectedEntity:
        info.connectedEntity = Read<Entity>(record, 0);
        break;
      case BuiltIn::Connection:
        info.clientId = ClientID(Read<std::uint32_t>(record, 0));
        info.connectionType = static_cast<ConnectionType>(Read<std::int32_t>(record, 1));
        break;
      case BuiltIn::UniqueID:
        // The text is a shared pointer and may be null; the id then stays empty.
        if (const auto& uuid = Read<Text>(record, 0)) info.uniqueId = *uuid;
        break;
    }
  }
  // The object of a group's member is found by the unique id alone.
  if (info.isFromGroup && info.uniqueId.empty()) hasTemplate = info.isFromGroup = false;
  // Two kinds pass: an entity with both a position and a known template, or one with a client id,
  // which needs neither. A template without a position is not enough. The rotation may be missing
  // in both cases.
  if ((hasPosition && hasTemplate) || info.clientId) return info;
  return {};
}

QuellinSyncConfig* Impl::FindTemplate(const IncomingEntityUpdate& update, engine::Scene scene) {
  const auto* change = update.components.Updates().Find(BuiltIn::AssetId);
  if (!change) return nullptr;
  const auto id = Read<std::int32_t>(change->data, 0);
  return QuellinSyncConfigRegistry::Instance().GetFromNetworkId(id, scene);
}

std::optional<Impl::QuerySynced> Impl::ReceiveInternalCommand(IEntityCommand& command) {
  // The pointer form of the cast gives null for a command that carries no readable arguments, so
  // it ends up as none, like a command of another type.
  auto* known = dynamic_cast<bindings::ICommandArguments*>(&command);
  if (!known || command.GetComponentType() != BuiltIn::QuerySynced) return {};
  const auto arguments = known->Arguments();
  // By position: the first argument is for the live query, the second for the global one.
  return QuerySynced{std::get<bool>(arguments[0]), std::get<bool>(arguments[1])};
}

ComponentData Impl::CreateConnectedEntityUpdateInternal(Entity parent,
                                                        const engine::Vector3& position,
                                                        const engine::Quaternion& rotation,
                                                        const engine::Vector3& scale,
                                                        AbsoluteSimulationFrame frame) {
  return NewRecord(BuiltIn::ConnectedEntity, frame, {parent, position, rotation, scale});
}
ComponentData Impl::CreateConnectionSceneUpdateInternal(std::uint32_t scene,
                                                        AbsoluteSimulationFrame frame) {
  return NewRecord(BuiltIn::ConnectionScene, frame, {scene});
}

void Impl::UpdateTag(core::IClient& client, const Entity& entity, std::string_view tag,
                     AbsoluteSimulationFrame frame) {
  // Tag and TagQuery texts both go through TagsText, so a list is written the same way on both
  // sides.
  Send(client, entity, NewRecord(BuiltIn::Tag, frame, {TagsText(tag)}));
}
void Impl::RemoveTag(core::IClient& client, const Entity& entity) {
  Remove(client, entity, BuiltIn::Tag);
}

void Impl::UpdateLiveQuery(core::IClient& client, const Entity& entity, float radius, float buffer,
                           const engine::Vector3& position, AbsoluteSimulationFrame frame) {
  // The record wants the position first, unlike the parameters of this method.
  Send(client, entity, NewRecord(BuiltIn::WorldPositionQuery, frame, {position, radius, buffer}));
}
void Impl::RemoveLiveQuery(core::IClient& client, const Entity& entity) {
  Remove(client, entity, BuiltIn::WorldPositionQuery);
}

void Impl::AddGlobalQuery(core::IClient& client, const Entity& entity) {
  // The frame is stored only along with values. There are none here, so a default one does.
  Send(client, entity, NewRecord(BuiltIn::GlobalQuery, {}, {}));
}
void Impl::RemoveGlobalQuery(core::IClient& client, const Entity& entity) {
  Remove(client, entity, BuiltIn::GlobalQuery);
}

void Impl::UpdateTagQuery(core::IClient& client, const Entity& entity, std::string_view tag,
                          AbsoluteSimulationFrame frame) {
  Send(client, entity, NewRecord(BuiltIn::TagQuery, frame, {TagsText(tag)}));
}
void Impl::RemoveTagQuery(core::IClient& client, const Entity& entity) {
  Remove(client, entity, BuiltIn::TagQuery);
}

}  // namespace quellin::sync
