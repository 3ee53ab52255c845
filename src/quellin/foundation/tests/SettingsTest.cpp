#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Folders.h"
#include "quellin/foundation/AuthToken.h"
#include "quellin/foundation/DocumentationLinks.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/RequestIdSource.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/foundation/SimulatorUtility.h"

namespace quellin {
namespace {

using testing::ElementsAre;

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

  engine::CommandLine::Set({"zevrin", "--quellin-play-endpoint", "http://a.example/play"});
  RuntimeSettings::SetInstance(settings);
  EXPECT_EQ(RuntimeSettings::Instance().ApiEndpoint(), "https://a.example/play/api/v1");
  engine::CommandLine::Set(
      {"--quellin-play-endpoint", "x", "--quellin-play-api-endpoint", "https://b.example"});
  RuntimeSettings::SetInstance(settings);
  EXPECT_EQ(RuntimeSettings::Instance().ApiEndpoint(), "https://b.example");
}

TEST(RuntimeSettings, GoBackToTheUsualAddressesAndKeepAStoredSuffix) {
  RuntimeSettings settings{.sdkVersionBuildMetadata = "+a",
                           .projectID = "kept",
                           .playApiEndpoint = "https://b.example",
                           .localHost = "10.0.0.1",
                           .worldsAPIPort = 1,
                           .pingPort = 2};
  settings.Reset();
  EXPECT_EQ(engine::WriteJson(engine::ToJson(settings)),
            engine::WriteJson(engine::ToJson(
                RuntimeSettings{.sdkVersionBuildMetadata = "+a", .projectID = "kept"})));

  settings.Store();
  settings.sdkVersionBuildMetadata = "+b";
  RuntimeSettings::SetInstance(settings);
  EXPECT_EQ(RuntimeSettings::Instance().sdkVersionBuildMetadata, "+a");
  settings.ClearStore();
  RuntimeSettings::SetInstance(settings);
  EXPECT_EQ(RuntimeSettings::Instance().sdkVersionBuildMetadata, "+b");
}

TEST(RuntimeSettings, LieAmongTheAssets) {
  engine::Folders::SetAssets(ASSETS);
  RuntimeSettings::Load();
  EXPECT_NE(RuntimeSettings::Instance().localDevelopmentSecret, "");
}

TEST(DocumentationLinks, LeadToTheVersionOfThisBuild) {
  RuntimeSettings::SetInstance({});
  EXPECT_EQ(GetDocsUrl(DocumentationKeys::Parenting),
            "https://docs.quellin.example/manual/parenting-network-entities");
  RuntimeSettings::Instance().versionInfo = {.docsSlug = "1.2"};
  EXPECT_EQ(GetDocsUrl(DocumentationKeys::None), "https://docs.quellin.example/v/1.2");
  EXPECT_THROW(GetDocsUrl(DocumentationKeys{99}), std::invalid_argument);
  EXPECT_EQ(GetUnpublishedDocsBaseUrl(), "https://unpublished.docs.quellin.example/1.2");
  EXPECT_EQ(ActiveKeys().front(), DocumentationKeys::DeveloperPortalOverview);
  EXPECT_EQ(ActiveKeys().back(), DocumentationKeys::SimulatorSlugs);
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

struct SimulatorUtilityTest : testing::Test {
  ~SimulatorUtilityTest() override { engine::CommandLine::Set({"zevrin"}); }
  void Start(std::vector<std::string> options) {
    options.insert(options.begin(), "zevrin");
    engine::CommandLine::Set(options);
  }
};

TEST_F(SimulatorUtilityTest, ReadsItsOptions) {
  Start({"--quellin-simulator", "--quellin-region", "local", "--quellin-simulator-type", "rooms",
         "--quellin-port", "32001", "--quellin-room-id", "12", "--quellin-unique-room-id",
         "18446744073709551615", "--quellin-auth-token", "t", "--quellin-payload",
         "w7w=", "--quellin-room-tags", "YSAgYg==", "--quellin-room-kv-json", "eyJhIjoiYiJ9"});
  EXPECT_TRUE(SimulatorUtility::IsSimulator());
  EXPECT_TRUE(SimulatorUtility::UseSharedCloudCredentials());
  EXPECT_FALSE(SimulatorUtility::IsCloudSimulator()) << "its region is local";
  EXPECT_EQ(SimulatorUtility::Payload(), "ü");
  EXPECT_THAT(SimulatorUtility::RoomTags(), ElementsAre("a", "", "b"));
  EXPECT_THAT(SimulatorUtility::RoomKV(), ElementsAre(testing::Pair("a", "b")));
  EXPECT_EQ(SimulatorUtility::ToString(),
            "Type:Rooms Region:local IP: Port:32001 RoomId:12 UniqueRoomId:18446744073709551615 "
            "WorldId:0 HttpsServerPort:-1 AuthToken:not null");
}

TEST_F(SimulatorUtilityTest, HasAnAnswerForWhatIsMissingOrUnreadable) {
  Start({"--quellin-room-id", "70000", "--quellin-port", "word", "--quellin-play-region", "eu",
         "--quellin-payload", "?", "--quellin-http-server-port"});
  EXPECT_EQ(SimulatorUtility::RoomId(), -1);
  EXPECT_EQ(SimulatorUtility::Port(), 0);
  EXPECT_EQ(SimulatorUtility::HttpServerPort(), -1);
  EXPECT_EQ(SimulatorUtility::Region(), "eu");
  EXPECT_EQ(SimulatorUtility::SimulatorType(), SimulatorUtility::Type::Undefined);
  EXPECT_THROW(SimulatorUtility::Payload(), std::invalid_argument);
  EXPECT_THAT(SimulatorUtility::RoomTags(), ElementsAre());

  EXPECT_FALSE(SimulatorUtility::IsSimulator());
  SimulatorUtility::SetIsSimulator(true);
  EXPECT_TRUE(SimulatorUtility::IsSimulator());
  SimulatorUtility::SetIsSimulator(false);
}

TEST_F(SimulatorUtilityTest, CodeSetsAndRemovesOptions) {
  Start({"--headless", "--quellin-port", "1", "--quellin-simulator"});
  EXPECT_TRUE(SimulatorUtility::IsInvokedInCommandLine());
  EXPECT_EQ(SimulatorUtility::GetArgument("--headless"), std::nullopt);
  EXPECT_THROW(SimulatorUtility::SetArgument("--quellin-port", "2"), std::invalid_argument);
  EXPECT_TRUE(SimulatorUtility::RemoveArgument("--quellin-port"));
  EXPECT_FALSE(SimulatorUtility::RemoveArgument("--quellin-port"));
  EXPECT_EQ(SimulatorUtility::Port(), 0);
  SimulatorUtility::SetArgument("--quellin-port", "2");
  EXPECT_EQ(SimulatorUtility::Port(), 2);
  SimulatorUtility::SetArgument("--quellin-region", "eu");
  EXPECT_EQ(SimulatorUtility::Region(), "eu");
  EXPECT_TRUE(SimulatorUtility::RemoveArgument("--quellin-simulator"));
  EXPECT_FALSE(SimulatorUtility::IsSimulator());
}

TEST(AuthToken, IsASignedWebToken) {
  // Signed by openssl: dgst -sha256 -mac HMAC -macopt key:secret
  EXPECT_EQ(AuthToken::Custom("ann", ConnectionType::Simulator, "secret"),
            "eyJhbGciOiJIUzI1NiIsInR5cCI6IkpXVCJ9."
            "eyJzdWIiOiJhbm4iLCJwaWQiOiJsb2NhbCIsInR5cGUiOiJzaW11bGF0b3IifQ."
            "F0yfltnhuscuqbVgQ6Y014iKValcYUy-C07uZbVLok8");
  RuntimeSettings::SetInstance({.localDevelopmentSecret = "secret"});
  EXPECT_EQ(AuthToken::ForLocalDevelopment("ann", ConnectionType::Simulator),
            AuthToken::Custom("ann", ConnectionType::Simulator, "secret"));
  EXPECT_NE(AuthToken::ForLocalDevelopment(ConnectionType::Client),
            AuthToken::ForLocalDevelopment(ConnectionType::Client))
      << "somebody new each time";
  RuntimeSettings::SetInstance({});
  EXPECT_THROW(AuthToken::ForLocalDevelopment(ConnectionType::Client), std::logic_error);
}

TEST(RequestIdSource, CountsFromOne) {
  RequestIdSource source;
  EXPECT_EQ(source.IdBase().size(), 8u);
  EXPECT_EQ(source.Next(), source.IdBase() + ":1");
  EXPECT_EQ(source.Next(), source.IdBase() + ":2");
  EXPECT_NE(RequestIdSource().IdBase(), source.IdBase());
}

}  // namespace
}  // namespace quellin
