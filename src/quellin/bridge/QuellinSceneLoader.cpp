/*
 * Opens a scene beside the others and keeps an entry for it in a list shared by the loaders, from
 * before it is open until just before it is unloaded. QuellinScene finds its endpoint, connection
 * type and loader through that entry and registers itself there. Load and Unload start routines
 * that first wait for the opposite one. When attached, the loader calls both from the events of
 * the bridge that it finds for its own scene.
 */
#include "quellin/bridge/QuellinSceneLoader.h"

#include <algorithm>
#include <list>
#include <utility>

#include "engine/physics/LocalPhysics.h"
#include "engine/scene/SceneFile.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/bridge/QuellinScene.h"
#include "quellin/foundation/Log.h"
#include "quellin/sync/ActiveSceneScope.h"

namespace quellin::bridge {
namespace {

// A list, so that the pointers Find gives out stay good while other entries come and go. It is
// never freed, so it outlasts other statics at exit.
std::list<QuellinSceneLoader::Loaded>& AllLoaded() {
  static auto* all = new std::list<QuellinSceneLoader::Loaded>;
  return *all;
}

}  // namespace

QuellinSceneLoader::Loaded* QuellinSceneLoader::Find(engine::Scene scene) {
  const auto found = std::ranges::find(AllLoaded(), scene, &Loaded::scene);
  return found == AllLoaded().end() ? nullptr : &*found;
}

QuellinSceneLoader& QuellinSceneLoader::CreateInstance(const std::string& name) {
  return engine::SceneObject::Make(name).Add<QuellinSceneLoader>();
}

QuellinSceneLoader& QuellinSceneLoader::Configure(std::string scene, quellin::ConnectionType type,
                                                  LocalPhysicsMode physics) {
  sceneName = std::move(scene);
  connectionType = type;
  localPhysicsMode = physics;
  return *this;
}

// Following a bridge. A loader inside a loaded scene stays passive.

void QuellinSceneLoader::SetAttach(bool attach) {
  if (std::exchange(attach_, attach) != attach) UpdateAttachState();
}

void QuellinSceneLoader::WhenEnabled() {
  isOn_ = true;
  UpdateAttachState();
}

void QuellinSceneLoader::WhenDisabled() {
  isOn_ = false;
  UpdateAttachState();
}

void QuellinSceneLoader::UpdateAttachState() {
  // The handlers go first, whatever comes next: otherwise a second pass would add them twice, and
  // a loader that is switched off would still hear events.
  if (core::IClient* client = bridge_ ? bridge_->Client() : nullptr) {
    client->OnConnected.Remove(this, &QuellinSceneLoader::HandleConnected);
    client->OnDisconnected.Remove(this, &QuellinSceneLoader::HandleDisconnected);
    client->OnConnectionError.Remove(this, &QuellinSceneLoader::HandleConnectionError);
  }
  if (!attach_ || !isOn_ || Find(Owner().GetScene())) return;
  bridge_ = QuellinBridge::Find(Owner().GetScene());
  if (!bridge_ || !bridge_->Client()) {
    Log::GetLogger<QuellinSceneLoader>(this).Warning(log::Warning::ToolkitSceneLoaderMissingBridge,
                                                     {{"scene", Owner().GetScene().Name()}});
    return;
  }
  bridge_->Client()->OnConnected.Add(this, &QuellinSceneLoader::HandleConnected);
  bridge_->Client()->OnDisconnected.Add(this, &QuellinSceneLoader::HandleDisconnected);
  bridge_->Client()->OnConnectionError.Add(this, &QuellinSceneLoader::HandleConnectionError);
  // A bridge that was connected before raises no OnConnected now, so loading begins here, unless a
  // scene from earlier is there or on its way.
  const bool hasItsScene = scene_.IsValid() || loading_.IsRunning();
  if (bridge_->IsConnected() && !hasItsScene) HandleConnected();
}

void QuellinSceneLoader::HandleConnected() {
  Load(bridge_->Client()->LastEndpointData());
}

void QuellinSceneLoader::HandleConnectionError(const ConnectionException& failure) {
  LogConnectionError(Log::GetLogger<QuellinSceneLoader>(this), failure);
}

void QuellinSceneLoader::LogConnectionError(const Logger& logger,
                                            const ConnectionException& failure) {
  if (const auto* denied = dynamic_cast<const ConnectionDeniedException*>(&failure)) {
    logger.Error(log::Error::ToolkitSceneConnectionDenied, {{"Reason", denied->CloseReason()}});
  } else {
    logger.Error(log::Error::ToolkitSceneConnectionError, {{"exception", failure}});
  }
}

// Loading.

void QuellinSceneLoader::Load(EndpointData endpoint) {
  // Load, Unload and Load in a row run one after the other: the unload waits for the first load,
  // the second load for the unload.
  loading_ = StartRoutine(LoadScene(std::move(endpoint), unloading_));
}
void QuellinSceneLoader::Unload() {
  unloading_ = StartRoutine(UnloadScene(loading_));
}

engine::Routine QuellinSceneLoader::LoadScene(EndpointData endpoint,
                                              engine::RunningRoutine before) {
  while (before.IsRunning()) co_await engine::NextFrame();
  const auto loading = engine::OpenScene(sceneName, engine::LoadMode::Additive);
  const engine::Scene scene = scene_ = loading.GetScene();
  if (localPhysicsMode != LocalPhysicsMode::None) engine::GiveOwnPhysics(scene);
  // Entered before the scene is open, since a QuellinScene in it looks for the entry as it is
  // created and disables itself without one.
  AllLoaded().push_back({scene, connectionType, std::move(endpoint), this, nullptr});
  try {
    co_await loading.WhenOpen();
  } catch (...) {
    std::erase_if(AllLoaded(), [&](const Loaded& each) { return each.scene == scene; });
    throw;
  }
  // Still empty if the scene has no QuellinScene or that one has disabled itself. A new one must
  // be in this scene to find the entry, so the scene is the active one while it is made.
  if (Find(scene)->component) co_return;
  Log::GetLogger<QuellinSceneLoader>(this).Warning(log::Warning::ToolkitSceneMissingScene,
                                                   {{"scene", scene.Name()}});
  const sync::ActiveSceneScope active(scene);
  engine::SceneObject::Make("QuellinScene (Runtime)").Add<QuellinScene>();
}

engine::Routine QuellinSceneLoader::UnloadScene(engine::RunningRoutine before) {
  while (before.IsRunning()) co_await engine::NextFrame();
  // Cleared at once, so that another Unload finds no entry and ends.
  const engine::Scene scene = std::exchange(scene_, {});
  const Loaded* loaded = Find(scene);
  if (!loaded) co_return;
  const engine::Ref<QuellinBridge> bridge =
      loaded->component ? loaded->component->Bridge() : nullptr;
  if (bridge) bridge->Disconnect();
  // Raised while the scene and its entry still exist, but after the call to disconnect. A listener
  // that throws must not keep the scene open.
  engine::Guarded("onBeforeUnload", this, [&] { onBeforeUnload.Raise(bridge); });
  std::erase_if(AllLoaded(), [&](const Loaded& each) { return each.scene == scene; });
  co_await engine::Scenes::Unload(scene);
}

}  // namespace quellin::bridge
