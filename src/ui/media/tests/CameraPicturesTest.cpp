/*
 * Checks what a camera draws into textures, shown in a RawImage or written to files as
 * screenshots. The tests share the fixture's camera, whose background is blue with alpha 0, and
 * read screenshots back through Taken. As a file's name holds the time, tests that take
 * screenshots set FrameClock first.
 */
#include "ui/media/CameraPictures.h"

#include <filesystem>

#include "engine/loop/Clock.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/text/DateTime.h"
#include "engine/view/GpuTextures.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/View.h"
#include "engine/view/ViewTypes.h"
#include "ui/media/tests/MediaTest.h"

namespace zevrin::ui::media {
namespace {

using namespace engine;

struct CameraPicturesTest : MediaTest {
  CameraPicturesTest() {
    camera.clear = CameraClear::Color;
    camera.background = {0, 0, 1, 0};
    handler.Resolutions = {{16, 8}};
  }
  // Builds the file's name again, so it finds only pictures of 16 by 8, and only before the clock
  // has moved on.
  Picture Taken(const std::string& name) {
    return ReadPicture(ReadFile(ScreenshotHandler::ScreenshotName(name, "ANDROID+", "16", "8")));
  }

  Camera& camera = world.Add<Camera>("Eye");
  ScreenshotHandler& handler = camera.Owner().Add<ScreenshotHandler>();
};

TEST_F(CameraPicturesTest, TheTextureFollowsTheImagesSizeAndTheImageGetsItsOwnBack) {
  auto& rect = world.Add<RectTransform>();
  auto& image = rect.Owner().Add<RawImage>();
  const auto own = image.texture = &Texture::Make("Own", 1, 1);
  image.color = Color::black;
  rect.SetSize({0, 20});
  rect.SetLocalScale({2, 2, 2});
  auto& view = rect.Owner().Add<RenderCameraToRawImage>();
  // The view takes the image over on being enabled, so it is off until it has its camera.
  view.SetEnabled(false);
  view.sourceCamera = &camera;
  view.SetEnabled(true);
  EXPECT_TRUE(WasLogged("Couldn't create render texture with size (0.00, 40.00)"));
  EXPECT_FALSE(camera.IsEnabled());

  // The scale counts: 30 * 2 = 60 pixels. At 30.2 the 60.4 pixels keep the same texture, while 31
  // gives 62 and a new one, and the old one is destroyed.
  rect.SetWidth(30);
  world.Frames();
  const auto first = camera.target;
  EXPECT_TRUE(camera.IsEnabled() && image.texture == first && image.color == Color::white);
  EXPECT_EQ(first->Width(), 60);
  rect.SetWidth(30.2f);
  world.Frames();
  EXPECT_TRUE(first);
  rect.SetWidth(31);
  world.Frames();
  EXPECT_FALSE(first);
  EXPECT_EQ(image.texture->Width(), 62);

  view.SetEnabled(false);
  EXPECT_TRUE(image.texture == own && image.color == Color::black);
  EXPECT_FALSE(camera.target || camera.IsEnabled());
}

TEST_F(CameraPicturesTest, ScreenshotsStayInTheirFolderAndStopAtAResolutionOfZero) {
  SetLocalTimeZone("UTC");
  FrameClock::SetUtc(std::chrono::sys_days(std::chrono::year(2026) / 3 / 1));
  handler.Resolutions = {{16, 8}, {0, 720}, {4, 4}};
  // The slash becomes an underscore, which keeps the file in its folder, and {0} is not filled in.
  // The size of 0 ends the series, so there is no 4 by 4 file.
  handler.TakeScreenshot("../{0}");
  std::vector<std::string> files;
  for (const auto& file :
       std::filesystem::directory_iterator(Folders::Persistent() + "/../screenshots")) {
    files.push_back(file.path().filename());
  }
  EXPECT_THAT(files, testing::ElementsAre(".._{0}_ANDROID+screen_16x8_0 2026-03-01_00-00-00.png"));
  EXPECT_TRUE(WasLogged("Resolution can't be 0 !"));
  // Opaque although the background's alpha is 0; that alpha is kept with IsTransparent.
  EXPECT_EQ(Taken("../{0}").pixels[0], (Color32{0, 0, 255, 255}));
  EXPECT_EQ(world.platform.pages.opened.size(), 1u);
  EXPECT_FALSE(camera.target);

  handler.IsTransparent = true;
  handler.TakeScreenshot();
  EXPECT_EQ(Taken("Eye").pixels[0].a, 0);
}

TEST_F(CameraPicturesTest, ACompressedTextureIsSeenInNearlyItsColour) {
  RegisterViewTypes();
  FrameClock::SetUtc({});
  auto& texture = Texture::Make("Brown", {2, 2, std::vector(4, Color32{200, 100, 50, 255})});
  auto& box = world.Add<MeshRenderer>();
  box.mesh = Assets::Load<Mesh>("meshes/Box");
  box.OwnMaterial().shader = "Unlit";
  box.OwnMaterial().textures["_MainTex"] = &texture;
  box.GetTransform().SetPosition({0, 0, 1});
  const auto middle = [&] {
    handler.TakeScreenshot();
    // Row 4, column 8 of a picture 16 wide, which is pixel 72, in the middle where the box is.
    return Taken("Eye").pixels[4 * 16 + 8];
  };
  const Color32 fine = middle();
  GpuTextures::Compress(texture);
  const Color32 coarse = middle();
  EXPECT_NEAR(coarse.r, 200, 8);
  EXPECT_NEAR(coarse.g, fine.g, 8);
}

}  // namespace
}  // namespace zevrin::ui::media
