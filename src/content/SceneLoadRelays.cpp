/*
 * Links the loading of scenes to events that a scene can wire. The listener passes the global
 * events of the loaders on while it is enabled; LoadSceneAsyncBehaviour opens one scene when it
 * starts, raises progress each frame, and switches itself off when the scene is there. The rest
 * gives a scene's name and sets a frame rate.
 */
#include "content/SceneLoadRelays.h"

#include <algorithm>

#include "engine/core/Guard.h"
#include "engine/platform/Application.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::content {

// The one table of pairs for both adding and removing, so an event that is added here is also
// removed when the listener is disabled.
template <class Use>
void AddressableSceneLoaderEventsListener::ForEachRelay(Use use) {
  using Self = AddressableSceneLoaderEventsListener;
  using Loader = AddressableSceneLoader;
  using Text = std::string;
  use(Loader::OnSceneLoadStartedGlobal, &Self::Relay<&Self::OnStartLoading, Text>);
  use(Loader::OnSceneSizeDiscoveredGlobal, &Self::Relay<&Self::OnSizeDiscovered, Text>);
  use(Loader::OnSceneLoadProgressUpdateGlobal, &Self::Relay<&Self::OnProgressUpdate, float>);
  use(Loader::OnSceneLoadProgressInfoGlobal, &Self::Relay<&Self::OnProgressInfo, Text>);
  use(Loader::OnSceneLoadFailedGlobal, &Self::Relay<&Self::OnLoadFailure, Text>);
  use(Loader::OnSceneDownloadFinishedGlobal, &Self::Relay<&Self::OnDownloadFinished, Text>);
  use(Loader::OnSceneLoadSuccessGlobal, &Self::Relay<&Self::OnLoadSuccess, Loader::SceneInstance>);
}

void AddressableSceneLoaderEventsListener::WhenEnabled() {
  ForEachRelay([this](auto& event, auto relay) { event.Add(this, relay); });
}
void AddressableSceneLoaderEventsListener::WhenDisabled() {
  ForEachRelay([this](auto& event, auto relay) { event.Remove(this, relay); });
}

void LoadSceneAsyncBehaviour::WhenStarted() {
  const auto open = engine::Scenes::All();
  if (std::ranges::find(open, sceneName, &engine::Scene::Name) != open.end()) {
    engine::LogWarning(sceneName + " was already loaded. Return.", this);
    // A scene that is open already counts as loaded: `onLoaded` is raised here too.
    return Finish();
  }
  handler_ = engine::OpenScene("scenes/" + sceneName, mode);
  // The scene may take this component's place; its listeners hear of it all the same.
  handler_->WhenOpen().WhenDone([this, memory = engine::Hold(this)] {
    // `Result` throws if the opening has failed. Guarded then answers false, so `onLoaded` isn't
    // raised and the component stays enabled.
    const auto throwFailure = [this] { handler_->WhenOpen().Result(); };
    if (engine::Guarded("Loading " + sceneName, this, throwFailure)) Finish();
  });
}

void LoadSceneAsyncBehaviour::EachFrame() {
  if (handler_ && !handler_->WhenOpen().IsDone()) onLoadingProgress.Raise(handler_->Progress());
}

void LoadSceneAsyncBehaviour::Finish() {
  onLoaded.Raise();
  // A listener of `onLoaded` may have removed this component.
  if (IsAlive()) SetEnabled(false);
}

std::string SceneNameData::SceneName() const {
  return Owner().GetScene().Name();
}

void FPSLimit::WhenEnabled() {
  engine::Application::SetFrameRate(targetFrameRate);
}

}  // namespace zevrin::content
