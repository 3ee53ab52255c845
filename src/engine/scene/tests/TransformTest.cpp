/*
 * Checks how linked transforms behave: world placement through reparenting, a cap on nesting
 * depth, rejection of non-finite input, and change notices to watchers. Each test builds a
 * TestWorld before its first object, then drives transforms through their setters and reads the
 * result back. Nothing carries over between tests through local state.
 */
#include "engine/scene/Transform.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

TEST(Transform, KeepsItsPlaceInTheWorldUnderAnotherParent) {
  const TestWorld world;
  auto& parent = SceneObject::Make("parent").GetTransform();
  auto& child = SceneObject::Make("child").GetTransform();
  parent.SetPositionAndRotation({10, 0, 0}, Quaternion::Euler(0, 90, 0));
  parent.SetLocalScale({2, 2, 2});
  child.SetPosition({10, 0, -4});
  child.SetParent(&parent);
  // The world offset (0, 0, -4) lies along the parent's right axis after its 90 degree yaw, so it
  // is 4 on local x, halved by scale 2.
  EXPECT_TRUE(Same(child.LocalPosition(), {2, 0, 0}));
  EXPECT_TRUE(Same(child.LocalScale(), {0.5f, 0.5f, 0.5f}));
  parent.SetPosition({0, 1, 0});
  EXPECT_TRUE(Same(child.Position(), {0, 1, -4})) << ToText(child.Position());
  EXPECT_TRUE(Same(child.Forward(), Vector3::forward));
  parent.SetLocalScale({4, 4, 4});
  // Local x 2 times the new scale 4 puts the child 8 units along -z.
  EXPECT_TRUE(Same(child.Position(), {0, 1, -8}));
  EXPECT_TRUE(Same(child.ToLocalPoint(child.ToWorldPoint({1, 2, 3})), {1, 2, 3}));

  // Passing false keeps the local values, so local (2, 0, 0) becomes the world position.
  child.SetParent(nullptr, false);
  EXPECT_TRUE(Same(child.Position(), {2, 0, 0}));
}

TEST(Transform, ASpacesObjectsAreNotTooManyLevelsBelowEachOther) {
  const TestWorld world;
  const auto levels = [](const Transform* at) {
    int count = 0;
    for (; at; at = at->Parent()) ++count;
    return count;
  };
  const Acting space(Actor::Stranger);
  constexpr int kMany = 3000;
  Transform* bottom = &SceneObject::Make("").GetTransform();
  for (int i = 0; i < kMany; ++i) {
    auto& next = SceneObject::Make("").GetTransform();
    next.SetParent(bottom);
    // A refused SetParent leaves the parent null without throwing, so bottom advances only on
    // success.
    if (next.Parent()) bottom = &next;
  }
  EXPECT_EQ(levels(bottom), 1000);
  EXPECT_THROW(SceneObject::Make("", bottom), std::runtime_error);

  auto& first = SceneObject::Make("").GetTransform();
  // Grows the chain upwards: levels beneath the moved root must count too, not just those above
  // the new parent.
  for (int i = 0; i < kMany; ++i) first.Root().SetParent(&SceneObject::Make("").GetTransform());
  EXPECT_EQ(levels(&first), 1000);
}

TEST(Transform, RefusesWhatIsNotANumber) {
  const TestWorld world;
  auto& transform = SceneObject::Make("a").GetTransform();
  transform.SetPosition({0, NAN, 0});
  transform.SetRotation({0, 0, 0, NAN});
  EXPECT_EQ(transform.Position(), Vector3::zero);
  transform.SetLocalScale({1, INFINITY, 1});
  transform.SetRotation(Quaternion{});
  EXPECT_EQ(transform.Rotation(), Quaternion::identity);
  EXPECT_EQ(transform.Scale(), Vector3::one);
  // Four bad or default values were set, yet only three errors are expected.
  EXPECT_EQ(world.lines.Texts(LogLevel::Error).size(), 3u);
}

TEST(Transform, TellsItsWatchersOnceUntilItsPlaceIsRead) {
  const TestWorld world;
  struct Watcher : PlaceWatcher {
    int told = 0;
    void WhenPlaceChanged() override { ++told; }
  } watcher;
  auto& parent = SceneObject::Make("parent").GetTransform();
  auto& child = SceneObject::Make("child", &parent).GetTransform();
  child.Watch(watcher);
  for (int i = 1; i <= 3; ++i) {
    child.LocalToWorld();
    // The read above re-arms the notice; this move and the next then share one, even when later
    // passes repeat the same values.
    parent.SetPosition({1, 0, 0});
    child.SetLocalPosition({0, 1, 0});
    EXPECT_EQ(watcher.told, i);
  }
  auto& above = SceneObject::Make("above").GetTransform();
  // No read has followed the last notice, so this reparenting adds none; the fourth comes from
  // moving above.
  parent.SetParent(&above);
  child.LocalToWorld();
  above.SetPosition({2, 0, 0});
  EXPECT_EQ(watcher.told, 4);

  child.Unwatch(watcher);
  child.LocalToWorld();
  child.SetParent(nullptr);
  EXPECT_EQ(watcher.told, 4);
}

}  // namespace
}  // namespace engine
