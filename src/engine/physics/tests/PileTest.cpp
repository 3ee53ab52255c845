/*
 * Puts crowds of bodies and colliders close together and checks that none gets lost, that they
 * come apart and that a fast one is stopped. The number of near pairs is read from Bullet's own
 * pair cache.
 */
#include <BulletDynamics/Dynamics/btDiscreteDynamicsWorld.h>

#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/tests/PhysicsTest.h"

namespace engine {
namespace {

struct PileTest : PhysicsTest {
  std::vector<Rigidbody*> bodies;

  std::ptrdiff_t CountBelowFloor() const {
    return std::ranges::count_if(bodies, [](auto* body) { return body->Position().y < 0; });
  }
  static int Pairs() {
    return PhysicsWorld::Get().Library().getPairCache()->getNumOverlappingPairs();
  }
};

TEST_F(PileTest, OfSmallThingsSideBySideLosesNone) {
  Floor();
  // Six by six by six balls, 0.05 apart and 0.04 wide, the lowest 0.01 above the floor.
  for (int i = 0; i < 216; ++i) {
    const Vector3 cell(static_cast<float>(i % 6), static_cast<float>(i / 36),
                       static_cast<float>(i / 6 % 6));
    bodies.push_back(&Body(Ball(cell * 0.05f + Vector3::up * 0.03f, 0.02f)));
  }
  world.Frames(1, 0.02);
  EXPECT_GT(Pairs(), 12'000) << "that are near each other";
  world.Seconds(0.5);
  EXPECT_EQ(CountBelowFloor(), 0);
}

TEST_F(PileTest, AtOnePlaceComesApartInTime) {
  Floor();
  for (int i = 0; i < 200; ++i) bodies.push_back(&Body(Ball({0, 1, 0}, 0.1f)));
  world.Frames(1, 0.02);
  EXPECT_LT(Pairs(), 12'000) << "of 19,900";
  world.Seconds(8);
  EXPECT_EQ(CountBelowFloor(), 0);
  for (const Rigidbody* body : bodies) {
    // Finds the ball itself and no other, so the centres are at least 0.05 + 0.1 = 0.15 apart.
    EXPECT_THAT(Physics::OverlapSphere(body->Position(), 0.05f), testing::SizeIs(1));
  }
}

TEST_F(PileTest, OfBoardsStopsAFastBodyAtTheFirst) {
  // Made from the farthest, at 3, to the nearest, at 1.02, so the first to be hit is the last
  // made. At 300 m/s a step of 0.02 s is 6 long and would jump them all.
  for (int i = 0; i < 100; ++i) Box({0, 0, 3 - 0.02f * static_cast<float>(i)}, {4, 4, 0.02f});
  auto& bullet = Body(Ball({0, 0, -1}, 0.1f));
  bullet.useGravity = false;
  bullet.SetVelocity({0, 0, 300});
  world.Seconds(0.1);
  EXPECT_LT(bullet.Position().z, 1);
}

}  // namespace
}  // namespace engine
