#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"
#include "quellin/foundation/CommandLine.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/RuntimeSettings.h"

namespace quellin {
namespace {

TEST(RuntimeSettings, DerivesTheCloudsAddresses) {
  struct Case {
    const char *setting, *api, *webSocket;
  };
  for (const auto& [setting, api, webSocket] : {
           Case{"", "https://api.quellin.example/v1/play", "wss://api.quellin.example/v1/play/ws"},
           Case{"http://a.example/play/api/v1", "https://a.example/play/api/v1",
                "wss://a.example/play/ws/v1"},
           Case{"http://localhost:64001/v1", "http://localhost:64001/v1",
                "ws://localhost:64001/v1/ws"},
       }) {
    RuntimeSettings settings;
    settings.playApiEndpoint = setting;
    EXPECT_EQ(settings.ApiEndpoint(), api);
    EXPECT_EQ(settings.WebSocketEndpoint(), webSocket);
  }
}

TEST(RuntimeSettings, VersionsHaveAnswersWithoutARecord) {
  RuntimeSettings settings;
  settings.sdkVersionBuildMetadata = "+local";
  EXPECT_EQ(settings.RsVersion(), "v0.0.0");
  EXPECT_EQ(settings.SdkVersion(), "0.0.0");
  settings.versionInfo = {.sdk = "1.2.3", .engine = "v4"};
  EXPECT_EQ(settings.RsVersion(), "v4");
  EXPECT_EQ(settings.SdkVersion(), "1.2.3+local");
  settings.rsVersionOverride = "v5";
  EXPECT_EQ(settings.RsVersion(), "v5");
}

TEST(RuntimeSettings, AreReadFromJsonAndTheCommandLine) {
  auto settings = engine::FromJson<RuntimeSettings>(engine::ParseJson(R"({
    "schemaID": "abc", "transportType": "TCPOnly", "versionInfo": {"engine": "v4"},
    "logSettings": {"logLevel": "Error", "watermark": "*"},
    "schemas": [{"raw": "first"}, {"raw": "second"}]})"));
  EXPECT_EQ(settings.CombinedSchemaText(), "first\nsecond");
  EXPECT_EQ(settings.transportType, TransportType::TCPOnly);
  EXPECT_EQ(settings.localRoomsWebPort, 42002);

  CommandLine::Set({"--quellin-play-endpoint", "http://a.example/play"});
  RuntimeSettings::SetInstance(settings);
  EXPECT_EQ(RuntimeSettings::Instance().ApiEndpoint(), "https://a.example/play/api/v1");
  CommandLine::Set(
      {"--quellin-play-endpoint", "x", "--quellin-play-api-endpoint", "https://b.example"});
  RuntimeSettings::SetInstance(settings);
  EXPECT_EQ(RuntimeSettings::Instance().ApiEndpoint(), "https://b.example");
}

TEST(RuntimeSettingsDeathTest, MustBeLoadedAndThenServeTheLog) {
  const auto start = [] {
    if (RuntimeSettings::TryGet()) std::exit(1);
    try {
      RuntimeSettings::Instance();
      std::exit(2);
    } catch (const std::logic_error&) {
    }
    RuntimeSettings settings;
    settings.logSettings.watermark = "*";
    RuntimeSettings::SetInstance(settings);
    Log::GetLogger<RuntimeSettings>().Info("Hello");
    std::exit(0);
  };
  EXPECT_EXIT(start(), testing::ExitedWithCode(0), "^\\* Hello\n$");
}

}  // namespace
}  // namespace quellin
