/*
 * Keeps the server informed of this client's scene and opens other scenes without losing the
 * networked objects that go along. SetClientScene records the index twice: one copy stays for
 * GetClientScene, the other waits until the client's own connection object can send it. LoadScene
 * first settles who has authority over the objects, then opens the scene, and calls SetClientScene
 * once that is open. Loading goes on across frames, so the bridge may be gone when it resumes.
 */
#include "quellin/bridge/QuellinSceneManager.h"

#include <algorithm>
#include <utility>

#include "engine/scene/SceneFile.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/sync/NamedConfigs.h"
#include "quellin/sync/QuellinSyncConfigRegistry.h"

namespace quellin::bridge {

QuellinSceneManager::QuellinSceneManager(QuellinBridge& bridge) : bridge_(bridge) {
  bridge.ClientConnections()->OnMyClientConnection.Add(this,
                                                       &QuellinSceneManager::GotMyClientConnection);
}

// What the server knows.

void QuellinSceneManager::SetClientScene(std::int64_t index) {
  // The index is unsigned from here on: -1 would turn into 4294967295.
  if (index < 0) {
    bridge_.logger().Warning(log::Warning::ToolkitSceneNegativeIndex, {{"index", index}});
    return;
  }
  lastSetScene_ = pendingNewScene_ = static_cast<std::uint32_t>(index);
  if (bridge_.enableClientConnections) bridge_.Client()->SetInitialScene(*lastSetScene_);
  if (const auto mine = bridge_.ClientConnections()->GetMine()) GotMyClientConnection(*mine);
}

std::uint32_t QuellinSceneManager::GetClientScene() const {
  return lastSetScene_.value_or(bridge_.Client()->InitialScene());
}

void QuellinSceneManager::GotMyClientConnection(sync::QuellinClientConnection& connection) {
  // Emptied as it is read, so a scene is sent once; a further call without a new scene sends
  // nothing.
  const auto pending = std::exchange(pendingNewScene_, {});
  if (pending) connection.SendConnectionSceneUpdate(*pending);
}

// Other scenes.

engine::Task<engine::Scene> QuellinSceneManager::LoadScene(std::string key, std::uint32_t index,
                                                           Objects bringAlong, Objects leaveBehind,
                                                           engine::LoadMode mode) {
  // The bridge may end while the scene opens; its memory is held so that IsAlive can still be
  // asked.
  const engine::Hold memory(&bridge_);
  Secure(bringAlong);
  const auto isMine = [](const auto& each) {
    return each && each->EntityState() && each->HasStateAuthority();
  };
  for (const auto& each : leaveBehind) {
    if (isMine(each)) each->AbandonAuthority();
  }
  // Empty references hold nothing up. An object whose authority hasn't changed hands yet does,
  // without a time limit.
  const auto isReady = [&] {
    const auto isOthers = [](const auto& each) { return each && !each->HasStateAuthority(); };
    return std::ranges::none_of(leaveBehind, isMine) && std::ranges::none_of(bringAlong, isOthers);
  };
  while (!isReady()) co_await engine::NextFrame();
  // A Single load closes the old scenes with what is in them, so the objects are kept apart until
  // they can be moved into the new one.
  for (const auto& each : bringAlong) {
    if (each) each->Owner().KeepAcrossScenes();
  }
  const engine::Scene scene = co_await engine::OpenScene(key, mode).WhenOpen();
  if (bridge_.IsAlive()) {
    SetClientScene(index);
    bridge_.SetInstantiationScene(scene);
  }
  for (const auto& each : bringAlong) {
    if (each) engine::Scenes::Move(each->Owner(), scene);
  }
  co_return scene;
}

/// Sees to it that this client decides over the objects. Children can't come without their parents.
void QuellinSceneManager::Secure(Objects& bringAlong) const {
  std::erase_if(bringAlong, [&](const auto& each) {
    const bool isChild = each && each->GetTransform().Parent();
    if (isChild) {
      bridge_.logger().Warning(log::Warning::ToolkitSceneLoadSceneMoveNonRootEntity,
                               {{"entity", each}});
    }
    return isChild;
  });
  for (const auto& each : bringAlong) {
    if (!each || each->HasStateAuthority()) continue;
    // An orphan has no owner who could answer a request, so it is adopted instead.
    each->IsOrphaned() ? each->Adopt() : each->RequestAuthority(AuthorityType::State);
  }
}

engine::Task<> QuellinSceneManager::LoadSceneAdditive(std::string key, bool merge) {
  const engine::Ref bridge = &bridge_;
  const auto loading = engine::OpenScene(key, engine::LoadMode::Additive);
  // Registered before the scene is open, so that its networked objects can find this bridge as
  // they are created.
  sync::QuellinBridgeStore::RegisterBridge(bridge_, loading.GetScene(), bridge_.mainBridge);
  const engine::Scene scene = co_await loading.WhenOpen();
  if (!merge || !bridge) co_return;
  engine::Scene home = bridge->Owner().GetScene();
  if (home == engine::Scenes::Kept()) home = engine::Scenes::Active();
  if (home == scene) co_return;  // it has made itself the active one
  // Configs and root objects, with their children, leave the scene before it is unloaded, which
  // would otherwise take them along.
  for (const auto& config : sync::ConfigsNamedBy(scene)) {
    sync::QuellinSyncConfigRegistry::Instance().Bring(*config, bridge->InstantiationScene());
  }
  for (engine::SceneObject* root : scene.Roots()) engine::Scenes::Move(*root, home);
  bridge->entitiesManager()->HearOfTemplates();
  co_await engine::Scenes::Unload(scene);
}

}  // namespace quellin::bridge
