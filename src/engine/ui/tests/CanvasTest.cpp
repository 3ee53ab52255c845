/*
 * Checks how a canvas gets its size and place, and what it hands on for drawing. The tests change
 * the screen, the camera or the tree of objects and mostly run a frame before they look at the
 * rectangle. What is to be drawn is read from Graphics(), whose entries carry the tint, clip and
 * pointer flag gathered from the objects above.
 */
#include "engine/ui/Canvas.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/tests/UiTest.h"

namespace engine {
namespace {

using ::testing::ElementsAre;

struct CanvasTest : UiTest {
  std::vector<Graphic*> Shown() const {
    std::vector<Graphic*> graphics;
    for (const auto& shown : canvas->Graphics()) graphics.push_back(shown.graphic);
    return graphics;
  }
};

TEST_F(CanvasTest, AnOverlayIsAsLargeAsTheScreenAndItsPlacesArePixels) {
  // 2000 units across 500 pixels make 4 units a pixel, so 400 pixels of height become 1600 units.
  // The point (250, 300) is 100 pixels above the middle, hence 400 units.
  canvas->referenceWidth = 2000;
  Screen::Set(500, 400);
  world.Frames();
  EXPECT_EQ(canvas->GetRect().Size(), (Vector2{2000, 1600}));
  const auto corners = canvas->GetRect().WorldCorners();
  EXPECT_EQ(corners[0], Vector3::zero);
  EXPECT_EQ(corners[2], (Vector3{500, 400, 0}));
  EXPECT_EQ(ToLocalPoint(canvas->GetRect(), {250, 300}), (Vector2{0, 400}));
}

TEST_F(CanvasTest, AUnitIsAPixelUnlessTheScreenIsVerySmallOrLarge) {
  // The shorter side is kept between 400 and 720 units. 1080 pixels are too many, so both sides
  // are divided by 1.5; 200 are too few, so both are doubled.
  canvas->shorterSide = {400, 720};
  const std::pair<Vector2Int, Vector2> cases[] = {
      {{420, 720}, {420, 720}}, {{1920, 1080}, {1280, 720}}, {{200, 300}, {400, 600}}};
  for (const auto& [screen, units] : cases) {
    Screen::Set(screen.x, screen.y);
    world.Frames();
    EXPECT_EQ(canvas->GetRect().Size(), units);
  }
}

TEST_F(CanvasTest, FillsWhatItsCameraSees) {
  auto& camera = world.Add<Camera>();
  camera.GetTransform().SetPosition({5, 0, 0});
  // Turned by 90 degrees the camera looks along x. From x = 5 the corners at 15 put the canvas 10
  // units ahead.
  camera.GetTransform().SetRotation(Quaternion::Euler({0, 90, 0}));
  canvas->renderMode = RenderMode::Camera;
  canvas->camera = &camera;
  world.Frames();
  EXPECT_EQ(canvas->GetRect().Size(), (Vector2{1000, 500}));
  for (const Vector3& corner : canvas->GetRect().WorldCorners()) EXPECT_NEAR(corner.x, 15, 1e-4);
  const Vector3 corner = camera.WorldToScreen(canvas->GetRect().WorldCorners()[2]);
  EXPECT_NEAR(corner.x, 1000, 0.01);
  EXPECT_NEAR(corner.y, 500, 0.01);
  const auto point = ToLocalPoint(canvas->GetRect(), {600, 200}, &camera);
  ASSERT_TRUE(point);
  EXPECT_NEAR(point->x, 100, 0.01);
  EXPECT_NEAR(point->y, -50, 0.01);
}

TEST_F(CanvasTest, ShowsWhatIsOnItFromBackToFront) {
  auto& back = Put();
  auto& front = Put();
  auto& child = Put({}, {100, 100}, &back.GetTransform());
  auto& off = Put({}, {100, 100}, &back.GetTransform());
  off.SetEnabled(false);
  EXPECT_THAT(Shown(), ElementsAre(&back, &child, &front));

  // A canvas within another isn't listed by All(), but switching it off takes its whole branch out
  // of the outer one's graphics.
  auto& inner = back.Owner().Add<Canvas>();
  EXPECT_THAT(Canvas::All(), ElementsAre(canvas.Get()));
  inner.SetEnabled(false);
  EXPECT_THAT(Shown(), ElementsAre(&front));
}

TEST_F(CanvasTest, GroupsFadeAndClipAreasCutWhatIsBelow) {
  auto& outer = Put();
  auto& inner = Put({}, {100, 100}, &outer.GetTransform());
  Put({}, {100, 100}, &inner.GetTransform()).alpha = 0.5f;
  outer.Owner().Add<CanvasGroup>().alpha = 0.5f;
  inner.Owner().Add<CanvasGroup>().blocksRaycasts = false;
  outer.Owner().Add<ClipArea>();
  inner.Owner().Add<ClipArea>();
  inner.GetRect().SetAnchoredPosition({70, 0});

  // Alpha multiplies on the way down: 0.5 of the graphic times 0.5 of the group is 0.25. A clip
  // area spares its own graphic and cuts those below. The inner one reaches from 20 to 120, the
  // outer one ends at 50, which leaves a width of 30.
  const auto shown = canvas->Graphics();
  ASSERT_EQ(shown.size(), 3u);
  EXPECT_TRUE(shown[0].takesPointer);
  EXPECT_FALSE(shown[2].takesPointer);
  EXPECT_EQ(shown[2].tint.a, 0.25f);
  EXPECT_EQ(shown[0].clip, std::nullopt);
  EXPECT_EQ(shown[1].clip, (Rect{-50, -50, 100, 100}));
  EXPECT_EQ(shown[2].clip, (Rect{20, -50, 30, 100}));
}

TEST_F(CanvasTest, AGraphicFadesFromWhereItIs) {
  auto& image = Put();
  image.FadeAlpha(0, 2);
  world.Seconds(1);
  EXPECT_NEAR(image.alpha, 0.5f, 0.02f);
  // The new fade starts at the 0.5 reached so far, so half its second leads to 0.75.
  image.FadeAlpha(1, 1);
  world.Seconds(0.5);
  EXPECT_NEAR(image.alpha, 0.75f, 0.02f);
  world.Seconds(0.6);
  EXPECT_EQ(image.alpha, 1);
  // With no duration the value is there at once, without a frame.
  image.FadeAlpha(0, 0);
  EXPECT_EQ(image.alpha, 0);
}

}  // namespace
}  // namespace engine
