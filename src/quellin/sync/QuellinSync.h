#pragma once
#include <boost/describe/class.hpp>
#include <exception>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/scene/Event.h"
#include "engine/scene/SceneObject.h"
#include "quellin/bindings/ToolkitArchetype.h"
#include "quellin/sync/CommandsHandler.h"
#include "quellin/sync/IQuellinBridge.h"
#include "quellin/sync/QuellinBridgeStore.h"
#include "quellin/sync/QuellinSyncConfig.h"
#include "quellin/sync/QuellinSyncUpdater.h"
#include "quellin/sync/SyncAuthority.h"
#include "quellin/sync/SyncDeparture.h"
#include "quellin/sync/SyncParent.h"
#include "quellin/sync/SyncPlace.h"
#include "quellin/sync/SyncSettings.h"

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
  std::vector<bindings::BindingSettings> bindings;
  SimulationType simulationType = SimulationType::ClientSide;
  LifetimeType lifetimeType = LifetimeType::SessionBased;
  AuthorityTransferConfig authorityTransferConfig = AuthorityTransferConfig::Default;
  bool approveAuthorityTransferRequests = true;  // unless a listener or handler answers
  OrphanedBehavior orphanedBehavior = OrphanedBehavior::DoNothing;
  UniquenessType uniquenessType = UniquenessType::AllowDuplicates;
  UniqueObjectReplacementStrategy replacementStrategy = UniqueObjectReplacementStrategy::Replace;
  UnsyncedNetworkEntityPriority unsyncedEntityPriority = UnsyncedNetworkEntityPriority::AssetId;
  bool preserveChildren = false;  // networked objects below this one outlive it
  bool isGlobal = false;          // there for everybody, however far away
  bool ridesParent = false;       // goes along with its networked parent, but doesn't hang on it
  InterpolationLoop interpolationLocation = InterpolationLoop::Update;
  RigidbodyMode rigidbodyUpdateMode = RigidbodyMode::Direct;
  FloatingOriginMode floatingOriginMode = FloatingOriginMode::DontMoveWithFloatingOrigin;
  FloatingOriginMode floatingOriginParentedMode = FloatingOriginMode::MoveWithFloatingOrigin;
  std::string synchronizationChannel{Channel::Default.name};
  std::string quellinTag;
  std::string quellinUUID;        // of a unique object
  std::string sceneInstanceUUID;  // the same, for this copy in a scene
  std::string assetVersion;       // a note of the tool that wrote the file
  bindings::ToolkitArchetype archetype;

  AuthorityTransferType AuthorityTransfer() const { return MapToType(authorityTransferConfig); }
  /// Also what outlives its maker's connection: by its id he finds it again.
  bool IsUnique() const {
    return uniquenessType == UniquenessType::NoDuplicates ||
           lifetimeType == LifetimeType::Persistent;
  }

  // Its life in the network.
  using Event = engine::Event<engine::Ref<QuellinSync>>;
  Event OnBeforeNetworkedInstantiation;  // it has its entity, but no values yet
  Event OnNetworkedInstantiation;
  Event OnNetworkedDestruction;
  Event OnNetworkedParentChanged;  // the new parent

  // This client comes to decide over the object, or no longer does.
  engine::Event<> OnStateAuthority, OnInputAuthority;
  engine::Event<> OnStateRemote, OnInputRemote;
  engine::Event<> OnAuthTransferComplete;  // all that was to say has been said
  engine::Event<> OnInputSimulatorConnected;
  engine::Event<AuthorityType> OnAuthorityRequestRejected;
  /// Somebody else wants authority that this client has. One listener answers.
  engine::Event<const AuthorityRequest&, engine::Ref<QuellinSync>> OnAuthorityRequest;
  /// Answers at once, where nobody listens to that: whether the other client gets it.
  std::function<bool(ClientID requester, AuthorityType, QuellinSync&)> OnAuthorityRequested;

  /// Octets that somebody hands to the object's listeners, past its table of commands.
  Signal<engine::Object*, std::span<const std::uint8_t>> NetworkCommandReceived;
  void OnNetworkCommandReceived(engine::Object* sender, std::span<const std::uint8_t> data) {
    NetworkCommandReceived.Raise(sender, data);
  }

  // The body is moved by whoever listens, see RigidbodyMode::Manual.
  engine::Event<engine::Vector3> OnRigidbody3DPositionUpdate;
  engine::Event<engine::Quaternion> OnRigidbody3DRotationUpdate;
  engine::Event<engine::Vector2> OnRigidbody2DPositionUpdate;
  engine::Event<float> OnRigidbody2DRotationUpdate;  // degrees about z
  /// The object has kept its place in the world while the floating origin moved: its position less
  /// that way, and its position.
  engine::Event<engine::Vector3, engine::Vector3> OnFloatingOriginShifted;

  /// None until the object has joined.
  const std::shared_ptr<NetworkEntityState>& EntityState() const { return entityState_; }
  // An object without an entity is this client's own.
  bool HasStateAuthority() const { return !entityState_ || entityState_->HasStateAuthority(); }
  bool HasInputAuthority() const override {
    return !entityState_ || entityState_->HasInputAuthority();
  }
  bool IsOrphaned() const { return entityState_ && entityState_->isOrphaned; }

  // Answer whether it can be: the events tell when it is. Persistent objects can be left to others,
  // and adopted when nobody has authority.
  bool RequestAuthority(AuthorityType authorityType);
  bool TransferAuthority(ClientID to, AuthorityType authorityType);
  bool AbandonAuthority();
  bool Adopt();
  /// Until it is put down, it goes with whoever has made it.
  void SetJustMade(bool isJustMade) { departure.SetJustMade(isJustMade); }

  /// Chooses an object's bridge in place of its scene. May answer none.
  static inline QuellinBridgeStore::Resolver<QuellinSync> BridgeResolve;
  /// Takes part, or will when its bridge is connected.
  bool IsBeingSynced() const;
  IQuellinBridge* QuellinBridge() const { return bridge_.Get(); }
  QuellinSyncUpdater* Updater() const { return updater_.get(); }  // none before it takes part

  const QuellinSyncBaked* BakedScript() const { return bakedScript_; }
  const std::vector<std::unique_ptr<bindings::Binding>>& Bindings() const { return bindings_; }

  // The first binding of a value that fits, or none.

  /// Of a class, PositionBinding or ValueBinding<int> say; and for a member of that name, if given.
  template <class T>
  T* GetBakedValueBinding(std::string_view name = {}) const {
    for (const auto& binding : bindings_) {
      auto* found = dynamic_cast<T*>(binding.get());
      if (found && (name.empty() || binding->Name() == name)) return found;
    }
    return nullptr;
  }
  template <class T>
  T* FindBinding() const {
    return GetBakedValueBinding<T>();
  }
  /// For a member of a component of exactly this class.
  bindings::Binding* TryGetBinding(const std::type_info& componentType,
                                   std::string_view name) const;
  bindings::Binding* TryGetBindingByGuid(std::string_view guid) const;
  bindings::Binding* GetBindingForDescriptor(const bindings::Descriptor& descriptor,
                                             engine::Component& component) const;

  /// Lets a further member replicate, once the object has been created. None when it does already;
  /// and, with an error, when the template's table has no free row for it.
  bindings::Binding* AddBinding(engine::Component& component,
                                const bindings::Descriptor& descriptor);
  /// Answers whether there was one.
  bool RemoveBinding(engine::Component& component, const bindings::Descriptor& descriptor);

  IQuellinInput* Input() const { return input_.Get(); }
  engine::Rigidbody* Body() const { return body_.Get(); }
  const Logger& logger() const { return logger_; }

  // The sides of its life that are classes of their own.
  CommandsHandler commands{*this};
  SyncAuthority authority{*this};
  SyncPlace place{*this};
  SyncParent parent{*this};
  SyncDeparture departure{*this};

  // For those and for the managers.

  /// Its entity comes with that of a template around it.
  bool isChildFromSyncGroup = false;
  bool wasTemplateLoaded = false;  // for it; released when it goes

  /// Raises one of its events. What a listener throws is logged.
  template <class... Args, class... Values>
  void Raise(std::string_view name, engine::Event<Args...>& event, Values... values) {
    try {
      event.Raise(values...);
    } catch (...) {
      HandleException(name, std::current_exception());
    }
  }
  void HandleException(std::string_view function, const std::exception_ptr& exception) const;

  /// Forgets where values were on their way to. They may jump to what arrived last.
  void ResetInterpolation(bool setToLastSamples);
  bool IsResettingInterpolation() const { return resettingInterpolation_; }
  void SetObservedLodLevel(std::uint32_t level);
  /// The object's name tells whether others decide over it.
  void ConstructObjectName();

  /// Finds its bridge and joins, unless it has.
  void Initialize();
  void ResetBridge();
  void ClearEntityState();
  void DropUpdater() { updater_.reset(); }

  // For its bindings.
  bool HasParentWithQuellinSync() const override;
  engine::Vector3 GetQuellinPosition() const override { return place.Position(); }
  engine::Quaternion GetQuellinRotation() const override { return place.Rotation(); }
  engine::Vector3 GetQuellinLocalScale() const override { return GetTransform().LocalScale(); }
  void SetQuellinPosition(const engine::Vector3& position) override { place.SetPosition(position); }
  void SetQuellinRotation(const engine::Quaternion& value) override { place.SetRotation(value); }
  void SetQuellinLocalScale(const engine::Vector3& scale) override {
    GetTransform().SetLocalScale(scale);
  }
  Entity EngineObjectToEntityId(const engine::SceneObject* object) const override;
  engine::SceneObject* EntityIdToEngineObject(Entity entity) const override;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override { departure.HandleDisabled(); }
  void WhenDestroyed() override { departure.HandleDestroyed(); }

 private:
  void BakeBindings();
  void BakeBinding(const bindings::BindingSettings& settings);
  template <class Test>
  bindings::Binding* FirstBinding(Test test) const;
  bool ConnectToBridge();
  void HandleConnected();
  void Join();
  void Take(std::shared_ptr<NetworkEntityState> state);
  void ValidateSyncProperties();
  void ValidateClientConnection();
  void HandleAuthorityChanged(const AuthorityType& before, const AuthorityType& now);

  const QuellinSyncBaked* bakedScript_ = nullptr;
  std::vector<std::unique_ptr<bindings::Binding>> bindings_;
  engine::Ref<IQuellinInput> input_;
  engine::Ref<engine::Rigidbody> body_;
  engine::Ref<IQuellinBridge> bridge_;
  std::unique_ptr<QuellinSyncUpdater, engine::Expiring> updater_;
  std::shared_ptr<NetworkEntityState> entityState_;
  Logger logger_;
  bool resettingInterpolation_ = false;
};
BOOST_DESCRIBE_STRUCT(
    QuellinSync, (),
    (quellinSyncConfig, bakedScriptType, bindings, simulationType, lifetimeType,
     authorityTransferConfig, approveAuthorityTransferRequests, orphanedBehavior, uniquenessType,
     replacementStrategy, unsyncedEntityPriority, preserveChildren, isGlobal, ridesParent,
     interpolationLocation, rigidbodyUpdateMode, floatingOriginMode, floatingOriginParentedMode,
     synchronizationChannel, quellinTag, quellinUUID, sceneInstanceUUID, assetVersion, archetype,
     OnBeforeNetworkedInstantiation, OnNetworkedInstantiation, OnNetworkedDestruction,
     OnNetworkedParentChanged, OnStateAuthority, OnInputAuthority, OnStateRemote, OnInputRemote,
     OnAuthTransferComplete, OnInputSimulatorConnected, OnAuthorityRequestRejected,
     OnAuthorityRequest, OnRigidbody3DPositionUpdate, OnRigidbody3DRotationUpdate,
     OnRigidbody2DPositionUpdate, OnRigidbody2DRotationUpdate, OnFloatingOriginShifted,
     RequestAuthority, AbandonAuthority, Adopt, SetJustMade))

}  // namespace quellin::sync
