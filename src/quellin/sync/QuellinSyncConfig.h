#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "engine/math/Quaternion.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Scene.h"
#include "quellin/sync/INetworkObjectInstantiator.h"
#include "quellin/sync/INetworkObjectProvider.h"

namespace quellin::sync {

/// Registers a template: its id, where it comes from, and how its objects are made.
class QuellinSyncConfig : public engine::Asset {
 public:
  QuellinSyncConfig();
  ~QuellinSyncConfig() override;

  std::string id;  // a GUID
  bool includeInSchema = true;
  std::shared_ptr<INetworkObjectProvider> objectProvider;
  std::shared_ptr<INetworkObjectInstantiator> objectInstantiator;

  /// The template's number in packets. Every client works it out of the id in the same way.
  std::int32_t GetNetworkAssetId() const;
  static std::string NetworkAssetIdToString(std::int32_t id);  // 418632AA

  /// A new object of the template; none, with a warning, in a scene without a bridge.
  engine::Task<QuellinSync*> GetInstance(
      engine::Scene scene = engine::Scenes::Active(), const engine::Vector3& position = {},
      const engine::Quaternion& rotation = engine::Quaternion::identity);
  engine::Task<QuellinSync*> GetInstance(IQuellinBridge& bridge, const engine::Vector3& position,
                                         const engine::Quaternion& rotation);
  void ReleaseInstance(QuellinSync& instance);
};

}  // namespace quellin::sync
