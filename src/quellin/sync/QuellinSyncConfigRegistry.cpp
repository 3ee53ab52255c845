/*
 * Finds a template's config by its id or its network number. Both lookups go through Find, which
 * tries the registered configs first, then what the given scene brought, then what other scenes on
 * the same bridge brought. Register relies on these lookups to keep ids and numbers distinct,
 * while WarmUp and CleanUp go through the configs to prepare their instantiators and to tell them
 * of the end.
 */
#include "quellin/sync/QuellinSyncConfigRegistry.h"

#include <algorithm>
#include <utility>

#include "engine/core/Guard.h"
#include "quellin/sync/NamedConfigs.h"
#include "quellin/sync/QuellinBridgeStore.h"

namespace quellin::sync {

QuellinSyncConfigRegistry& QuellinSyncConfigRegistry::Instance() {
  // The first call builds the registry, from the stored asset if its file exists and empty
  // otherwise. Stored configs go through Register too, so a double among them is left out.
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
QuellinSyncConfig* QuellinSyncConfigRegistry::Find(engine::Scene scene, Test test) {
  // Refs that have become null are passed over, so a config may vanish while it is still listed.
  const auto firstOf = [&](const Configs& configs) -> QuellinSyncConfig* {
    const auto found =
        std::ranges::find_if(configs, [&](const auto& config) { return config && test(*config); });
    return found == configs.end() ? nullptr : found->Get();
  };
  if (auto* config = firstOf(configs_)) return config;
  // Without a loaded scene, only registered configs count.
  if (!scene.IsLoaded()) return nullptr;
  const auto firstOfScene = [&](engine::Scene each) {
    Brought& brought = BroughtBy(each);
    if (auto* config = firstOf(brought.byObjects)) return config;
    // Asked for only when the quicker lists had no match, then kept for later lookups.
    if (!brought.byFile) brought.byFile = ConfigsNamedBy(each);
    return firstOf(*brought.byFile);
  };
  if (auto* config = firstOfScene(scene)) return config;
  const IQuellinBridge* bridge = QuellinBridgeStore::TryGetBridge(scene);
  for (const engine::Scene& each : engine::Scenes::All()) {
    // Without a bridge there is nothing to link the scenes, so the others are all skipped.
    if (!bridge || each == scene || QuellinBridgeStore::TryGetBridge(each) != bridge) continue;
    if (auto* config = firstOfScene(each)) return config;
  }
  return nullptr;
}

QuellinSyncConfigRegistry::Brought& QuellinSyncConfigRegistry::BroughtBy(engine::Scene scene) {
  const auto known = std::ranges::find(brought_, scene, &Brought::scene);
  if (known != brought_.end()) return *known;
  // Entries of scenes that are gone are dropped only here, when a new scene needs one.
  std::erase_if(brought_, [](const Brought& each) { return !each.scene.IsValid(); });
  return brought_.emplace_back(Brought{scene, {}, {}});
}

void QuellinSyncConfigRegistry::Bring(QuellinSyncConfig& config, engine::Scene scene) {
  auto& configs = BroughtBy(scene).byObjects;
  if (std::ranges::find(configs, &config) == configs.end()) configs.push_back(&config);
}

bool QuellinSyncConfigRegistry::Register(QuellinSyncConfig& config) {
  if (config.id.empty() || TryGetFromAssetId(config.id)) return false;
  // Different ids can hash to the same number, and packets couldn't tell them apart; the config
  // that comes second is refused.
  if (GetFromNetworkId(config.GetNetworkAssetId())) return false;
  configs_.push_back(&config);
  return true;
}

bool QuellinSyncConfigRegistry::Deregister(const QuellinSyncConfig& config) {
  // Only the registered list is touched: a config that a scene brought can still be found through
  // that scene.
  return std::erase(configs_, &config) > 0;
}

QuellinSyncConfig* QuellinSyncConfigRegistry::TryGetFromAssetId(std::string_view id,
                                                                engine::Scene scene) {
  return Find(scene, [&](const QuellinSyncConfig& config) { return config.id == id; });
}
QuellinSyncConfig* QuellinSyncConfigRegistry::GetFromNetworkId(std::int32_t networkAssetId,
                                                               engine::Scene scene) {
  return Find(scene, [&](const QuellinSyncConfig& config) {
    return config.GetNetworkAssetId() == networkAssetId;
  });
}

void QuellinSyncConfigRegistry::WarmUp(IQuellinBridge& bridge) {
  // Works on a copy, which also lets the scene's own configs join the round without being
  // registered.
  Configs configs = configs_;
  if (const auto scene = bridge.InstantiationScene(); scene.IsLoaded()) {
    Brought& brought = BroughtBy(scene);
    if (!brought.byFile) brought.byFile = ConfigsNamedBy(scene);
    configs.insert(configs.end(), brought.byFile->begin(), brought.byFile->end());
  }
  for (const auto& config : configs) {
    if (!config || !config->objectInstantiator) continue;
    engine::Guarded("Making objects in advance failed", config.Get(),
                    [&] { config->objectInstantiator->WarmUpInstantiator(bridge, *config); });
  }
}

void QuellinSyncConfigRegistry::CleanUp() {
  // The flag is set before the work starts, so a second or nested call returns at once.
  if (std::exchange(cleanUpDone_, true)) return;
  // The copy keeps the loop valid if a quit handler registers or deregisters configs.
  for (const auto& config : std::vector(configs_)) {
    if (!config) continue;
    engine::Guarded("Letting go of a template failed", config.Get(), [&] {
      if (config->objectInstantiator) config->objectInstantiator->OnApplicationQuit();
      if (config->objectProvider) config->objectProvider->OnApplicationQuit();
    });
  }
}

}  // namespace quellin::sync
