#include "engine/core/SpareStack.h"

#include <gtest/gtest.h>
#include <pthread.h>

namespace engine {
namespace {

/// Such as the one that plays sound.
TEST(SpareStack, LeavesRoomForThreadsThatHaveLittle) {
  MakeSpareStack();
  pthread_attr_t little;
  pthread_attr_init(&little);
  ASSERT_EQ(pthread_attr_setstacksize(&little, 64 * 1024), 0);
  pthread_t thread;
  ASSERT_EQ(pthread_create(
                &thread, &little, [](void* none) { return none; }, nullptr),
            0);
  pthread_join(thread, nullptr);
}

}  // namespace
}  // namespace engine
