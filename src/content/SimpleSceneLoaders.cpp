/*
 * Opens the scene sceneName when the component starts, reports progress in each frame until the
 * opening is done, then raises onLoaded and disables itself.
 */
#include "content/SimpleSceneLoaders.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/scene/SceneFile.h"

namespace zevrin::content {

void LoadSceneAsyncBehaviour::WhenStarted() {
  const auto open = engine::Scenes::All();
  if (std::ranges::find(open, sceneName, &engine::Scene::Name) != open.end()) {
    engine::LogWarning(sceneName + " was already loaded. Return.", this);
    return Finish();
  }
  handler_ = engine::OpenScene("scenes/" + sceneName, mode);
  // The scene may take this component's place; its listeners hear of it all the same.
  handler_->WhenOpen().WhenDone([this, memory = engine::Hold(this)] {
    // Result() is called only for what it throws. If Guarded doesn't answer true, Finish is left
    // out and onLoaded stays silent.
    const auto throwFailure = [this] { handler_->WhenOpen().Result(); };
    if (engine::Guarded("Loading " + sceneName, this, throwFailure)) Finish();
  });
}

void LoadSceneAsyncBehaviour::EachFrame() {
  if (handler_ && !handler_->WhenOpen().IsDone()) onLoadingProgress.Raise(handler_->Progress());
}

void LoadSceneAsyncBehaviour::Finish() {
  onLoaded.Raise();
  // A listener of onLoaded may have ended this component, so that is asked before it is disabled.
  if (IsAlive()) SetEnabled(false);
}

}  // namespace zevrin::content
