/*
 * Checks how downloaders of pictures share one cache: one request for an address, a failure
 * remembered, a texture kept while a downloader that shows it lives. Make leads the events of each
 * downloader to the one `heard`, so what a test counts there is the sum over its downloaders.
 * FakeWeb answers the requests, and Await runs frames until the answer is through.
 */
#include "ui/media/CachedTextureDownloader.h"

#include "engine/loop/Background.h"
#include "engine/view/GpuTextures.h"
#include "ui/media/GPUTextureScaler.h"
#include "ui/media/tests/MediaTest.h"

namespace zevrin::ui::media {
namespace {

using namespace engine;

struct CachedTextureDownloaderTest : MediaTest {
  CachedTextureDownloader& Make() {
    auto& downloader = world.Add<CachedTextureDownloader>();
    downloader.onDownloaded.Add(&heard, &Heard::Picture);
    downloader.onError.Add(&heard, &Heard::Text);
    return downloader;
  }
  // Forgets what was heard and returns the next picture from any downloader of Make, not only from
  // this one.
  Ref<Texture> Fetch(CachedTextureDownloader& downloader, const std::string& url) {
    heard.textures.clear();
    downloader.DownloadOrApplyFromCache(url);
    Await([&] { return !heard.textures.empty(); });
    return heard.textures[0];
  }
};

TEST_F(CachedTextureDownloaderTest, AsksOnceForAllWhoWantAnAddress) {
  const auto url = Serve(8, 8);
  Make().StartDownloading(url);
  Make().StartDownloading(url);
  Await([&] { return heard.textures.size() == 2; });
  EXPECT_EQ(heard.textures[0], heard.textures[1]);
  EXPECT_EQ(web.Requests().size(), 1u);
}

TEST_F(CachedTextureDownloaderTest, APictureThatComesLateReplacesNoneThatWasAskedForAfterIt) {
  auto& downloader = Make();
  const auto known = Serve(4, 3), late = Serve(5, 3);
  // Another downloader loads this picture first, so that the second request below can be met from
  // the cache while the first still needs the web.
  const auto picture = Fetch(Make(), known);
  downloader.StartDownloading(late);
  downloader.StartDownloading(known);
  Fetch(Make(), late);
  world.Seconds(1.5);
  EXPECT_EQ(downloader.downloadedTexture, picture);
}

TEST_F(CachedTextureDownloaderTest, ShrinksAndCompressesOnlySquarePictures) {
  // A 15 by 15 picture comes out 8 wide, 16 stays 16 and 1 grows to 2. The last case has the
  // address of the first, as Serve names pictures by size, so a shrunk copy must not be handed to
  // a spared downloader.
  const struct {
    int width, height;
    bool spared;
    int becomes;
    bool compressed;
  } cases[] = {{15, 15, false, 8, true},
               {16, 16, false, 16, true},
               {1, 1, false, 2, true},
               {15, 6, false, 15, false},
               {15, 15, true, 15, false}};
  for (const auto& [width, height, spared, becomes, compressed] : cases) {
    auto& downloader = Make();
    downloader._notNeedToBeCompressed = spared;
    const auto texture = Fetch(downloader, Serve(width, height));
    EXPECT_EQ(texture->Width(), becomes);
    EXPECT_EQ(GpuTextures::IsCompressed(*texture), compressed) << width;
    EXPECT_EQ(texture->Uploaded().back(), (Color32{200, 100, 50, 255}));
  }
}

TEST_F(CachedTextureDownloaderTest, NoFrameWaitsForAPictureToShrink) {
  Background::DoInPlace(false);
  const auto url = Serve(15, 15);
  Fetch(Make(), url);  // from now on it is there, in its own size
  constexpr int kThreads = 4;
  static std::atomic<bool> isFree = false;  // some may look at it after the test
  // These tasks sleep until isFree changes and so hold the background threads. With a thread left
  // over, the shrinking could be finished before the count below.
  for (int i = 0; i < kThreads; ++i) Background::Post([] { isFree.wait(false); });
  auto& downloader = Make();
  for (int i = 0; i < 2; ++i) downloader.StartDownloading(url);
  world.Frames(5);
  // This one is from Fetch; the two new requests must wait without holding up the frames.
  EXPECT_EQ(heard.textures.size(), 1u);
  isFree = true;
  isFree.notify_all();
  Await([&] { return heard.textures.size() == 3; });
  EXPECT_EQ(heard.textures[1]->Width(), 8);
  EXPECT_EQ(heard.textures[1], heard.textures[2]);
}

TEST_F(CachedTextureDownloaderTest, AFailureStaysUntilTheCacheIsClearedAndShowsNoQuery) {
  const std::string url = "https://pictures.test/code?secret=hush";
  web.Answer("https://pictures.test/*", 404);
  auto& downloader = Make();
  for (std::size_t told = 1; told <= 3; ++told) {
    // The second round hears of the remembered failure without a request. Clearing makes the third
    // ask again, hence two requests for three messages.
    if (told == 3) downloader.ClearCache();
    downloader.StartDownloading(url);
    Await([&] { return heard.texts.size() == told; });
  }
  EXPECT_THAT(heard.texts, testing::Each("HTTP/1.1 404 Not Found"));
  EXPECT_EQ(web.Requests().size(), 2u);
  EXPECT_FALSE(WasLogged("hush"));

  downloader.StartDownloading("");
  EXPECT_EQ(heard.texts.back(), "Bad url");
}

TEST_F(CachedTextureDownloaderTest, ParksAnAddressUntilItCanRun) {
  auto& parent = SceneObject::Make("Parent");
  auto& downloader = Make();
  downloader.GetTransform().SetParent(&parent.GetTransform());
  parent.SetActive(false);
  downloader.StartDownloading(Serve(3, 2));
  world.Frames(2);
  EXPECT_TRUE(web.Requests().empty());
  parent.SetActive(true);
  Await([&] { return !heard.textures.empty(); });
}

TEST_F(CachedTextureDownloaderTest, APictureOutlivesItsOwnerWhileAnotherShowsIt) {
  const auto url = Serve(3, 2);
  auto &owner = Make(), &other = Make();
  owner.StartDownloading(url);
  other.StartDownloading(url);
  DestroyNow(&owner.Owner());
  Await([&] { return !heard.textures.empty(); });
  // A Ref reads false once its object is destroyed, so this one tells when the texture goes: not
  // with the first owner, but with the last.
  const auto texture = heard.textures[0];
  world.Seconds(2);
  ASSERT_TRUE(texture);
  DestroyNow(&other.Owner());
  EXPECT_FALSE(texture);

  auto& generous = Make();
  generous._notNeedToBeDisposed = true;
  const auto kept = Fetch(generous, url);
  DestroyNow(&generous.Owner());
  EXPECT_EQ(Fetch(Make(), url), kept);
  // One request was for the first texture, one for its successor, which outlived its downloader
  // and served the last Fetch.
  EXPECT_EQ(web.Requests().size(), 2u);
}

TEST_F(CachedTextureDownloaderTest, ScalesInPlace) {
  auto& texture = Texture::Make("Two", {2, 1, {{0, 0, 0, 255}, {200, 0, 0, 255}}});
  GPUTextureScaler::Scale(texture, 1, 1, FilterMode::Bilinear);
  // The one pixel left is the mean of both: (0 + 200) / 2 = 100.
  EXPECT_THAT(texture.Uploaded(), testing::ElementsAre(Color32{100, 0, 0, 255}));
  EXPECT_THROW(GPUTextureScaler::Scale(texture, -1, 1, FilterMode::Point), std::invalid_argument);
}

}  // namespace
}  // namespace zevrin::ui::media
