#pragma once
#include <boost/describe/class.hpp>

#include "engine/content/ContentReference.h"
#include "engine/scene/SceneObject.h"
#include "quellin/sync/INetworkObjectProvider.h"

namespace quellin::sync {

/// Has the template already.
class DirectReferenceProvider : public INetworkObjectProvider {
 public:
  engine::Ref<engine::SceneObject> templateObject;

  engine::Task<engine::Ref<QuellinSync>> LoadAsset(std::string assetId) override;
};
BOOST_DESCRIBE_STRUCT(DirectReferenceProvider, (), (templateObject))

/// Finds the template among the program's assets.
class ResourcesProvider : public INetworkObjectProvider {
 public:
  std::string resourcesPath;  // templates/Guest

  engine::Task<engine::Ref<QuellinSync>> LoadAsset(std::string assetId) override;
};
BOOST_DESCRIBE_STRUCT(ResourcesProvider, (), (resourcesPath))

/// Finds the template among the content, and fetches it first if need be. Lets go of it with its
/// last user.
class AddressablesProvider : public INetworkObjectProvider {
 public:
  engine::ContentReference assetReference;  // none: the template's id is the key

  engine::Task<engine::Ref<QuellinSync>> LoadAsset(std::string assetId) override;
  void Release() override;
  void OnApplicationQuit() override;

 private:
  int references_ = 0;
};
BOOST_DESCRIBE_STRUCT(AddressablesProvider, (), (assetReference))

}  // namespace quellin::sync
