/*
 * Lets files take the place of cameras and asks for pictures at times that the test makes up. The
 * film runs by the time given to Take, counted from the first call, and starts over after its end.
 * A still picture is delivered at each of the calls made here.
 */
#include "engine/media/VideoDevices.h"

#include <gmock/gmock.h>

#include "engine/platform/Files.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

TEST(VideoDevices, AFilmOrAPictureStandsInForACamera) {
  TestWorld world;
  EXPECT_THROW(VideoDevices::OpenCamera("Nowhere")->Take(0), std::runtime_error);
  VideoDevices::AddStandIn("Film", TEST_ASSETS "/films/RedThenBlue.mp4");
  const auto film = VideoDevices::OpenCamera();
  const auto shown = [&](double now) -> std::string {
    const auto picture = film->Take(now);
    if (!picture) return "nothing new";
    // Half a width into the array is the middle of the lowest row.
    const Color32 pixel = picture->pixels[picture->width / 2];
    return pixel.r > 200 ? "red" : "blue";
  };
  // The film starts at this first call, so 100 is its beginning and 100.7 lies in its blue half. A
  // thousandth of a second later the same picture is still up, so there is nothing new.
  EXPECT_EQ(shown(100), "red");
  EXPECT_EQ(shown(100.001), "nothing new");
  EXPECT_EQ(shown(100.7), "blue");
  // Passes the end of the film, which lasts about a second. What is shown at that moment isn't
  // checked.
  shown(101.2);
  EXPECT_EQ(shown(101.3), "red") << "once more from its start";

  const std::string file = world.platform.folder + "/me.png";
  WriteFile(file, WritePng({1, 2, {Color32{1, 2, 3, 255}, Color32{4, 5, 6, 255}}}));
  VideoDevices::AddStandIn("Picture", file);
  const auto picture = VideoDevices::OpenCamera("Picture");
  EXPECT_EQ(picture->Take(0)->pixels[1].g, 5);
  EXPECT_TRUE(picture->Take(0)) << "as often as one likes";
  VideoDevices::RemoveStandIn("Film");
  EXPECT_EQ(VideoDevices::OpenCamera("Film")->Take(0)->pixels[1].g, 5) << "in its place";
  EXPECT_THROW(VideoDevices::AddStandIn("Text", TEST_ASSETS "/films/List.m3u8"),
               std::runtime_error);
}

}  // namespace
}  // namespace engine
