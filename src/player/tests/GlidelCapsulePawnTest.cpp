/*
 * Puts a real pawn into a small simulated world and checks where it gets to, how fast it goes and
 * which way it faces. Each test starts with the fixture's pawn, which has already had 0.1 s to
 * settle on the floor. Commands are given between calls that let time pass, so a check right after
 * a command sees what the call itself did, and one after some frames sees what the pawn made of
 * it. Several expectations are sums over frames, so they hold only for the frame lengths given
 * beside them.
 */
#include "player/GlidelCapsulePawn.h"

#include "engine/loop/Clock.h"
#include "player/tests/PawnTest.h"

namespace zevrin::player {
namespace {

using GlidelCapsulePawnTest = PawnTest;

// Counts the raises of an event without arguments.
struct Ear : Component {
  int heard = 0;
  void Hear() { ++heard; }
};

/// Moves by a way in each of its steps.
struct Platform : Component, IMovingPlatform {
  Vector3 velocity;
  float turning = 0;  // degrees a second
  bool isSticky = false;
  bool movesInPhysics = true;
  // The latest step stays here until the next one, so that a rider who asks later in the same
  // round gets just what the platform has moved.
  PlatformStep step;

  bool isUsingFixedUpdate() const override { return movesInPhysics; }
  bool IsSticky() const override { return isSticky; }
  PlatformStep GetDeltaPositionAndRotation() const override { return step; }

