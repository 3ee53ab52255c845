/*
 * Walks a character through small scenes and checks where its feet end up. Walker is its control
 * loop: each frame it looks for ground, derives its vertical speed from that, moves once and keeps
 * the contacts. Tests set its velocity or rise and then let the world run. Character() puts the
 * bottom of the capsule at the object's position, so positions can be compared directly with the
 * heights of floors and steps.
 */
#include "engine/loop/Clock.h"
#include "engine/physics/CharacterMover.h"
#include "engine/physics/GroundDetector.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/tests/PhysicsTest.h"

namespace engine {
namespace {

/// Walks, jumps and falls as a character does.
class Walker : public Component {
 public:
  Vector3 velocity;  // sideways
  // Upward speed; a test sets it to start a jump, and falling makes it negative.
  float rise = 0;
  bool isGrounded = false;
  // Both references must be set before the first frame, since EachFrame() uses them unchecked.
  Ref<CharacterMover> mover;
  Ref<GroundDetector> detector;
  // The mover writes into this buffer, so it is made once at full size and only its first entries
  // are valid after a move.
  std::vector<MoveContact> contacts = std::vector<MoveContact>(CharacterMover::kMostContacts);

  Vector3 Feet() const { return GetTransform().Position(); }

  void EachFrame() override {
    // Looking comes before moving, because both gravity and walk mode depend on the answer.
    const auto ground = detector->Detect();
    // A rise of 0.1 or more counts as airborne even right above the floor. Otherwise the first
    // frame of a jump would switch walk mode on again.
    isGrounded = ground && ground->isOnFloor && rise < 0.1f;
    const float seconds = static_cast<float>(Clock::Delta());
    // On the ground a fall ends at 0 while a small upward speed stays. In the air, a frame of 0.02
    // s takes about 0.2 off the rise.
    rise = isGrounded ? std::max(rise, 0.f) : rise - 9.81f * seconds;
    mover->isInWalkMode = isGrounded;
    // Move() takes a path and not a speed, hence the factor of seconds.
    const auto count = mover->Move((velocity + Vector3::up * rise) * seconds, contacts);
    touched.assign(contacts.begin(), contacts.begin() + static_cast<std::ptrdiff_t>(count));
  }
  // The contacts of the latest frame only.
  std::vector<MoveContact> touched;
};

struct CharacterTest : PhysicsTest {
  Walker& Character(const Vector3& feet) {
    auto& walker = world.Add<Walker>("character");
    walker.GetTransform().SetPosition(feet);
    walker.detector = &walker.Owner().Add<GroundDetector>();
    // The mover and the capsule are fetched, not added, so they have to be on the object once the
    // detector is.
    walker.mover = walker.Owner().Get<CharacterMover>();
    auto& capsule = *walker.Owner().Get<CapsuleCollider>();
    capsule.SetRadius(0.3f);
    capsule.SetHeight(1.8f);
    // Half the height of 1.8, which puts the feet at the object's origin.
    capsule.SetCenter({0, 0.9f, 0});
    return walker;
  }

