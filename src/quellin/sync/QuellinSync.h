#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Event.h"
#include "quellin/bindings/ToolkitArchetype.h"
#include "quellin/sync/AuthorityRequest.h"
#include "quellin/sync/CommandsHandler.h"
#include "quellin/sync/IQuellinBridge.h"
#include "quellin/sync/QuellinSyncConfig.h"
#include "quellin/sync/QuellinSyncUpdater.h"
#include "quellin/sync/SyncAuthority.h"
#include "quellin/sync/SyncDeparture.h"
#include "quellin/sync/SyncParent.h"
#include "quellin/sync/SyncPlace.h"

namespace engine {
class Rigidbody;
}

namespace quellin::sync {

class IQuellinInput;
struct QuellinSyncBaked;

/// Makes a scene object a networked one: everybody in the room has it, and the members of its
/// scripts that its bindings name are the same for all. One client decides over it, the others
/// follow.
///
/// It joins when it is enabled and its scene's bridge is connected; from then on it has an entity.
class QuellinSync : public QuellinBehaviour, public bindings::INetworkedObject {
 public:
  QuellinSync();
  ~QuellinSync() override;

  // What the template says.
  engine::Ref<sync::QuellinSyncConfig> quellinSyncConfig;
  std::string bakedScriptType;  // its table of members and commands, see QuellinSyncBaked
  std::vector<bindings::BindingSettings> storedBindings;
  SimulationType simulationType = SimulationType::ClientSide;
  LifetimeType lifetimeType = LifetimeType::SessionBased;
  AuthorityTransferConfig authorityTransferConfig = AuthorityTransferConfig::Default;
  bool approveAuthorityTransferRequests = true;  // unless somebody listens to them
  OrphanedBehavior orphanedBehavior = OrphanedBehavior::DoNothing;
  UniquenessType uniquenessType = UniquenessType::AllowDuplicates;
  UniqueObjectReplacementStrategy replacementStrategy = UniqueObjectReplacementStrategy::Replace;
  UnsyncedNetworkEntityPriority unsyncedEntityPriority = UnsyncedNetworkEntityPriority::AssetId;
  bool preserveChildren = false;  // networked objects below this one outlive it
  RigidbodyMode rigidbodyUpdateMode = RigidbodyMode::Direct;
  FloatingOriginMode floatingOriginMode = FloatingOriginMode::DontMoveWithFloatingOrigin;
  FloatingOriginMode floatingOriginParentedMode = FloatingOriginMode::MoveWithFloatingOrigin;
  std::string synchronizationChannel = "Default";  // a Channel's name
  std::string quellinTag;
  std::string quellinUUID;        // of a unique object
  std::string sceneInstanceUUID;  // the same, for this copy in a scene
  bindings::ToolkitArchetype archetype;

  InterpolationLoop InterpolationLocation() const { return interpolationLocation_; }
  void SetInterpolationLocation(InterpolationLoop location);
  AuthorityTransferType AuthorityTransfer() const { return MapToType(authorityTransferConfig); }

  // Its life in the network.
  engine::Event<engine::Ref<QuellinSync>> OnBeforeNetworkedInstantiation;  // no values yet
  engine::Event<engine::Ref<QuellinSync>> OnNetworkedInstantiation;
  engine::Event<engine::Ref<QuellinSync>> OnNetworkedDestruction;
  engine::Event<engine::Ref<QuellinSync>> OnNetworkedParentChanged;  // the new parent

  // This client comes to decide over the object, or no longer does.
  engine::Event<> OnStateAuthority, OnInputAuthority;
  engine::Event<> OnStateRemote, OnInputRemote;
  engine::Event<> OnAuthTransferComplete;  // all that was to say has been said
  engine::Event<> OnInputSimulatorConnected;
  engine::Event<AuthorityType> OnAuthorityRequestRejected;

  // Manual bodies are moved by whoever listens.
  engine::Event<engine::Vector3> OnRigidbody3DPositionUpdate;
  engine::Event<engine::Quaternion> OnRigidbody3DRotationUpdate;

  /// None until the object has joined.
  const std::shared_ptr<NetworkEntityState>& EntityState() const { return entityState_; }
  bool IsSynchronizedWithNetwork() const { return entityState_ != nullptr; }
  // An object without an entity is this client's own.
  bool HasStateAuthority() const { return !entityState_ || entityState_->HasStateAuthority(); }
  bool HasInputAuthority() const override {
    return !entityState_ || entityState_->HasInputAuthority();
  }
  bool IsOrphaned() const { return entityState_ && entityState_->isOrphaned; }
  bool IsUnique() const { return uniquenessType == UniquenessType::NoDuplicates; }
  /// Takes part, or will when its bridge is connected.
  bool IsBeingSynced() const;

  IQuellinBridge* QuellinBridge() const { return bridge_.Get(); }
  QuellinSyncUpdater* Updater() const { return updater_.get(); }  // none before it takes part
  const QuellinSyncBaked* BakedScript() const { return baked_; }
  IQuellinInput* Input() const { return input_.Get(); }
  engine::Rigidbody* Body() const { return body_.Get(); }
  const Logger& logger() const { return logger_; }
  const std::vector<std::unique_ptr<bindings::Binding>>& Bindings() const { return bindings_; }

  // The sides of its life that are classes of their own.
  CommandsHandler commands{*this};
  SyncAuthority authority{*this};
  SyncPlace place{*this};
  SyncParent parent{*this};
  SyncDeparture departure{*this};

  /// Forgets where values were on their way to; they may jump to what arrived last.
  void ResetInterpolation(bool setToLastSamples);
  bool IsResettingInterpolation() const { return resettingInterpolation_; }
  void SetObservedLodLevel(std::uint32_t level);

  /// The entity's name shows that others decide over it.
  void ConstructObjectName();

  // For its bindings.
  bool HasParentWithQuellinSync() const override;
  engine::Vector3 GetQuellinPosition() const override { return place.Position(); }
  engine::Quaternion GetQuellinRotation() const override { return place.Rotation(); }
  engine::Vector3 GetQuellinLocalScale() const override;
  void SetQuellinPosition(const engine::Vector3& position) override { place.SetPosition(position); }
  void SetQuellinRotation(const engine::Quaternion& value) override { place.SetRotation(value); }
  void SetQuellinLocalScale(const engine::Vector3& scale) override;
  Entity EngineObjectToEntityId(const engine::SceneObject* object) const override;
  engine::SceneObject* EntityIdToEngineObject(Entity entity) const override;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;
  void WhenDestroyed() override;

 private:
  friend SyncDeparture;

  InterpolationLoop interpolationLocation_ = InterpolationLoop::Update;
  std::vector<std::unique_ptr<bindings::Binding>> bindings_;
  const QuellinSyncBaked* baked_ = nullptr;
  engine::Ref<IQuellinInput> input_;
  engine::Ref<engine::Rigidbody> body_;
  engine::Ref<IQuellinBridge> bridge_;
  std::unique_ptr<QuellinSyncUpdater> updater_;
  std::shared_ptr<NetworkEntityState> entityState_;
  Logger logger_;
  bool resettingInterpolation_ = false;
};

}  // namespace quellin::sync
