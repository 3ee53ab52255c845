#include "quellin/sync/QuellinSyncConfigRegistry.h"

#include <utility>

#include "engine/core/Guard.h"

namespace quellin::sync {

QuellinSyncConfigRegistry& QuellinSyncConfigRegistry::Instance() {
  static QuellinSyncConfigRegistry& instance = []() -> QuellinSyncConfigRegistry& {
    constexpr auto kKey = "quellin/Templates";
    const bool isStored = !engine::Assets::FindFile(kKey, ".json").empty();
    auto* stored = isStored ? engine::Assets::Load<QuellinSyncConfigRegistry>(kKey) : nullptr;
    auto& registry =
        stored ? *stored : engine::Assets::Make<QuellinSyncConfigRegistry>("Templates");
    for (const auto& config : registry.storedConfigs) {
      if (config) registry.Register(*config);
    }
    return registry;
  }();
  return instance;
}

template <class Test>
QuellinSyncConfig* QuellinSyncConfigRegistry::Find(Test test) const {
  for (const auto& config : configs_) {
    if (config && test(*config)) return config.Get();
  }
  return nullptr;
}

bool QuellinSyncConfigRegistry::Register(QuellinSyncConfig& config) {
  if (config.id.empty() || TryGetFromAssetId(config.id)) return false;
  if (GetFromNetworkId(config.GetNetworkAssetId())) return false;
  configs_.push_back(&config);
  return true;
}

bool QuellinSyncConfigRegistry::Deregister(const QuellinSyncConfig& config) {
  return std::erase(configs_, &config) > 0;
}

QuellinSyncConfig* QuellinSyncConfigRegistry::TryGetFromAssetId(std::string_view id) const {
  return Find([&](const QuellinSyncConfig& config) { return config.id == id; });
}
QuellinSyncConfig* QuellinSyncConfigRegistry::GetFromNetworkId(std::int32_t networkAssetId) const {
  return Find([&](const QuellinSyncConfig& config) {
    return config.GetNetworkAssetId() == networkAssetId;
  });
}

void QuellinSyncConfigRegistry::WarmUp(IQuellinBridge& bridge) {
  for (const auto& config : std::vector(configs_)) {
    if (!config || !config->objectInstantiator) continue;
    engine::Guarded("Making objects in advance failed", config.Get(),
                    [&] { config->objectInstantiator->WarmUpInstantiator(bridge, *config); });
  }
}

void QuellinSyncConfigRegistry::CleanUp() {
  if (std::exchange(cleanUpDone_, true)) return;
  for (const auto& config : std::vector(configs_)) {
    if (!config) continue;
    engine::Guarded("Letting go of a template failed", config.Get(), [&] {
      if (config->objectInstantiator) config->objectInstantiator->OnApplicationQuit();
      if (config->objectProvider) config->objectProvider->OnApplicationQuit();
    });
  }
}

}  // namespace quellin::sync
