/*
 * Lets scenes hang, crash or take too much in child processes and checks how each child ends.
 * EXPECT_EXIT runs its statement in such a child and compares the exit status and the text on
 * stderr. Enter() arms the rescue and names the scene, then the case misbehaves. The restart
 * command prints its argument and exits with 7, so that code together with "Anew --left=Inn"
 * proves that it ran and was told which scene was left.
 */
#include "engine/platform/Rescue.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <ctime>
#include <thread>

#include "engine/loop/Background.h"
#include "engine/loop/Frame.h"

namespace engine {
namespace {

using testing::ExitedWithCode, testing::KilledBySignal;

/// Each case has a process of its own.
struct RescueTest : testing::Test {
  // The shell takes the first argument after the script as $0, so an appended "--left=Inn" is
  // printed as "Anew --left=Inn".
  const std::vector<std::string> anew{"/bin/sh", "-c", "echo \"Anew $0\" >&2; exit 7"};
  // Being atomic, it keeps the endless loop in Hang() well defined and lets threads share it.
  std::atomic<int> depth = 0;

  static void Enter(std::vector<std::string> command) {
    Rescue::Prepare(std::move(command), {.longestFrame = 0.2, .memory = 0.5});
    Rescue::SetScene("Inn");
  }
  void Hang() const {
    while (depth == 0) continue;
  }
  /// Works for so many seconds, however busy the machine is.
  static void Spend(double seconds) {
    // clock() counts the processor time of the whole process, so time spent waiting for a
    // processor doesn't count.
    const auto worked = [] { return static_cast<double>(std::clock()) / CLOCKS_PER_SEC; };
    const double end = worked() + seconds;
    while (worked() < end) continue;
  }
  static void Rest(double seconds) {
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
  }
  static void TakeAllFiles() {
    // With a limit of 100, the loop soon runs out of descriptors, and open() fails from then on.
    const rlimit few{100, 100};
    setrlimit(RLIMIT_NOFILE, &few);
    while (open("/dev/null", O_RDONLY) >= 0) continue;
  }
  // The count stays positive until the stack is used up. The addition after the call keeps each
  // frame needed, so the recursion can't become a loop.
  int Fall() { return ++depth < 0 ? 0 : Fall() + 1; }
};

TEST_F(RescueTest, StartsAnewOutOfADownloadedSceneThatHangsOrCrashes) {
  EXPECT_EXIT((Enter(anew), Hang()), ExitedWithCode(7), "in the space Inn(.|\n)*Anew --left=Inn");
  EXPECT_EXIT((Enter(anew), Fall()), ExitedWithCode(7), "Anew --left=Inn");
  EXPECT_EXIT((Enter(anew), std::abort()), ExitedWithCode(7), "Anew --left=Inn");
  const auto fallBeside = [&] {
    Enter(anew);
    // The stack overflows in the background while the main thread only sleeps.
    Background::Post([&] { Fall(); });
    while (true) pause();
  };
  EXPECT_EXIT(fallBeside(), ExitedWithCode(7), "Anew --left=Inn");
  const auto fallAhead = [&] {
    Enter(anew);
    Rescue::SetScene("");
    Background::Post([&] {
      // The main scene's name was cleared, so "Next" in the report can only come from the thread's
      // own setting.
      Rescue::SetSceneOfThread("Next");
      Fall();
    });
    while (true) pause();
  };
  EXPECT_EXIT(fallAhead(), ExitedWithCode(7), "in the space Next(.|\n)*Anew --left=Next");
}

TEST_F(RescueTest, StartsAnewOutOfADownloadedSceneThatTakesTooMuch) {
  const auto wait = [&] {
    Enter(anew);
    while (true) pause();
  };
  EXPECT_EXIT(wait(), ExitedWithCode(7), "it has held up the program(.|\n)*Anew --left=Inn");
  const auto drawWithoutCard = [&] {
    Enter(anew);
    // Waiting for others excuses a process that rests, as a later case shows with Rest(2), but not
    // one where another thread keeps working.
    std::thread([&] { Hang(); }).detach();
    const WaitForOthers display;
    while (true) pause();
  };
  EXPECT_EXIT(drawWithoutCard(), ExitedWithCode(7), "it has held up the program");
  const auto pauseAtTimes = [&] {
    Enter(anew);
    for (;;) {
      // Each stretch of 0.1 s is below the limit of 0.2 s, and a few short frames follow. Kept up
      // without end, it still has to count as a hold-up.
      Spend(0.1);
      for (int i = 0; i < 5; ++i) Frame::Run(0.002), Rest(0.002);
    }
  };
  EXPECT_EXIT(pauseAtTimes(), ExitedWithCode(7), "it has held up the program");
  const auto fill = [&] {
    Enter(anew);
    std::vector<std::string> all;
    for (;;) {
      // Each round writes 1 MiB, so the memory is really taken. Frames go on meanwhile, which
      // leaves memory as the only reason to end it.
      all.emplace_back(1 << 20, 'x');
      Frame::Run(0.01);
      Rest(0.002);
    }
  };
  EXPECT_EXIT(fill(), ExitedWithCode(7), "in the space Inn: it takes too much memory");
  // Set before the children start, so it holds for both cases below: memory is blamed on the scene
  // being read, a hang on the one that runs.
  Rescue::SetNextScene("Next");  // is being read
  EXPECT_EXIT(fill(), ExitedWithCode(7), "in the space Next: it takes too much memory");
  EXPECT_EXIT(wait(), ExitedWithCode(7), "in the space Inn: it has held up the program");
}

TEST_F(RescueTest, AlsoSeesASceneThatHoldsAllFilesThereCanBe) {
  const auto wait = [&] {
    Enter(anew);
    // Taken after Enter(), so the watch has to manage with the files it already holds.
    TakeAllFiles();
    while (true) pause();
  };
  EXPECT_EXIT(wait(), ExitedWithCode(7), "it has held up the program");
  const auto fill = [] {
    SceneWatch watch({.memory = 0.5});
    TakeAllFiles();
    // 600 << 20 is 629,145,600 octets, which still fits an int.
    const std::string all(600 << 20, 'x');
    std::fputs(watch.Look(), stderr);
    _exit(0);
  };
  EXPECT_EXIT(fill(), ExitedWithCode(0), "it takes too much memory");
}

TEST_F(RescueTest, NoHonestSceneIsEnded) {
  const auto live = [&] {
    Enter(anew);
    for (int i = 0; i < 4; ++i) {  // a large scene opens, on a slow machine
      // 0.15 s stays below the limit, and 40 frames of 5 ms give about 0.2 s of smooth running
      // before the next stretch.
      Spend(0.15);
      for (int frame = 0; frame < 40; ++frame) Frame::Run(0.005), Rest(0.005);
    }
    {
      const WaitForOthers display;
      // Ten times the longest frame, allowed while WaitForOthers lives.
      Rest(2);
    }
    const pid_t self = getpid();
    const pid_t terminal = fork();
    if (terminal == 0) {  // Ctrl+Z, and later fg
      // The forked child stops its parent for 2 s and wakes it again; that time must not be taken
      // for a hang.
      kill(self, SIGSTOP);
      Rest(2);
      kill(self, SIGCONT);
      _exit(0);
    }
    waitpid(terminal, nullptr, 0);
    _exit(0);
  };
  EXPECT_EXIT(live(), ExitedWithCode(0), "^$");
}

TEST_F(RescueTest, AnyOtherCrashStaysOne) {
  // Without a command nothing is started anew, and the process ends by a signal: SIGXCPU for a
  // hang, the crash's own signal otherwise.
  EXPECT_EXIT((Enter({}), Hang()), KilledBySignal(SIGXCPU), "in the space Inn");
  EXPECT_EXIT((Enter({}), std::abort()), KilledBySignal(SIGABRT), "in the space Inn");
  EXPECT_EXIT((Enter(anew), Rescue::SetScene(""), std::abort()), KilledBySignal(SIGABRT), "^$");
}

}  // namespace
}  // namespace engine
