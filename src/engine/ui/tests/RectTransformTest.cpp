/*
 * Compares positions and sizes with what follows from the parent's size and the rect's anchors,
 * pivot and size delta. An anchor is a fraction of the parent, from {0, 0} at its lower left to
 * {1, 1} at its upper right, while local positions count from the parent's middle. The rects stand
 * outside the fixture's canvas, so nothing else bears on them.
 */
#include "engine/ui/RectTransform.h"

#include "engine/ui/tests/UiTest.h"

namespace engine {
namespace {

struct RectTransformTest : UiTest {
  RectTransform& Make(Transform* parent = nullptr) {
    return SceneObject::Make("Rect", parent).Add<RectTransform>();
  }

  RectTransform& outer = Make();
};

TEST_F(RectTransformTest, HangsOnTheAnchorsInItsParent) {
  outer.SetSizeDelta({400, 200});
  auto& inner = Make(&outer);
  inner.SetSizeDelta({50, 20});
  inner.SetAnchorMin({1, 1});
  inner.SetAnchorMax({1, 1});
  inner.SetPivot({1, 1});
  inner.SetAnchoredPosition({-10, -5});
  // The parent's upper right is at {200, 100}. The pivot is the rect's own upper right, so the
  // rect lies to the left of it and below.
  EXPECT_EQ(inner.LocalPosition(), (Vector3{190, 95, 0}));
  EXPECT_EQ(inner.LocalRect(), (Rect{-50, -20, 50, 20}));

  outer.SetWidth(600);
  // Half of 600 less 10: the rect moves along while its anchored position stays.
  EXPECT_EQ(inner.LocalPosition(), (Vector3{290, 95, 0}));
  EXPECT_EQ(inner.AnchoredPosition(), (Vector2{-10, -5}));
  EXPECT_EQ(inner.WorldCorners()[2], (Vector3{290, 95, 0}));
}

TEST_F(RectTransformTest, GrowsWithItsParentBetweenDistantAnchors) {
  auto& inner = Make(&outer);
  auto& innermost = Make(&inner);
  for (auto* rect : {&inner, &innermost}) {
    rect->SetAnchorMin({0, 0});
    rect->SetAnchorMax({1, 1});
    rect->SetSizeDelta({-20, -10});
  }
  outer.SetSizeDelta({300, 200});
  // Between distant anchors the size delta is added to the parent's size: 300 - 20 - 20 and 200 -
  // 10 - 10.
  EXPECT_EQ(innermost.Size(), (Vector2{260, 180}));
  innermost.SetHeight(50);
  EXPECT_EQ(innermost.Size(), (Vector2{260, 50}));
  EXPECT_EQ(innermost.AnchorMax(), (Vector2{1, 1}));
}

TEST_F(RectTransformTest, AMoveThroughTheTransformIsOneOfTheAnchoredPosition) {
  outer.SetSizeDelta({400, 200});
  auto& inner = Make(&outer);
  inner.SetAnchorMin({0, 0});
  inner.SetAnchorMax({0, 0});
  inner.SetPosition({0, 0, 3});
  // The anchor is at {-200, -100}, so the middle is {200, 100} away from it.
  EXPECT_EQ(inner.AnchoredPosition(), (Vector2{200, 100}));
  outer.SetSizeDelta({200, 100});
  EXPECT_EQ(inner.LocalPosition(), (Vector3{100, 50, 3}));
}

TEST_F(RectTransformTest, AnotherParentTakesItAsItHangsOrWhereItIs) {
  outer.SetSizeDelta({400, 200});
  auto& inner = Make(&outer);
  inner.SetAnchorMin({0, 0});
  inner.SetAnchorMax({0, 0});
  inner.SetAnchoredPosition({10, 10});
  auto& other = Make();
  inner.SetParent(&other, false);
  // The other parent is 100 by 100 with its lower left at {-50, -50}; the anchored {10, 10} is
  // kept.
  EXPECT_EQ(inner.LocalPosition(), (Vector3{-40, -40, 0}));
  inner.SetParent(&outer, true);
  // This time the place in the world is kept: {-40, -40} seen from {-200, -100}.
  EXPECT_EQ(inner.AnchoredPosition(), (Vector2{160, 60}));
}

TEST_F(RectTransformTest, ACopyHangsInItsOwnParentAsTheOriginalDoes) {
  auto& original = Make();
  original.SetAnchorMax({1, 1});
  original.SetSizeDelta({10, 20});
  original.SetAnchoredPosition({3, 4});
  original.SetLocalPosition({3, 4, 5});
  const auto& copy = static_cast<RectTransform&>(Copy(original.Owner(), &outer).GetTransform());
  EXPECT_EQ(copy.AnchoredPosition(), (Vector2{3, 4}));
  // The anchors span from the middle to the corner, half of outer's 100, so 50 + 10 and 50 + 20.
  EXPECT_EQ(copy.Size(), (Vector2{60, 70}));
  EXPECT_EQ(copy.LocalPosition().z, 5);
}

}  // namespace
}  // namespace engine
