/*
 * Loads a list of templates into a map that all instances share. WhenCreated starts the routine
 * LoadAll, which awaits Load for one key after the other. Load reports the size estimate and the
 * progress, and leaves the result to Keep, which enters it by its object's name. Only when the map
 * has at least as many entries as the list is isAllLoaded_ set and onAllLoaded raised.
 */
#include "content/objects/AddressableResources.h"

#include <cmath>

#include "content/AddressableSceneLoader.h"
#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::content::objects {

using namespace engine;

SceneObject& AddressableResources::GetResource(const std::string& resourceName) {
  return *loadedResources.at(resourceName);
}

bool AddressableResources::IsAllLoaded() {
  if (isAllLoaded_) onAllLoaded.Raise();
  return isAllLoaded_;
}

std::string AddressableResources::BytesToString(std::int64_t byteCount) {
  return AddressableSceneLoader::BytesToString(byteCount);
}

void AddressableResources::WhenCreated() {
  // A later instance leaves Instance as it is, but still loads its own list.
  if (Instance) {
    LogError("[AddressableResources] instance already registered: " + Instance->Describe() + ' ',
             this);
  } else {
    Instance = this;
  }
  StartRoutine(LoadAll());
}

Routine AddressableResources::LoadAll() {
  Content::Start();
  for (std::size_t i = 0; i < resources.size(); ++i) co_await Load(resources[i].Key());
  // A failed load adds no entry, and two templates with the same object name make one. With three
  // resources and two entries it logs "2 / 3", and onAllLoaded isn't raised.
  if (loadedResources.size() < resources.size()) {
    LogError(Format("[AddressableResources] Not all resources was loaded! {0} / {1}",
                    loadedResources.size(), resources.size()),
             this);
    co_return;
  }
  isAllLoaded_ = true;
  onAllLoaded.Raise();
}

Routine AddressableResources::Load(std::string key) {
  LogInfo("[AddressableResources] Start Loading " + key + ' ', this);
  onStartLoading.Raise(key);
  // This ends only the one Load; LoadAll goes on with the next key.
  if (key.empty()) {
    LogError("[AddressableResources] loadingHandler invalid!", this);
    co_return;
  }
  const auto estimate = Content::DownloadSize(key);
  while (!estimate.IsDone()) {
    LogInfo(Format("[AddressableResources] Size estimation... {0:P2}", estimate.Progress()), this);
    onProgress.Raise("Size estimation... ");
    co_await RealDelay(0.5);
  }
  // A failed estimate counts as 0 bytes and doesn't keep the template from being loaded.
  const std::string size = BytesToString(estimate.Completion().Failure() ? 0 : estimate.Result());

  const auto load = Content::Load(key);
  for (int told = 0; !load.IsDone();) {
    const float fraction = load.Progress();
    // Rounds up, so 0.402 is told as 41 and 100 can appear before the load is done.
    const int percent = static_cast<int>(std::ceil(fraction * 100));
    // The exchange stores the new percentage and gives back the last one, so listeners hear of
    // changes only. As it starts from 0, a first 0% isn't told.
    if (std::exchange(told, percent) != percent) {
      LogInfo(Format("[AddressableResources] Loading {0} ({1}) {2:P2}", key, size, fraction), this);
      TellProgress(percent, size, fraction);
    }
    co_await NextFrame();
  }
  Keep(key, load);
  TellProgress(100, size, load.Progress());
}

void AddressableResources::Keep(const std::string& key, const ContentLoad<Ref<Object>>& load) {
  const auto* loaded = load.ResultAs<Ref<Object>>();
  auto* found = loaded ? dynamic_cast<SceneObject*>(loaded->Get()) : nullptr;
  // Two cases end here: the load failed, or it brought something other than a SceneObject.
  if (!found) return LogError(loaded ? key + " is no template" : load.Error(), this);
  LogInfo(Format("[AddressableResources] Resource loaded: {0} - {1}", key, found->name), this);
  loadedResources.emplace(found->name, found);
}

void AddressableResources::TellProgress(int percent, const std::string& size, float fraction) {
  onProgress.Raise(Format("{0}% ({1})", percent, size));
  onProgressPercent.Raise(fraction);
}

}  // namespace zevrin::content::objects
