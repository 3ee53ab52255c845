#include "quellin/foundation/RuntimeSettings.h"

#include <stdexcept>

#include "quellin/foundation/CommandLine.h"
#include "quellin/foundation/Log.h"

namespace quellin {
namespace {

std::optional<RuntimeSettings>& Shared() {
  static auto* settings = new std::optional<RuntimeSettings>;
  return *settings;
}

std::string Replace(std::string text, std::string_view part, std::string_view other) {
  for (auto at = text.find(part); at != text.npos; at = text.find(part, at + other.size())) {
    text.replace(at, part.size(), other);
  }
  return text;
}

}  // namespace

std::string RuntimeSettings::ApiEndpoint() const {
  if (playApiEndpoint.empty()) return std::string(Constants::apiEndpoint);
  if (playApiEndpoint.starts_with("http://localhost:")) return playApiEndpoint;
  return Replace(playApiEndpoint, "http://", "https://");
}

std::string RuntimeSettings::WebSocketEndpoint() const {
  const auto endpoint = Replace(Replace(ApiEndpoint(), "http://", "ws://"), "https://", "wss://");
  const bool isVersioned = endpoint.find("/play/api/v1") != endpoint.npos;
  return isVersioned ? Replace(endpoint, "/play/api/v1", "/play/ws/v1") : endpoint + "/ws";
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

RuntimeSettings& RuntimeSettings::Instance() {
  if (Shared()) return *Shared();
  throw std::logic_error(
      "RuntimeSettings.Instance: RuntimeSettings is a preloaded settings asset. It must be among "
      "the "
      "assets that the application loads at start.");
}

RuntimeSettings* RuntimeSettings::TryGet() {
  return Shared() ? &*Shared() : nullptr;
}

void RuntimeSettings::SetInstance(RuntimeSettings settings) {
  if (const auto endpoint = CommandLine::ValueOf("--quellin-play-api-endpoint")) {
    settings.playApiEndpoint = *endpoint;
  } else if (const auto host = CommandLine::ValueOf("--quellin-play-endpoint")) {
    settings.playApiEndpoint = *host + "/api/v1";
  }
  Shared() = std::move(settings);
  if (!Log::HasProvider()) Log::SetProvider([] { return Instance().logSettings; });
}

}  // namespace quellin
