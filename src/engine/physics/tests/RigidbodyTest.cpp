/*
 * Checks how bodies fall, rest, sleep, collide and follow their transforms, and how they take
 * forces and settings. A test builds a few objects, lets time pass in fixed steps of 0.02 s and
 * compares places or speeds with values worked out by hand. Margins are as wide as stepping needs;
 * where a value has to be the very same, as for a sleeping body, the test asks for equality.
 */
#include "engine/physics/Rigidbody.h"

#include "engine/loop/Clock.h"
#include "engine/physics/LocalPhysics.h"
#include "engine/physics/Rigidbody2D.h"
#include "engine/physics/tests/PhysicsTest.h"

namespace engine {
namespace {

using RigidbodyTest = PhysicsTest;

TEST_F(RigidbodyTest, FallsAndComesToRest) {
  Floor();
  auto& body = Body(Box({0, 5, 0}));
  world.Seconds(0.5);
  // Half of 9.81 times 0.5² is 1.226. In 25 steps that add the speed before they move it falls
  // 1.275, which the margin allows.
  EXPECT_NEAR(body.Position().y, 5 - 9.81f / 8, 0.06f);
  world.Seconds(3);
  EXPECT_THAT(body.Position(), IsNear(Vector3{0, 0.5f, 0}, 0.01f));
  const Vector3 resting = body.Position();
  world.Seconds(3);
  EXPECT_EQ(body.Position(), resting) << "it sleeps";
}

TEST_F(RigidbodyTest, OfASceneWithItsOwnPhysicsMeetsThatScenesCollidersAlone) {
  const Scene main = Scenes::Active(), apart = Scenes::Make("Apart");
  GiveOwnPhysics(apart);
  const auto& floor = Floor();
  auto& here = Body(Box({0, 2, 0}));
  // The active scene is the one that new objects go to and that Physics asks. The two boxes begin
  // at one place without meeting.
  Scenes::SetActive(apart);
  const auto& cellar = Box({0, -3.5f, 0}, {100, 1, 100});
  auto& there = Body(Box({0, 2, 0}));
  world.Seconds(3);
  EXPECT_THAT(here.Position(), IsNear(Vector3{0, 0.5f, 0}, 0.02f));
  EXPECT_THAT(there.Position(), IsNear(Vector3{0, -2.5f, 0}, 0.02f));

  // Reaches from 4 to 14 along x and from -5 to 5 in height: deep enough for both floors, too far
  // off for the boxes.
  const auto found = [] { return Physics::OverlapSphere({9, 0, 0}, 5); };
  EXPECT_THAT(found(), testing::ElementsAre(&cellar));
  Scenes::SetActive(main);
  EXPECT_THAT(found(), testing::ElementsAre(&floor));
}

TEST_F(RigidbodyTest, ThatIsFlatStaysInItsPlane) {
  // Tilted about x as well as z, so the ground itself also pushes the wheel out of its plane.
  Floor().GetTransform().Turn({10, 0, 10});
  auto& wheel = Ball({0, 2, 0}).Owner().Add<Rigidbody2D>();
  wheel.AddForce({0, 0, 5}, ForceMode::Impulse);
  world.Seconds(2);
  EXPECT_EQ(wheel.Position().z, 0);
  EXPECT_GT(std::abs(wheel.Position().x), 0.2f);
  EXPECT_THAT(wheel.Rotation() * Vector3::forward, IsNear(Vector3::forward, 1e-4f));
}

TEST_F(RigidbodyTest, WakesWhenItsFloorGoesOrItsWeightComes) {
  auto& floor = Floor();
  auto& body = Body(Box({0, 0.5f, 0}));
  // Long enough to fall asleep. A sleeping body isn't moved, so taking the floor away has to wake
  // it.
  world.Seconds(5);
  floor.SetEnabled(false);
  world.Seconds(1);
  EXPECT_LT(body.Position().y, -2);

  auto& bucket = Body(Ball({0, 9, 0}));
  bucket.useGravity = false;
  world.Seconds(5);
  EXPECT_EQ(bucket.Position().y, 9);
  // A plain field is set here, and the sleeping body has to notice it all the same.
  bucket.useGravity = true;
  world.Seconds(1);
  EXPECT_LT(bucket.Position().y, 5);
}

TEST_F(RigidbodyTest, ForcesCountAsTheirModeSays) {
  // A force and an acceleration act for one step of 1/50 s, the other two at once; the mass counts
  // for Force and Impulse. So 6 gives 0.06, 0.12, 3 and 6.
  const struct {
    ForceMode mode;
    float speed;  // of 2 kg after a push by 6
  } cases[] = {{ForceMode::Force, 6.f / 2 / 50},
               {ForceMode::Acceleration, 6.f / 50},
               {ForceMode::Impulse, 3},
               {ForceMode::VelocityChange, 6}};
  for (const auto& each : cases) {
    auto& body = Body(Ball({}));
    body.mass = 2;
    body.AddForce({6, 0, 0}, each.mode);
    // Read without a step in between: the speed changes at the call.
    EXPECT_THAT(body.Velocity(), IsNear(Vector3{each.speed, 0, 0}, 1e-5f));
    EXPECT_EQ(body.AngularVelocity(), Vector3::zero);
    DestroyNow(&body.Owner());
  }
  // A blow to the right side of its front turns it to the left.
  auto& box = Body(Box({}));
  // The arm (0.5, 0, 0.5) and the push give a turning impulse of 0.5 about y. A cube of 1 kg and
  // side 1 has an inertia of 1/6, hence a spin of 3.
  box.AddForceAt({0, 0, -1}, {0.5f, 0, 0.5f}, ForceMode::Impulse);
  EXPECT_THAT(box.AngularVelocity(), IsNear(Vector3{0, 3, 0}, 0.01f));
  box.AddTorque({0, 2, 0}, ForceMode::VelocityChange);
  EXPECT_THAT(box.AngularVelocity(), IsNear(Vector3{0, 5, 0}, 0.01f));
  // No step has passed since the blow, so the box hasn't turned yet and must not from now on.
  box.freezeRotation = true;
  world.Seconds(0.1);
  EXPECT_EQ(box.Rotation(), Quaternion::identity);
}

TEST_F(RigidbodyTest, DragTakesAShareOfTheSpeed) {
  auto& body = Body(Ball({}));
  body.useGravity = false;
  body.drag = 2;
  body.SetVelocity({10, 0, 0});
  world.Seconds(1);
  // That is 1.35. Taking 2 * 0.02 of the speed in each of 50 steps leaves 1.30, which passes as
  // well.
  EXPECT_NEAR(body.Velocity().x, 10 * std::exp(-2), 0.1);
}

TEST_F(RigidbodyTest, AKinematicBodyCarriesAndPushes) {
  Floor();
  auto& lift = Body(Box({0, 0.25f, 0}, {4, 0.5f, 4}));
  lift.isKinematic = true;
  auto& load = Body(Box({0, 1, 0}));
  world.Seconds(1);
  for (int i = 0; i < 100; ++i) {
    // By 0.02 in a step of 0.02 s: 1 m/s to the side and up, 2 of each after 100 steps.
    lift.MovePosition(lift.Position() + Vector3{0.02f, 0.02f, 0});
    world.Frames(1, Clock::FixedDelta());
  }
  EXPECT_THAT(lift.Position(), IsNear(Vector3{2, 2.25f, 0}, 1e-3f));
  EXPECT_THAT(lift.GetTransform().Position(), IsNear(lift.Position(), 0));
  // The lift's top is at 2.5, and half a box comes on top. Friction alone takes the load sideways,
  // so the margin is wider.
  EXPECT_THAT(load.Position(), IsNear(Vector3{2, 3, 0}, 0.15f));
  // A kinematic body doesn't give way to forces.
  lift.AddForce({1000, 0, 0}, ForceMode::Impulse);
  world.Seconds(1);
  EXPECT_THAT(lift.Position(), IsNear(Vector3{2, 2.25f, 0}, 1e-3f));
  EXPECT_EQ(lift.Owner().Send("SetIsKinematic", {false}), 1);
  world.Seconds(2);
  EXPECT_NEAR(lift.Position().y, 0.25f, 0.02f) << "now it falls";
}

TEST_F(RigidbodyTest, FollowsItsTransformAndTheOtherWayRound) {
  auto& parent = SceneObject::Make("parent").GetTransform();
  parent.SetPositionAndRotation({0, 10, 0}, Quaternion::Euler(0, 90, 0));
  auto& body = Body(Ball({}));
  Transform& transform = body.GetTransform();
  // With false it keeps its local place, so it jumps to its parent, and the body has to follow
  // before the next step.
  transform.SetParent(&parent, false);
  EXPECT_THAT(body.Position(), IsNear(Vector3{0, 10, 0}, 1e-4f));
  world.Seconds(1);
  EXPECT_NEAR(transform.LocalPosition().y, -4.9f, 0.15f);
  // The parent is turned by 90 degrees about y, so its z is the world's x.
  transform.SetLocalPosition({0, 0, 1});
  EXPECT_THAT(body.Position(), IsNear(Vector3{1, 10, 0}, 1e-4f));
  EXPECT_LT(body.Velocity().y, -9) << "its speed stays";
  body.SetPosition({7, 7, 7});
  EXPECT_THAT(transform.Position(), IsNear(Vector3{7, 7, 7}, 1e-4f));
}

TEST_F(RigidbodyTest, MovesSmoothlyAtAnyFrameRateWhenInterpolated) {
  auto& body = Body(Ball({}));
  body.useGravity = false;
  body.interpolation = BodyInterpolation::Interpolate;
  body.SetVelocity({10, 0, 0});
  world.Seconds(0.1);
  float shown = body.GetTransform().Position().x;
  for (int i = 0; i < 10; ++i) {
    world.Frames(1, 0.007);
    const float now = body.GetTransform().Position().x;
    // 10 m/s for 7 ms. Without interpolation it would stand still in some frames and jump by 0.2
    // in others.
    EXPECT_NEAR(now - shown, 0.07f, 1e-4f);
    // Allows from 0.2 behind the body, which is one step at 10 m/s, to level with it.
    EXPECT_NEAR(now, body.Position().x - 0.1f, 0.101f) << "up to a step behind";
    shown = now;
  }
  const float real = body.Position().x;
  // The transform shows a place behind the body's. Turning it must not write that place back.
  body.GetTransform().SetRotation(Quaternion::Euler(0, 90, 0));
  EXPECT_EQ(body.Position().x, real) << "only the rotation was set";
}

TEST_F(RigidbodyTest, MovesAsOneWithItsParts) {
  Floor();
  auto& body = Body(Box({0, 2, 0}));
  auto& part = Box({3, 2, 0});
  part.GetTransform().SetParent(&body.GetTransform());
  // Two equal cubes at 0 and 3 balance at 1.5.
  EXPECT_THAT(body.WorldCenterOfMass(), IsNear(Vector3{1.5f, 2, 0}, 1e-4f));
  world.Seconds(3);
  EXPECT_THAT(part.GetTransform().Position(), IsNear(Vector3{3, 0.5f, 0}, 0.02f));
  body.SetCenterOfMass({0, 1, 0});
  EXPECT_THAT(body.WorldCenterOfMass(), IsNear(body.Position() + Vector3::up, 1e-3f));
}

TEST_F(RigidbodyTest, StandsOnTheGroundWhereverItsCentreOfMassIs) {
  Floor();
  // The second lies below the box's underside at -0.5. Times 20 they also set the boxes apart, at
  // -8, -12 and 8.
  for (const float height : {-0.4f, -0.6f, 0.4f}) {
    auto& body = Body(Box({height * 20, 1, 0}));
    body.SetCenterOfMass({0, height, 0});
    world.Seconds(2);
    EXPECT_NEAR(body.Position().y, 0.5f, 0.02f) << height;
    EXPECT_LT(Length(body.Velocity()), 0.1f) << height;
  }
}

TEST_F(RigidbodyTest, LayersMayPassThroughEachOther) {
  Floor();
  auto& body = Body(Box({0, 2, 0}));
  // Set when the body exists already, so it has to change over to the new layer.
  body.Owner().layer = 5;
  Physics::SetLayersCollide(5, 0, false);
  EXPECT_FALSE(Physics::LayersCollidingWith(0).Has(5));
  world.Seconds(2);
  EXPECT_LT(body.Position().y, -5);
}

TEST_F(RigidbodyTest, HitsWhatItWouldJumpOverInAStep) {
  auto& crate = Body(Box({0, 0, 5}, {1, 1, 0.1f}));
  crate.useGravity = false;
  auto& bullet = Body(Ball({}, 0.05f));
  bullet.useGravity = false;
  // It goes 6 in a step, from 0 to behind the crate at 5, without ever overlapping it at the end
  // of one.
  bullet.SetVelocity({0, 0, 300});
  world.Seconds(0.1);
  // Equal masses that don't bounce share the speed, about 150 each, so the sum stays 300.
  EXPECT_NEAR(bullet.Velocity().z + crate.Velocity().z, 300, 5);
  EXPECT_NEAR(bullet.Velocity().z, crate.Velocity().z, 5);
}

TEST_F(RigidbodyTest, NothingWildMakesItLeaveTheRoom) {
  // Six slabs close off a room from -10 to 10 along x and z and from 0 to 20 in height.
  Box({0, -0.5f, 0}, {20, 1, 20});
  Box({0, 20.5f, 0}, {20, 1, 20});
  for (const float side : {-10.5f, 10.5f}) {
    Box({side, 10, 0}, {1, 20, 20});
    Box({0, 10, side}, {20, 20, 1});
  }
  std::vector<Rigidbody*> bodies;
  for (int i = 0; i < 10; ++i) {
    const Vector3 at{static_cast<float>(i % 5) * 2 - 4, 3, static_cast<float>(i / 5) * 2};
    bodies.push_back(&(i % 2 ? Body(Box(at, Vector3::one * 0.3f)) : Body(Ball(at, 0.2f))));
  }
  const float wild[] = {0, 1, -50, 1e4f, -1e4f, 1e20f, -3e38f, INFINITY, NAN};
  // The upper end is left out: 0 to 8 for the nine values.
  const auto any = [&] { return wild[Random::Range(0, 9)]; };
  for (int i = 0; i < 1000; ++i) {
    Rigidbody& body = *bodies[static_cast<std::size_t>(Random::Range(0, 10))];
    const Vector3 v{any(), any(), any()};
    const auto mode = static_cast<ForceMode>(Random::Range(0, 4));
    // A draw of 7 has no case; the world then just goes on a step.
    switch (Random::Range(0, 8)) {
      case 0:
        body.AddForce(v, mode);
        break;
      case 1:
        body.AddForceAt(v, {any(), any(), any()}, mode);
        break;
      case 2:
        body.AddTorque(v, mode);
        break;
      case 3:
        body.SetVelocity(v);
        break;
      case 4:
        body.SetAngularVelocity(v);
        break;
      case 5:
        body.mass = any();
        break;
      case 6:
        body.drag = body.angularDrag = any();
        break;
    }
    world.Frames(1, 0.02);
    for (const Rigidbody* each : bodies) {
      const Vector3 at = each->GetTransform().Position();
      // Written as what must hold, so that a NaN fails too.
      ASSERT_TRUE(std::abs(at.x) < 10 && at.y > 0 && at.y < 20 && std::abs(at.z) < 10)
          << ToText(at) << " after " << i << " steps, at " << ToText(each->Velocity());
    }
  }
}

}  // namespace
}  // namespace engine
