#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "quellin/sync/QuellinSyncConfig.h"

namespace quellin::sync {

/// All templates that entities can ask for. Those of every scene are listed in the asset
/// "quellin/Templates". One that is released drops out.
///
/// A scene brings further ones: those that its file names, see ConfigsNamedBy(), and those of the
/// objects that have been in it. They are for itself and for the scenes that share its bridge.
class QuellinSyncConfigRegistry : public engine::Asset {
 public:
  static QuellinSyncConfigRegistry& Instance();

  std::vector<engine::Ref<QuellinSyncConfig>> storedConfigs;

  /// False when the id is empty or taken, also where its number in packets is.
  bool Register(QuellinSyncConfig& config);
  bool Deregister(const QuellinSyncConfig& config);
  /// Registers one for a scene, until that closes.
  void Bring(QuellinSyncConfig& config, engine::Scene scene);

  // None when there is no such template, for a scene if one is given.
  QuellinSyncConfig* TryGetFromAssetId(std::string_view id, engine::Scene scene = {});
  QuellinSyncConfig* GetFromNetworkId(std::int32_t networkAssetId, engine::Scene scene = {});

  void WarmUp(IQuellinBridge& bridge);
  void CleanUp();  // when the application quits

 private:
  using Configs = std::vector<engine::Ref<QuellinSyncConfig>>;

  template <class Test>
  QuellinSyncConfig* Find(engine::Scene scene, Test test);

  struct Brought {
    engine::Scene scene;
    Configs byObjects;
    std::optional<Configs> byFile;  // read when it is first asked for
  };
  Brought& BroughtBy(engine::Scene scene);

  Configs configs_;
  std::vector<Brought> brought_;
  bool cleanUpDone_ = false;
};
BOOST_DESCRIBE_STRUCT(QuellinSyncConfigRegistry, (), (storedConfigs))

}  // namespace quellin::sync
