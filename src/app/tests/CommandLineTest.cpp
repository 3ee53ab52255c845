#include <gmock/gmock.h>

#include <thread>

#include "app/tests/StartedProgram.h"
#include "engine/platform/TestPlatform.h"
#include "engine/text/Texts.h"

namespace zevrin::app {
namespace {

using testing::HasSubstr;

struct CommandLineTest : testing::Test {
  StartedProgram Start(const std::string& line) {
    const auto words = engine::Split(line, " ");
    return {words[0], {words.begin() + 1, words.end()}, platform.folder};
  }
  engine::TestPlatform platform;
};

TEST_F(CommandLineTest, WhatCannotBeMeantOrDoneGetsOneSentenceAndItsStatus) {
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
    EXPECT_EQ(std::ranges::count(program.errors, '\n'), 1) << program.errors;
  }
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
  for (int i = 0; i < 2400 && !program.HasSaid("You are in Wardrobe"); ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
  }
  EXPECT_TRUE(program.HasSaid("You are in Wardrobe"));
  EXPECT_EQ(engine::Split(program.output + program.errors, "] Joining room").size(), 2u);
}

}  // namespace
}  // namespace zevrin::app
