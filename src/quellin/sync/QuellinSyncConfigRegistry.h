#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <string_view>
#include <vector>

#include "quellin/sync/QuellinSyncConfig.h"

namespace quellin::sync {

/// All templates that entities can ask for. The program's are listed in the asset
/// "quellin/Templates". One that is released drops out.
class QuellinSyncConfigRegistry : public engine::Asset {
 public:
  static QuellinSyncConfigRegistry& Instance();

  std::vector<engine::Ref<QuellinSyncConfig>> storedConfigs;

  /// False when the id is empty or taken, also where its number in packets is.
  bool Register(QuellinSyncConfig& config);
  bool Deregister(const QuellinSyncConfig& config);

  // None when there is no such template.
  QuellinSyncConfig* TryGetFromAssetId(std::string_view id) const;
  QuellinSyncConfig* GetFromNetworkId(std::int32_t networkAssetId) const;

  void WarmUp(IQuellinBridge& bridge);
  void CleanUp();  // when the application quits

 private:
  template <class Test>
  QuellinSyncConfig* Find(Test test) const;

  std::vector<engine::Ref<QuellinSyncConfig>> configs_;
  bool cleanUpDone_ = false;
};
BOOST_DESCRIBE_STRUCT(QuellinSyncConfigRegistry, (), (storedConfigs))

}  // namespace quellin::sync
