/*
 * Runs the connection between a scene and the replication server. WhenCreated() either hands the
 * scene to a master bridge or registers this one and builds the client with its managers, on which
 * the rest relies. The steps of the frame move data from the client into the managers and from
 * them back to the client. What the client reports comes in through the Handle methods, which pass
 * it to a manager or a networked object and raise the public events. Dispose() disconnects and
 * takes the bridge out of the loop and the store, but leaves the managers in place.
 */
#include "quellin/bridge/QuellinBridge.h"

#include <stdexcept>

#include "engine/loop/Clock.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/SceneList.h"
#include "quellin/bindings/ISchema.h"
#include "quellin/bridge/QuellinGlobalQuery.h"
#include "quellin/bridge/QuellinLoop.h"
#include "quellin/core/Stats.h"
#include "quellin/foundation/Failures.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/foundation/SimulatorUtility.h"
#include "quellin/sync/ActiveSceneScope.h"
#include "quellin/sync/Impl.h"
#include "quellin/sync/QuellinBridgeStore.h"
#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/QuellinSyncConfigRegistry.h"

namespace quellin::bridge {

using bindings::ISchema;
using sync::Impl;
using sync::QuellinBridgeStore;

namespace {
constexpr auto kException = log::Error::ToolkitBridgeException;
}

QuellinBridge::QuellinBridge() : logger_(Log::GetLogger<QuellinBridge>()) {
  relayManager_.OnError.Add(this, &QuellinBridge::HandleRelayConnectionError);
}
QuellinBridge::~QuellinBridge() = default;

QuellinBridge* QuellinBridge::Find(engine::Scene scene) {
  return dynamic_cast<QuellinBridge*>(QuellinBridgeStore::TryGetBridge(scene));
}

QuellinBridge* QuellinBridge::Find(const cloud::PlayerAccount& account) {
  return dynamic_cast<QuellinBridge*>(QuellinBridgeStore::TryGetBridge([&](IQuellinBridge& each) {
    const auto* bridge = dynamic_cast<QuellinBridge*>(&each);
    // An account without services matches no bridge, rather than one that has none either.
    return bridge && account.Services() && bridge->cloud.CloudServiceEquals(account.Services());
  }));
}

// Its life.

void QuellinBridge::WhenCreated() {
  logger_.SetContext(this);
  // This comes before the registration, so a bridge that gives its scene away has left nothing
  // behind in the store or the loop.
  if (LinkToMasterBridge()) return;
  // A space's own would lead the person to another server than the program's.
  const auto* present = Find(Owner().GetScene());
  if (engine::Foreign::Is(*this) && present && !engine::Foreign::Is(*present)) {
    return engine::Destroy(this);
  }
  QuellinBridgeStore::RegisterBridge(*this, Owner().GetScene(), mainBridge);
  // Without a schema the bridge stays registered but has no client. Connect() then logs a warning
  // and returns, and the other public calls test for the client themselves.
  if (!ISchema::Instance()) {
    logger_.Error(log::Error::ToolkitBridgeCodeNotBaked);
    return;
  }
  InitializeClient();
  cloud.SetUp().Forget();
  if (!mainBridge || !enableClientConnections) return;
  if (GetTransform().Parent()) {
    logger_.Error(log::Error::ToolkitBridgeMasterNotRoot);
  } else {
    // The scene is noted before the owner is kept across scenes. From then on InstantiationScene()
    // returns it, wherever the owner is.
    SetInstantiationScene(Owner().GetScene());
    Owner().KeepAcrossScenes();
  }
}

/// Hands this scene over to a bridge that came along from another one.
bool QuellinBridge::LinkToMasterBridge() {
  auto* master = dynamic_cast<QuellinBridge*>(QuellinBridgeStore::MasterBridge());
  // A master without a client could not serve this scene, so this bridge goes on by itself.
  if (!master || !master->Client()) return false;
  master->instantiationScene_ = Owner().GetScene();
  // SceneId() is asked of this bridge, with its own settings. The master returns the result as its
  // own id from now on, because an override goes before everything else.
  master->overrideSceneId_ = SceneId();
  if (master->IsConnected()) {
    master->SceneManager()->SetClientScene(SceneId());
  } else {
    // Without a connection there is no scene to change yet, so the id is set for the start of the
    // next one.
    master->Client()->SetInitialScene(SceneId());
  }
  engine::Destroy(this);
  return true;
}

std::uint32_t QuellinBridge::SceneId() const {
  if (overrideSceneId_) return *overrideSceneId_;
  const int number =
      useBuildIndexAsId ? engine::SceneList::NumberOf(Owner().GetScene().Name()) : -1;
  // If the scene list says 3, the id is 3. If it gives a negative number, or the build index is
  // not in use, the -1 leads to sceneIdentifier.
  return number < 0 ? sceneIdentifier : static_cast<std::uint32_t>(number);
}

void QuellinBridge::InitializeClient() {
  // The client has to exist first, since the managers below are built on it or reach it through
  // the bridge.
  if (!client_) client_ = InstantiateClient();
  clientConnections_ = std::make_unique<QuellinClientConnectionManager>(*this);
  uniquenessManager_ = std::make_unique<sync::UniquenessManager>(logger_);
  inputManager_ = std::make_unique<QuellinInputManager>(client_->NetworkTime());
  authorityManager_ = std::make_unique<sync::AuthorityManager>(*client_, *this);
  // Hears of entities and disconnections before the bridge does.
  entitiesManager_ = std::make_unique<EntitiesManager>(*this);
  floatingOriginManager_ =
      std::make_unique<FloatingOriginManager>(*client_, *entitiesManager_, logger_);
  sceneManager_ = std::make_unique<QuellinSceneManager>(*this);
  client_->SetInitialScene(enableClientConnections ? SceneId() : 0);
  client_->NetworkTime().fixedTimeStep = engine::Clock::FixedDelta();
  client_->NetworkTime().maximumDeltaTime = engine::Clock::MaximumDelta();

  client_->OnConnected.Add(this, &QuellinBridge::HandleConnected);
  client_->OnConnectionError.Add(this, &QuellinBridge::HandleConnectionError);
  client_->OnCommand.Add(this, &QuellinBridge::HandleCommand);
  client_->OnInput.Add(this, &QuellinBridge::HandleInput);
  client_->OnDisconnected.Add(this, &QuellinBridge::HandleDisconnected);
  client_->OnValidateConnectionRequest.Add(this, &QuellinBridge::HandleValidationRequest);
  // This stays last: the steps of the frame use the client and the managers without testing for
  // null.
  QuellinLoop::AddBridge(*this);
}

std::unique_ptr<core::IClient> QuellinBridge::InstantiateClient() const {
  const auto& settings = RuntimeSettings::Instance();
  TransportType transport = settings.transportType;
  if (SimulatorUtility::IsCloudSimulator()) {
    transport = SimulatorUtility::EnsureCorrectCloudSimulatorTransport(logger_, transport);
  }
  return core::GetNewClient(*ISchema::Instance(), logger_, transport,
                            settings.transportConfiguration, !settings.disableKeepAlive);
}

void QuellinBridge::WhenStarted() {
  // Without a client nothing can be connected, so there is no need to warm up the configs.
  if (client_) sync::QuellinSyncConfigRegistry::Instance().WarmUp(*this);
}

void QuellinBridge::WhenQuitting() {
  Dispose();
  // Dispose() has taken this bridge out of the store by now. The shared configs are cleaned up
  // when no other bridge is left that may use them.
  if (QuellinBridgeStore::IsEmpty()) sync::QuellinSyncConfigRegistry::Instance().CleanUp();
}

/// What it owns stays until its memory goes: objects that leave after it still ask for it.
void QuellinBridge::Dispose() {
  // Leaving comes first, while the bridge is still in the loop and the store, and it goes through
  // Disconnect() so that TakeAlong() has its turn.
  if (IsConnected()) Disconnect();
  QuellinLoop::RemoveBridge(*this);
  QuellinBridgeStore::DeregisterBridge(*this);
  cloud.Dispose();
}

engine::Scene QuellinBridge::InstantiationScene() const {
  // A default scene means that none has been set; the owner's scene serves then.
  return instantiationScene_ == engine::Scene() ? Owner().GetScene() : instantiationScene_;
}

void QuellinBridge::SetInstantiationScene(engine::Scene scene) {
  // The store holds the bridge under a scene, so it is taken out before the scene changes and
  // registered anew under the next one.
  QuellinBridgeStore::DeregisterBridge(*this);
  instantiationScene_ = scene;
  QuellinBridgeStore::RegisterBridge(*this, scene, mainBridge);
}

// Connecting.

void QuellinBridge::Connect(EndpointData endpoint, std::shared_ptr<ConnectionSettings> settings) {
  const bool isSimulator = SimulatorUtility::IsSimulator();
  Connect(std::move(endpoint), isSimulator ? ConnectionType::Simulator : ConnectionType::Client,
          false, std::move(settings));
}

void QuellinBridge::Connect(EndpointData endpoint, quellin::ConnectionType type,
                            std::shared_ptr<ConnectionSettings> settings) {
  Connect(std::move(endpoint), type, false, std::move(settings));
}

void QuellinBridge::ConnectAsHost(EndpointData endpoint,
                                  std::shared_ptr<ConnectionSettings> settings) {
  // The secret is checked before anything else, so a refused call leaves the client and the host
  // flag as they were.
  if (endpoint.roomSecret.empty()) {
    throw std::invalid_argument(
        "Client cannot become a host because a room secret is missing from the EndpointData. Make "
        "sure to pass a room secret returned after room creation (RoomData.Secret).");
  }
  Connect(std::move(endpoint), ConnectionType::Client, true, std::move(settings));
}

void QuellinBridge::Connect(EndpointData endpoint, quellin::ConnectionType type, bool asHost,
                            std::shared_ptr<ConnectionSettings> settings) {
  if (!client_) {
    logger_.Warning(log::Warning::ToolkitBridgeNotInitialized);
    return;
  }
  const auto& runtime = RuntimeSettings::Instance();
  if (SimulatorUtility::IsSimulator()) {
    logger_.Info(TextOf("Connecting as simulator to endpoint ", endpoint),
                 {{"slug", runtime.simulatorSlug},
                  {"sdkVersion", runtime.SdkVersion()},
                  {"rsVersion", runtime.RsVersion()}});
  }
  // Only gaps are filled. A version in the endpoint wins over the runtime's, and settings from the
  // caller are passed on untouched, including their choice of debug streams.
  if (endpoint.rsVersion.empty()) endpoint.rsVersion = runtime.RsVersion();
  if (!settings) {
    settings = std::make_shared<ConnectionSettings>();
    settings->useDebugStreams = runtime.useDebugStreams;
  }
  // Each connect writes this anew, so a client that was a host and then joins a room in the
  // ordinary way no longer counts as one. Reconnect() leaves it as it is.
  clientAsHost_ = asHost;
  client_->Connect(std::move(endpoint), std::move(settings), type);
}

void QuellinBridge::Join(const cloud::Endpoint& endpoint) {
  if (endpoint.problem.empty()) {
    Connect(endpoint.data);
  } else {
    logger_.Error(log::Error::ToolkitBridgeInvalidEndpoint,
                  "Invalid EndpointData: " + endpoint.problem);
  }
}

void QuellinBridge::Reconnect() {
  if (client_) client_->Reconnect();
}

void QuellinBridge::Disconnect() {
  // TakeAlong() must run before the client disconnects, as it ends entities for the others too.
  // The client is told even when it is not connected, which covers an attempt under way.
  if (IsConnected()) entitiesManager_->TakeAlong();
  if (client_) client_->Disconnect();
}

bool QuellinBridge::IsSimulatorOrHost() const {
  if (!client_) return false;
  const auto type = client_->ConnectionType();
  // The flag alone is not enough: it outlives the connection, so the type must say Client as well.
  return type == ConnectionType::Simulator || (type == ConnectionType::Client && clientAsHost_);
}

void QuellinBridge::SetRelay(std::shared_ptr<periphery::hosting::IRelay> relay) {
  relayManager_.SetRelay(std::move(relay));
}

// The steps of the frame.

void QuellinBridge::ReceiveFromNetwork() {
  using engine::Clock;
  // While connecting, the fixed steps are left out and the other calls carry the attempt on.
  if (client_->IsDisconnected() || (client_->IsConnecting() && Clock::InFixedStep())) return;
  core::INetworkTime& clock = client_->NetworkTime();
  clock.multiClientMode = !controlTimeScale;
  // The clock steps before anything is received. A bridge that controls the time scale follows the
  // engine's scaled time and writes the network's scale back; any other goes by unscaled time and
  // leaves the engine's scale alone.
  clock.Step(controlTimeScale ? Clock::Now() : Clock::UnscaledNow(), Clock::InFixedStep());
  if (controlTimeScale) Clock::SetTimeScale(clock.NetworkTimeScale());

  client_->UpdateReceiving();
  // Coming after the receiving, this can make objects in the same frame for entities that have
  // just arrived.
  entitiesManager_->RunDelayedInstantiations();
  inputManager_->UpdateAfterReceive();
  relayManager_.Update();
  clock.accountForPing = adjustSimulationFrameByPing;
}

void QuellinBridge::Interpolate(InterpolationLoop loop) {
  if (!IsConnected()) return;
  entitiesManager_->InterpolateBindings(loop);
  // Callbacks follow the interpolation of the same loop, so listeners find its values in place.
  entitiesManager_->InvokeCallbacks(loop);
}

void QuellinBridge::Sample(InterpolationLoop loop) {
  if (IsConnected()) entitiesManager_->SampleBindings(loop);
}

void QuellinBridge::SyncAndSend() {
  // The entities go first so that their changes can leave with this frame's sending. The client
  // sends without a connection too, as it has to while connecting.
  if (IsConnected()) entitiesManager_->SyncAndSend();
  client_->UpdateSending();
  client_->Stats().Flush(static_cast<int>(engine::Clock::Frame()), engine::Clock::Delta());
}

// What the client says.

void QuellinBridge::HandleException(std::string_view function, const std::exception_ptr& exception,
                                    log::Error id) const {
  // A canceled task is no failure and is not logged.
  if (WasCanceled(exception)) return;
  logger_.Error(id, {{"function", function}, {"exception", exception}});
}

/// What a listener throws is logged under the given id.
template <class... Args, class... Values>
void QuellinBridge::Raise(log::Error id, std::string_view function, engine::Event<Args...>& event,
                          Values&&... values) {
  // Since nothing a listener throws gets out of here, the caller finishes its own work:
  // HandleRelayConnectionError() still disconnects, for instance.
  try {
    event.Raise(std::forward<Values>(values)...);
  } catch (...) {
    HandleException(function, std::current_exception(), id);
  }
}

void QuellinBridge::HandleConnected() {
  OnConnectedInternal.Raise(*this);
  // The query object and the relay are set up before the public event, so its listeners find both
  // there.
  InitializeGlobalQuery();
  relayManager_.Open(client_->LastEndpointData());
  Raise(kException, "HandleConnected", onConnected, this);
}

void QuellinBridge::InitializeGlobalQuery() {
  if (!enableClientConnections || !createGlobalQuery || globalQuery_) return;
  // While this scope lives, new objects go to the instantiation scene instead of whichever scene
  // is active.
  const sync::ActiveSceneScope scene(InstantiationScene());
  auto& object = engine::SceneObject::Make("Quellin GlobalQuery");
  globalQuery_ = &object.Add<QuellinGlobalQuery>();
  if (mainBridge) object.KeepAcrossScenes();
}

void QuellinBridge::HandleConnectionError(const ConnectionException& failure) {
  Raise(kException, "HandleConnectionError", onConnectionError, this, failure);
}

void QuellinBridge::HandleRelayConnectionError(const ConnectionException& failure) {
  Raise(kException, "HandleRelayConnectionError", onConnectionError, this, failure);
  logger_.Error(log::Error::ToolkitRelayConnection,
                TextOf("Relay connection error occurred: ", failure, ". Disconnecting client."));
  // The listeners have heard the cause by now; the disconnection they hear of next follows from
  // it.
  Disconnect();
}

/// The entities manager has had its turn already.
void QuellinBridge::HandleDisconnected(ConnectionCloseReason reason) {
  if (globalQuery_) engine::Destroy(&globalQuery_->Owner());
  globalQuery_ = nullptr;
  inputManager_->Reset();
  // The clean-up may take longer than this method. It is started here, and its outcome is looked
  // at below.
  const auto cleanUp = clientConnections_->CleanUp();
  relayManager_.Close();
  // Nothing steps the network clock after this, so the last scale it set would stay in force.
  if (controlTimeScale) engine::Clock::SetTimeScale(1);
  Raise(kException, "HandleDisconnected", onDisconnected, this, reason);
  // By the time this runs the bridge may be gone, so it is held by a reference that can be tested.
  // Without the test a late failure would be logged through a dead object.
  cleanUp.WhenDone([cleanUp, bridge = Ref(this)] {
    const auto failure = cleanUp.Failure();
    if (failure && bridge) bridge->HandleException("HandleDisconnected", failure);
  });
}

void QuellinBridge::HandleValidationRequest(const wire::ConnectionValidationRequest& request) {
  const auto count = onValidateConnectionRequest.Count();
  // With no listener the request is accepted at once. With one or more, nothing here responds, so
  // the answer is up to them; several all get the same request.
  if (count == 0) {
    logger_.Warning(log::Warning::ToolkitBridgeMissingValidateConnectionRequest);
    request.Respond({.accepted = true});
    return;
  }
  if (count > 1) {
    logger_.Warning(log::Warning::ToolkitBridgeConnectionValidationMultipleListeners);
  }
  Raise(kException, "HandleOnValidateConnectionRequest", onValidateConnectionRequest, request);
}

void QuellinBridge::HandleCommand(const std::shared_ptr<IEntityCommand>& command) {
  const Entity& entity = command->entity;
  // The validity test matters before the own connection has arrived, when its id may still be an
  // empty one that another empty id would equal. A command for the connection that is not an
  // internal one goes on below like any other.
  if (entity.IsValid() && entity == entitiesManager_->ConnectionEntityID()) {
    if (const auto synced = Impl::ReceiveInternalCommand(*command)) {
      OnQuerySynced(synced->live, synced->global);
      return;
    }
  }
  if (QuellinSync* sync = GetQuellinSyncForEntity(entity)) {
    sync->commands.HandleCommand(*command, command->target);
  } else if (!entitiesManager_->AddDelayedCommand(command)) {
    logger_.Error(log::Error::ToolkitBridgeCanNotHandleCommand,
                  {{"entity", entity}, {"commandType", command->GetComponentType()}});
  }
}

void QuellinBridge::OnQuerySynced(bool live, bool global) {
  // Both flags can be set in one command, so each is looked at by itself.
  if (live) Raise(kException, "OnQuerySynced", onLiveQuerySynced, this);
  if (global && enableClientConnections) clientConnections_->HandleGlobalQuerySynced();
}

void QuellinBridge::HandleInput(const std::shared_ptr<IEntityInput>& input) {
  if (QuellinSync* sync = GetQuellinSyncForEntity(input->entity)) {
    // Unlike commands, input is not kept for later: without an object it is logged and dropped. An
    // object that takes no input ignores it silently.
    if (sync->Input()) sync->Input()->HandleInputReceived(input);
  } else {
    logger_.Error(log::Error::ToolkitBridgeCanNotHandleInput,
                  {{"entity", input->entity}, {"inputType", input->GetComponentType()}});
  }
}

void QuellinBridge::OnNetworkEntityCreatedInvoke(const State& state) {
  // These two events have a log id of their own, which tells failures in entity callbacks from
  // those in connection events.
  Raise(log::Error::ToolkitBridgeCallbackHandlerException, "onNetworkEntityCreated",
        onNetworkEntityCreated, this, state);
}
void QuellinBridge::OnNetworkEntityDestroyedInvoke(const State& state, DestroyReason reason) {
  Raise(log::Error::ToolkitBridgeCallbackHandlerException, "onNetworkEntityDestroyed",
        onNetworkEntityDestroyed, this, state, reason);
}

}  // namespace quellin::bridge
