/*
 * Checks where layout groups put their members and which sizes the fitters give. The fixture has a
 * column of 200 by 300, and Add makes its members. A member's expected position is its middle,
 * measured from the middle of the group with y going up. Changes show after a frame, or at once
 * through RebuildLayout or by enabling a fitter.
 */
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/PanelFitter.h"
#include "engine/ui/tests/UiTest.h"

namespace engine {
namespace {

struct LayoutTest : UiTest {
  LayoutTest() {
    group.spacing = 10;
    // Min is left and below, max is right and above, so the padding takes 10 of the width and 10
    // of the height.
    group.paddingMin = {5, 7};
    group.paddingMax = {5, 3};
  }

  RectTransform& Add(Vector2 size) { return Put({}, size, &column).GetRect(); }

  // Must stay declared before column, whose initialiser reads it.
  VerticalLayoutGroup& group = Put<VerticalLayoutGroup>({0, 0}, {200, 300});
  RectTransform& column = dynamic_cast<RectTransform&>(group.GetTransform());
};

TEST_F(LayoutTest, AColumnPutsItsActiveObjectsBelowOneAnother) {
  auto& first = Add({100, 20});
  auto& hidden = Add({100, 500});
  auto& last = Add({50, 40});
  hidden.Owner().SetActive(false);
  world.Frames();
  // Across: -100 + 5 + 50 = -45. Down: 150 - 3 - 10 = 137, and for last 150 - 3 - 20 - 10 - 20 =
  // 97, so the hidden object takes neither room nor spacing.
  EXPECT_EQ(first.LocalPosition(), (Vector3{-45, 137, 0}));
  EXPECT_EQ(last.LocalPosition(), (Vector3{-70, 97, 0}));

  group.alignment = Alignment::LowerRight;
  group.stretches = true;
  RebuildLayout(column);
  // Now counted from below: -150 + 7 + 20. Stretched, it is 200 - 5 - 5 wide.
  EXPECT_EQ(last.LocalPosition(), (Vector3{0, -123, 0}));
  EXPECT_EQ(last.Size(), (Vector2{190, 40}));
}

TEST_F(LayoutTest, ARowGoesFromLeftToRight) {
  auto& row = Put<HorizontalLayoutGroup>({0, 0}, {200, 100});
  row.alignment = Alignment::MiddleCenter;
  auto& a = Put({}, {20, 20}, &row.GetTransform()).GetRect();
  auto& b = Put({}, {40, 10}, &row.GetTransform()).GetRect();
  world.Frames();
  // The two are 60 wide together and run from -30 to 30: a as far as -10, b from there.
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
  // Both members, one gap and the padding. The column's height hangs on the label's, which hangs
  // on the column's width, and one frame must settle it all.
  EXPECT_FLOAT_EQ(column.Size().y, label.Layout().size.y + 30 + 10 + 7 + 3);
  EXPECT_NEAR(below.LocalPosition().y, -column.Size().y / 2 + 7 + 15, 0.01);

  label.text = "short";
  fitter.SetEnabled(false);
  fitter.SetEnabled(true);
  EXPECT_FLOAT_EQ(column.Size().y, label.PreferredHeight() + 50) << "at once";
}

TEST_F(LayoutTest, MembersWithAShareDivideWhatIsLeft) {
  auto& one = Add({10, 500});
  Add({10, 30});
  auto& three = Add({10, 0});
  auto& ignored = Add({10, 77});
  one.Owner().Add<LayoutMember>().share = 1;
  three.Owner().Add<LayoutMember>().share = 3;
  ignored.Owner().Add<LayoutMember>().isIgnored = true;
  world.Frames(2);
  // Padding takes 10 of the 300, two gaps 20 and the member without a share 30. The 240 left are
  // divided 1 to 3. The former height of 500 doesn't matter, and the ignored member has neither
  // room nor gap.
  EXPECT_EQ(one.Size().y, 60);
  EXPECT_EQ(three.Size().y, 180);
  EXPECT_EQ(three.LocalPosition().y, -150 + 7 + 90);
}

TEST_F(LayoutTest, AGridHasAsManyColumnsAsFitAndItsRowsNeed) {
  auto& grid = Put<GridLayoutGroup>({}, {0, 0});
  auto& area = *grid.Owner().Get<RectTransform>();
  grid.spacing = 10;
  grid.Owner().Add<ContentSizeFitter>();
  const RectTransform* last = nullptr;
  for (int i = 0; i < 4; ++i) last = &Put({}, {5, 20}, &area).GetRect();
  // At 210 two columns of 100 fit. At 330 three of 103 would fit too, but four members would still
  // need two rows, so there are two wider columns. Four rows of 20 with three gaps make 110.
  const struct {
    float width, member, height;
  } cases[] = {{50, 50, 110}, {210, 100, 50}, {330, 160, 50}, {830, 200, 20}};
  for (const auto& [width, member, height] : cases) {
    area.SetWidth(width);
    world.Frames();
    EXPECT_EQ(area.Size().y, height) << width;
    EXPECT_EQ(last->Size().x, member) << width;
    // The members fill every row in these cases, so the last one is at the lower right.
    EXPECT_EQ(last->LocalPosition(), (Vector3{(width - member) / 2, 10 - height / 2, 0})) << width;
  }
}

TEST_F(LayoutTest, APanelStaysWithinTheScreenAndClearOfItsCorner) {
  auto& panel = column.Owner().Add<PanelFitter>();
  panel.freeCorner = {100, 60};
  Add({10, 490});
  // The column wants 490 + 10 = 500. A screen 700 high has room for that around its middle; one
  // 300 high leaves it all but 12 at either edge. On the narrow screen the panel would reach the
  // corner, so it ends at 500 - 60 = 440.
  const struct {
    Vector2Int screen;
    Vector3 from, to;
  } cases[] = {{{1000, 700}, {300, 100, 0}, {700, 600, 0}},
               {{1000, 300}, {300, 12, 0}, {700, 288, 0}},
               {{320, 500}, {12, 12, 0}, {308, 440, 0}}};
  for (const auto& [screen, from, to] : cases) {
    Screen::Set(screen.x, screen.y);
    world.Frames();
    EXPECT_EQ(column.WorldCorners()[0], from);
    EXPECT_EQ(column.WorldCorners()[2], to);
  }
}

TEST_F(LayoutTest, TheFieldThatHeWritesInStaysInSightWhenALineComesAboveIt) {
  auto& panel = column.Owner().Add<PanelFitter>();
  // 100 for the view and 10 for the column's padding.
  panel.height = 110;
  panel.view = &Put<ScrollView>({}, {100, 100}, &column);
  auto& list = Put<VerticalLayoutGroup>({}, {100, 100}, &panel.view->GetTransform());
  list.Owner().Add<ContentSizeFitter>();
  panel.view->content = &list.Owner().Need<RectTransform>();
  // Held by its upper edge, the list grows downwards.
  panel.view->content->SetPivot({0.5f, 1});
  auto& line = Put({}, {100, 80}, &list.GetTransform());
  line.Owner().SetActive(false);
  auto& field = Put<InputField>({}, {100, 30}, &list.GetTransform());
  Put({}, {100, 200}, &list.GetTransform());
  const auto isInSight = [&] {
    const Rect view = panel.view->Owner().Need<RectTransform>().LocalRect();
    const float middle = panel.view->GetTransform().ToLocalPoint(field.GetTransform().Position()).y;
    // 15 is half the field's height, so the whole field must be within the view.
    return view.y + 15 <= middle && middle <= view.Max().y - 15;
  };
  world.Frames(2);
  field.Select();
  world.Frames(2);
  EXPECT_TRUE(isInSight());
  // Pushes the field to 80 to 110 below the list's top, beyond a view of 100. The list must have
  // scrolled by the very first frame.
  line.Owner().SetActive(true);
  for (int frame = 1; frame < 4; ++frame) {
    world.Frames();
    EXPECT_TRUE(isInSight()) << frame;
  }
  // At neither end of the list is the whole field in view, and it must not be fetched back
  // although nothing has deselected it.
  panel.view->SetVerticalPosition(0);
  world.Frames(3);
  EXPECT_FALSE(isInSight()) << "he may look about";
}

}  // namespace
}  // namespace engine
