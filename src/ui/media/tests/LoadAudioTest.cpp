/*
 * Checks that a sound is downloaded on enabling, played and replaced by the next, and that the
 * copy made for a single sound goes away. The fixture puts a LoadAudio beside an AudioSource,
 * answers one address with a real sound file and counts the reports of a finished play.
 */
#include "ui/media/LoadAudio.h"

#include "engine/media/MediaTypes.h"
#include "engine/platform/Files.h"
#include "engine/scene/SceneTypes.h"
#include "ui/media/MediaTypes.h"
#include "ui/media/tests/MediaTest.h"

namespace zevrin::ui::media {
namespace {

using namespace engine;

struct LoadAudioTest : MediaTest {
  LoadAudioTest() {
    engine::RegisterSceneTypes();
    // The namespace media has a function of the same name, which an unqualified call would find
    // instead.
    engine::RegisterMediaTypes();
    media::RegisterMediaTypes();
    web.Answer("https://sounds.test/bell", ReadFile(ASSETS "/sounds/bell.ogg"));
    loader.onPlayFinished.Add(&heard, &Heard::Count);
  }
  void Enable(const std::string& url) {
    // The download starts on enabling, so the address must be set while the loader is off.
    loader.SetEnabled(false);
    loader.url = url;
    loader.SetEnabled(true);
  }

  AudioSource& source = world.Add<AudioSource>();
  LoadAudio& loader = source.Owner().Add<LoadAudio>();
};

TEST_F(LoadAudioTest, PlaysWhenReadyAndTellsOfTheEndEvenIfStopped) {
  loader.playWhenDownloaded = false;
  Enable("https://sounds.test/bell");
  loader.PlayWhenReady();
  Await([&] { return loader.downloadComplete; });
  EXPECT_TRUE(source.IsPlaying());
  // Stopping doesn't bring the report forward: it still comes when the clip's full length has
  // passed.
  source.Stop();
  world.Seconds(source.clip->Length() - 0.1);
  EXPECT_EQ(heard.count, 0);
  world.Seconds(0.2);
  EXPECT_EQ(heard.count, 1);
}

TEST_F(LoadAudioTest, AFailureLeavesTheClipAndASuccessReleasesIt) {
  web.Answer("https://sounds.test/gone", 404);
  Ref<AudioClip> first;
  for (const std::string name : {"bell", "gone", "bell"}) {
    // In the third round this shows that the failed download left the first clip in place.
    EXPECT_EQ(source.clip, first);
    Enable("https://sounds.test/" + name);
    Await([&] { return loader.downloadComplete; });
    if (web.Requests().size() == 1) first = source.clip;
  }
  EXPECT_TRUE(WasLogged("[LoadAudio] HTTP/1.1 404 Not Found"));
  EXPECT_TRUE(source.clip && !first);
}

TEST_F(LoadAudioTest, TheCopyForOneSoundGoesWhenThatHasEnded) {
  auto& shelf = SceneObject::Make("Shelf").GetTransform();
  // The copy becomes a sibling of the source, so both can be counted under a parent of their own.
  source.GetTransform().SetParent(&shelf);
  Assets::AddFolder(ASSETS);
  const Ref<AudioClip> bell = Assets::Load<AudioClip>("sounds/bell");
  source.Owner().Add<AudioSourceExt>().PlayOneShotInstance(bell);
  world.Seconds(bell->Length() - 0.1);
  EXPECT_EQ(shelf.Children().size(), 2u);
  world.Seconds(0.2);
  EXPECT_EQ(shelf.Children().size(), 1u);
}

}  // namespace
}  // namespace zevrin::ui::media
