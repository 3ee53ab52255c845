/*
 * Moves a target to and fro and checks that its coming and its going are each told once.
 */
#include "ui/utility/OnDistanceEvent.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"

namespace zevrin::ui::utility {
namespace {

struct Steps : engine::Component {
  std::string taken;
  void Approach() { taken += "in "; }
  void Leave() { taken += "out "; }
};

TEST(OnDistanceEvent, TellsEachComingAndGoingOnce) {
  engine::TestWorld world;
  auto& event = world.Add<OnDistanceEvent>();
  auto& steps = world.Add<Steps>();
  event.onApproach.Add(&steps, &Steps::Approach);
  event.onLeave.Add(&steps, &Steps::Leave);
  // A frame without a target must pass quietly.
  world.Frames();
  event.target = &steps.GetTransform();
  // It comes in at 0.5, stays in at 0.4, is out at exactly 1 and in again at 0.9. Two frames at
  // each place would show a repeated event.
  for (const float place : {2.f, 0.5f, 0.4f, 1.f, 0.9f}) {
    event.target->SetPosition({place, 0, 0});
    world.Frames(2);
  }
  EXPECT_EQ(steps.taken, "in out in ");
}

}  // namespace
}  // namespace zevrin::ui::utility
