#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <memory>
#include <string>

#include "engine/math/Quaternion.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Scene.h"
#include "quellin/sync/INetworkObjectInstantiator.h"
#include "quellin/sync/INetworkObjectProvider.h"

namespace quellin::sync {

/// Registers a template for the network. In a file:
///   {"type": "QuellinSyncConfig", "id": "69ec...",
///    "objectProvider": {"type": "ResourcesProvider", "resourcesPath": "templates/Guest"},
///    "objectInstantiator": {"type": "NetworkPool", "initialSize": 5}}
class QuellinSyncConfig : public engine::Asset {
 public:
  QuellinSyncConfig();

  std::string id;  // a GUID
  bool includeInSchema = true;
  /// Whoever hasn't opened the scene of an object sees nothing in its place: the template shows
  /// something else.
  bool isHiddenElsewhere = false;
  std::size_t mostPerClient = 500;  // that the others have of what he brings, with some to spare
  std::shared_ptr<INetworkObjectProvider> objectProvider;
  std::shared_ptr<INetworkObjectInstantiator> objectInstantiator;

  /// The template's number in packets. Every client works it out of the id in the same way.
  std::int32_t GetNetworkAssetId() const;
  static std::string NetworkAssetIdToString(std::int32_t id);  // 418632AA

  /// A new object of the template in a scene; none, with a warning, in one without a bridge.
  using Instance = engine::Task<engine::Ref<QuellinSync>>;
  Instance GetInstance(engine::Scene scene = engine::Scenes::Active(),
                       engine::Vector3 position = {},
                       engine::Quaternion rotation = engine::Quaternion::identity);
  void ReleaseInstance(QuellinSync& instance) { objectInstantiator->Destroy(instance); }
};
BOOST_DESCRIBE_STRUCT(QuellinSyncConfig, (),
                      (id, includeInSchema, mostPerClient, isHiddenElsewhere, objectProvider,
                       objectInstantiator))

}  // namespace quellin::sync
