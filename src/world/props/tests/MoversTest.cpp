/*
 * Lets things move for some seconds and compares their places with the targets. The components are
 * added in code with their default speeds, so the expected places and waits depend on those
 * defaults.
 */
#include "world/props/Movers.h"
#include "world/props/Traffic.h"
#include "world/props/tests/PropsTest.h"

namespace zevrin::world::props {
namespace {

using namespace engine;
using MoversTest = PropsTest;

TEST_F(MoversTest, AThingRisesAndHopsToItsTargetAndHome) {
  auto& mover = world.Add<ObjectMover>();
  auto& thing = mover.GetTransform();
  mover.targetPosition = &PlaceAt({4, 1, 0});
  mover.targetPosition->Turn({0, 270, 0});
  mover.onMoveToTargetFinished.Add(&count, &Count::Add);
  Types::Call(mover, "IsOnPlace", {true});
  world.Seconds(2);
  EXPECT_THAT(thing, IsAt(Vector3{0, 2, 0}));
  // Said again on the way; this must not begin the move anew, nor finish it twice.
  mover.SetIsOnPlace(true);
  world.Seconds(1);
  // From 0 to 270 the short way runs down from 360; the long way would still be below 270.
  EXPECT_GT(thing.Angles().y, 270) << "the short way round";
  world.Seconds(4);
  EXPECT_THAT(thing, IsAt(Vector3{4, 1, 0}));
  mover.TogglePositions();
  world.Seconds(4.2);
  EXPECT_THAT(thing, IsAt(Vector3::zero));
  EXPECT_EQ(count.times, 1);
}

TEST_F(MoversTest, AJumpCanBeBegunAnew) {
  auto& jumper = world.Add<MoveToTargetBehaviour>();
  jumper._target = &PlaceAt({10, 0, 0});
  jumper.MoveToTarget(20);
  world.Seconds(3);
  jumper.MoveToTargetFromStart();
  world.Frames();
  // Back near the start, although three seconds had already carried it along.
  EXPECT_LT(jumper.GetTransform().Position().x, 0.5f);
  world.Seconds(3);
  EXPECT_THAT(jumper.GetTransform(), IsAt(Vector3{10, 0, 0}));
}

TEST_F(MoversTest, IceSinksComesBackAndWaitsLongerTheNextTime) {
  auto& ice = world.Add<CCGameIceFall>();
  // The same 1.9 seconds sink it 7.5 at first but only 4.5 the next time, since it waits longer.
  for (const float sunk : {7.5f, 4.5f}) {
    ice.StartTimerFall();
    world.Seconds(1.9);
    EXPECT_NEAR(ice.GetTransform().Position().y, -sunk, 0.2f);
    world.Seconds(2.3);
    EXPECT_THAT(ice.GetTransform(), IsAt(Vector3::zero));
  }
}

TEST_F(MoversTest, FewerThanSixCarsSpreadOutToo) {
  auto& road = world.Add<SplineContainer>();
  road.knots.resize(2);
  road.knots[1].position = {0, 0, 10};
  auto& traffic = world.Add<CarController>();
  for (int i = 0; i < 3; ++i)
    traffic.Cars.emplace_back(&world.Add<SplineAnimate>())->container = &road;
  // Five seconds are half the road of 10: 0.5 + 0.3 gives 8, and 0.5 + 0.6 = 1.1 wraps round to 1.
  world.Seconds(5);
  EXPECT_THAT(traffic.Cars[1]->GetTransform(), IsAt(Vector3{0, 0, 8}));
  EXPECT_THAT(traffic.Cars[2]->GetTransform(), IsAt(Vector3{0, 0, 1}));
}

}  // namespace
}  // namespace zevrin::world::props
