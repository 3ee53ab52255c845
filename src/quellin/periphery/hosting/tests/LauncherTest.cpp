/*
 * Tests the Launcher, the servers it makes, ThreadResumer and LineSplitter. Most server tests
 * install a shell script as the executable, run it as a real child process and pump the test
 * world's frames until its output has arrived. Lines and exit codes go into one list, so their
 * order can be checked too. The command line, the resumer's rule and the line splitting are tested
 * without a child.
 */
#include "quellin/periphery/hosting/Launcher.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <thread>

#include "engine/platform/Files.h"
#include "engine/testing/TestWorld.h"
#include "quellin/wire/tests/TestClock.h"

namespace quellin::periphery::hosting {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using testing::Contains, testing::ElementsAre, testing::HasSubstr;

// The space in the first schema path makes the tests show that the list of paths is quoted.
struct Paths : IConfigProvider {
  std::string ExecutablePath() const override { return executable; }
  std::vector<std::string> GatherSchemaPaths() const override { return {"/a b.schema", "/c"}; }
  std::string executable;
};

// Each test starts with fresh runtime settings and a path in the test world's folder where no
// server is installed yet.
struct LauncherTest : testing::Test {
  LauncherTest() {
    RuntimeSettings::SetInstance({});
    paths->executable = world.platform.folder + "/replication-server";
    Launcher::ConfigProvider = paths;
  }

  /// The server is this script.
  void Install(const std::string& script) {
    engine::WriteFile(paths->executable, "#!/bin/sh\n" + script);
    fs::permissions(paths->executable, fs::perms::owner_all);
  }
  // The handlers write into the fixture, and a second call adds to the same list unless the test
  // clears it.
  void Listen(std::shared_ptr<IReplicationServer> made) {
    server = std::move(made);
    server->OnLog.Add([this](const std::string& line) { heard.push_back(line); });
    server->OnExit.Add([this](int code) { heard.push_back(TextOf("exit ", code)); });
  }
  /// Another process takes real time, however long.
  void AwaitHeard(std::size_t count) {
    // There is no time limit: a line that never comes hangs the test. The sleep lets the child
    // work, and the frames let the main thread deliver what it wrote.
    while (heard.size() < count) {
      std::this_thread::sleep_for(1ms);
      world.Frames();
    }
  }

