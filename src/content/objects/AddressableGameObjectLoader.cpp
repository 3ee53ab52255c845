/*
 * Places copies of a template, or only fetches it. Instantiate raises OnLoadStarted and calls
 * BeginPlacement, which passes the finished copy to the virtual Placed and then raises
 * onInstantiated. The derived loader looks into the shared singletons first and asks for the
 * download size beside the placement; its Placed stores the copy for later calls.
 */
#include "content/objects/AddressableGameObjectLoader.h"

#include "content/AddressableSceneLoader.h"
#include "engine/core/Console.h"
#include "engine/scene/Foreign.h"
#include "engine/text/Format.h"

namespace zevrin::content::objects {

using namespace engine;

namespace loading_utils {

void AddressableGameObjectLoader::WhenCreated() {
  if (instantiateOnAwake) Instantiate();
}

void AddressableGameObjectLoader::EachFrame() {
  if (handle_.IsValid()) InProgress.Raise(handle_.Progress());
}

void AddressableGameObjectLoader::Instantiate() {
  OnLoadStarted.Raise();
  BeginPlacement();
}

void AddressableGameObjectLoader::BeginPlacement() {
  handle_ = Place(*this, assetReference.Key(), noChild ? nullptr : &GetTransform());
  // The key is captured because assetReference may name another template by the time the copy
  // arrives.
  WhenPlaced(handle_, *this, [this, key = assetReference.Key()](SceneObject* copy) {
    if (!copy) return;
    copy->GetTransform().SetParent(nullptr);
    // Placed comes before the event, so a listener that calls Instantiate again already finds the
    // stored singleton.
    Placed(key, *copy);
    onInstantiated.Raise(copy);
  });
}

void AddressableGameObjectLoader::Preload() {
  Content::Start();
  const auto load = Content::Load(assetReference.Key(), Foreign::Is(*this));
  load.Completion().WhenDone([load, self = Ref(this)] {
    const auto* loaded = load.ResultAs<Ref<Object>>();
    if (!loaded) LogError(load.Error(), self.Get());
    // The loader may have gone during the fetch. A failure is logged even then, but there is no
    // event left to raise.
    if (!self) return;
    const Hold memory(self.Get());
    self->onPreloaded.Raise(loaded ? dynamic_cast<SceneObject*>(loaded->Get()) : nullptr);
  });
}

}  // namespace loading_utils

void AddressableGameObjectLoader::Instantiate() {
  const std::string key = assetReference.Key();
  // The second test is for an entry whose object has ended since: it counts as none, and a new
  // copy is made.
  if (const auto shared = singletons.find(key); shared != singletons.end() && shared->second) {
    LogInfo("[AddressableGameObjectLoader] Using existing singleton for " + key, this);
    return onInstantiated.Raise(shared->second);
  }
  LogInfo("[AddressableGameObjectLoader] Instantiating " + key, this);
  OnLoadStarted.Raise();
  Content::Start();
  const auto size = Content::DownloadSize(key);
  // Nothing waits for the size, so onSizeDiscovered can come before or after onInstantiated.
  size.Completion().WhenDone([key, size, self = Ref(this)] {
    if (self) self->TellSize(key, size);
  });
  BeginPlacement();
}

void AddressableGameObjectLoader::TellSize(const std::string& key,
                                           const ContentLoad<std::uint64_t>& size) {
  if (size.Completion().Failure()) {
    return LogError("[AddressableGameObjectLoader] Failed to get size of " + key, this);
  }
  const auto octets = static_cast<std::int64_t>(size.Result());
  LogInfo(Format("[AddressableGameObjectLoader] Size of {0} is {1} bytes", key, octets), this);
  onSizeDiscovered.Raise(octets == 0 ? "CACHE" : AddressableSceneLoader::BytesToString(octets));
}

void AddressableGameObjectLoader::Placed(const std::string& key, SceneObject& copy) {
  // Several loaders can be fetching one key at the same time. The first copy to arrive is shared,
  // and later ones stay in the world without being stored.
  if (isSingleton && !singletons[key]) {
    LogInfo("[AddressableGameObjectLoader] Caching singleton for " + key, this);
    singletons[key] = &copy;
  }
  LogInfo("[AddressableGameObjectLoader] Instantiated " + key, this);
}

}  // namespace zevrin::content::objects
