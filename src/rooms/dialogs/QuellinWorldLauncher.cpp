/*
 * Finds out which servers and worlds there are and joins the scene's bridge to one of them. Two
 * routines do the watching: one pings the local server, the other waits for the cloud login and
 * then fetches its worlds at an interval. Both end in Announce, which publishes the merged list
 * and, with autoConnect, picks a world. Every attempt passes through Connect, and the bridge's
 * events then settle isConnecting_ and isConnectedToWorld_, the flags that hold back the watchers
 * and further attempts.
 */
#include "rooms/dialogs/QuellinWorldLauncher.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/platform/Application.h"
#include "engine/scene/MainScene.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "quellin/cloud/QuellinCloudLogin.h"
#include "quellin/cloud/ReplicationServerRoomsService.h"
#include "quellin/foundation/SimulatorUtility.h"

namespace zevrin::rooms::dialogs {

using engine::Format;
using quellin::RuntimeSettings;

namespace {

const std::string kSender = "[QuellinWorldLauncher] ";

void Tell(const std::string& text) {
  engine::LogInfo(kSender + text);
}
void Warn(const std::string& text) {
  engine::LogWarning(kSender + text);
}
void Complain(const std::string& text) {
  engine::LogError(kSender + text);
}

}  // namespace

void QuellinWorldLauncher::WhenCreated() {
  // The first launcher remains the Instance; a later one leaves it alone and returns before it
  // touches its world name.
  if (Instance) return Complain("Instance already exists");
  Instance = this;
  if (setWorldNameToSceneName) {
    worldName = engine::MainScene().Name();
    Tell("Setting world name to scene name: " + worldName);
  }
  if (quellin::SimulatorUtility::IsSimulator()) Owner().SetActive(false);
}

void QuellinWorldLauncher::WhenEnabled() {
  if (!bridge) bridge = quellin::bridge::QuellinBridge::Find(Owner().GetScene());
  if (!bridge) {
    return Complain(
        "Couldn't find a QuellinBridge in your scene. This dialog will not function properly.");
  }
  ListenToBridge();

  // Only ever switches it on: a development build overrides false, and a true set in the scene
  // stays.
  useLocalServer |= engine::Application::IsDevelopmentBuild();
  // The routine may still be running when the object is enabled again; a second one would ping
  // twice as often.
  if (useLocalServer && !localWatch_.IsRunning()) {
    Tell(Format("Using Local server: {0}:{1}", LocalHost(), LocalPort()));
    localWatch_ = StartRoutine(WatchLocalServer());
  }

  auto* login = bridge->Owner().Get<quellin::cloud::QuellinCloudLogin>();
  // Without a login component cloud_ stays null, and no cloud watcher is started.
  if (login && !cloud_) cloud_ = login->Services();
  if (cloud_ && !RuntimeSettings::Instance().projectID.empty() && !cloudWatch_.IsRunning()) {
    cloudWatch_ = StartRoutine(WatchCloud());
  }
}

void QuellinWorldLauncher::WhenDisabled() {
  isConnecting_ = false;
  Disconnect();
}

void QuellinWorldLauncher::ListenToBridge() {
  // Enabling again must not subscribe twice. Disabling keeps the subscription, so the disconnect
  // it causes can still reach OnDisconnected.
  if (heardBridge_ == bridge) return;
  heardBridge_ = bridge;
  bridge->onConnected.Add(this, &QuellinWorldLauncher::OnConnected);
  bridge->onDisconnected.Add(this, &QuellinWorldLauncher::OnDisconnected);
  bridge->onConnectionError.Add(this, &QuellinWorldLauncher::OnConnectionError);
  Tell("Subscribed to bridge events");
}

void QuellinWorldLauncher::WhenDestroyed() {
  if (!heardBridge_) return Warn("Bridge is null, cannot unsubscribe from events");
  // Uses the bridge that was subscribed to, as the public field may have been given another since.
  heardBridge_->onConnected.Remove(this, &QuellinWorldLauncher::OnConnected);
  heardBridge_->onDisconnected.Remove(this, &QuellinWorldLauncher::OnDisconnected);
  heardBridge_->onConnectionError.Remove(this, &QuellinWorldLauncher::OnConnectionError);
  Tell("Unsubscribed from bridge events");
}

// Which servers are there.

void QuellinWorldLauncher::SetLocalServerAddress(const std::string& address) {
  Tell("SetLocalServerAddress: " + address);
  LocalServerAddress = address;
}

void QuellinWorldLauncher::SetLocalServerRoomsAPIPort(int port) {
  Tell(Format("SetLocalServerRoomsAPIPort: {0}", port));
  LocalServerRoomsAPIPort = port;
}

std::string QuellinWorldLauncher::LocalHost() const {
  return LocalServerAddress.empty() ? RuntimeSettings::Instance().localHost : LocalServerAddress;
}

int QuellinWorldLauncher::LocalPort() const {
  // A port of 0 means that none is set, and the runtime settings decide.
  return LocalServerRoomsAPIPort ? LocalServerRoomsAPIPort
                                 : RuntimeSettings::Instance().worldsAPIPort;
}

engine::Routine QuellinWorldLauncher::WatchLocalServer() {
  Tell("Checking Local server status");
  for (;; co_await engine::Delay(1)) {
    // The continue still runs the loop's delay, so while connected it wakes each second but sends
    // no ping.
    if (isConnectedToWorld_) continue;
    const bool online = co_await quellin::cloud::PingHttpServer(LocalHost(), LocalPort());
    // Only changes are told. The flag begins as false, so a server that is offline from the start
    // raises no event.
    if (online == isLocalServerOnline_) continue;
    Tell(Format("Local server is {0} {1}:{2}", online ? "online" : "offline", LocalHost(),
                LocalPort()));
    isLocalServerOnline_ = online;
    onLocalServerStatusChanged.Raise(online);
    RefreshWorldsLocal();
  }
}

engine::Routine QuellinWorldLauncher::WatchCloud() {
  Tell("Checking cloud server status");
  // Asks once a second until the login is there. The flag is not taken back afterwards, and this
  // loop doesn't run again in the same routine.
  while (!isCloudServerOnline_) {
    Tell("Waiting for cloud server to be online...");
    isCloudServerOnline_ = cloud_->IsLoggedIn();
    if (isCloudServerOnline_) onCloudServerStatusChanged.Raise(true);
    co_await engine::Delay(1);
  }
  Tell("Cloud server is online");
  // The first pass comes without the delay, so worlds are fetched as soon as the loop above ends
  // and then about every 5 seconds, though not while connected.
  for (;; co_await engine::Delay(5)) {
    if (!isConnectedToWorld_) RefreshWorldsCloud();
  }
}

// Which worlds are there.

QuellinWorldLauncher::Worlds QuellinWorldLauncher::allWorlds() const {
  Worlds all = cloudWorldsList_;
  // The local world goes last, and only once its host has an address. With two cloud worlds it is
  // the third, so "first available" prefers the cloud.
  if (!localWorld_.host.ip.empty()) all.push_back(localWorld_);
  return all;
}

void QuellinWorldLauncher::RefreshWorlds() {
  if (isLocalServerOnline_) RefreshWorldsLocal();
  if (!cloud_ || !isCloudServerOnline_) return Warn("Cloud server is offline");
  RefreshWorldsCloud();
}

void QuellinWorldLauncher::RefreshWorldsLocal() {
  Tell("Refreshing local world");
  localWorld_ = WorldData::GetLocalWorld(LocalHost());
  Announce();
}

void QuellinWorldLauncher::RefreshWorldsCloud() {
  if (!cloud_) return Complain("cloudWorldsService is unavailable");
  Tell("Refreshing cloud worlds");
  // The fetch runs on its own; the caller goes on before the new list is there.
  StartRoutine(FetchCloudWorlds());
}

engine::Routine QuellinWorldLauncher::FetchCloudWorlds() {
  const auto worlds = cloud_->Worlds().FetchWorlds();
  try {
    // The old list stays in use until the answer has come. A failure empties it and ends the
    // routine without announcing.
    cloudWorldsList_ = co_await worlds;
  } catch (const std::exception& failure) {
    cloudWorldsList_.clear();
    co_return Warn(std::string("Error while fetching worlds: ") + failure.what());
  }
  Tell(Format("WorldDataResponse.Status: Success, Cloud worlds: {0}", cloudWorldsList_.size()));
  Announce();
}

void QuellinWorldLauncher::Announce() {
  const Worlds worlds = allWorlds();
  onWorldsUpdated.Raise(worlds);
  if (worlds.empty()) return Warn("No worlds available...");
  std::string text = Format("All worlds: {0}", worlds.size());
  for (int place = 0; const WorldData& world : worlds) {
    text += Format("\n {0}) {1} ({2})", ++place, world.name.empty() ? "LocalWorld" : world.name,
                   world.worldId);
  }
  Tell(text);
  // Each announcement is a new chance to connect, so after a failed attempt the next list tries
  // again. The flags keep it from disturbing a connection that exists or is being made.
  if (!autoConnect || isConnectedToWorld_ || isConnecting_) return;
  Tell("Auto connecting to first available world");
  worldName.empty() ? ConnectToFirstWorld() : ConnectToFirstWorldWithName(worldName);
}

// Getting into one.

void QuellinWorldLauncher::ConnectToFirstWorld() {
  const Worlds worlds = allWorlds();
  // The pointer leads into the local list, which outlives the call; Connect copies the world
  // before it joins.
  Connect(worlds.empty() ? nullptr : &worlds.front(), "first available");
}

void QuellinWorldLauncher::ConnectToFirstWorldWithName(const std::string& name) {
  const Worlds worlds = allWorlds();
  const auto found = std::ranges::find_if(worlds, [&](const WorldData& world) {
    // The name is matched by its beginning: "Plaza" finds "Plaza_2". A world without a name never
    // matches, not even for an empty text.
    return !world.name.empty() && world.name.starts_with(name);
  });
  Connect(found == worlds.end() ? nullptr : &*found, "name starting with '" + name + "'");
}

// A null world means that the caller found none, and the description tells in the log what was
// sought.
void QuellinWorldLauncher::Connect(const WorldData* world, const std::string& description) {
  if (!bridge) return Complain("Bridge is not initialized");
  if (isConnectedToWorld_) return Warn("Already connected to a world");
  if (!world) return Warn("No worlds available to connect to (" + description + ")");
  if (bridge->IsConnected()) {
    Warn(Format("Bridge is already connected as {0}, disconnecting first",
                bridge->Client()->ConnectionType()));
    // This call ends with the disconnect and joins nothing. The world has to be asked for again,
    // by a caller or by the next announcement with autoConnect.
    return bridge->Disconnect();
  }
  if (isConnecting_) return Warn("Already connecting to a world, ignoring request");
  // Kept before joining, because the bridge's events don't bring the world and their handlers take
  // its name from here.
  currentWorldData_ = *world;
  Tell(Format("Connecting to world: {0} ({1})", world->name, world->worldId));
  // The bridge would refuse it without an event.
  if (const auto problem = world->GetWorldEndpoint().problem; !problem.empty())
    return Fail(problem);
  // Set before the join, so that an event raised inside JoinWorld could clear it without being
  // overwritten afterwards.
  isConnecting_ = true;
  bridge->JoinWorld(*world);
}

void QuellinWorldLauncher::Disconnect() {
  if (IsBridgeConnected()) bridge->Disconnect();
}

// What comes of it.

void QuellinWorldLauncher::OnConnected(BridgeRef) {
  Tell(Format("Connected to world '{0}' ({1})", currentWorldData_.name, currentWorldData_.worldId));
  // The flags change before the events, so that listeners who ask the launcher get the new state.
  isConnectedToWorld_ = true;
  isConnecting_ = false;
  onBridgeConnectionStatusChanged.Raise(true);
  onConnectedToWorld.Raise(currentWorldData_.name);
}

void QuellinWorldLauncher::OnDisconnected(BridgeRef, quellin::ConnectionCloseReason reason) {
  // Copied first, since a listener of the events below could start another connection and so
  // replace currentWorldData_.
  const std::string name = currentWorldData_.name;
  isConnectedToWorld_ = isConnecting_ = false;
  onBridgeConnectionStatusChanged.Raise(false);
  Tell(Format("Disconnected from world '{0}'. Reason: {1}", name, reason));
  // A graceful close is no error: listeners get the status and the world's name, but no onError.
  if (reason != quellin::ConnectionCloseReason::GracefulClose) {
    onError.Raise(Format("Disconnected from world: {0}", reason));
  }
  onDisconnectedFromWorld.Raise(name);
}

void QuellinWorldLauncher::OnConnectionError(BridgeRef,
                                             const quellin::ConnectionException& failure) {
  Fail(failure.what());
}

void QuellinWorldLauncher::Fail(const std::string& message) {
  // Frees the way for another attempt. Both an endpoint refused in Connect and an error from the
  // bridge end here.
  isConnecting_ = false;
  Complain("Connection error: " + message);
  onBridgeConnectionStatusChanged.Raise(false);
  onError.Raise(message);
}

}  // namespace zevrin::rooms::dialogs
