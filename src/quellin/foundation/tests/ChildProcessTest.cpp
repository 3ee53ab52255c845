/*
 * Runs real Unix commands to check how child processes are started, read, ended and given their
 * arguments. The 10 seconds are upper limits that keep a failing test from hanging.
 */
#include "quellin/foundation/ChildProcess.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include <system_error>

#include "engine/platform/Files.h"
#include "engine/platform/TestPlatform.h"

namespace quellin {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

TEST(ChildProcess, TellsItsLinesAndItsExitCode) {
  std::vector<std::string> output, error;
  int exitCode = -1;
  // The text "last" has no line break behind it and must still arrive as a line. The variables
  // behind the callbacks are declared earlier, so they outlive the process.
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
  // A process ended by signal 9, SIGKILL, reports 137, as shells do.
  EXPECT_EQ(process.WaitForExit(10s), 128 + 9);
  const ChildProcess unwanted("sleep", {"60"});
}

TEST(ChildProcess, DoesNotWaitForWhatItLeavesBehind) {
  const engine::TestPlatform platform;  // the loop ends with its folder
  // The loop in the background inherits the output of the shell. Waiting for that output to close
  // would last as long as the folder exists, though the shell has ended.
  const ChildProcess process(
      "sh", {"-c", "while [ -e '" + platform.folder + "' ]; do sleep 0.1; done & echo started"});
  EXPECT_EQ(process.WaitForExit(10s), 0);
}

TEST(ChildProcess, ThrowsWhenThereIsNoSuchProgram) {
  EXPECT_THROW(ChildProcess("/no/such/program", {}), std::system_error);
}

TEST(ChildProcess, GetsNoFileThatIsOpenHere) {
  // Opened without O_CLOEXEC, so a plain fork and exec would pass it on. The program "test" exits
  // with 1 when the path does not exist.
  const int file = open("/dev/null", O_RDONLY);
  EXPECT_EQ(RunProcess("test", TextOf("-e /proc/self/fd/", file), 10s).exitCode, 1);
  close(file);
}

TEST(RunProcess, CollectsBothOutputsAndGivesUpAfterItsTime) {
  const auto done = RunProcess("sh", R"(-c "echo ' a'; echo b; echo; echo c >&2; exit 4")", 10s);
  EXPECT_EQ(done.exitCode, 4);
  // The leading blank is kept, while the empty line and the line break at the end are dropped.
  EXPECT_EQ(done.output, " a\nb");
  EXPECT_EQ(done.errors, "c");
  EXPECT_EQ(RunProcess("sleep", "60", 10ms).exitCode, std::nullopt);
}

TEST(FixUnixPermissions, MakesAFileRun) {
  const engine::TestPlatform platform;
  const std::string script = platform.folder + "/a script";
  // There is no file yet. Once written it still lacks the right to execute, so running it throws
  // until the permissions are fixed.
  EXPECT_FALSE(FixUnixPermissions(script));
  engine::WriteFile(script, "#!/bin/sh\nexit 5\n");
  EXPECT_THROW(RunProcess(script, "", 10s), std::system_error);
  EXPECT_TRUE(FixUnixPermissions(script));
  EXPECT_EQ(RunProcess(script, "", 10s).exitCode, 5);
}

TEST(SplitArguments, KeepsQuotedTextsTogether) {
  // Several blanks separate only once, an empty pair of quotes is an argument of its own, and
  // quotes may open inside a word.
  EXPECT_THAT(SplitArguments(R"(world  --schema "/a b/c.schema,d" "" x"y z")"),
              ElementsAre("world", "--schema", "/a b/c.schema,d", "", "xy z"));
  // Backslashes count as escapes only in front of a quote: g\h and the final pair stay as they
  // are, but the pair before the closing quote of i becomes one. A doubled quote inside quotes
  // stands for a single one.
  EXPECT_THAT(SplitArguments("a\tb "
                             R"(c\"d "e""f" g\h "i\\" j\\\"k \\)"),
              ElementsAre("a", "b", "c\"d", "e\"f", "g\\h", "i\\", "j\\\"k", "\\\\"));
}

}  // namespace
}  // namespace quellin
