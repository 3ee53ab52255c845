/*
 * Gets the template object for an asset id from one of three sources: a reference at hand, a path
 * among the resources, or content that may have to be loaded first. Each answers with the
 * QuellinSync on the template or with none. Only the content provider counts its users, so there
 * each successful LoadAsset wants one Release.
 */
#include "quellin/sync/TemplateProviders.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneFile.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {
namespace {

void TellFailure(const std::string& assetId, const std::string& from) {
  engine::LogError("Asset with ID " + assetId + " failed to load from " + from +
                   ". Please double check the Asset configuration.");
}

}  // namespace

engine::Task<engine::Ref<QuellinSync>> DirectReferenceProvider::LoadAsset(std::string) {
  co_return templateObject ? templateObject->Get<QuellinSync>() : nullptr;
}

engine::Task<engine::Ref<QuellinSync>> ResourcesProvider::LoadAsset(std::string assetId) {
  const engine::SceneObject* found = engine::Template(resourcesPath);
  QuellinSync* sync = found ? found->Get<QuellinSync>() : nullptr;
  if (!sync) TellFailure(assetId, "Resources with path " + resourcesPath);
  co_return sync;
}

engine::Task<engine::Ref<QuellinSync>> AddressablesProvider::LoadAsset(std::string assetId) {
  // Taken before the wait, because the members are used again after it.
  const engine::Hold memory(this);
  if (!assetReference.IsSet()) assetReference = engine::ContentReference(assetId);
  const auto load = assetReference.Load();
  engine::Ref<QuellinSync> sync;
  try {
    co_await load.Completion();
    // Content that is no scene object, or has no QuellinSync, ends as a failed load does, with
    // none.
    const auto* object = dynamic_cast<engine::SceneObject*>(load.Result().Get());
    sync = object ? object->Get<QuellinSync>() : nullptr;
  } catch (const std::exception&) {
    // The content has told why.
  }
  if (sync) {
    // Counts successful loads only. After two of them the first Release takes 2 to 1 and keeps the
    // content, and the second reaches 0 and lets go.
    ++references_;
  } else {
    TellFailure(assetId, "Addressables");
    assetReference.Release();  // so that the next one tries again
  }
  co_return sync;
}

void AddressablesProvider::Release() {
  // At 0 a further call does nothing, so the count cannot turn negative.
  if (references_ > 0 && --references_ == 0) assetReference.Release();
}

void AddressablesProvider::OnApplicationQuit() {
  // With the count at 0, a Release that comes later does not let go a second time.
  references_ = 0;
  assetReference.Release();
}

}  // namespace quellin::sync
