#include "engine/ui/Label.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/tests/UiTest.h"

namespace engine {
namespace {

struct LayoutTest : UiTest {
  LayoutTest() {
    group.spacing = 10;
    group.paddingMin = {5, 7};
    group.paddingMax = {5, 3};
  }

  RectTransform& Add(Vector2 size) { return Put({}, size, &column).GetRect(); }

  VerticalLayoutGroup& group = Put<VerticalLayoutGroup>({0, 0}, {200, 300});
  RectTransform& column = dynamic_cast<RectTransform&>(group.GetTransform());
};

TEST_F(LayoutTest, AColumnPutsItsActiveObjectsBelowOneAnother) {
  auto& first = Add({100, 20});
  auto& hidden = Add({100, 500});
  auto& last = Add({50, 40});
  hidden.Owner().SetActive(false);
  world.Frames();
  EXPECT_EQ(first.LocalPosition(), (Vector3{-45, 137, 0}));
  EXPECT_EQ(last.LocalPosition(), (Vector3{-70, 97, 0}));

  group.alignment = Alignment::LowerRight;
  group.stretches = true;
  RebuildLayout(column);
  EXPECT_EQ(last.LocalPosition(), (Vector3{0, -123, 0}));
  EXPECT_EQ(last.Size(), (Vector2{190, 40}));
}

TEST_F(LayoutTest, ARowGoesFromLeftToRight) {
  auto& row = Put<HorizontalLayoutGroup>({0, 0}, {200, 100});
  row.alignment = Alignment::MiddleCenter;
  auto& a = Put({}, {20, 20}, &row.GetTransform()).GetRect();
  auto& b = Put({}, {40, 10}, &row.GetTransform()).GetRect();
  world.Frames();
  EXPECT_EQ(a.LocalPosition(), (Vector3{-20, 0, 0}));
  EXPECT_EQ(b.LocalPosition(), (Vector3{10, 0, 0}));
}

TEST_F(LayoutTest, SizesFollowTheTextsInside) {
  group.stretches = true;
  auto& fitter = group.Owner().Add<ContentSizeFitter>();
  auto& label = Put<Label>({}, {10, 10}, &column);
  label.Owner().Add<ContentSizeFitter>();
  auto& below = Add({10, 30});
  label.text = "a text that is longer than the column is wide, and so it takes several lines";
  world.Frames();
  EXPECT_EQ(label.GetRect().Size().x, 190);
  EXPECT_GT(label.Layout().lines.size(), 2u);
  EXPECT_FLOAT_EQ(label.GetRect().Size().y, label.Layout().size.y);
  EXPECT_FLOAT_EQ(column.Size().y, label.Layout().size.y + 30 + 10 + 7 + 3);
  EXPECT_NEAR(below.LocalPosition().y, -column.Size().y / 2 + 7 + 15, 0.01);

  label.text = "short";
  fitter.SetEnabled(false);
  fitter.SetEnabled(true);
  EXPECT_FLOAT_EQ(column.Size().y, label.PreferredHeight() + 50) << "at once";
}

}  // namespace
}  // namespace engine
