/*
 * Loads assets by name, from content catalogs or from the program itself. The catalog provider
 * keeps its handles in a shared State, which running loads hold on to, so they can finish after
 * the provider is gone.
 */
#include "content/services/AssetProviders.h"

#include "engine/content/Content.h"
#include "engine/core/Console.h"
#include "engine/scene/Asset.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::content::services {

using engine::Content;
using engine::Object;
using engine::Ref;
using engine::Task;

Task<> AddressablesAssetProvider::Initialize() {
  // After the wait this may no longer exist, so the flag is reached through a copy of the pointer.
  const auto state = state_;
  const auto starting = Content::Start().Completion();
  co_await starting;
  state->isInitialized = true;
}

Task<Ref<Object>> AddressablesAssetProvider::LoadObject(const std::string& address) {
  return RunWithCacheOnComplete(state_, address);
}

// Static and with parameters by value, as the coroutine may outlive both the provider and the
// caller's string.
Task<Ref<Object>> AddressablesAssetProvider::RunWithCacheOnComplete(std::shared_ptr<State> state,
                                                                    std::string address) {
  const auto cached = state->completedCache.find(address);
  if (cached != state->completedCache.end()) {
    // A failed load is cached as well; it has no result and gives none.
    const auto* result = cached->second.ResultAs<Ref<Object>>();
    co_return result ? *result : Ref<Object>();
  }
  engine::LogInfo("AddressablesAssetProvider - Loaded at address:" + address);
  Content::Start();
  const Handle handle = Content::Load(address);
  // Noted before the wait, so CleanUp() can release a load under way.
  state->handles.push_back(handle);
  const auto completion = handle.Completion();
  completion.WhenDone([=] {
    // After CleanUp() the handle is no longer valid and must not get back into the cache.
    if (handle.IsValid()) state->completedCache[address] = handle;
  });
  co_await completion;
  co_return handle.Result();
}

void AddressablesAssetProvider::CleanUp() {
  state_->completedCache.clear();
  // The list is emptied before the first release, so what a release sets off finds the provider
  // already cleared.
  for (Handle& handle : std::exchange(state_->handles, {})) handle.Release();
}

Task<> ResourcesAssetProvider::Initialize() {
  isInitialized_ = true;
  co_return;
}

Task<Ref<Object>> ResourcesAssetProvider::LoadObject(const std::string& path) {
  if (path.starts_with("templates/")) co_return engine::Template(path);
  co_return engine::Assets::Load(path);
}

}  // namespace zevrin::content::services
