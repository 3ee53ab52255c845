#include "quellin/foundation/RuntimeSettings.h"

#include <stdexcept>

#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/text/Texts.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin {
namespace {

std::optional<RuntimeSettings>& TheSettings() {
  static auto* settings = new std::optional<RuntimeSettings>;
  return *settings;
}

}  // namespace

std::string RuntimeSettings::ApiEndpoint() const {
  if (playApiEndpoint.empty()) return std::string(Constants::apiEndpoint);
  if (playApiEndpoint.starts_with("http://localhost:")) return playApiEndpoint;
  return engine::Replace(playApiEndpoint, "http://", "https://");
}

std::string RuntimeSettings::WebSocketEndpoint() const {
  const auto endpoint =
      engine::Replace(engine::Replace(ApiEndpoint(), "http://", "ws://"), "https://", "wss://");
  const bool isVersioned = endpoint.find("/play/api/v1") != endpoint.npos;
  return isVersioned ? engine::Replace(endpoint, "/play/api/v1", "/play/ws/v1") : endpoint + "/ws";
}

std::string RuntimeSettings::RsVersion() const {
  if (!rsVersionOverride.empty()) return rsVersionOverride;
  return versionInfo ? versionInfo->engine : "v0.0.0";
}

std::string RuntimeSettings::SdkVersion() const {
  return versionInfo ? versionInfo->sdk + sdkVersionBuildMetadata : "0.0.0";
}

std::string RuntimeSettings::CombinedSchemaText() const {
  std::vector<std::string_view> texts;
  for (const auto& schema : schemas) texts.push_back(schema.raw);
  return JoinText(texts, "\n");
}

void RuntimeSettings::Reset() {
  using Self = RuntimeSettings;
  const RuntimeSettings usual;
  localHost = usual.localHost;
  playApiEndpoint = usual.playApiEndpoint;
  for (const auto port : {&Self::localWorldUDPPort, &Self::localWorldWebPort,
                          &Self::localRoomsUDPPort, &Self::localRoomsWebPort, &Self::apiPort,
                          &Self::worldsAPIPort, &Self::remoteWebPort, &Self::pingPort}) {
    this->*port = usual.*port;
  }
}

RuntimeSettings& RuntimeSettings::Instance() {
  if (TheSettings()) return *TheSettings();
  throw std::logic_error(
      "RuntimeSettings.Instance: RuntimeSettings is a preloaded settings asset. It must be among "
      "the "
      "assets that the application loads at start.");
}

RuntimeSettings* RuntimeSettings::TryGet() {
  return TheSettings() ? &*TheSettings() : nullptr;
}

void RuntimeSettings::Load() {
  const auto text = engine::ReadFile(engine::Folders::Assets() + "/quellin/settings.json");
  SetInstance(QuellinJson::DeserializeObject<RuntimeSettings>(text));
}

void RuntimeSettings::SetInstance(RuntimeSettings settings) {
  if (const auto endpoint = engine::CommandLine::Value("--quellin-play-api-endpoint")) {
    settings.playApiEndpoint = *endpoint;
  } else if (const auto host = engine::CommandLine::Value("--quellin-play-endpoint")) {
    settings.playApiEndpoint = *host + "/api/v1";
  }
  if (!settings.storedSdkVersionBuildMetadata.empty()) {
    settings.sdkVersionBuildMetadata = settings.storedSdkVersionBuildMetadata;
  }
  TheSettings() = std::move(settings);
  if (!Log::HasProvider()) Log::SetProvider([] { return Instance().logSettings; });
}

}  // namespace quellin
