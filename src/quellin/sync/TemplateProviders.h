#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/SceneObject.h"
#include "quellin/sync/INetworkObjectProvider.h"

namespace quellin::sync {

/// Has the template already.
class DirectReferenceProvider : public INetworkObjectProvider {
 public:
  engine::Ref<engine::SceneObject> templateObject;

  engine::Task<engine::Ref<QuellinSync>> LoadAsset(const std::string& assetId) override;
};

/// Finds the template among the program's assets.
class ResourcesProvider : public INetworkObjectProvider {
 public:
  std::string resourcesPath;  // templates/Guest

  engine::Task<engine::Ref<QuellinSync>> LoadAsset(const std::string& assetId) override;
};
BOOST_DESCRIBE_STRUCT(ResourcesProvider, (), (resourcesPath))

}  // namespace quellin::sync
