/*
 * Checks, in a child process, that a socket with static lifetime can be torn down at exit when the
 * network thread has already ended.
 */
#include "engine/web/NetworkThread.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <optional>

#include "engine/web/DatagramSocket.h"

namespace engine {
namespace {

TEST(NetworkThread, MayEndBeforeItsSockets) {
  const auto endProgram = [] {
    static std::optional<DatagramSocket> socket;  // is torn down after the thread
    socket.emplace([](const DatagramAddress&, std::string_view) {});
    // Should the exit hang, SIGALRM ends the child, which does not count as exit code 0.
    alarm(10);
    std::exit(0);
  };
  EXPECT_EXIT(endProgram(), ::testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace engine