  /// A ramp that rises towards z, from height 0 at z = 0.
  BoxCollider& Ramp(float degrees) {
    auto& ramp = Box({}, {10, 1, 20});
    const Quaternion turn = Quaternion::Euler(-degrees, 0, 0);
    // Unturned, this middle puts the top face at height 0 from z = 0 to 20. Turning it about the
    // origin as well keeps the lower edge of that face in place.
    ramp.GetTransform().SetPositionAndRotation(turn * Vector3{0, -0.5f, 10}, turn);
    return ramp;
  }
};

TEST_F(CharacterTest, StandsStillAndWalksEvenly) {
  Floor();
  auto& walker = Character({0, 0.5f, 0});
  world.Seconds(1);
  EXPECT_TRUE(walker.isGrounded);
  const Vector3 standing = walker.Feet();
  EXPECT_THAT(standing, IsNear(Vector3::zero, 0.02f));
  world.Seconds(1);
  EXPECT_THAT(walker.Feet(), IsNear(standing, 1e-3f));
  walker.velocity = {3, 0, 4};
  world.Seconds(2);
  // Two seconds at (3, 0, 4) make (6, 0, 8).
  EXPECT_THAT(walker.Feet(), IsNear(standing + Vector3{6, 0, 8}, 0.05f));
}

TEST_F(CharacterTest, CharactersLetEachOtherThrough) {
  Floor();
  auto& one = Character({0, 0, 0});
  auto& twin = Character({0, 0, 0});
  auto& walker = Character({0, 0, -2});
  // This one starts above the heads of the first two, which are 1.8 high, and has to sink through
  // both to the floor.
  auto& above = Character({0, 1.9f, 0});
  walker.velocity = {0, 0, 4};
  world.Seconds(1);
  for (const auto* each : {&one, &twin, &above}) {
    EXPECT_THAT(each->Feet(), IsNear(Vector3::zero, 0.02f));
  }
  // From -2 at speed 4 it reaches 2 after a second, straight through the three at 0.
  EXPECT_THAT(walker.Feet(), IsNear(Vector3(0, 0, 2), 0.1f));
}

TEST_F(CharacterTest, ClimbsWhatIsFlatEnough) {
  const struct {
    // The limit lies somewhere between 44 and 50 degrees.
    float degrees;
    bool climbs;
  } cases[] = {{20, true}, {44, true}, {50, false}, {70, false}};
  for (const auto& each : cases) {
    Floor();
    auto& ramp = Ramp(each.degrees);
    auto& walker = Character({0, 0, -2});
    walker.velocity = {0, 0, 5};
    world.Seconds(2);
    const float rise = std::tan(each.degrees * kDegreesToRadians);
    if (each.climbs) {
      // From -2 at speed 5 for 2 s gives z = 8, so a climb does not slow the sideways speed. At 20
      // degrees the height there is 8 * 0.364 = 2.9.
      EXPECT_NEAR(walker.Feet().z, 8, 0.2f) << each.degrees;
      EXPECT_NEAR(walker.Feet().y, 8 * rise, 0.3f) << each.degrees;
      walker.velocity = {0, 0, -5};
      // Without walk mode holding it to the slope, a walker going down would leave the ground
      // again and again.
      for (int i = 0; i < 60; ++i) {
        world.Frames();
        EXPECT_TRUE(walker.isGrounded) << "it follows the descent";
      }
    } else {
      EXPECT_LT(walker.Feet().y, 0.4f) << each.degrees;
    }
    DestroyNow(&walker.Owner());
    DestroyNow(&ramp.Owner());
  }
}

TEST_F(CharacterTest, ClimbsStepsUpToItsMeasure) {
  Floor();
  for (int i = 0; i < 5; ++i) {
    const float height = 0.25f * static_cast<float>(i + 1);
    // The tops are at 0.25, 0.5 and so on up to 1.25, each step 0.5 deep, and the last one ends at
    // z = 4.25.
    Box({0, height / 2, 2 + static_cast<float>(i) / 2}, {10, height, 0.5f});
  }
  Box({0, 1, 8}, {10, 2, 1});
  // A slow walker must not get stuck on an edge and a fast one must not be thrown off; the slowest
  // needs about 14 s to z = 7.
  for (const float speed : {0.5f, 2.f, 8.f}) {
    auto& walker = Character({0, 0, 0});
    walker.velocity = {0, 0, speed};
    float highest = 0;
    world.Until(
        [&] {
          highest = std::max(highest, walker.Feet().y);
          return walker.Feet().z > 7;
        },
        20);
    EXPECT_NEAR(highest, 1.25f, 0.03f) << speed;
    world.Seconds(2);
    // The wall begins at 7.5, less the radius of 0.3.
    EXPECT_NEAR(walker.Feet().z, 7.2f, 0.02f) << "the wall behind is too high";
    EXPECT_NEAR(walker.Feet().y, 0, 0.02f) << "it fell off the last step";
    DestroyNow(&walker.Owner());
  }
}

TEST_F(CharacterTest, JumpsOutOfWalkModeToo) {
  Floor();
  // The underside is at 2.5, which leaves a head at 1.8 just 0.7 of room. A free jump at speed 8
  // would rise over 3.
  Box({0, 2.5f + 0.5f, 0}, {1, 1, 1});
  auto& walker = Character({});
  world.Seconds(0.2);
  walker.rise = 8;
  float highest = 0;
  for (int i = 0; i < 60; ++i) {
    world.Frames();
    highest = std::max(highest, walker.Feet().y);
  }
  EXPECT_NEAR(highest, 0.7f, 0.03f) << "it bumps its head";
  walker.mover->isInWalkMode = true;
  const float before = walker.Feet().y;
  // Walk mode holds a walker to the ground, but must not swallow a path that leads up.
  walker.mover->Move({0, 0.1f, 0});
  EXPECT_NEAR(walker.Feet().y, before + 0.1f, 1e-3f);
}

TEST_F(CharacterTest, SlidesAlongWallsAndStopsInCorners) {
  Floor();
  Box({0, 1, 5}, {20, 4, 1});
  Box({5, 1, 0}, {1, 4, 20});
  auto& walker = Character({});
  walker.velocity = {3, 0, 3};
  walker.velocity.x = 1;
  world.Seconds(2);
  // The wall's face is at 4.5, less the radius of 0.3, while x goes on at full speed to 1 * 2 = 2.
  EXPECT_NEAR(walker.Feet().z, 4.2f, 0.02f);
  EXPECT_NEAR(walker.Feet().x, 2, 0.1f) << "the wall takes only what leads into it";
  // The floor it walks on is not among the contacts.
  ASSERT_EQ(walker.touched.size(), 1u);
  EXPECT_THAT(walker.touched[0].normal, IsNear(Vector3{0, 0, -1}, 0.01f));
  world.Seconds(5);
  EXPECT_THAT(walker.Feet(), IsNear(Vector3{4.2f, 0, 4.2f}, 0.03f));
}

TEST_F(CharacterTest, TellsTheGroundBelow) {
  auto& floor = Floor();
  auto& walker = Character({0, 3, 0});
  const auto far = walker.detector->Detect();
  ASSERT_TRUE(far);
  EXPECT_NEAR(far->distance, 3, 0.02f);
  EXPECT_FALSE(far->isOnFloor);
  EXPECT_EQ(far->collider, &floor);
  walker.detector->reach = 2;
  EXPECT_FALSE(walker.detector->Detect());

  // Half over an edge the feet touch it aslant, and the ground is flat all the same.
  Box({0, 1, 5}, {2, 2, 2});
  // The box ends at x = 1, so the middle of the feet is 0.15 past the edge and only the rounding,
  // of radius 0.3, can rest on it. There the touch leans by 0.15 / 0.3 = 0.5 sideways, while the
  // plain normal still points up.
  walker.GetTransform().SetPosition({1.15f, 2, 5});
  const auto edge = walker.detector->Detect();
  ASSERT_TRUE(edge);
  EXPECT_THAT(edge->normal, IsNear(Vector3::up, 0.01f));
  EXPECT_GT(edge->tangentNormal.x, 0.3f);
}

TEST_F(CharacterTest, IsLiftedAndPushedByWhatMoves) {
  Floor();
  // The top starts at 0.2, just below the feet, and 60 moves of 0.05 raise it by 3 to 3.2.
  auto& lift = Box({0, -0.3f, 0}, {4, 1, 4});
  auto& wall = Box({0, 2, -3}, {4, 4, 1});
  auto& walker = Character({0, 0.22f, 0});
  for (int i = 0; i < 60; ++i) {
    lift.GetTransform().Move({0, 0.05f, 0});
    world.Frames();
  }
  EXPECT_NEAR(walker.Feet().y, 3.2f, 0.03f);
  for (int i = 0; i < 60; ++i) {
    wall.GetTransform().Move({0, 0, 0.05f});
    world.Frames();
  }
  // The wall's face goes from -2.5 to 0.5, and the radius adds 0.3.
  EXPECT_NEAR(walker.Feet().z, 0.8f, 0.03f);
}

TEST_F(CharacterTest, NoWayLeadsThroughTheFloor) {
  Floor();
  auto& walker = Character({0, 1, 0});
  // Besides ordinary paths, the mover has to bear ones that are huge, infinite or not a number.
  for (const float far : {-1.f, -1e4f, -1e30f, -INFINITY, NAN}) {
    for (const bool onFoot : {true, false}) {
      walker.mover->isInWalkMode = onFoot;
      walker.mover->Move({0.1f, far, 0});
      EXPECT_GE(walker.Feet().y, 0) << far;
    }
  }
  // The underside sinks from 2.5 to 1, lower than the walker is tall. With no room left, it still
  // must not be pressed through the floor.
  auto& squeezer = Box({0, 3, 0}, {4, 1, 4});
  for (int i = 0; i < 30; ++i) {
    squeezer.GetTransform().Move({0, -0.05f, 0});
    world.Frames();
  }
  EXPECT_GE(walker.Feet().y, 0);
}

TEST_F(CharacterTest, NeitherFallsOutOfAWildLandscapeNorGetsStuckInIt) {
  constexpr int kSide = 21;
  auto& hills = Assets::Make<Mesh>("hills");
  for (int i = 0; i < kSide * kSide; ++i) {
    const int x = i % kSide, z = i / kSide;
    // A rim of height 10 fences the landscape in, so leaving it means passing through the mesh.
    const bool isRim = x == 0 || z == 0 || x == kSide - 1 || z == kSide - 1;
    const float height = isRim ? 10 : 2 * PerlinNoise(x * 0.37f, z * 0.37f);
    hills.vertices.push_back({x * 2.f - 20, height, z * 2.f - 20});
    // The last row and column have no neighbours to form a square with.
    if (x == kSide - 1 || z == kSide - 1) continue;
    // Two triangles for each square, both wound to face up, as only fronts are met.
    for (const int corner : {i, i + kSide, i + 1, i + 1, i + kSide, i + kSide + 1}) {
      hills.triangles.push_back(corner);
    }
  }
  At<MeshCollider>({}).SetMesh(&hills);
  const auto any = [](float most) { return Random::Range(0.1f, most); };
  for (int i = 0; i < 60; ++i) {
    auto& box = Box({any(36) - 18, any(4), any(36) - 18}, {any(4), any(3), any(4)});
    box.GetTransform().SetRotation(Random::Rotation());
    // Ten of the sixty boxes get a body; the rest stay as fixed obstacles.
    if (i % 6 == 0) Body(box);
  }

  auto& walker = Character({0, 8, 0});
  int hanging = 0;
  for (int i = 0; i < 2000; ++i) {
    if (i % 40 == 0) {
      walker.velocity = Quaternion::Euler(0, any(360), 0) * Vector3{0, 0, any(9)};
      // A jump is tried at every fourth change of heading, and only from the ground.
      if (walker.isGrounded && i % 160 == 0) walker.rise = any(9);
    }
    const Vector3 before = walker.Feet();
    world.Frames(1, any(0.05f));
    const Vector3 at = walker.Feet();
    ASSERT_TRUE(std::abs(at.x) < 20 && std::abs(at.z) < 20 && at.y > -0.1f) << ToText(at);
    // Counts frames in a row in which the walker neither stands nor moves. Any move at all resets
    // it, so 200 means that it is wedged in mid-air.
    hanging = walker.isGrounded || at != before ? 0 : hanging + 1;
    ASSERT_LT(hanging, 200) << ToText(at);
  }
}

}  // namespace
}  // namespace engine
