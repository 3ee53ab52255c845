/*
 * Claims the entry that QuellinSceneLoader keeps for its scene, then connects the scene's bridge
 * with the endpoint and connection type found there. Enabling takes the entry and subscribes to
 * the client; the start then runs Connect. That routine makes the attempts and watches the client,
 * while the event handlers stop it, or start it anew once it has ended. Giving up or being denied
 * leads to UnloadScene, which leaves the work to the loader.
 */
#include "quellin/bridge/QuellinScene.h"

#include <algorithm>

#include "engine/loop/Clock.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/bridge/QuellinSceneLoader.h"
#include "quellin/foundation/Log.h"

namespace quellin::bridge {
namespace {

constexpr double kNameLookupTime = 5;  // seconds; an attempt that fails there has no event

template <class... Values>
void Warn(const QuellinScene& scene, log::Warning id, const Values&... values) {
  Log::GetLogger<QuellinScene>(&scene).Warning(id, values...,
                                               {{"scene", scene.Owner().GetScene().Name()}});
}

}  // namespace

// Find may answer a bridge that lives in another scene; taking that one would connect, or later
// cut, a line that other scenes use.
QuellinBridge* QuellinScene::Bridge() const {
  const engine::Scene scene = Owner().GetScene();
  QuellinBridge* bridge = QuellinBridge::Find(scene);
  return bridge && bridge->Owner().GetScene() == scene ? bridge : nullptr;
}

void QuellinScene::WhenCreated() {
  if (!QuellinBridge::Find(Owner().GetScene())) {
    Warn(*this, log::Warning::ToolkitSceneMissingBridge);
  }
  if (!QuellinSceneLoader::Find(Owner().GetScene())) SetEnabled(false);
}

void QuellinScene::WhenEnabled() {
  auto* loaded = QuellinSceneLoader::Find(Owner().GetScene());
  const bool isSecond = loaded && loaded->component;
  if (isSecond) {
    Warn(*this, log::Warning::ToolkitSceneAlreadyExists,
         "A QuellinScene component is already registered for this scene. Disabling.");
  } else if (loaded && (!Bridge() || !Bridge()->Client())) {
    Warn(*this, log::Warning::ToolkitSceneMissingClient,
         "Couldn't find a client in scene. Is there a QuellinBridge associated with this scene?");
  }
  if (!loaded || isSecond || !Bridge() || !Bridge()->Client()) return SetEnabled(false);

  // From here on the entry is taken: the loader adds no QuellinScene of its own, and a second one
  // in the scene disables itself.
  loaded->component = this;
  core::IClient& client = *Bridge()->Client();
  client.OnDisconnected.Add(this, &QuellinScene::HandleDisconnected);
  client.OnConnectionError.Add(this, &QuellinScene::HandleConnectionError);
  for (const auto& object : deactivateOnLoad) {
    if (object) object->SetActive(false);
  }
  onLoaded.Raise();
  if (loaded->loader) loaded->loader->onLoaded.Raise(Bridge());
}

void QuellinScene::WhenDisabled() {
  auto* loaded = QuellinSceneLoader::Find(Owner().GetScene());
  // A second component that has disabled itself must leave the first one's entry and handlers
  // alone.
  if (!loaded || loaded->component != this) return;
  loaded->component = nullptr;
  if (!Bridge() || !Bridge()->Client()) return;
  Bridge()->Client()->OnDisconnected.Remove(this, &QuellinScene::HandleDisconnected);
  Bridge()->Client()->OnConnectionError.Remove(this, &QuellinScene::HandleConnectionError);
}

// Connecting.

void QuellinScene::WhenStarted() {
  if (connect) connecting_ = StartRoutine(Connect(0));
}

// With maxRetries at 2, a start at 0 makes three attempts (0, 1, 2); a start at 1, after a lost
// connection, makes two and waits before the first. A maxRetries of 0 counts as 1.
engine::Routine QuellinScene::Connect(int failures) {
  for (;; ++failures) {
    if (failures > 0) {
      Log::GetLogger<QuellinScene>(this).Warning(
          log::Warning::ToolkitSceneReconnect,
          TextOf("Trying to reconnect in ", reconnectDelay, " seconds..."));
      co_await engine::RealDelay(reconnectDelay);
    }
    TryConnect();
    // The client may stay disconnected for a while after Connect, so being idle counts as failure
    // only once this time is over. The second loop has no limit: it ends when the client is
    // connected or idle again.
    const double end = engine::Clock::UnscaledNow() + kNameLookupTime;
    while (IsIdle() && engine::Clock::UnscaledNow() < end) co_await engine::NextFrame();
    while (!IsIdle() && !Bridge()->IsConnected()) co_await engine::NextFrame();
    if (!IsIdle()) co_return;
    if (failures >= std::max(maxRetries, 1)) break;
  }
  Log::GetLogger<QuellinScene>(this).Error(log::Error::ToolkitSceneFailedToReconnect,
                                           {{"retries", failures}});
  UnloadScene();
}

bool QuellinScene::IsIdle() const {
  return !Bridge() || Bridge()->Client()->IsDisconnected();
}

void QuellinScene::TryConnect() {
  const auto* loaded = QuellinSceneLoader::Find(Owner().GetScene());
  if (!loaded || !Bridge() || Bridge()->IsConnected()) return;
  Bridge()->Connect(loaded->endpoint, loaded->connectionType);
}

void QuellinScene::HandleDisconnected(ConnectionCloseReason reason) {
  if (reason == ConnectionCloseReason::GracefulClose) {
    connecting_.Stop();
  } else if (connect && !connecting_.IsRunning()) {
    // A running Connect notices the break itself, and a second routine would double the attempts.
    // Starting at 1 waits first.
    connecting_ = StartRoutine(Connect(1));
  }
}

void QuellinScene::HandleConnectionError(const ConnectionException& failure) {
  QuellinSceneLoader::LogConnectionError(Log::GetLogger<QuellinScene>(this), failure);
  // Other errors leave Connect to try again; a denial ends the attempts and takes the scene away.
  if (!dynamic_cast<const ConnectionDeniedException*>(&failure)) return;
  connecting_.Stop();
  UnloadScene();
}

void QuellinScene::UnloadScene() {
  const auto* loaded = QuellinSceneLoader::Find(Owner().GetScene());
  if (loaded && loaded->loader) loaded->loader->Unload();
}

}  // namespace quellin::bridge
