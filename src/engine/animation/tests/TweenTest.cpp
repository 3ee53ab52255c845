/*
 * Runs tweens in a test world and looks at their values on the way, at the end and after they were
 * stopped. Tweens belong to an object or a component, and whenDone tells a test which of them have
 * come to their end.
 */
#include "engine/animation/Tween.h"

#include <gmock/gmock.h>

#include "engine/animation/AnimationTypes.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

struct TweenTest : ::testing::Test {
  TweenTest() { RegisterAnimationTypes(); }
  TestWorld world;
  SceneObject& object = SceneObject::Make("Object");
  Transform& transform = object.GetTransform();
};

TEST_F(TweenTest, MovesFromWhereTheObjectIsWhenItBegins) {
  int done = 0;
  const auto tween = Tween::Position(
      transform, {0, 4, 0}, 1, {.ease = Ease::Linear, .delay = 1, .whenDone = [&] { ++done; }});
  world.Seconds(0.5);
  // Moved during the delay, so the tween starts from here. Half a second after its beginning it is
  // halfway from (2, 0, 0) to (0, 4, 0), at (1, 2, 0).
  transform.SetPosition({2, 0, 0});
  world.Seconds(1);
  EXPECT_LT(Distance(transform.Position(), {1, 2, 0}), 0.1);
  EXPECT_TRUE(tween.IsRunning());
  world.Seconds(0.6);
  EXPECT_EQ(transform.Position(), Vector3(0, 4, 0));
  EXPECT_EQ(done, 1);
  EXPECT_FALSE(tween.IsRunning());
}

TEST_F(TweenTest, ActsForWhoeverHasBegunIt) {
  Actor actor{};
  {
    const Acting stranger(Actor::Stranger);
    // The callback runs long after this Acting has ended and still acts for the stranger.
    Tween::Wait(object, 0.1, [&] { actor = Acting::Now(); });
  }
  world.Seconds(0.2);
  EXPECT_EQ(actor, Actor::Stranger);
}

TEST_F(TweenTest, RoundsStartOverOrGoBackWithoutEnd) {
  // No rounds means without end: after 5 seconds of 4 for a turn, the angle is at 90 degrees
  // again.
  Tween::LocalAngles(transform, {0, 360, 0}, 4, {.ease = Ease::Linear, .rounds = 0});
  float value = -1;
  Tween::Value<float>(object, 0, 1, 1, [&](float v) { value = v; },
                      {.ease = Ease::Linear, .rounds = 3, .backAndForth = true});
  world.Seconds(1.25);
  // The second round goes back, so a quarter into it the value is 1 - 0.25. The third goes forward
  // again and ends at 1.
  EXPECT_NEAR(value, 0.75, 0.02);
  world.Seconds(3.75);
  EXPECT_EQ(value, 1);
  EXPECT_NEAR(transform.Angles().y, 90, 2) << "five seconds of a turn in four";
}

TEST_F(TweenTest, EndsWithItsOwnerOrWhenAllOfTheObjectAreStopped) {
  int done = 0;
  const auto count = [&] { ++done; };
  struct Lamp : Component {
    float light = 0;
  };
  auto& lamp = object.Add<Lamp>();
  auto& other = world.Add<Lamp>();
  Tween::Value<float>(lamp, 0, 1, 1, [&](float v) { lamp.light = v; }, {.whenDone = count});
  Tween::Value<float>(other, 0, 1, 1, [&](float v) { other.light = v; }, {.whenDone = count});
  Tween::LocalScale(transform, Vector3::zero, 0, {.whenDone = count});
  Tween::Wait(object, 0.2, count);
  world.Seconds(0.5);
  // The two that are done are the scale, which takes no time, and the wait.
  EXPECT_EQ(done, 2);
  EXPECT_EQ(transform.LocalScale(), Vector3::zero) << "no time at all goes to the end";
  DestroyNow(&other);
  // Stops the lamp's tween as well, since the lamp is a component of this object. Neither this nor
  // the destroyed owner calls whenDone.
  Tween::StopAll(object);
  world.Seconds(1);
  EXPECT_EQ(done, 2);
  EXPECT_NEAR(lamp.light, 0.75, 0.05);
}

TEST_F(TweenTest, EasesBeginAndEndAtTheSamePlaces) {
  for (const auto& [name, value] : EnumNames<Ease>()) {
    const auto ease = static_cast<Ease>(value);
    EXPECT_EQ(Eased(ease, 0), 0) << name;
    EXPECT_NEAR(Eased(ease, 1), 1, 1e-6) << name;
    // Looks for a jump in the middle, where an ease made of two halves joins them.
    EXPECT_NEAR(Eased(ease, 0.4999f), Eased(ease, 0.5001f), 1e-3) << name;
  }
  EXPECT_EQ(Eased(Ease::InCubic, 0.5f), 0.125f);
  EXPECT_EQ(Eased(Ease::InOutQuad, 0.25f), 0.125f);
  EXPECT_NEAR(Eased(Ease::OutBounce, 0.5f), 0.765625, 1e-5);
}

}  // namespace
}  // namespace engine
