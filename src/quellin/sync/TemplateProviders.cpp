#include "quellin/sync/TemplateProviders.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneFile.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

engine::Task<engine::Ref<QuellinSync>> DirectReferenceProvider::LoadAsset(const std::string&) {
  co_return templateObject ? templateObject->Get<QuellinSync>() : nullptr;
}

engine::Task<engine::Ref<QuellinSync>> ResourcesProvider::LoadAsset(const std::string& assetId) {
  const engine::SceneObject* found = engine::Template(resourcesPath);
  QuellinSync* sync = found ? found->Get<QuellinSync>() : nullptr;
  if (!sync) {
    engine::LogError("Asset with ID " + assetId + " failed to load from Resources with path " +
                     resourcesPath + ". Please double check the Asset configuration.");
  }
  co_return sync;
}

}  // namespace quellin::sync
