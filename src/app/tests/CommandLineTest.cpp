/*
 * Starts the real programs zevrin and local-server with a command line and judges them from
 * outside, by exit status and by what they print. Programs that end at once are asked for their
 * status, while those that keep running are watched with Says until a sentence appears. Where a
 * world is needed, servers run inside the test or as another started program. The last two tests
 * call WorldAddress directly.
 */
#include <gmock/gmock.h>

#include <thread>

#include "app/WorldAddress.h"
#include "app/tests/StartedProgram.h"
#include "engine/platform/Files.h"
#include "engine/platform/TestPlatform.h"
#include "engine/text/Texts.h"
#include "local/world/WorldServers.h"
#include "quellin/foundation/RuntimeSettings.h"

namespace zevrin::app {
namespace {

using testing::HasSubstr;

struct CommandLineTest : testing::Test {
  // Splits at blanks, so an argument can't contain one. The first word is the program, and the
  // rest are its arguments.
  StartedProgram Start(const std::string& line) {
    const auto words = engine::Split(line, " ");
    return {words[0], {words.begin() + 1, words.end()}, platform.folder};
  }
  static testing::AssertionResult Says(StartedProgram& program, const std::string& text) {
    // Waits up to 2400 times 50 milliseconds, two minutes, and stops early once the program has
    // ended, which a status of 0 or more tells. The text is looked for once more afterwards, as it
    // may have come with the end.
    for (int i = 0; i < 2400 && !program.HasSaid(text) && program.Status(0) < 0; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    if (program.HasSaid(text)) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "it says only:\n" << program.output << program.errors;
  }
  engine::TestPlatform platform;
};

TEST_F(CommandLineTest, WhatCannotBeMeantOrDoneGetsOneSentenceAndItsStatus) {
  // Status 2 stands for a command line that can't be followed, 1 for something that failed in the
  // doing, such as a picture that can't be written.
  const struct {
    const char* line;
    int status;
    const char* said;
  } cases[] = {
      {"zevrin --sever=x", 2, "no option --sever"},
      {"zevrin --seconds abc", 2, "--seconds needs a number"},
      {"zevrin --platform Toaster", 2, "Android, Ios, Headset or Desktop"},
      {"zevrin --server", 2, "--server needs"},
      {"zevrin --server there --services file", 2, "choose one"},
      {"zevrin --services /no/file", 2, "/no/file"},
      {"zevrin --space Nowhere", 2, "no space Nowhere, only Festival, Gallery, Market"},
      {"zevrin --headless --microphone /no/file", 1, "/no/file"},
      {"zevrin --alone --seconds 0 --picture /dev/null/seen.png", 1, "no picture"},
      {"zevrin --quellin-file-log-level nonsense", 2, "needs Trace, Debug"},
      {"zevrin --quellin-file-log-level", 2, "needs Trace, Debug"},
      {"local-server --prot 1", 2, "no option --prot"},
      {"local-server --port 70000", 2, "--port needs a port"},
  };
  for (const auto& [line, status, said] : cases) {
    auto program = Start(line);
    EXPECT_EQ(program.Status(), status) << line;
    EXPECT_THAT(program.errors, HasSubstr(said)) << line;
    // One line break means one sentence, with no usage text or second message behind it.
    EXPECT_EQ(std::ranges::count(program.errors, '\n'), 1) << program.errors;
  }
}

TEST_F(CommandLineTest, OneCanBeginInAnySceneOfASpaceAlsoOfAnotherMachines) {
  const std::filesystem::path assets = platform.folder + "/assets";
  std::filesystem::create_directories(assets / "spaces/Hall/scenes");
  engine::WriteFile(assets / "spaces/Hall/space.json", R"({"engine_name": "Hall"})");
  for (const char* scene : {"Hall", "Cellar"}) {
    engine::WriteFile(assets / "spaces/Hall/scenes" / (scene + std::string(".json")),
                      R"({"objects": [{"template": "templates/Player"}]})");
  }
  engine::Folders::SetAssets(ASSETS);
  quellin::RuntimeSettings::Load();
  // Plays the other machine: its space Hall lies in a folder that the started program isn't told
  // of, just the backend's port.
  const local::WorldServers other({.assets = assets, .data = platform.folder + "/other.json"});
  const auto enter = [&](const std::string& place) {
    const auto backend = std::to_string(other.Ports().backend);
    return Start("zevrin --headless --server 127.0.0.1:" + backend + " --space " + place);
  };
  auto lost = enter("Hall/Celler");
  EXPECT_EQ(lost.Status(), 2);
  // Misspelt on purpose. The scenes are listed by name, although Hall was written first.
  EXPECT_EQ(lost.errors, "The space Hall has no scene Celler, only Cellar, Hall.\n");
  auto program = enter("Hall/Cellar");
  EXPECT_TRUE(Says(program, "You are in Cellar"));
}

TEST_F(CommandLineTest, VersionsLinksAndTheReplicationLayersOptionsAreUnderstood) {
  for (const char* line : {"zevrin --version", "local-server --version"}) {
    auto program = Start(line);
    EXPECT_EQ(program.Status(), 0) << line;
    EXPECT_THAT(program.output, testing::ContainsRegex(" [0-9]+\\.[0-9]+\\.[0-9]+\n"));
  }
  for (const std::string link : {"--room=Rooftop", "zevrin://room?Rooftop"}) {
    auto program = Start("zevrin " + link + " --quellin-region eu --headless --seconds=0");
    EXPECT_EQ(program.Status(), 0) << program.errors;
  }
}

TEST_F(CommandLineTest, WhereDatagramsAreBlockedTheFirstAttemptGetsHimIn) {
  auto program = Start("zevrin --headless --alone --log --dev-blockudp");
  EXPECT_TRUE(Says(program, "You are in Wardrobe"));
  // Splitting gives one piece more than there are matches, so 2 pieces mean a single attempt to
  // join.
  EXPECT_EQ(engine::Split(program.output + program.errors, "] Joining room").size(), 2u);
}

TEST_F(CommandLineTest, AWorldIsEnteredByAnIpv6AddressAndHasItsPortsForItself) {
  // Port 0 lets the system choose a free one. The backend's port alone is a parameter, so in the
  // second world nothing else can collide.
  const auto startWorld = [this](const std::string& port) {
    return Start(
        "local-server --address ::1 --content-port 0 --api-port 0 --port 0 --cloud-port 0"
        " --voice-port 0 --assistant-port 0 --backend-port " +
        port);
  };
  auto world = startWorld("0");
  const std::string announcement = "A world at ";
  for (int i = 0; i < 120 && world.errors.find(announcement) == std::string::npos; ++i) {
    if (world.Status(1) == 1) GTEST_SKIP() << world.errors;  // this machine has no such address
  }
  // From "A world at [::1]:4711. " this cuts "[::1]:4711", and the split at "]:" further down
  // leaves "4711".
  const auto place = engine::Split(engine::Split(world.errors, announcement).at(1), ". ")[0];
  auto visitor = Start("zevrin --headless --alone --server " + place);
  EXPECT_TRUE(Says(visitor, "You are in Wardrobe"));

  const auto port = engine::Split(place, "]:").at(1);
  auto second = startWorld(port);
  EXPECT_EQ(second.Status(), 1);
  EXPECT_THAT(second.errors, HasSubstr("The server cannot start: port " + port + " is taken\n"));
}

TEST(WorldAddress, IsNotWhereSomethingElseAnswers) {
  // A web page, JSON of the wrong shape and a plain 404 must all end in the same message, not in
  // an error about parsing.
  for (const auto& answer : std::vector<engine::HttpResponse>{"<html>A printer</html>", "{}", "[1]",
                                                              R"({"data": "ports"})", 404}) {
    engine::HttpServer server;
    server.Answer("/**", answer);
    const std::string place = "127.0.0.1:" + std::to_string(server.Port());
    EXPECT_THAT([&] { WorldAddress::Ask(place); },
                testing::ThrowsMessage<std::runtime_error>(
                    testing::StartsWith("There is no world at " + place)));
  }
}

TEST(WorldAddress, IsAMachineAndPerhapsAPort) {
  // Several colons without brackets are an IPv6 address with no port, so a port needs the
  // brackets. "1:2:3" is neither an address nor a name with a port.
  for (const char* right :
       {"tower", "tower:4711", "192.168.1.5:4711", "::1", "fe80::1", "[::1]", "[::1]:4711"}) {
    EXPECT_TRUE(WorldAddress::IsServer(right)) << right;
  }
  for (const char* wrong : {"", "tower:", "tower:x", "tower/x", "http://tower", "[::1", "1:2:3"}) {
    EXPECT_FALSE(WorldAddress::IsServer(wrong)) << wrong;
  }
}

}  // namespace
}  // namespace zevrin::app
