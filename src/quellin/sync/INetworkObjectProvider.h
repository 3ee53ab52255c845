#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "engine/loop/Task.h"

namespace quellin::sync {

class QuellinSync;

/// Where a template comes from.
class INetworkObjectProvider : public engine::Object {
 public:
  /// The template, or none, which has then been logged. The task has ended already where the
  /// template is at hand. Whoever gets it releases it once.
  virtual engine::Task<engine::Ref<QuellinSync>> LoadAsset(std::string assetId) = 0;
  virtual void Release() {}
  virtual void OnApplicationQuit() {}
};

}  // namespace quellin::sync
