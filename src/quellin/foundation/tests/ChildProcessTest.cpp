#include "quellin/foundation/ChildProcess.h"

#include <gmock/gmock.h>

#include <system_error>

namespace quellin {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

TEST(ChildProcess, TellsItsLinesAndItsExitCode) {
  std::vector<std::string> output, error;
  int exitCode = -1;
  const ChildProcess process("sh",
                             {"-c", "echo 'first  line'; echo problem >&2; printf last; exit 3"},
                             {.onOutput = [&](std::string_view line) { output.emplace_back(line); },
                              .onError = [&](std::string_view line) { error.emplace_back(line); },
                              .onExit = [&](int code) { exitCode = code; }});
  EXPECT_EQ(process.WaitForExit(10s), 3);
  EXPECT_EQ(exitCode, 3);
  EXPECT_THAT(output, ElementsAre("first  line", "last"));
  EXPECT_THAT(error, ElementsAre("problem"));
}

TEST(ChildProcess, EndsWhenItIsKilledOrNoLongerWanted) {
  ChildProcess process("sleep", {"60"});
  EXPECT_EQ(process.WaitForExit(0s), std::nullopt);
  process.Kill();
  EXPECT_EQ(process.WaitForExit(10s), 128 + 9);
  const ChildProcess unwanted("sleep", {"60"});
}

TEST(ChildProcess, DoesNotWaitForWhatItLeavesBehind) {
  const ChildProcess process("sh", {"-c", "sleep 2 & echo started"});
  EXPECT_EQ(process.WaitForExit(1500ms), 0);
}

TEST(ChildProcess, ThrowsWhenThereIsNoSuchProgram) {
  EXPECT_THROW(ChildProcess("/no/such/program", {}), std::system_error);
}

TEST(SplitArguments, KeepsQuotedTextsTogether) {
  EXPECT_THAT(SplitArguments(R"(world  --schema "/a b/c.schema,d" "" x"y z")"),
              ElementsAre("world", "--schema", "/a b/c.schema,d", "", "xy z"));
  EXPECT_THAT(SplitArguments("a\tb "
                             R"(c\"d "e""f" g\h "i\\" j\\\"k \\)"),
              ElementsAre("a", "b", "c\"d", "e\"f", "g\\h", "i\\", "j\\\"k", "\\\\"));
}

}  // namespace
}  // namespace quellin
