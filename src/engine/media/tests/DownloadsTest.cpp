/*
 * Has a fake web answer requests and checks what becomes of the answers: a texture, none, or a
 * film that plays. Each test starts a download and then runs the world until it is done or given
 * up.
 */
#include "engine/media/Downloads.h"

#include <gmock/gmock.h>

#include "engine/media/MediaTypes.h"
#include "engine/media/VideoPlayer.h"
#include "engine/platform/ProcessFolder.h"
#include "engine/testing/TestWorld.h"
#include "engine/web/FakeWeb.h"

namespace engine {
namespace {

struct DownloadsTest : ::testing::Test {
  DownloadsTest() {
    RegisterMediaTypes();
    web.Answer("http://home.test/dot.png", WritePng({2, 1, {{}, {9, 8, 7, 255}}}));
    web.Answer("http://home.test/page", "<html>");
    web.Answer("http://home.test/film.mp4", Assets::ReadFile(TEST_ASSETS "/films/RedThenBlue.mp4"));
  }

  Ref<Texture> Download(const std::string& address) {
    WebRequest request("GET", address);
    request.Send();
    const auto reading = ReadTexture(request);
    EXPECT_TRUE(world.Until([&] { return reading.IsDone(); }));
    return reading.Result();
  }

  TestWorld world;
  FakeWeb web;
};

TEST_F(DownloadsTest, BringPicturesOrNone) {
  const auto texture = Download("http://home.test/dot.png?token=secret");
  ASSERT_TRUE(texture);
  EXPECT_EQ(texture->GetPicture().pixels[1], (Color32{9, 8, 7, 255}));
  EXPECT_FALSE(Download("http://home.test/missing"));
  EXPECT_FALSE(Download("http://home.test/page?token=secret"));
  // The colon right after "page" shows that the warning leaves out the query, which may hold a
  // secret.
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning),
              testing::Contains(testing::StartsWith("http://home.test/page: This is no picture")));
}

TEST_F(DownloadsTest, AreGivenUpWithTheSpaceThatAskedForThem) {
  Space inn;
  // Without an answer, the request is still under way when its space is left.
  web.paused = true;
  WebRequest request("GET", "http://home.test/dot.png");
  request.Send();
  const auto reading = [&] {
    // The actor counts at the moment of the call: it is gone before the frames run, and the
    // reading still ends with its space.
    const Acting as(Actor(Actor::Stranger, inn));
    return ReadTexture(request);
  }();
  world.Frames(3);
  EXPECT_FALSE(reading.IsDone());
  inn.isLeft = true;
  world.Frames(3);
  EXPECT_EQ(reading.Status(), TaskStatus::Cancelled);
  EXPECT_TRUE(request.IsDone());
}

TEST_F(DownloadsTest, AFilmPlaysFromItsAddressAndLeavesNoFile) {
  auto& player = world.Add<VideoPlayer>();
  player.SetUrl("http://home.test/film.mp4");
  EXPECT_TRUE(world.Until([&] { return player.Time() > 0.5; }));
  // No texture was set and Play() wasn't called: playOnEnable starts the film, and the player
  // makes its own texture.
  EXPECT_EQ(player.texture->Width(), 64);
  // The player is still alive here, so the film's file must be gone while it plays, not just
  // afterwards.
  for (const auto& entry : std::filesystem::directory_iterator(ProcessFolder::Path())) {
    EXPECT_EQ(entry.path().filename(), "held");
  }
}

}  // namespace
}  // namespace engine
