/*
 * Checks screens for films and pictures by raising the players' events by hand, so no film has to
 * run to its end. Answers are set up or held back first, then a small scene is built and time is
 * let pass. Film addresses end in one letter, by which the tests tell what is on.
 */
#include "session/Environment.h"
#include "world/media/ConfiguredScreens.h"
#include "world/media/Screens.h"
#include "world/media/tests/MediaTest.h"

namespace zevrin::world::media {
namespace {

using namespace engine;
using ScreensTest = MediaTest;

TEST_F(ScreensTest, ConfiguredFilmsGoRoundWithOneStepForEachEnd) {
  for (const std::string key : {"a", "b", "c"}) {
    web.Answer("GET /" + key, R"({"data": {"url": "https://films.test/)" + key + "\"}}");
  }
  Build(
      R"({"name": "Screen", "components": [{"type": "VideoPlayer", "playOnEnable": false}, {"type": "GetVideoUrl",
    "path": "/", "_firstKey": "a", "_secondKey": "b", "_thirdKey": "c", "IsOnce": true, "video": "."}]})");
  Find<GetVideoUrl>("Screen").firstVideoEnded.Add(&count, &Count::Add);
  world.Frames(5);
  Find<GetVideoUrl>("Screen").SendRequest();
  std::string seen;
  // Three keys and five ends give a, b, c, a, b. A handler added again with each film would skip
  // letters. The first film ends in rounds 0 and 3, hence a count of 2.
  for (int i = 0; i < 5; ++i) {
    world.Frames(5);
    seen += Find<VideoPlayer>("Screen").Url().back();
    Find<VideoPlayer>("Screen").OnLoopPoint.Raise();
  }
  EXPECT_EQ(seen, "abcab");
  EXPECT_EQ(count.times, 2);
}

TEST_F(ScreensTest, TheLanguageScreenIsEnglishInDoubt) {
  // The exact text "tr" chooses Turkish; capitals, an answer that is no JSON and a refused request
  // fall back to English.
  const std::pair<HttpResponse, bool> cases[] = {
      {R"({"data": "tr"})", true}, {R"({"data": "TR"})", false}, {"<html>", false}, {401, false}};
  for (const auto& [answer, isTurkish] : cases) {
    web.Answer("GET /api/v1/profile/language", answer);
    auto& screens = world.Add<GetLang>();
    (screens.videoEn = &SceneObject::Make("English"))->SetActive(false);
    (screens.videoTr = &SceneObject::Make("Turkish"))->SetActive(false);
    world.Frames(5);
    EXPECT_EQ(screens.videoTr->IsActive(), isTurkish);
    EXPECT_EQ(screens.videoEn->IsActive(), !isTurkish);
  }
}

TEST_F(ScreensTest, APlaylistWrapsAndNeverHasTwoScreens) {
  web.paused = true;
  Build(R"({"name": "Screen", "components": [{"type": "VideoPlayer"}]},
    {"name": "List", "components": [{"type": "VideoStreamController", "screenTemplate": "Screen",
      "streamVolume": "@variables/StreamVolume", "urls": ["https://films.test/a", "https://films.test/b"]}]})");
  auto& list = Find<VideoStreamController>("List");
  // Leaves time for a change of screens, then checks that the old one has left the list.
  const auto next = [&] {
    world.Seconds(1.2);
    EXPECT_EQ(list.GetTransform().Children().size(), 1u);
    return list.videoPlayer->Url().back();
  };
  EXPECT_EQ(next(), 'a');
  list.streamVolume->Set(0.25f);
  list.videoPlayer->OnLoopPoint.Raise();
  EXPECT_EQ(next(), 'b');
  EXPECT_EQ(list.videoPlayer->volume, 0.25f);
  list.videoPlayer->OnLoopPoint.Raise();
  EXPECT_EQ(next(), 'a');
  list.AddIndex();
  // Index -4 among 2 addresses wraps to 0, which is a. AddIndex has just asked for b, so the later
  // request has to win without leaving a second screen.
  list.SetIndexSynch(-4);
  EXPECT_EQ(next(), 'a');

  list.AddIndex();
  world.Seconds(0.5);
  list.Owner().SetActive(false);
  world.Seconds(2);
  list.Owner().SetActive(true);
  EXPECT_EQ(next(), 'b') << "it was switched off between two screens";
}

TEST_F(ScreensTest, APaintingIsAsWideAsItsPictureHoweverOftenThatComes) {
  web.Answer("https://media.test/list", R"({"paint0": "https://media.test/wide"})");
  Build(R"({"name": "A", "components": [{"type": "MeshRenderer"}]}, {"name": "B"},
    {"name": "Wall", "components": [{"type": "PictureUpload", "url": "https://media.test/list", "painting": ["A", "B"]}]})");
  Await([] { return PictureOn("A"); });
  EXPECT_THAT(world.lines.Texts(), testing::Contains("Wall uri IsNullOrEmpty"));
  // This Ref turns empty when the first picture is destroyed, a sign that the second has come. The
  // width must then still be 16:9, not that factor applied twice, about 3.16.
  const Ref first = PictureOn("A");
  Find<PictureUpload>("Wall").SetIconURL("https://media.test/list");
  Await([&] { return !first; });
  EXPECT_FLOAT_EQ(Find<Transform>("A").LocalScale().x, 1.7777778f);
}

TEST_F(ScreensTest, OneStandPlaysAtATimeAndRisesMeanwhile) {
  web.paused = true;
  const std::string stand =
      R"(, "components": [{"type": "VideoPlayer"}, {"type": "NFTstand", "video": ".",
    "urlVideo": "https://films.test/a", "NFTstands": ["A", "B"]}]})";
  Build(R"({"name": "A")" + stand + R"(, {"name": "B")" + stand);
  auto &a = Find<NFTstand>("A"), &b = Find<NFTstand>("B");
  a.PlayVideo();
  Find<VideoPlayer>("A").OnPrepared.Raise();
  EXPECT_FLOAT_EQ(a.GetTransform().Position().y, 0.06f);
  b.PlayVideo();
  EXPECT_FALSE(a.isPlaying);
  EXPECT_EQ(a.GetTransform().Position().y, 0);

  // b is playing already. While the quad is active, another PlayVideo leaves it playing; once the
  // quad is hidden, the same call ends it.
  b.StreamingVideoQuad = &SceneObject::Make("Stream");
  b.PlayVideo();
  EXPECT_TRUE(b.isPlaying);
  b.StreamingVideoQuad->SetActive(false);
  b.PlayVideo();
  EXPECT_FALSE(b.isPlaying);
}

}  // namespace
}  // namespace zevrin::world::media
