#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/loop/Task.h"
#include "quellin/bridge/FrameShare.h"
#include "quellin/bridge/ThrownAway.h"
#include "quellin/core/IClient.h"
#include "quellin/foundation/EntityMessages.h"
#include "quellin/foundation/EntityUpdates.h"
#include "quellin/foundation/Logger.h"
#include "quellin/sync/IEntitiesManager.h"
#include "quellin/sync/QuellinSyncConfig.h"
#include "quellin/sync/SpawnInfo.h"
#include "quellin/sync/SyncDeparture.h"
#include "quellin/sync/SyncSettings.h"

namespace quellin::bridge {

class QuellinBridge;
using sync::InterpolationLoop;
using sync::NetworkEntityState;
using sync::QuellinSync;

/// Keeps entities and networked objects together. It makes the objects that others' entities ask
/// for and the entities of this client's objects, hands on what arrives for them, and steps them.
///
/// An entity of somebody else waits until its template has been loaded and its parent has an
/// object. Then its object is made, which claims it while it is enabled. What arrives for the
/// entity before that is kept for the object. A frame makes only so many objects; the nearest come
/// first. Of what somebody brings in masses, most is left out. One of a template that is unknown
/// waits for a scene that brings it: others may have added that to theirs already.
class EntitiesManager final : public sync::IEntitiesManager {
 public:
  explicit EntitiesManager(QuellinBridge& bridge);

  Joined SyncNetworkEntityState(QuellinSync& sync) override;
  void ApplyDelayedUpdates(const Entity& entity) override;
  void ApplyDelayedCommands(const Entity& entity) override;
  void DestroyAuthorityNetworkEntityState(const NetworkEntityState& state) override;
  void EndOnceBack(const QuellinSync& sync) override;
  void LeaveBehind(QuellinSync& sync) override;
  const Entities& NetworkEntities() const override { return networkEntities_; }
  bool HasUnsyncedEntity(std::string_view uniqueId) const override;

  /// This client's own connection, once it has arrived.
  const Entity& ConnectionEntityID() const { return connectionEntityID_; }
  /// Keeps a command for an entity whose object is still to come. False when none will come, or
  /// when too many wait already.
  bool AddDelayedCommand(const std::shared_ptr<IEntityCommand>& command);

  /// An open scene has got further templates. What had to do without them gets its objects.
  void HearOfTemplates() { scenes_.clear(); }

  /// Before this client leaves: ends for all what it has yet to put down.
  void TakeAlong();

  // The steps of the frame.
  void RunDelayedInstantiations();
  void InterpolateBindings(InterpolationLoop loop);
  void InvokeCallbacks(InterpolationLoop loop);
  void SampleBindings(InterpolationLoop loop);
  void SyncAndSend();

 private:
  /// An entity that somebody else has made, on its way to its object.
  struct Arrival {
    EntityWithMeta meta;
    ChannelID channel;
    sync::SpawnInfo info;
  };
  /// What the object finds that claims the entity.
  struct Offer {
    std::shared_ptr<NetworkEntityState> state;
    ComponentUpdates updates;
    std::optional<std::uint32_t> lod;
    ChannelID channel;
    std::string assetId;  // of the objects that may claim it; empty: the one with its unique id

    std::optional<std::string_view> UniqueId() const {
      if (!assetId.empty() || state->quellinUUID.empty()) return {};
      return state->quellinUUID;
    }
  };

  /// Whether an object will come for an entity that has none.
  ///
  ///             | a scene opens that has its template | an object fails, or there are too many
  ///   Expected  |                                     | Ignored
  ///   Unknown   | Expected                            |
  ///   Ignored   |                                     |
  enum class Prospect { Expected, Unknown, Ignored };

  /// All that there is of an entity beside its object. An expected one waits for its template, then
  /// for its parent and its turn, then for the object that claims it. The members of a group are
  /// on offer at once.
  struct Record {
    Prospect prospect = Prospect::Expected;
    std::uint64_t number = 0;  // of several that wait alike, the lowest comes first
    std::optional<Arrival> waiting;
    std::optional<Offer> offer;
    std::optional<std::int32_t> countsAs;  // the number of its template, see Admit()

    // What has arrived meanwhile; the updates are merged into one.
    std::optional<IncomingEntityUpdate> update;
    std::vector<std::shared_ptr<IEntityCommand>> commands;
  };

  // What the server says.
  void CreateNetworkedEntity(const Entity& entity, const IncomingEntityUpdate& update);
  void UpdateNetworkedEntity(const Entity& entity, const IncomingEntityUpdate& update);
  void DestroyNetworkedEntity(Entity entity, DestroyReason reason);
  void HandleDisconnected();
  void MeetNewTemplates();
  void EndConnectionOfAll(void (sync::SyncDeparture::*step)());

  engine::Task<> LoadTemplate(Arrival arrival);
  void AddConnection(const Arrival& arrival);
  bool Admit(const Entity& entity, const sync::QuellinSyncConfig& config);
  void LeaveOut(const Entity& entity, const sync::QuellinSyncConfig& config);
  Entity ParentOf(const Arrival& arrival) const;
  bool IsParentThere(const Arrival& arrival) const;
  bool IsTurnOf(const Arrival& arrival) const;
  bool IsTimeLeft() const;
  float DistanceOf(const Arrival& arrival) const;
  void Instantiate(Arrival& arrival);
  std::shared_ptr<NetworkEntityState> MakeObject(Arrival& arrival);
  bool IsInScene(const sync::SpawnInfo& info) const;
  Record* NextWaiting();
  std::shared_ptr<NetworkEntityState> OfferOnce(const Arrival& arrival);
  void Put(Offer offer);
  void AnnounceCreated(const std::shared_ptr<NetworkEntityState>& state);
  void DestroyObject(const std::shared_ptr<NetworkEntityState>& state, DestroyReason reason);
  void DestroyDuplicate(const std::shared_ptr<NetworkEntityState>& state);
  void WarnOf(DestroyReason reason, const NetworkEntityState& state) const;
  bool HasLostMaker(const NetworkEntityState& state) const;
  void End(const NetworkEntityState& state);

  QuellinSync* FindCopy(const QuellinSync& sync) const;
  void Replace(QuellinSync& copy, const NetworkEntityState& by);
  std::optional<Offer> Claim(const QuellinSync& sync);
  AuthorityType AuthorityOver(const Entity& entity) const;
  std::shared_ptr<NetworkEntityState> CreateEntity(QuellinSync& sync, const std::string& uniqueId);
  void Map(const std::shared_ptr<NetworkEntityState>& state);
  bool Unmap(const NetworkEntityState& state);
  void Ignore(const Entity& entity);

  template <class Call>
  void ForEachObject(std::string_view function, Call call);

  QuellinBridge& bridge_;
  core::IClient& client_;
  const Logger logger_;

  Entities networkEntities_;
  core::EntityMap<Record> records_;
  std::uint64_t count_ = 0;  // of those that have waited
  Entity connectionEntityID_;
  std::vector<Entity> ended_;  // for all, but the server may not have heard of it

  bool hasLeftOut_ = false;
  int connection_ = 0;                 // entities of an earlier one mean nothing
  std::vector<engine::Scene> scenes_;  // that were open when unknown templates were last looked for

  ThrownAway thrownAway_{client_};

  FrameShare making_;
  bool isTurnAwaited_ = false;
};

}  // namespace quellin::bridge
