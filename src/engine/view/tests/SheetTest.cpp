/*
 * Checks canvases, images, labels and world labels by the pixels they leave in a picture. Each
 * test builds its pieces in the world, calls Look() to take the picture, and then measures where a
 * colour lies with Extent() or reads single pixels. Each piece has a colour of its own, since
 * colour is what tells the pieces apart. A change to a piece shows in the measurements after the
 * next Look().
 */
#include "engine/ui/Canvas.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/RoundCorners.h"
#include "engine/view/tests/ViewTest.h"

namespace engine {
namespace {

struct SheetTest : ViewTest {
  template <class T>
  T& Add(Transform& parent, Vector2 position, Vector2 size, const Color& color) {
    // The RectTransform comes first, so that size and position are set before the piece is added
    // to the same object.
    auto& rect = SceneObject::Make("Piece", &parent).Add<RectTransform>();
    rect.SetSizeDelta(size);
    rect.SetAnchoredPosition(position);
    auto& piece = rect.Owner().Add<T>();
    piece.color = color;
    return piece;
  }

  /// The smallest rectangle of pixels that holds all of a colour.
  Rect Extent(const Color& color) const {
    // The bounds start inside out, so a colour that is nowhere in the picture gives a width of 0 -
    // 200 and a height of 0 - 100. Tests take a width that isn't above 0 as "not seen".
    Vector2 min{200, 100}, max;
    for (int i = 0; i < 200 * 100; ++i) {
      const Vector2 pixel{static_cast<float>(i % 200), static_cast<float>(i / 200)};
      if (!::testing::Value(Pixel(pixel.x, pixel.y), IsColor(color))) continue;
      min = {std::min(min.x, pixel.x), std::min(min.y, pixel.y)};
      // One is added because a pixel covers the space up to the next: a single one has an extent
      // of 1 by 1.
      max = {std::max(max.x, pixel.x + 1), std::max(max.y, pixel.y + 1)};
    }
    return {min.x, min.y, max.x - min.x, max.y - min.y};
  }
};

TEST_F(SheetTest, AnOverlayLiesOverTheWorldPixelByPixel) {
  Put("meshes/Box", {0, 0, -5}, Color::red).GetTransform().SetLocalScale({30, 30, 1});
  auto& canvas = world.Add<Canvas>().GetTransform();
  Add<Image>(canvas, {-50, 20}, {40, 20}, Color::green);
  Add<Image>(canvas, {-40, 20}, {4, 4}, {1, 1, 1, 0.5f});
  Look();
  // Positions count from the middle of the picture, (100, 50), to the middle of the piece: (-50,
  // 20) is pixel (50, 70), and a size of 40 by 20 then begins at (30, 60).
  EXPECT_EQ(Extent(Color::green), Rect(30, 60, 40, 20));
  // Half white over green: red and blue rise to 0.5, green stays at 1.
  EXPECT_THAT(Pixel(60, 70), IsColor(Color{0.5f, 1, 0.5f, 1}));
  EXPECT_THAT(Pixel(100, 50), IsColor(Color::red));
}

TEST_F(SheetTest, RoundCornersLeaveTheEdgesWhereTheyAre) {
  auto& canvas = world.Add<Canvas>().GetTransform();
  Add<Image>(canvas, {}, {200, 100}, Color::red);
  Add<Image>(canvas, {}, {60, 40}, Color::green).Owner().Add<RoundCorners>().radius = 12;
  Look();
  EXPECT_EQ(Extent(Color::green), Rect(70, 30, 60, 40));
  // The arc in this corner has its middle at (82, 42). This pixel is about 15 away from it, more
  // than the radius of 12, so the red behind shows.
  EXPECT_THAT(Pixel(71, 31), IsColor(Color::red));
  // About 9 from the middle of its arc at (118, 58), so still inside.
  EXPECT_THAT(Pixel(124, 64), IsColor(Color::green));
}

TEST_F(SheetTest, ImagesShowPicturesInPartAndClipped) {
  auto& canvas = world.Add<Canvas>().GetTransform();
  auto& halves = Texture::Make("Halves", {1, 2, {{0, 0, 255, 255}, {0, 255, 0, 255}}});
  halves.smooth = false;
  auto& image = Add<Image>(canvas, {-60, 0}, {40, 40}, Color::white);
  image.sprite = &halves;
  // A picture of 1 by 2 in a square of 40 becomes 20 wide and 40 high, from (30, 30) to (50, 70).
  // The first row of the texture is the lower one, so blue fills the lower 20 rows.
  image.keepsAspect = true;
  auto& raw = Add<RawImage>(canvas, {0, 0}, {20, 20}, Color::white);
  raw.texture = &halves;
  // The part is given as x, y, width and height in shares of the texture: here the upper half,
  // which is green.
  raw.part = {0, 0.5f, 1, 0.5f};
  auto& clip = Add<Image>(canvas, {60, 0}, {20, 20}, Color::clear);
  clip.Owner().Add<ClipArea>();
  // The child reaches from (160, 50) to (180, 70), the clip area from (150, 40) to (170, 60). They
  // share the 10 by 10 pixels at (160, 50). The clip area's own image is clear, but it clips all
  // the same.
  Add<Image>(clip.GetTransform(), {10, 10}, {20, 20}, Color::red);
  Look();
  EXPECT_EQ(Extent(Color::blue), Rect(30, 30, 20, 20)) << "the lower half of a narrow picture";
  EXPECT_THAT(Pixel(100, 42), IsColor(Color::green)) << "of the other, only the upper half";
  EXPECT_EQ(Extent(Color::red), Rect(160, 50, 10, 10));
}

TEST_F(SheetTest, AnImageShowsTheWaveformOfItsMaterial) {
  auto& loudness = Texture::Make("Loudness", 2, 1, TextureFormat::RedFloat);
  // The left pixel stays at 0 and leaves its half of the image empty. 0.0625 gives a band of a
  // quarter of the height on either side of the middle: 10 + 10 of 40 pixels.
  loudness.SetPixel(1, 0, {0.0625f, 0, 0, 0});
  auto& image = Add<Image>(world.Add<Canvas>().GetTransform(), {}, {40, 40}, Color::red);
  image.material = &Assets::Make<Material>("Waveform");
  image.material->shader = "Unlit/WaveformVisualizer";
  image.material->textures["_WaveformTex"] = &loudness;
  Look();
  EXPECT_EQ(Extent(Color::red), Rect(100, 40, 20, 20));
}

TEST_F(SheetTest, AnImageIsFilledFromItsSide) {
  auto& canvas = world.Add<Canvas>().GetTransform();
  auto& image = Add<Image>(canvas, {}, {40, 40}, Color::red);
  image.SetFillAmount(0.25f);
  Look();
  // A quarter of 40 is 10, counted from the left edge at 80.
  EXPECT_EQ(Extent(Color::red), Rect(80, 30, 10, 40));
  image.fillMethod = FillMethod::Vertical;
  Look();
  EXPECT_EQ(Extent(Color::red), Rect(80, 30, 40, 10));
  image.fillMethod = FillMethod::Radial;
  Look();
  EXPECT_EQ(Extent(Color::red), Rect(100, 50, 20, 20)) << "clockwise from the top";
  image.SetFillAmount(0.75f);
  Look();
  // Three quarters clockwise from the top leave out the upper left one.
  EXPECT_THAT(Pixel(85, 65), IsColor(Color::black));
  EXPECT_THAT(Pixel(85, 35), IsColor(Color::red));
}

TEST_F(SheetTest, LabelsAreWrittenOnScreensAndInTheWorld) {
  auto& canvas = world.Add<Canvas>().GetTransform();
  auto& label = Add<Label>(canvas, {-50, 0}, {80, 40}, Color::white);
  label.text = "<color=#ff0000>H</color><s>i</s>";
  label.fontSize = 40;
  label.alignment = Alignment::MiddleCenter;
  Look();
  const Rect letter = Extent(Color::red), all = Extent(Color::white);
  // 40 * 0.73 = 29.2 pixels.
  EXPECT_NEAR(letter.height, 29, 1) << "capitals are 0.73 of the size";
  EXPECT_GE(all.x, letter.Max().x);
  // The letter and the struck one after it are centred together, so the middle of both lies at
  // pixel 50.
  EXPECT_NEAR((letter.x + all.Max().x) / 2, 50, 2);

  auto& name = world.Add<WorldLabel>("Name");
  name.text = "H";
  name.fontSize = 4;
  name.color = Color::green;
  name.alignment = Alignment::MiddleCenter;
  name.GetTransform().SetPosition({5, 0, 0});
  name.GetRect().SetSize({4, 4});
  Look();
  // A size of 4 metres is 40 pixels here, so the letter is as high as the one on the canvas.
  EXPECT_NEAR(Extent(Color::green).height, 29, 2);
  EXPECT_NEAR(Extent(Color::green).Center().x, 150, 2);
  // At z = -2 the box is nearer to the camera at z = -10 than the text at z = 0.
  Put("meshes/Box", {5, 0, -2}, Color::blue).GetTransform().SetLocalScale(Vector3::one * 4);
  Look();
  EXPECT_EQ(Extent(Color::green).width, 0 - 200) << "hidden";
}

TEST_F(SheetTest, NobodysNameFillsThePictureFromNearBy) {
  camera->orthographic = false;
  auto& name = world.Add<WorldLabel>("Name");
  name.text = "H";
  name.color = Color::green;
  name.alignment = Alignment::MiddleCenter;
  name.fontSize = 2;
  name.bold = true;
  name.GetRect().SetSize({4, 4});
  name.facesCamera = true;
  // The camera stands at z = -10, so distance - 10 puts the name that far before it.
  const auto heightFrom = [&](float distance) {
    name.GetTransform().SetPosition({0, 0, distance - 10});
    Look();
    return Extent(Color::green).height;
  };
  const float usual = heightFrom(3);
  EXPECT_NEAR(heightFrom(6), usual / 2, 2);
  // Growing freely, the name would be 3 / 1.2 = 2.5 times as high as from 3 metres, but its height
  // is held.
  EXPECT_NEAR(heightFrom(1.2f), usual, 2);
  heightFrom(0.3f);
  // The bar of the H would cross this point if the name were drawn.
  EXPECT_THAT(At(0, 0), IsColor(Color::black)) << "right before the camera";
}

struct LabelsTest : SheetTest {
  // The text is centred on its place, so signs of one size and text differ on the picture by their
  // places alone.
  WorldLabel& AddSign(const Color& color, const Vector3& place, float size = 4) {
    auto& label = world.Add<WorldLabel>("Sign");
    label.text = "HHH";
    label.color = color;
    label.alignment = Alignment::MiddleCenter;
    label.fontSize = size;
    label.GetRect().SetSize({14, 4});
    label.GetTransform().SetPosition(place);
    return label;
  }
};

TEST_F(LabelsTest, OfTwoTextsThatWouldLieOnEachOtherOnlyTheNearerIsSeen) {
  const auto isSeen = [this](const Color& color) { return Extent(color).width > 0; };
  AddSign(Color::green, {0, 0, 0});
  // Moved by 60 pixels, red would stick out from behind green if it were just covered. Not seen at
  // all means that the whole text is left out.
  auto& farther = AddSign(Color::red, {6, 1, 2}).GetTransform();
  Look();
  EXPECT_TRUE(isSeen(Color::green) && !isSeen(Color::red));
  farther.SetPosition({6, 1, -6});
  Look();
  EXPECT_TRUE(!isSeen(Color::green) && isSeen(Color::red));
  // 48 pixels lower, more than the 29 of a capital's height, so the two no longer meet.
  farther.SetPosition({0, -4.8f, 2});
  Look();
  EXPECT_TRUE(isSeen(Color::green) && isSeen(Color::red)) << "beside each other";
}

TEST_F(LabelsTest, TheLinesOfOneBoardAreSeenFromBesideItToo) {
  camera->orthographic = false;
  auto& title = AddSign(Color::green, {0, 3, 0}, 2);
  auto& line = AddSign(Color::red, {0, 1, 0.01f}, 2);
  for (auto* each : {&title, &line}) {
    each->bold = true;
    each->text = "HHHHH";
    each->GetTransform().SetRotation(Quaternion::Euler(0, 55, 0));
  }
  Look();
  const Rect whole = Extent(Color::green), below = Extent(Color::red);
  EXPECT_GT(whole.width, 20);
  EXPECT_GT(below.width, 20);
  // The rectangles around both texts overlap on the picture though the slanted letters don't.
  // Hiding by those rectangles alone would lose one of the lines.
  EXPECT_LT(whole.y, below.Max().y) << "so they would hide each other if they faced him";

  auto& name = AddSign(Color::white, {1, 2, -3}, 0.4f);
  name.text = "H";
  name.facesCamera = true;
  Look();
  EXPECT_GT(Extent(Color::green).width, whole.width / 2) << "behind a name the rest can be read";
}

TEST_F(LabelsTest, OfASignThatAPanelCoversInPartTheRestIsSeen) {
  camera->Owner().tag = "MainCamera";
  AddSign(Color::green, {0, 0, 0});
  Look();
  const Rect whole = Extent(Color::green);
  auto& screen = world.Add<Canvas>().GetTransform();
  Add<Label>(screen, {}, {80, 60}, Color::white);
  Look();
  EXPECT_EQ(Extent(Color::green), whole) << "a text that is yet to come covers nothing";
  // The panel covers columns 100 to 180, so what is left of the sign must end at 100.
  Add<Image>(screen, {40, 0}, {80, 60}, {0, 0, 1, 0.5f});
  Look();
  const Rect rest = Extent(Color::green);
  EXPECT_EQ(rest.x, whole.x);
  EXPECT_GT(rest.width, whole.width / 5);
  EXPECT_LE(rest.Max().x, 100);
  // Half blue over black. Were the last letter still drawn under the panel, there would be green
  // in it.
  EXPECT_THAT(Pixel(whole.Max().x - 2, 50), IsColor(Color{0, 0, 0.5f, 1}))
      << "nothing shines through";
}

TEST_F(LabelsTest, TheNamesOfThoseWhoStandBehindOthersGoAboveTheirs) {
  const std::array colors{Color::green, Color::red, Color::blue};
  for (int i = 0; i < 3; ++i) {
    // Each name stands one metre farther back and half a metre to the side, so without moving they
    // would overlap.
    const auto behind = static_cast<float>(i);
    AddSign(colors.at(i), {behind / 2, -2, behind}, 2).facesCamera = true;
  }
  Look();
  const Rect first = Extent(Color::green), second = Extent(Color::red), last = Extent(Color::blue);
  EXPECT_GT(first.height, 10);
  EXPECT_GE(second.y, first.Max().y);
  EXPECT_GE(last.y, second.Max().y);
  // A name is moved up, not made smaller.
  EXPECT_NEAR(last.height, first.height, 1);
  // Nearer than the rest and with letters about 58 pixels high, it takes up the room into which
  // the last name would have to move.
  AddSign(Color::white, {0, 1.4f, -1}, 8).facesCamera = true;
  Look();
  EXPECT_LT(Extent(Color::blue).width, 0) << "there is no place near him";
}

TEST_F(SheetTest, ACanvasStandsInTheWorldOrHangsBeforeItsCamera) {
  auto& board = world.Add<Canvas>("Board");
  board.renderMode = RenderMode::World;
  board.GetTransform().SetLocalScale(Vector3::one * 0.1f);
  board.GetTransform().SetPosition({-5, 0, 0});
  Add<Image>(board.GetTransform(), {}, {20, 10}, Color::green);
  auto& screen = world.Add<Canvas>("Screen");
  screen.renderMode = RenderMode::Camera;
  screen.camera = camera;
  screen.planeDistance = 5;
  Add<Image>(screen.GetTransform(), {50, 0}, {30, 30}, Color::red);
  Put("meshes/Box", {5, 0, -8}, Color::blue);
  world.Frames();
  Look();
  // At a scale of 0.1 the 20 by 10 units are 2 by 1 metres, so 20 by 10 pixels around column 50.
  EXPECT_EQ(Extent(Color::green), Rect(40, 45, 20, 10));
  EXPECT_EQ(Extent(Color::red), Rect(135, 35, 30, 30));
  // The box is 2 metres from the camera and the canvas 5. It covers just the middle of the red
  // image, whose extent stays whole.
  EXPECT_THAT(At(5, 0), IsColor(Color::blue)) << "nearer than the screen";
}

}  // namespace
}  // namespace engine
