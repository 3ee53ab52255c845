#include "engine/platform/Rescue.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstdlib>

#include "engine/loop/Background.h"

namespace engine {
namespace {

using testing::ExitedWithCode, testing::KilledBySignal;

/// Each case has a process of its own.
struct RescueTest : testing::Test {
  const std::vector<std::string> anew{"/bin/sh", "-c", "echo \"Anew $0\" >&2; exit 7"};
  std::atomic<int> depth = 0;

  static void Enter(std::vector<std::string> command) {
    Rescue::Prepare(std::move(command), 0.2);
    Rescue::SetScene("Inn");
  }
  void Hang() const {
    while (depth == 0) continue;
  }
  int Fall() { return ++depth < 0 ? 0 : Fall() + 1; }
};

TEST_F(RescueTest, StartsAnewOutOfADownloadedSceneThatHangsOrCrashes) {
  EXPECT_EXIT((Enter(anew), Hang()), ExitedWithCode(7), "in the space Inn(.|\n)*Anew --left=Inn");
  EXPECT_EXIT((Enter(anew), Fall()), ExitedWithCode(7), "Anew --left=Inn");
  EXPECT_EXIT((Enter(anew), std::abort()), ExitedWithCode(7), "Anew --left=Inn");
  const auto fallBeside = [&] {
    Enter(anew);
    Background::Post([&] { Fall(); });
    while (true) pause();
  };
  EXPECT_EXIT(fallBeside(), ExitedWithCode(7), "Anew --left=Inn");
}

TEST_F(RescueTest, AnyOtherCrashStaysOne) {
  EXPECT_EXIT((Enter({}), Hang()), KilledBySignal(SIGXCPU), "in the space Inn");
  EXPECT_EXIT((Enter({}), std::abort()), KilledBySignal(SIGABRT), "in the space Inn");
  EXPECT_EXIT((Enter(anew), Rescue::SetScene(""), std::abort()), KilledBySignal(SIGABRT), "^$");
}

}  // namespace
}  // namespace engine
