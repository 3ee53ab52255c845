/*
 * Checks the download of pictures into a RawImage, the reshaping of the image, and the texture
 * made for a film. The fixture places an image and its downloader in a frame of 800 by 800 and
 * leads the downloader's events to `heard`: Count for starts, Picture for arrivals, Text for
 * errors. The number of requests tells cached pictures from loaded ones.
 */
#include "ui/media/RawImageDownloader.h"
#include "ui/media/RawImageExtensions.h"
#include "ui/media/tests/MediaTest.h"

namespace zevrin::ui::media {
namespace {

using namespace engine;

struct RawImageTest : MediaTest {
  RawImageTest() {
    frame.SetSize({800, 800});
    rect.SetParent(&frame);
    downloader.rawImage = &image;
    downloader.onStartDownloading.Add(&heard, &Heard::Count);
    downloader.onDownloaded.Add(&heard, &Heard::Picture);
    downloader.onError.Add(&heard, &Heard::Text);
  }

  RectTransform& frame = world.Add<RectTransform>();
  RectTransform& rect = world.Add<RectTransform>();
  RawImage& image = rect.Owner().Add<RawImage>();
  RawImageDownloader& downloader = rect.Owner().Add<RawImageDownloader>();
};

TEST_F(RawImageTest, ShowsAPictureInTimeForItsListenersAndKeepsIt) {
  auto& helper = rect.Owner().Add<RawImageExtensionsHelper>();
  // FitInParent needs the new picture's shape, so the image must have its texture before the
  // listeners are called. In this frame 4 by 3 becomes 800 by 600, and 3 by 4 becomes 600 by 800.
  downloader.onDownloaded.Add(&helper, &RawImageExtensionsHelper::FitInParent);
  const auto wide = Serve(4, 3), tall = Serve(3, 4);
  for (const auto& url : {wide, tall}) {
    heard.textures.clear();
    downloader.StartDownloading(url);
    Await([&] { return !heard.textures.empty(); });
  }
  EXPECT_EQ(rect.Size(), (Vector2{600, 800}));
  // A known picture is shown within the call, without a frame. It raises onStartDownloading too,
  // hence three starts for two requests.
  downloader.StartDownloading(wide);
  EXPECT_EQ(rect.Size(), (Vector2{800, 600}));
  EXPECT_EQ(web.Requests().size(), 2u);
  EXPECT_EQ(heard.count, 3);

  downloader.ClearDict();
  EXPECT_FALSE(image.texture);
}

TEST_F(RawImageTest, KeepsOnlyTheLastFewPictures) {
  const std::vector<std::string> large{Serve(4096, 2048), Serve(4096, 2047), Serve(4096, 2046)};
  // Two of these fit. Showing 0 again before 2 makes 1 the longest unused, so 2 pushes out 1, 0
  // stays, and 1 costs the fourth request.
  for (const int next : {0, 1, 0, 2, 0, 1}) {
    const auto before = heard.textures.size();
    downloader.StartDownloading(large[next]);
    Await([&] { return heard.textures.size() > before; });
    EXPECT_EQ(image.texture->Height(), 2048 - next);
  }
  EXPECT_EQ(web.Requests().size(), 4u) << "the second had to go for the third";
}

TEST_F(RawImageTest, APictureThatComesLateReplacesNoneThatWasAskedForAfterIt) {
  const auto known = Serve(4, 3);
  downloader.StartDownloading(known);
  Await([&] { return bool(image.texture); });
  const auto picture = image.texture;
  const struct {
    int lateWidth;
    std::string next;
    Ref<Texture> shown;
  } cases[] = {{5, known, picture}, {6, "", nullptr}};
  for (const auto& [lateWidth, next, shown] : cases) {
    downloader.StartDownloading(Serve(lateWidth, 1));
    downloader.StartDownloading(next);
    // The late picture still arrives as downloadedTexture, but the image keeps to what was asked
    // for last, which for the empty address is nothing. onDownloaded is not raised for it either.
    Await([&] { return downloader.downloadedTexture->Width() == lateWidth; });
    EXPECT_EQ(image.texture, shown);
  }
  EXPECT_THAT(heard.textures, testing::Each(picture));
}

TEST_F(RawImageTest, OfPagesThatAreTurnedWildlyTwoAreOnTheirWay) {
  web.paused = true;
  // Later pages displace those that wait for the paused web. Page 10 is given up before it is
  // loaded, so asking for it afterwards makes a new request.
  for (int page = 1; page <= 50; ++page) {
    downloader.StartDownloading(Serve(page, 1));
    world.Frames();
  }
  web.paused = false;
  Await([&] { return bool(image.texture) && image.texture->Width() == 50; });
  const auto before = web.Requests().size();
  downloader.StartDownloading(Serve(10, 1));
  EXPECT_EQ(web.Requests().size(), before + 1) << "nobody wanted it any more";
}

TEST_F(RawImageTest, TellsWhatWentWrong) {
  web.Answer("https://pictures.test/gone", 404);
  web.Answer("https://pictures.test/page", "<html>");
  for (const auto* url : {"", "https://pictures.test/gone", "https://pictures.test/page"}) {
    const auto before = heard.texts.size();
    downloader.StartDownloading(url);
    Await([&] { return heard.texts.size() > before; });
  }
  EXPECT_THAT(heard.texts, testing::ElementsAre("url not set", "HTTP/1.1 404 Not Found",
                                                "The answer is no picture"));
}

TEST_F(RawImageTest, StartsNothingWhileInactiveButEndsWhatItStarted) {
  downloader.StartDownloading(Serve(2, 1));
  rect.Owner().SetActive(false);
  downloader.StartDownloading(Serve(1, 2));
  // The first download ends although its object is inactive by then; the second never starts, so
  // one start is counted.
  Await([&] { return bool(image.texture); });
  EXPECT_EQ(image.texture->Width(), 2);
  EXPECT_EQ(heard.count, 1);
}

TEST_F(RawImageTest, TakesTheShapeOfItsPicture) {
  // RestoreAspectRatio keeps the width: 300 * 100 / 200 = 150 is the new height.
  // IncreaseAspectRatio doubles the width to 600 for 200 by 100 and 100 by 200 alike. A texture
  // without width leaves the size alone and is logged.
  const struct {
    void (*change)(RawImage&);
    int width, height;
    Vector2 becomes;
  } cases[] = {{RestoreAspectRatio, 200, 100, {300, 150}},
               {IncreaseAspectRatio, 200, 100, {600, 50}},
               {IncreaseAspectRatio, 100, 200, {600, 50}},
               {RestoreAspectRatio, 0, 100, {300, 50}}};
  for (const auto& [change, width, height, becomes] : cases) {
    rect.SetSize({300, 50});
    image.texture = &Texture::Make("Picture", width, height);
    change(image);
    EXPECT_EQ(rect.Size(), becomes);
  }
  EXPECT_TRUE(WasLogged("Can't RestoreAspectRatio! RawImage.texture: 0/100"));
}

TEST_F(RawImageTest, EachPreparedFilmGetsATextureOfItsSize) {
  auto& player = world.Add<VideoPlayer>();
  player.Owner().Add<VideoPlayerExtensionsHelper>().onTextureCreated.Add(&heard, &Heard::Picture);
  for (const int width : {64, 32}) {
    player.OnSize.Raise(width, 18);
    player.OnPrepared.Raise();
  }
  ASSERT_EQ(heard.textures.size(), 2u);
  // The first film's texture is destroyed once the second film has its own, so its Ref reads
  // false.
  EXPECT_FALSE(heard.textures[0]);
  EXPECT_EQ(player.texture, heard.textures[1]);
  EXPECT_EQ(player.texture->Width(), 32);
}

}  // namespace
}  // namespace zevrin::ui::media
