/*
 * Tests the life of shared behaviours: different types live on one common object, outlast a change
 * of scene, go one by one, and are no longer made once the program ends.
 */
#include "quellin/sync/QuellinSharedBehaviour.h"

#include <gtest/gtest.h>

#include "engine/platform/Application.h"
#include "engine/testing/TestWorld.h"

namespace quellin::sync {
namespace {

struct Clock : QuellinSharedBehaviour<Clock> {};
struct Calendar : QuellinSharedBehaviour<Calendar> {};

TEST(QuellinSharedBehaviour, ShareOneObjectThatGoesWithTheLast) {
  engine::TestWorld world;
  EXPECT_FALSE(Clock::TryGetSharedInstance());
  // Held as Refs, which turn empty when their target is destroyed, so the checks below can ask
  // whether it is still there.
  const engine::Ref clock = Clock::SharedInstance();
  const engine::Ref object = &clock->Owner();
  EXPECT_EQ(&Calendar::SharedInstance()->Owner(), object.Get());
  engine::Scenes::Load("Next", [] {});
  world.Frames();
  EXPECT_EQ(Clock::SharedInstance(), clock.Get());

  Clock::DisposeSharedInstance(false);
  // A second call for the same type must not take the object from Calendar, which still lives on
  // it.
  Clock::DisposeSharedInstance(false);
  world.Frames();
  EXPECT_FALSE(clock);
  EXPECT_TRUE(object);
  Calendar::DisposeSharedInstance(true);
  // No frame passes before this check, so disposing with true has to take effect at once.
  EXPECT_FALSE(object);
}

TEST(QuellinSharedBehaviour, AreNotMadeWhileTheProgramQuits) {
  engine::TestWorld world;
  EXPECT_TRUE(Clock::SharedInstance());
  engine::Application::End();
  EXPECT_FALSE(Calendar::SharedInstance());
}

}  // namespace
}  // namespace quellin::sync