  engine::TestWorld world;
  const std::shared_ptr<Paths> paths = std::make_shared<Paths>();
  std::vector<std::string> heard;
  std::shared_ptr<IReplicationServer> server;
};

TEST_F(LauncherTest, TellsTheServerItsConfiguration) {
  ReplicationServerConfig config{.mode = Mode::Rooms,
                                 .apiPort = 1,
                                 .udpPort = 2,
                                 .signallingPort = 3,
                                 .sendFrequency = 20,
                                 .receiveFrequency = 60,
                                 .useDebugStreams = true};
  const std::string always =
      " --api-port 1 --udp-port 2 --signalling-port 3 --send-frequency 20 --recv-frequency 60";
  // In rooms mode the schemas go under another option than in world mode, and the debug streams
  // asked for above do not show up.
  EXPECT_EQ(Launcher::ToCommand(config), '"' + paths->executable + "\" rooms" + always +
                                             R"( --default-schema "/a b.schema,/c" )");

  config.mode = Mode::World;
  config.pingPort = 4;
  config.disableThrottling = true;
  // Zero is a value of its own here: it is written out, whereas the unset timeout above gives no
  // option.
  config.disconnectTimeout = 0;
  config.logTargets = {{.logLevel = LogLevel::Info},
                       {LogTarget::File, LogFormat::JSON, LogLevel::Warning, "/My Log"}};
  config.autoShutdownTimeout = 5;
  config.hostAuthority = HostAuthority::CreateEntities | HostAuthority::ValidateConnection;
  config.maxEntities = 6;
  config.maxQueriesPerClient = 7;
  EXPECT_EQ(Launcher::GenerateArguments(config, "--more"),
            "world" + always +
                R"( --ping-port 4 --schema "/a b.schema,/c" --debug-streams --disable-throttling)"
                R"( --disconnect-timeout 0 --log-target console:plain:info)"
                R"( --log-target file:json:warning:"/My Log" --more --auto-shutdown-timeout-ms 5)"
                R"( --host-authority-features create-entities,validate-connection)"
                R"( --max-entities 6 --max-queries-per-client 7)");

  // Neither a mode outside the known ones nor a file target without a path may yield a command
  // line.
  EXPECT_THROW(Launcher::GenerateArguments({.mode = Mode{2}}), std::invalid_argument);
  EXPECT_THROW(Launcher::GenerateLogTargetArguments({{LogTarget::File}}), std::invalid_argument);
}

TEST_F(LauncherTest, NoPathBecomesAnOption) {
  // Quotes, backslashes and a backslash at the very end could each close the quoting early.
  // Splitting the text again must give exactly two arguments, with the path unchanged.
  for (const std::string path : {R"(a" --udp-port "1)", R"(b\" c)", R"(d\)", R"(e""f)"}) {
    const auto text = Launcher::GenerateLogTargetArguments({{LogTarget::File, {}, {}, path}});
    EXPECT_THAT(SplitArguments(text), ElementsAre("--log-target", "file:plain:trace:" + path));
  }
}

TEST_F(LauncherTest, AllLinesArriveInOrderAndThenTheExitCodeOnce) {
  // The final printf writes no line end, so "last" arrives only if the unfinished rest is
  // delivered before the exit code.
  Install("echo $1; echo; seq 30000; printf last; exit 3");
  for (const bool isCreated : {true, false}) {
    heard.clear();
    Listen(isCreated ? Launcher::Create({}) : Launcher::Start({}));
    // Drops the fixture's pointer while the exit is still being raised, which the server has to
    // survive.
    server->OnExit.Add([this](int) { server.reset(); });
    // The server from Launcher::Start runs already, and starting it again must report true without
    // a second run.
    ASSERT_TRUE(server->Start());
    // 1 mode, 30000 numbers, "last" and the exit code make 30003. The empty line of the bare echo
    // is not among them.
    AwaitHeard(30003);
    // More frames give a surplus line or a second exit code the chance to show up.
    world.Frames(3);
    ASSERT_EQ(heard.size(), 30003u);
    EXPECT_EQ(heard.front(), "world");
    EXPECT_THAT(std::vector(heard.end() - 3, heard.end()), ElementsAre("30000", "last", "exit 3"));
  }
}

TEST_F(LauncherTest, AServerThatOutlastsAStopCanBeStoppedAgain) {
  // The first TERM only removes the trap and prints, so the script goes on. The second one meets
  // the default action and ends it.
  Install("trap 'trap - TERM; echo not yet' TERM; echo ready; while :; do sleep 0.01; done");
  Listen(Launcher::Create({}));
  // The line is recorded by the listener before this one, and a throwing listener must not keep
  // later lines or the exit from arriving.
  server->OnLog.Add([](const std::string&) { throw std::runtime_error("deaf"); });
  ASSERT_TRUE(server->Start());
  AwaitHeard(1);
  EXPECT_FALSE(server->Stop(1));
  // Waits for "not yet", which proves that the trap is gone before the next stop.
  AwaitHeard(2);
  EXPECT_TRUE(server->Stop(50'000));
  // A server that has ended counts as stopped, even with no time to wait.
  EXPECT_TRUE(server->Stop(0));
  // A shell reports death by a signal as 128 plus its number: TERM is 15, hence 143.
  EXPECT_THAT(heard, ElementsAre("ready", "not yet", "exit 143"));

  Listen(Launcher::Start({}));
  EXPECT_TRUE(server->Stop(50'000));
  // This one is killed, and KILL is 9, hence 137. No trap can catch it. The list still holds the
  // first server's entries, so only the last is checked.
  EXPECT_EQ(heard.back(), "exit 137");
}

TEST_F(LauncherTest, RefusesWhatCannotRun) {
  EXPECT_FALSE(Launcher::Create({})->Start());
  EXPECT_THAT(
      world.lines.Texts(),
      ElementsAre(HasSubstr("found=False"), HasSubstr("Failed to start the Replication Server.")));
  EXPECT_THROW(Launcher::Start({}), std::runtime_error);

  fs::copy_file("/bin/sleep", paths->executable);
  {
    // The same executable runs under another owner until the block ends, which is enough for
    // Create to refuse.
    const ChildProcess other(paths->executable, {"60"});
    EXPECT_THAT([] { Launcher::Create({}); },
                testing::ThrowsMessage<std::runtime_error>("RS is already running."));
  }
  EXPECT_THROW(Launcher::Start({}, true), std::runtime_error);
  // The resumer checks its interval before it looks at whether it is enabled, so Start throws in
  // either case.
  RuntimeSettings::Instance().threadResumer.searchIntervalMs = 0;
  EXPECT_THROW(Launcher::Create({})->Start(), std::invalid_argument);
  Launcher::platform = engine::Platform::Android;
  EXPECT_THROW(Launcher::Create({}), std::logic_error);
}

TEST_F(LauncherTest, AServerThatHasBeenSuspendedIsResumed) {
  RuntimeSettings::Instance().threadResumer = {.enabled = true, .searchIntervalMs = 1};
  // The script suspends itself, so "awake" can be printed only after something has resumed it.
  Install("kill -STOP $$; echo awake");
  Listen(Launcher::Create({}));
  ASSERT_TRUE(server->Start());
  AwaitHeard(2);
  EXPECT_THAT(heard, ElementsAre("awake", "exit 0"));
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("Suspended thread found, resuming")));
}

TEST_F(LauncherTest, OnlyThreadsThatStaySuspendedAreResumed) {
  TestClock clock;
  std::vector<std::uint64_t> suspended, resumed;
  TimeSpan searchTime = 50ms;
  // Disabled, so no thread of its own searches, and the calls below are the only ones.
  ThreadResumer resumer(
      1, {.enabled = false, .warnOnSuspension = false},
      {[&](int) { return clock.Pass(searchTime), suspended; },
       [&](int, std::uint64_t id) { return resumed.push_back(id), true; }, clock});
  for (const std::vector<std::uint64_t>& found :
       {std::vector<std::uint64_t>{1, 2}, {2, 3}, {2}, {}, {2}}) {
    suspended = found;
    EXPECT_EQ(resumer.FindAndResumeSuspendedThreads(), std::ssize(found));
  }
  EXPECT_THAT(resumed, ElementsAre(2, 2));
  searchTime = 51ms;
  resumer.FindAndResumeSuspendedThreads();
  // The searches of 50 ms have logged nothing, and 51 ms is the first to exceed the threshold.
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("timeMs=51")));
}

TEST(LineSplitter, BearsPiecesThatEndAnywhere) {
  const std::string output = "x\r\ny\n\nGrüße\rz";
  // Tries each place for the cut, both ends included, so one piece may be empty. The hard places
  // are between \r and \n, which must not yield an extra empty line, and inside a letter of
  // several bytes.
  for (std::size_t cut = 0; cut <= output.size(); ++cut) {
    LineSplitter splitter;
    auto lines = splitter.Append(output.substr(0, cut));
    for (const auto& line : splitter.Append(output.substr(cut))) lines.push_back(line);
    EXPECT_THAT(lines, ElementsAre("x", "y", "", "Grüße")) << cut;
    // The text after the last line end is held back until Flush.
    EXPECT_EQ(splitter.Flush(), "z");
  }
}

}  // namespace
}  // namespace quellin::periphery::hosting
