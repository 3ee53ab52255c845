#include "engine/loop/Frame.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

TEST(Frame, WorkAtItsStartMayAskForMoreSuchWork) {
  int done = 0;
  Frame::RunFirst([&] {
    if (done > 0) return;
    for (int i = 0; i < 100; ++i) Frame::RunFirst([&] { ++done; });
  });
  Frame::RunFirst([&] { ++done; });
  Frame::Run(0.01);
  EXPECT_EQ(done, 101);
}

}  // namespace
}  // namespace engine
