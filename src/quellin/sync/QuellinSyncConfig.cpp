/*
 * Works out a template's number from its id and makes objects of it. GetInstance looks up the
 * scene's bridge, waits for the provider to load the template and passes both to the instantiator
 * with the wanted position and rotation. A missing piece ends in null.
 */
#include "quellin/sync/QuellinSyncConfig.h"

#include <cstdio>

#include "engine/text/Texts.h"
#include "quellin/foundation/Log.h"
#include "quellin/sync/ActiveSceneScope.h"
#include "quellin/sync/DefaultInstantiator.h"
#include "quellin/sync/QuellinBridgeStore.h"
#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/TemplateProviders.h"

namespace quellin::sync {
namespace {

void Warn(log::Warning id, const QuellinSyncConfig& config) {
  Log::GetLogger<QuellinSyncConfig>().Warning(id, {{"config", config.name}});
}

}  // namespace

QuellinSyncConfig::QuellinSyncConfig()
    : objectProvider(new DirectReferenceProvider, engine::Expiring()),
      objectInstantiator(new DefaultInstantiator, engine::Expiring()) {}

std::int32_t QuellinSyncConfig::GetNetworkAssetId() const {
  // Two hashes take the UTF-16 units in turn, wrapping at 32 bits. For "a", even becomes 5381 * 33
  // ^ 97 = 177604 and odd stays 5381. Clients agree on the number only while this arithmetic stays
  // the same.
  std::uint32_t even = 5381, odd = 5381;
  bool isOdd = false;
  for (const char16_t unit : engine::ToUtf16(id)) {
    std::uint32_t& hash = isOdd ? odd : even;
    hash = hash * 33 ^ unit;
    isOdd = !isOdd;
  }
  return static_cast<std::int32_t>(even + odd * 1566083941);
}

std::string QuellinSyncConfig::NetworkAssetIdToString(std::int32_t id) {
  // Eight hex digits and the closing zero; the cast lets -1 print as FFFFFFFF.
  char text[9];
  std::snprintf(text, sizeof text, "%08X", static_cast<std::uint32_t>(id));
  return text;
}

QuellinSyncConfig::Instance QuellinSyncConfig::GetInstance(engine::Scene scene,
                                                           engine::Vector3 position,
                                                           engine::Quaternion rotation) {
  SpawnInfo info;
  info.bridge = QuellinBridgeStore::TryGetBridge(scene);
  info.position = position;
  info.rotation = rotation;
  if (!info.bridge) {
    Warn(log::Warning::ToolkitSyncSceneMissingBridge, *this);
    co_return nullptr;
  }
  if (!objectProvider || !objectInstantiator) {
    Warn(log::Warning::ToolkitSyncMissingProvider, *this);
    co_return nullptr;
  }
  // This copy keeps the instantiator just checked alive and in use, even if the field is replaced
  // during the wait.
  const auto instantiator = objectInstantiator;
  info.templateSync = co_await objectProvider->LoadAsset(id);
  if (!info.templateSync || !info.bridge) co_return nullptr;
  // Opened after the last co_await, so the scope never spans a suspension.
  const ActiveSceneScope scope(scene);
  QuellinSync* instance = instantiator->Instantiate(info);
  if (instance) instance->wasTemplateLoaded = true;
  co_return instance;
}

}  // namespace quellin::sync
