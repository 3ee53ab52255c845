/*
 * Checks through LogError that control characters reach the terminal as blanks while other UTF-8
 * text survives.
 */
#include "engine/core/Printable.h"

#include <gmock/gmock.h>

#include "engine/core/Console.h"

namespace engine {
namespace {

TEST(Printable, NoLineOfTheConsoleSteersTheTerminal) {
  testing::internal::CaptureStderr();
  // The pair c2 9b becomes one blank; c3 9b stays, since 9b alone decides nothing.
  LogError(
      "A\x1b[2J \xc2\x9b"
      "2J\r\a \xc2\xa7 \xc3\x9b\nmore");
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "error: A [2J  2J   \xc2\xa7 \xc3\x9b\nmore\n");
}

}  // namespace
}  // namespace engine
