/*
 * Plays albums from two sections against canned web answers and checks what is seen, what sounds
 * and how loud the streams are. Both sections share one sound template and one StreamVolume, so
 * each test can see how playing one album affects the other. The tests look at the state right
 * after a click, then wait for isActive before they look at the outcome.
 */
#include "engine/physics/BoxCollider.h"
#include "world/Layers.h"
#include "world/media/MusicShelf.h"
#include "world/media/tests/MediaTest.h"

namespace zevrin::world::media {
namespace {

using namespace engine;

struct MusicShelfTest : MediaTest {
  MusicShelfTest() {
    // Section a has one album for two entries, so the second has to be ignored. Section b gets no
    // cover, which is the one warning that the first test expects.
    web.Answer("https://media.test/a", R"({"album": [
      {"cover": "https://media.test/wide", "sound": "https://media.test/bell"}, {"sound": "surplus"}]})");
    web.Answer("https://media.test/b", R"({"album": [{"sound": "https://media.test/bell"}]})");
    Build(R"({"name": "Sound", "components": [{"type": "AudioSource", "loop": true}]},)" +
          Section("a") + "," + Section("b"));
    a = &Find<MusicAlbum>("Album a");
    b = &Find<MusicAlbum>("Album b");
    volume = a->streamVolume;
    volume->Set(0.7f);
    Await([] { return PictureOn("Cover a"); });
  }

  static std::string Section(const std::string& name) {
    std::string text = R"({"name": "Section #", "components": [{"type": "AlbumsLoader",
        "url": "https://media.test/#", "musicAlbums": ["Album #"], "stopBtn": "Stop #",
        "albumsLoaders": ["Section a", "Section b"]}]},
      {"name": "Stop #", "components": [{"type": "MusicAlbumsShelfStopButton"}]},
      {"name": "Album #", "components": [{"type": "MusicAlbum", "cover": "Cover #", "frame": "Frame #",
        "loader": "Bar #", "audioSourceTemplate": "Sound", "streamVolume": "@variables/StreamVolume"}]},
      {"name": "Cover #", "components": [{"type": "MeshRenderer"}]},
      {"name": "Frame #"}, {"name": "Bar #", "components": [{"type": "Image"}]})";
    std::ranges::replace(text, '#', name[0]);
    return text;
  }
  // Waits for isActive, which comes back after a failed download as well, so a return doesn't
  // prove that anything plays.
  void Play(MusicAlbum& album) {
    album.OnPointerClick({});
    Await([&] { return album.isActive; });
  }
  static void Stop() { Find<MusicAlbumsShelfStopButton>("Stop a").OnPointerClick({}); }

  Ref<MusicAlbum> a, b;
  Ref<SharedFloat> volume;
};

TEST_F(MusicShelfTest, OneAlbumPlaysAtATimeAndTheStreamsComeBackAfterIt) {
  Stop();
  EXPECT_EQ(volume->Get(), 0.7f) << "nothing has played yet";
  Play(*a);
  EXPECT_EQ(volume->Get(), 0);

  // The click on a comes while b is still loading and must change nothing: b keeps its frame and
  // bar, a keeps sounding, and the stop buttons stay hidden until the load is over.
  b->OnPointerClick({});
  a->OnPointerClick({});
  EXPECT_TRUE(IsSeen("Frame b") && IsSeen("Bar b") && a->audioSource->IsPlaying());
  EXPECT_FALSE(IsSeen("Frame a") || IsSeen("Stop a") || IsSeen("Stop b"));
  Await([&] { return b->isActive; });
  EXPECT_FALSE(a->audioSource);
  EXPECT_TRUE(b->audioSource->IsPlaying());

  Stop();
  EXPECT_FALSE(b->audioSource->IsPlaying() || IsSeen("Frame b"));
  // This is the volume from before the first album, not the 0 that b found when it took over from
  // a.
  EXPECT_EQ(volume->Get(), 0.7f);

  // The sound of a is kept while b plays, so playing it again costs no request.
  const auto asked = web.Requests().size();
  Play(*a);
  EXPECT_TRUE(a->audioSource->IsPlaying());
  EXPECT_EQ(web.Requests().size(), asked);
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning),
              testing::ElementsAre("Section b url IsNullOrEmpty"));
}

TEST_F(MusicShelfTest, AFailedDownloadLeavesTheShelfUsable) {
  Play(*a);
  a->SetURLAudioClip("https://media.test/nothing");
  Play(*a);
  EXPECT_FALSE(a->audioClip) << "that of the old address";
  EXPECT_TRUE(b->isActive && IsSeen("Stop a") && IsSeen("Stop b"));
  EXPECT_FALSE(IsSeen("Bar a"));
}

TEST_F(MusicShelfTest, AShelfThatIsHiddenDuringADownloadIsUsableAfterwards) {
  web.paused = true;
  a->OnPointerClick({});
  EXPECT_FALSE(b->isActive || IsSeen("Stop b"));
  // Hiding a gives up its wait, so both albums are free at once, though the answer is still held
  // back.
  a->Owner().SetActive(false);
  a->Owner().SetActive(true);
  EXPECT_TRUE(a->isActive && b->isActive && IsSeen("Stop b"));
  web.paused = false;
  Play(*a);
  EXPECT_TRUE(a->audioSource->IsPlaying());
}

TEST_F(MediaTest, TheShelfFillsTheViewOnceItKnowsThePlayer) {
  Build(
      R"({"name": "Shelf", "components": [{"type": "MusicAlbumsShelf", "vcam": "Close", "exitBtn": "Exit"}]},
    {"name": "Close", "active": false}, {"name": "Exit", "components": [{"type": "MusicAlbumsShelfExitButton"}]},
    {"name": "Eye", "tag": "MainCamera", "components": [{"type": "Camera"}]},
    {"name": "You", "children": [{"name": "Zev Character Model", "children": [{"name": "Hat"}]},
      {"name": "Controls", "children": [{"name": "Local Input", "children": [
        {"name": "Main Camera", "children": [{"name": "CM 3rdPerson Follow"}]}]}]}]})");
  world.Frames();
  auto& shelf = Find<MusicAlbumsShelf>("Shelf");
  auto& you = Scenes::FindObject("You")->Add<BoxCollider>();
  shelf.WhenTriggerEntered(you);
  shelf.EnterShelf();
  EXPECT_FALSE(IsSeen("Close")) << "he is somebody else";

  you.Owner().Add<InteractionManager>();
  shelf.WhenTriggerEntered(you);
  shelf.EnterShelf();
  // Reads the camera's layers and the hat's layer anew, so it holds whichever of them changes. The
  // hat is a child of the model: the hiding has to reach below it.
  const auto seesHat = [] { return Camera::Main()->layers.Has(Scenes::FindObject("Hat")->layer); };
  EXPECT_TRUE(IsSeen("Close"));
  EXPECT_FALSE(seesHat() || IsSeen("CM 3rdPerson Follow"));
  Find<MusicAlbumsShelfExitButton>("Exit").OnPointerClick({});
  EXPECT_TRUE(seesHat() && IsSeen("CM 3rdPerson Follow"));
}

}  // namespace
}  // namespace zevrin::world::media
