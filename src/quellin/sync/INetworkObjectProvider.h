#pragma once
#include <string>

#include "engine/loop/Task.h"

namespace quellin::sync {

class QuellinSync;

/// Where a template comes from. Counts who still needs it.
class INetworkObjectProvider {
 public:
  virtual ~INetworkObjectProvider() = default;

  /// The template, or none, which has then been logged. The task has ended already where the
  /// template is at hand. Everybody who gets it releases it once.
  virtual engine::Task<QuellinSync*> LoadAsset(const std::string& assetId) = 0;
  virtual void Release() {}
  virtual void OnApplicationQuit() {}
};

}  // namespace quellin::sync