  // Of the two loops only the one that isUsingFixedUpdate() reports moves the platform. If both
  // did, it would go twice as often as its rider is told.
  void EachPhysicsStep() override {
    if (movesInPhysics) Step();
  }
  void EachFrame() override {
    if (!movesInPhysics) Step();
  }
  void Step() {
    // Scaling by the elapsed time makes both speeds count per second in either loop: 2 m/s gives
    // 0.04 m in a step of 0.02 s.
    const auto seconds = static_cast<float>(Clock::Delta());
    step = {velocity * seconds, Quaternion::Euler(0, turning * seconds, 0)};
    // The turn stands on the left, so it goes about the world's vertical axis even when the
    // platform is tilted. The position takes the way only, so the platform spins about its own
    // origin.
    GetTransform().SetPositionAndRotation(GetTransform().Position() + step.position,
                                          step.rotation * GetTransform().Rotation());
  }
};

TEST_F(GlidelCapsulePawnTest, ReachesItsSpeedsInTheirTimes) {
  pawn->SetMoveDirection({0, 0, 0.5f});
  world.Frames(2, 0.01);
  EXPECT_NEAR(pawn->GroundVelocity().z, 5.5, 0.01) << "any push asks for the full speed";
  pawn->SetMoveDirection({});
  // Braking takes 0.22 m/s in a frame of 0.01 s, so 12 frames leave 5.5 - 2.64 = 2.86.
  world.Frames(12, 0.01);
  EXPECT_NEAR(pawn->GroundVelocity().z, 5.5 - 12 * 0.22, 0.01);
  // The remaining 2.86 m/s need 13 frames, and the 14th is to spare. The comparison is exact, so
  // braking has to end at zero and not swing past it.
  world.Frames(14, 0.01);
  EXPECT_EQ(pawn->GroundVelocity(), Vector3::zero);

  pawn->Sprint(1);
  pawn->SetMoveDirection({0, 0, 1});
  // CurrentSpeed() is the speed aimed at and is 8.8 already, while the pawn has only got to 5.5
  // with the same acceleration as in walking.
  world.Frames(2, 0.01);
  EXPECT_NEAR(pawn->GroundVelocity().z, 5.5, 0.01) << "sprinting has the same push";
  EXPECT_NEAR(pawn->CurrentSpeed(), 8.8, 0.01);
  world.Frames(2, 0.01);
  EXPECT_NEAR(pawn->GroundVelocity().z, 8.8, 0.01);
}

TEST_F(GlidelCapsulePawnTest, JumpsAsHighAsItShall) {
  auto& ear = world.Add<Ear>();
  // The ear comes after the fixture's 0.1 s, so it hears only landings from here on.
  pawn->OnGrounded.Add(&ear, &Ear::Hear);
  pawn->jumpHeight = 1;
  pawn->fallAcceleration = -9.81f;
  pawn->Jump();
  // Rising 1 m against 9.81 takes the square root of 2 * 9.81 * 1, about 4.43 m/s. No frame has
  // passed, so Jump() sets the speed itself.
  EXPECT_NEAR(pawn->VerticalSpeed(), 4.43, 0.01);
  float highest = 0;
  pawn->SetMoveDirection({1, 0, 0});
  // The top is reached after 4.43 / 9.81 = 0.45 s, so these 30 frames, half a second, pass it.
  for (int i = 0; i < 30; ++i) {
    world.Frames();
    highest = std::max(highest, At().y);
    // Jumps asked for in the air have to be dropped. A second push would show in the height, and
    // one kept for the landing after 0.9 s would have him in the air again at the last check,
    // after 1.1 s.
    pawn->Jump();
    pawn->Sprint(1);
  }
  EXPECT_NEAR(highest, 1, 0.1);
  EXPECT_FALSE(pawn->isSprinting) << "nobody begins to sprint in the air";
  EXPECT_NEAR(pawn->GroundVelocity().x, 5.5, 0.01) << "after half a second";
  EXPECT_EQ(ear.heard, 0);
  world.Seconds(0.6);
  EXPECT_TRUE(pawn->IsGrounded());
  EXPECT_EQ(ear.heard, 1);
}

TEST_F(GlidelCapsulePawnTest, AJumpCanTurnAtOnce) {
  pawn->SetMoveDirection({0, 0, 1});
  world.Seconds(0.2);
  pawn->jumpQuickRotation = true;
  pawn->SetMoveDirection({1, 0, 0});
  pawn->JumpDelayed(0.05f);
  // A millisecond is far less than the delay of 0.05 s, so the delayed jump hasn't begun yet.
  world.Frames(1, 0.001);
  EXPECT_TRUE(pawn->IsGrounded());
  pawn->Jump();
  // No frame lies between Jump() and these checks, so the call itself has to swing both the speed
  // and the body from z to x.
  EXPECT_GT(pawn->GroundVelocity().x, 5);
  EXPECT_NEAR(Yaw(), 90, 0.1);
}

TEST_F(GlidelCapsulePawnTest, ClimbsStepsAndSlidesOffWhatIsTooSteep) {
  // Four steps, each 0.2 high and 0.4 deep, with their tops at 0.2, 0.4, 0.6 and 0.8, lead from z
  // = 2.8 to 4.4. There the landing, 0.8 high as well, goes on without a gap.
  for (int i = 0; i < 4; ++i) Box({0, 0.1f + 0.2f * i, 3 + 0.4f * i}, {4, 0.2f, 0.4f});
  Box({0, 0.4f, 5}, {4, 0.8f, 1.2f});
  auto& slide = Box({}, {4, 1, 20});
  const Quaternion lean = Quaternion::Euler(60, 0, 0);
  // Half the thickness is taken off along the slab's own upward axis, so its upper face, not its
  // middle, passes through z = 9.5 at floor height. From there it rises towards smaller z, steeper
  // than the 45 degrees he can stand on.
  slide.GetTransform().SetPositionAndRotation(Vector3{0, 0, 9.5f} + lean * Vector3{0, -0.5f, 0},
                                              lean);
  pawn->SetMoveDirection({0, 0, 1});
  EXPECT_TRUE(world.Until([&] { return At().z > 4.6f; }, 2));
  pawn->SetMoveDirection({});
  world.Seconds(0.5);
  EXPECT_NEAR(At().y, 0.8, 0.02);
  EXPECT_TRUE(pawn->IsGrounded());

  // Above z = 5.5 the slide is 4 * tan(60°), about 6.9 m high, so he drops about a metre on to it.
  // Sliding down has to bring him to its foot, near z = 9.5.
  pawn->GetTransform().SetPosition({0, 8, 5.5f});
  world.Seconds(3);
  EXPECT_GT(At().z, 9);
  EXPECT_NEAR(At().y, 0, 0.02);
}

TEST_F(GlidelCapsulePawnTest, TurnsOnlyWhenThePlayerLooksFarAsideOrGoes) {
  // 44 and 46 degrees lie on either side of the angle from which the body follows the look while
  // he stands.
  pawn->SetLookRotation(Quaternion::Euler(0, 44, 0));
  world.Seconds(2);
  EXPECT_NEAR(Yaw(), 0, 0.01);
  pawn->SetLookRotation(Quaternion::Euler(30, 46, 0));
  world.Frames();
  // At a rate of 5 a second, a frame of 1/60 s covers 5/60 of the way, here about 3.8 of the 46
  // degrees.
  EXPECT_NEAR(Yaw(), 46 * 5 / 60.f, 0.5);
  world.Seconds(2);
  EXPECT_NEAR(Yaw(), 46, 0.1);

  // The order matters, as each case goes on from the rotation the last one left. The move
  // direction counts from the look, so 46 + 90 gives 136. None then has to keep that, and the last
  // mode takes over the nod of 30 degrees as well.
  const struct {
    PawnRotationMode mode;
    Vector3 angles;
  } cases[] = {{PawnRotationMode::RotateAlongMoveDirection, {0, 136, 0}},
               {PawnRotationMode::None, {0, 136, 0}},
               {PawnRotationMode::RotateToLookRotation, {30, 46, 0}}};
  pawn->SetMoveDirection({1, 0, 0});
  for (const auto& each : cases) {
    pawn->rotationMode = each.mode;
    world.Seconds(2);
    const Quaternion expected = Quaternion::Euler(each.angles);
    EXPECT_NEAR(Angle(pawn->GetTransform().Rotation(), expected), 0, 1) << each.angles.y;
  }
  pawn->CapsuleRotate(Quaternion::Euler(0, 90, 0));
  EXPECT_NEAR(Yaw(), 46, 1) << "it turns itself";
}

TEST_F(GlidelCapsulePawnTest, StaysAsItWasPut) {
  // Nobody tells this pawn where to look. If its look began at zero instead of at its own
  // rotation, 90 degrees aside would be enough to turn it within the two seconds.
  pawn = &PawnAt({5, 0, 0}, 90);
  world.Seconds(2);
  EXPECT_NEAR(Yaw(), 90, 0.01);
}

TEST_F(GlidelCapsulePawnTest, ImpulsesThrowItAndFade) {
  pawn->AddImpulse({0, 5, 0});
  world.Frames();
  EXPECT_NEAR(pawn->VerticalSpeed(), 5, 0.01);
  EXPECT_GT(At().y, 0.05f);
  world.Seconds(1.2);
  EXPECT_TRUE(pawn->IsGrounded());

  const float before = At().x;
  pawn->AddImpulse({5, 0, 0});
  // The impulse is a speed: 5 m/s for 0.02 s make 0.1 m. In the next frame a fifth is gone, and 4
  // m/s make 0.08 m.
  world.Frames(1, 0.02);
  EXPECT_NEAR(At().x - before, 0.1, 0.005);
  world.Frames(1, 0.02);
  EXPECT_NEAR(At().x - before, 0.1 + 0.08, 0.005) << "the ground takes a fifth";
  world.Seconds(2);
  // Ways that shrink to four fifths each time add up to 0.1 / (1 - 0.8) = 0.5 m.
  EXPECT_NEAR(At().x - before, 0.5, 0.02);

  // From 20 m up he is still falling when the second is over, so only the air brakes him. The 4.76
  // m instead of 5 mean that he loses about a tenth of his speed in a second.
  pawn->GetTransform().SetPosition({0, 20, 0});
  world.Frames(2);
  const float start = At().x;
  pawn->AddImpulse({5, 0, 0});
  world.Seconds(1);
  EXPECT_NEAR(At().x - start, 4.76, 0.05) << "the air hardly brakes";
  // The respawn has to clear what is left of the impulse, as even a small rest would spoil the
  // exact comparison below.
  pawn->Owner().Send("OnRespawn");
  const float end = At().x;
  world.Frames(3);
  EXPECT_EQ(At().x, end);
}

TEST_F(GlidelCapsulePawnTest, RidesOnPlatforms) {
  for (const bool movesInPhysics : {true, false}) {
    auto& platform = Box({20, 0.5f, 0}, {6, 1, 6}).Owner().Add<Platform>();
    platform.movesInPhysics = movesInPhysics;
    // He stands 2 m beside the middle, so a turning platform has to carry him round as well as
    // along.
    pawn->GetTransform().SetPosition({22, 1, 0});
    world.Seconds(0.2);
    EXPECT_TRUE(pawn->IsOnMovingPlatform());
    // Lets the new motion settle for 0.1 s, then checks that the pawn keeps its place in the
    // platform's own coordinates. These take out the platform's way and turn together, so 0.08 is
    // all he may slip, however far both have gone.
    const auto stays = [&](const Vector3& velocity, float turning, double seconds) {
      platform.velocity = velocity;
      platform.turning = turning;
      world.Seconds(0.1);
      const Vector3 place = platform.GetTransform().ToLocalPoint(At());
      world.Seconds(seconds);
      EXPECT_THAT(platform.GetTransform().ToLocalPoint(At()), IsNear(place, 0.08f))
          << movesInPhysics << ToText(velocity);
      EXPECT_TRUE(pawn->IsGrounded());
    };
    stays({2, 0, 1}, 45, 2);
    stays({0, 2, 0}, 0, 2);
    // The way down is tried with a sticky platform, since one that isn't sticky leaves him to fall
    // after it.
    platform.isSticky = true;
    stays({0, -1.5f, 0}, 0, 1);
    // The next round puts its platform in the same place, so this one has to go first, and he gets
    // a second to come down.
    DestroyNow(&platform.Owner());
    world.Seconds(1);
  }
}

TEST_F(GlidelCapsulePawnTest, TakesAPlatformsSpeedAlongUnlessThatIsSticky) {
  for (const bool isSticky : {true, false}) {
    auto& platform = Box({0, 3, 20}, {6, 1, 6}).Owner().Add<Platform>();
    platform.isSticky = isSticky;
    platform.velocity = {2, 0, 0};
    pawn->GetTransform().SetPosition({0, 3.5f, 20});
    world.Seconds(1);
    pawn->Jump();
    world.Frames(2);
    const float start = At().x;
    // 12 frames are 0.2 s, in which the platform's 2 m/s carry him 0.4 m if he took them along.
    // The two frames before keep the take-off out of the measured way.
    world.Frames(12);
    EXPECT_NEAR(At().x - start, isSticky ? 0 : 0.4, 0.01);
    DestroyNow(&platform.Owner());
  }
}

TEST_F(GlidelCapsulePawnTest, FollowsAPlatformDownByFalling) {
  auto& platform = Box({0, 9.5f, 20}, {6, 1, 6}).Owner().Add<Platform>();
  pawn->GetTransform().SetPosition({0, 10, 20});
  world.Seconds(0.2);
  platform.velocity = {0, -8, 0};
  // The platform sinks 8 * 0.3 = 2.4 m. Its top is 0.5 above its middle, so the check asks for
  // more than 1 m of air under his feet.
  world.Seconds(0.3);
  EXPECT_GT(At().y - platform.GetTransform().Position().y, 0.5f + 1) << "it isn't pulled down";
}

TEST_F(GlidelCapsulePawnTest, MindsTheGround) {
  auto& ice = Box({0, -0.5f, 200}, {90, 1, 90}).Owner().Add<GroundSurface>();
  ice.slipperiness = 0.5f;
  pawn->GetTransform().SetPosition({0, 0, 200});
  world.Frames(3);
  pawn->SetMoveDirection({0, 0, 1});
  world.Seconds(1);
  EXPECT_NEAR(pawn->GroundVelocity().z, 2, 0.1) << "2 m/s more in each second";
  // A slipperiness of one half also halves the steepest floor he can stand on, from 45 to 22.5
  // degrees.
  EXPECT_NEAR(pawn->mover->maxFloorAngle, 22.5, 0.1);

  ice.slipperiness = 0;
  ice.speedModificator = 0.2f;
  world.Frames(2);
  // A fifth of 5.5 m/s. Without slipperiness two frames are enough to brake to it.
  EXPECT_NEAR(pawn->GroundVelocity().z, 1.1, 0.01);
  // Back on the plain floor both values have to be whole again, so a surface may only scale the
  // pawn's own settings for as long as he stands on it.
  pawn->GetTransform().SetPosition({});
  world.Frames(3);
  EXPECT_NEAR(pawn->GroundVelocity().z, 5.5, 0.01);
  EXPECT_EQ(pawn->mover->maxFloorAngle, 45);
}

TEST_F(GlidelCapsulePawnTest, PushesWhatItWalksInto) {
  auto& box = Body(Box({0, 0.5f, 2}));
  pawn->SetMoveDirection({0, 0, 1});
  world.Seconds(1);
  // He could walk 5.5 m in this second, but the box stands in his way at z = 2, so it has to give
  // way by more than a metre.
  EXPECT_GT(box.Position().z, 3);
}

TEST_F(GlidelCapsulePawnTest, OthersMayMoveIt) {
  pawn->CapsuleMove({1, 0, 0});
  EXPECT_EQ(At().x, 0) << "it moves itself";
  // From here on ways come from outside only. The direction set next has to stay without effect,
  // or z wouldn't remain 0.
  pawn->moveAlongMoveDirection = false;
  pawn->SetMoveDirection({0, 0, 1});
  for (int i = 0; i < 10; ++i) {
    // Each call gives a way, not a speed, and it is used up by the next frame: ten times 0.05 make
    // 0.5 m.
    pawn->CapsuleMove({0.05f, 0, 0});
    world.Frames();
  }
  EXPECT_THAT(At(), IsNear(Vector3{0.5f, 0, 0}, 0.01f));
  pawn->Jump();
  world.Frames(10);
  EXPECT_GT(At().x, 0.6f) << "the jump goes on as it came";

  pawn->AddImpulse({0, 5, 0});
  // One impulse comes before the switch and one after it. Neither may move a kinematic pawn, not
  // even by a rounding error, as the place is compared exactly.
  pawn->SetKinematic(true);
  pawn->AddImpulse({0, 5, 0});
  const Vector3 hanging = At();
  world.Seconds(1);
  EXPECT_EQ(At(), hanging);
  // He is still kinematic here, so the ground has to be found even though he doesn't move by
  // himself.
  pawn->GetTransform().SetPosition({0, 0, 0});
  world.Seconds(0.2);
  EXPECT_TRUE(pawn->IsGrounded()) << "what throws him here has thrown him at his own client";
}

TEST_F(GlidelCapsulePawnTest, NothingWildThrowsItOutOfTheWorld) {
  for (const Vector3& wall : {Vector3{0, 0, 20}, Vector3{0, 0, -20}}) {
    // Four walls, 2 m thick and 100 m high, have their inner faces at 19 and their outer faces at
    // 21. With the ceiling at 100 they close the room, so leaving it means going through something
    // solid.
    Box(wall + Vector3{0, 50, 0}, {42, 100, 2});
    Box(Vector3{wall.z, 50, 0}, {2, 100, 42});
  }
  Box({0, 101, 0}, {42, 2, 42});
  for (int i = 0; i < 40; ++i) {
    const Vector3 at{Random::Range(-18.f, 18.f), Random::Range(0.f, 3.f),
                     Random::Range(-18.f, 18.f)};
    Box(at, {3, Random::Range(0.1f, 2.f), 3}).GetTransform().SetRotation(Random::Rotation());
  }
  auto& platform = Box({5, 0.5f, 5}, {8, 1, 8}).Owner().Add<Platform>();
  // Besides harmless values these are ones whose squares or sums overflow a float, both infinities
  // and NaN, which spreads through any sum it gets into.
  const float values[] = {0,     1,     -1,     0.3f,     40,        -1e3f, 1e6f,
                          1e18f, 1e30f, -3e38f, INFINITY, -INFINITY, NAN};
  const auto any = [&] { return values[Random::Range(0, static_cast<int>(std::size(values)))]; };
  const auto anywhere = [&] { return Vector3{any(), any(), any()}; };

  auto& input = Steer();
  for (int i = 0; i < 3000; ++i) {
    devices.mouse.MoveBy({any(), any()});
    switch (Random::Range(0, 12)) {
      case 0:
        pawn->AddImpulse(anywhere());
        break;
      case 1:
        pawn->AddMoveDirection(anywhere());
        break;
      case 2:
        pawn->SetLookRotation({any(), any(), any(), any()});
        break;
      case 3:
        pawn->CapsuleMove(anywhere());
        break;
      case 4:
        pawn->rotationMode = static_cast<PawnRotationMode>(Random::Range(0, 4));
        break;
      case 5:
        // With both speeds equal, their difference is zero, which nothing may divide by.
        pawn->sprintSpeed = Random::Value() < 0.5f ? pawn->walkSpeed : 8.8f;
        break;
      case 6:
        pawn->moveAlongMoveDirection = Random::Value() < 0.8f;
        break;
      case 7:
        platform.turning = Random::Range(-90.f, 90.f);
        platform.movesInPhysics = Random::Value() < 0.5f;
        // A scale of zero can't be inverted, so finding a place in the platform's own coordinates
        // has to cope with it.
        platform.GetTransform().SetLocalScale(Random::Value() < 0.9f ? Vector3::one
                                                                     : Vector3::zero);
        break;
      case 8:
        devices.keyboard.Press(Key::W);
        break;
      case 9:
        devices.keyboard.Release(Key::W);
        break;
      default:
        pawn->Jump();
        pawn->Sprint(any());
    }
    // One frame in ten takes no time at all, which catches speeds got by dividing by the elapsed
    // time. The longest last 0.2 s.
    world.Frames(1, Random::Value() < 0.1f ? 0 : Random::Range(0.001f, 0.2f));
    // The middle of the capsule is checked because the pawn's origin is at its feet. He may be
    // pressed into a wall up to its outer face at 21, but his middle may not sink below the floor.
    const Vector3 at = pawn->GetTransform().ToWorldPoint(pawn->capsule->Center());
    ASSERT_TRUE(IsNumber(at) && std::abs(at.x) < 21 && std::abs(at.z) < 21 && at.y > 0)
        << i << ' ' << ToText(at);
    ASSERT_TRUE(IsNumber(pawn->GetTransform().Rotation()));
    ASSERT_TRUE(IsNumber(input.GetLookRotation()));
  }
  // The last random steps may have left him without a will of his own or with the key held, so
  // both are put right before he is given 30 s to land.
  pawn->moveAlongMoveDirection = true;
  devices.keyboard.Release(Key::W);
  EXPECT_TRUE(world.Until([&] { return pawn->IsGrounded(); }, 30)) << "and it comes down again";
}

}  // namespace
}  // namespace zevrin::player
