/*
 * Checks what cameras do beyond a plain picture: drawing over each other, drawing into textures,
 * telling listeners about frames, and sending textures to the GPU within a limit. Results are read
 * from the fixture's picture, from the textures after View::ReadBack(), or from the text that the
 * Diary gathers in the order of the calls.
 */
#include "engine/view/tests/ViewTest.h"

#include "engine/view/DrawingBoard.h"
#include "engine/view/GpuTextures.h"

namespace engine {
namespace {

/// Writes down what happens while a frame is drawn.
class Diary : public Component {
 public:
  std::string text;
  void Begin() { text += "begin "; }
  void SeeCamera(Ref<Camera> camera) { text += camera->Owner().name + ' '; }
  void End() { text += "end"; }
  void SetVisible(bool visible) { text += visible ? " visible" : " hidden"; }
};

TEST_F(ViewTest, CamerasDrawOverOneAnotherAndSeeTheirLayers) {
  auto& second = world.Add<Camera>("Second");
  second.CopySettings(*camera);
  second.GetTransform().SetPosition({0, 0, -10});
  // The colours of the first camera stay and its depths go. So the green box covers the red one
  // where they overlap, though it stands 5 metres farther back.
  second.clear = CameraClear::Depth;
  second.depth = 1;
  second.layers = LayerMask::Of(5);
  camera->layers = ~second.layers;
  Put("meshes/Box", {}, Color::red);
  auto& behind = Put("meshes/Box", {0.5f, 0, 5}, Color::green);
  behind.Owner().layer = 5;
  Look();
  EXPECT_THAT(At(-0.3f, 0), IsColor(Color::red));
  EXPECT_THAT(At(0.3f, 0), IsColor(Color::green));
}

TEST_F(ViewTest, ACameraDrawsATextureThatOthersShowAndCodeReads) {
  auto& screen = Texture::Make("Screen", 20, 10);
  auto& eye = world.Add<Camera>("Eye");
  eye.CopySettings(*camera);
  eye.target = &screen;
  eye.orthographicSize = 1;
  // Its view is 2 metres high, from y = -0.5 to 1.5. The box reaches from 0.5 to 1.5 and fills the
  // upper half, which would show a picture turned upside down. At x = 50 the box is out of the
  // main camera's sight.
  eye.GetTransform().SetPosition({50, 0.5f, -10});
  Put("meshes/Box", {50, 1, 0}, Color::red);
  auto& board = Put("meshes/Quad", {}, Color::white);
  board.OwnMaterial().textures["_MainTex"] = &screen;
  board.GetTransform().SetLocalScale({8, 4, 1});
  Look();
  EXPECT_THAT(At(0, 1), IsColor(Color::red));
  EXPECT_THAT(At(0, -1), IsColor(Color::black));
  EXPECT_THAT(At(-3, 1), IsColor(Color::black));

  eye.SetEnabled(false);
  eye.background = Color::blue;
  // A camera that is switched off still draws when asked to directly. GetPixel() then needs
  // ReadBack() to see what was drawn.
  View::Draw(eye);
  View::ReadBack(screen);
  EXPECT_EQ(screen.GetPixel(10, 7), Color::red);
  EXPECT_EQ(screen.GetPixel(10, 2), Color::blue);
}

TEST_F(ViewTest, ListenersHearOfEachFrameAlsoWithoutAWindow) {
  auto& diary = world.Add<Diary>();
  auto& box = Put("meshes/Box", {}, Color::red);
  View::OnBeginFrame().Add(&diary, &Diary::Begin);
  View::OnBeginCamera().Add(&diary, &Diary::SeeCamera);
  View::OnEndFrame().Add(&diary, &Diary::End);
  box.OnVisibilityChanged.Add(&diary, &Diary::SetVisible);
  world.Frames();
  EXPECT_EQ(std::exchange(diary.text, ""), "begin Camera end visible");
  EXPECT_TRUE(box.IsVisible());
  box.GetTransform().SetPosition({30, 0, 0});
  world.Frames();
  EXPECT_EQ(std::exchange(diary.text, ""), "begin Camera end hidden");
  camera->Owner().SetActive(false);
  world.Frames();
  // Without a camera the frame still begins and ends. The box was hidden already, so it reports no
  // change.
  EXPECT_EQ(diary.text, "begin end");
}

TEST_F(ViewTest, ATargetOfFloatsKeepsWhatEightBitsCannot) {
  auto& fine = Texture::Make("Fine", 20, 10, TextureFormat::RgbaHalf);
  camera->target = &fine;
  // Eight bits go in steps of about 0.004 and end at 1, so they could hold neither 0.001 nor 2.
  camera->background = {0.001f, 2, 0, 1};
  Put("meshes/Box", {}, Color::red).GetTransform().SetLocalScale({4, 4, 4});
  Look();
  const Color corner = DrawingBoard::ReadFine(GpuTextures::ToDrawOn(fine), 20, 10).front();
  EXPECT_NEAR(corner.r, 0.001f, 1e-5f);
  EXPECT_EQ(corner.g, 2);
  View::ReadBack(fine);
  EXPECT_THAT(ToColor32(fine.GetPixel(10, 5)), IsColor(Color::red));
}

TEST_F(ViewTest, LargeTexturesWaitForTheNextPictureWhereTheyTakeLong) {
  View::TakePicture();
  const unsigned white = GpuTextures::Of(nullptr);
  // Made before the Stranger acts, and so not held back below, though it is as large as the
  // photos.
  const Texture& menu = Texture::Make("", 4096, 2048);
  const Acting as(Actor::Stranger);
  const Texture* photos[] = {&Texture::Make("", 4096, 2048), &Texture::Make("", 4096, 2048),
                             &Texture::Make("", 4096, 2048)};
  const Texture& icon = Texture::Make("", 9, 9);
  // With next to no time, one photo still goes through, so that each round gets further. The next
  // one shows as white for now, while the small icon doesn't wait.
  GpuTextures::Begin(1e-9);
  EXPECT_NE(GpuTextures::Of(photos[0]), white);
  EXPECT_EQ(GpuTextures::Of(photos[1]), white);
  EXPECT_NE(GpuTextures::Of(&icon), white);
  EXPECT_NE(GpuTextures::Of(&menu), white);
  GpuTextures::Begin(60);
  for (const Texture* photo : photos) EXPECT_NE(GpuTextures::Of(photo), white);
}

}  // namespace
}  // namespace engine
