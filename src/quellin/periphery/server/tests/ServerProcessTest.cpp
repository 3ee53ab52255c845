/*
 * Tests the parts that a hosted process is made of: its command line, its status server and the
 * frame rate limit of simulators. The web tests send real requests over loopback, on ports that
 * the system picks, so they do not depend on a fixed one being free. The frame rate tests replay
 * the start of the program and then act as other code that sets a rate of its own.
 */
#include <gmock/gmock.h>

#include <atomic>

#include "engine/platform/Application.h"
#include "engine/testing/TestWorld.h"
#include "engine/text/Encoding.h"
#include "engine/web/WebRequest.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/foundation/SimulatorUtility.h"
#include "quellin/periphery/server/CommandLineArguments.h"
#include "quellin/periphery/server/HttpServer.h"
#include "quellin/periphery/server/ServerTypes.h"

namespace quellin::periphery::server {
namespace {

using engine::Application;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;
using Arguments = std::vector<std::string>;

// The region has no value because an option follows it, "stray" is passed over because "7" was
// already taken as the ID, and "-5" becomes an option of its own, which leaves the tag empty.
// 70000 does not fit 16 bits, so that port is 0.
TEST(CommandLineArguments, TakesWhatCanBeRead) {
  const CommandLineArguments read(
      Arguments{"server", "--quellin-game-port", "7000", "--quellin-api-port", "70000",
                "--quellin-region", "--quellin-id", "7", "stray", "--quellin-tag", "-5",
                "--quellin-kv", engine::ToBase64(R"({"a": "b"})"), "--last"});
  EXPECT_EQ(read.gamePort, 7000);
  EXPECT_EQ(read.apiPort, 0);
  EXPECT_EQ(read.region, std::nullopt);
  EXPECT_EQ(read.id, "7");
  EXPECT_EQ(read.tag, std::nullopt);
  EXPECT_THAT(read.kv.value(), ElementsAre(Pair("a", "b")));
  EXPECT_TRUE(read.args.contains("-5") && read.args.contains("--last"));
  EXPECT_THROW(CommandLineArguments(Arguments{"-a", "1", "-a", "2"}), std::invalid_argument);
}

TEST(CommandLineArguments, KeyValuesThatCannotBeReadAreLoggedAndSpoilNothingElse) {
  // Three ways to fail: text that is not Base64, Base64 of a JSON list where an object is needed,
  // and an option in place of the value, which leaves none.
  for (const auto& value : Arguments{"?", engine::ToBase64("[1]"), "--next"}) {
    const engine::CaughtLines lines;
    const CommandLineArguments read(Arguments{"--quellin-id", "7", "--quellin-kv", value});
    EXPECT_FALSE(read.kv);
    EXPECT_EQ(read.id, "7");
    EXPECT_THAT(lines.Texts(engine::LogLevel::Error), ElementsAre(HasSubstr("Failed to parse KV")))
        << value;
  }
}

// Also checks the cache header, so each path asked for, including those answered with 404, is
// covered. An empty body leaves a trailing space in the result.
std::string Ask(const HttpServer& server, const char* method, const char* path) {
  engine::WebRequest request(method, TextOf("http://127.0.0.1:", server.Port(), path));
  request.Send();
  request.Await();
  EXPECT_EQ(request.Header("Cache-Control"), "private, no-store") << path;
  return TextOf(request.Status(), " ", request.Header("Content-Type"), " ", request.Body());
}

TEST(HttpServer, AnswersItsThreePathsAndNothingElse) {
  const engine::TestWorld world;
  // Atomic because the server calls the function on the network thread while the test changes the
  // number.
  std::atomic<int> players = 3;
  HttpServer server;
  // The task would only end when the server stops, so nobody waits for it here.
  server.Start(0, [&] { return GameServerStats{players}; }).Forget();
  EXPECT_EQ(Ask(server, "GET", "/health"), "200 text/plain ");
  EXPECT_EQ(Ask(server, "GET", "/stats?a=b"), R"(200 application/json {"connected_players":3})");
  players = 4;
  EXPECT_EQ(Ask(server, "GET", "/metrics"),
            "200 text/plain # HELP connected_players Number of connected players.\n"
            "# TYPE connected_players gauge\nconnected_players 4\n\n");
  EXPECT_EQ(Ask(server, "POST", "/health"), "404 text/plain ");
  for (const auto* path : {"/", "/health/", "/Health"}) {
    EXPECT_EQ(Ask(server, "GET", path), "404 text/plain ");
  }
}

// Follows one port through two servers. While the first listens, the second fails at once with a
// single logged error, and the first one's task stays open. Once the first stops, its task ends
// with true, and the second can start on that port in spite of its earlier failure. Started
// without a function, it reports 0 players.
TEST(HttpServer, APortCanBeHadOnceItIsGivenUp) {
  const engine::TestWorld world;
  HttpServer first, second;
  const auto listening = first.Start(0);
  const auto port = first.Port();
  EXPECT_FALSE(second.Start(port).Result());
  EXPECT_EQ(world.lines.Texts(engine::LogLevel::Error).size(), 1u);
  EXPECT_FALSE(listening.IsDone());

  first.Stop();
  EXPECT_TRUE(listening.Result());
  EXPECT_FALSE(second.Start(port).IsDone());
  EXPECT_THAT(Ask(second, "GET", "/stats"), HasSubstr(":0}"));
}

struct SimulatorFramerateTest : testing::Test {
  /// Starts the program, and then has somebody want 60 frames. What it runs at a frame later.
  double Start(bool isSimulator, bool isLocked) {
    // Both the role and the settings must be in place before the stage is reached, since the
    // limiter reads them as it is made.
    SimulatorUtility::SetIsSimulator(isSimulator);
    RuntimeSettings::SetInstance({.simulatorLockTargetFramerate = isLocked});
    engine::Scenes::EndAll();
    RegisterServerTypes();
    Application::Begin();
    Application::Reach(engine::StartStage::BeforeFirstScene);
    return After(60);
  }
  // The frame in between gives the limiter its chance to put the rate back.
  double After(double wanted) {
    Application::SetFrameRate(wanted);
    world.Frames();
    return Application::FrameRate();
  }

  engine::TestWorld world;
};

// The target of 30 is what the settings hold when a test names none. The one warning quotes 60,
// from Start(); the later 90 is corrected silently.
TEST_F(SimulatorFramerateTest, ASimulatorIsHeldAtItsRateAndWarnedOnce) {
  EXPECT_EQ(Start(true, true), 30);
  EXPECT_EQ(After(90), 30);
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Warning),
              ElementsAre(HasSubstr("Detected target frame rate 60.\nForcing framerate to 30.\n")));
}

// A player gets no limiter at all. An unlocked simulator has one, but without a rate to hold it
// neither sets nor logs anything.
TEST_F(SimulatorFramerateTest, PlayersAndUnlockedSimulatorsAreLeftAlone) {
  EXPECT_EQ(Start(false, true), 60);
  EXPECT_EQ(Start(true, false), 60);
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

}  // namespace
}  // namespace quellin::periphery::server
