/*
 * Checks what a listener hears by recording the mixed output and comparing its last moment with
 * numbers worked out by hand. Clips of one constant value make that possible: what is heard is the
 * value times the gains on its way. Hear() also moves the world's time on, so the checks within a
 * test build on each other and can't be reordered. The last test has a sound card's thread keep
 * the time instead.
 */
#include "engine/media/AudioSource.h"

#include <gmock/gmock.h>

#include <numbers>

#include "engine/media/AudioListener.h"
#include "engine/media/AudioOutput.h"
#include "engine/media/MediaTypes.h"
#include "engine/media/PcmEncoder.h"
#include "engine/scene/Types.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

struct AudioSourceTest : ::testing::Test {
  AudioSourceTest() { RegisterMediaTypes(); }

  static AudioClip& Constant(float value, double seconds, int rate = 48000) {
    const auto count = static_cast<std::size_t>(seconds * rate);
    return AudioClip::Make("Constant", {std::vector<float>(count, value), 1, rate});
  }

  /// What is heard of the last moments of some time: left and right.
  Vector2 Hear(double seconds) {
    const std::string file = world.platform.folder + "/heard.wav";
    AudioOutput::RecordTo(file);
    world.Seconds(seconds);
    AudioOutput::StopRecording();
    const Sound sound = ReadSound(Assets::ReadFile(file));
    EXPECT_NEAR(sound.Seconds(), seconds, 0.02);
    // The channels take turns, so the last two samples are left and right of the final moment.
    return {*(sound.samples.end() - 2), *(sound.samples.end() - 1)};
  }

  TestWorld world;
  AudioListener& listener = world.Add<AudioListener>("Ears");
  AudioSource& source = world.Add<AudioSource>("Source");
};

TEST_F(AudioSourceTest, PlaysOnWithoutASoundCardAndEnds) {
  source.clip = &Constant(0.5f, 1, 24000);
  source.Play();
  EXPECT_NEAR(Hear(0.5).x, 0.5, 1e-3);
  EXPECT_TRUE(source.IsPlaying());
  EXPECT_NEAR(source.Time(), 0.5, 0.02);
  source.Pause();
  EXPECT_EQ(Hear(1).x, 0);
  source.Resume();
  EXPECT_NEAR(Hear(0.4).x, 0.5, 1e-3);
  source.PlayOneShot(&Constant(0.2f, 0.3), 0.5f);
  // This is 0.95 s into a clip of one second: 0.5 from the clip and 0.2 * 0.5 = 0.1 from the other
  // sound. When only the latter is left, IsPlaying() doesn't count it.
  EXPECT_NEAR(Hear(0.05).x, 0.6, 1e-3);
  EXPECT_NEAR(Hear(0.2).x, 0.1, 1e-3) << "its clip has ended, the other goes on";
  EXPECT_FALSE(source.IsPlaying());

  source.loop = true;
  source.pitch = 2;
  source.Play();
  world.Seconds(0.75);
  EXPECT_TRUE(source.IsPlaying());
  // 0.75 s at double pitch are 1.5 s of the clip: once round and 0.5 s more.
  EXPECT_NEAR(source.Time(), 0.5, 0.05);
  source.SetEnabled(false);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSourceTest, IsHeardFromItsPlaceByWhoListens) {
  source.clip = &Constant(0.1f, 60);
  source.spatialBlend = 1;
  source.Play();
  source.GetTransform().SetPosition({4, 0, 0});
  auto heard = Hear(0.1);
  EXPECT_EQ(heard.x, 0);
  // At a distance of 4 a quarter is left. All of it goes to the right, at sqrt2 times what each
  // side gets of a sound straight ahead.
  EXPECT_NEAR(heard.y, 0.1 / 4 * std::numbers::sqrt2, 1e-3);
  listener.GetTransform().SetRotation(Quaternion::Euler(0, 90, 0));
  heard = Hear(0.1);
  EXPECT_NEAR(heard.x, 0.1 / 4, 1e-3) << "straight ahead";
  EXPECT_NEAR(heard.y, 0.1 / 4, 1e-3);
  source.volume = 2;
  source.GetTransform().SetPosition({0.5f, 0, 0});
  // This is 0.1 * 2. Dividing by the distance of 0.5 as well would give 0.4.
  EXPECT_NEAR(Hear(0.1).x, 0.2, 1e-3) << "never louder than near by";
  listener.SetEnabled(false);
  EXPECT_EQ(Hear(0.1), Vector2::zero);
}

TEST_F(AudioSourceTest, StreamsPcmInOrderAndDropsItWhenAsked) {
  auto& stream = source.Owner().Add<StreamingAudioSource>();
  const auto piece = [](float value) {
    return PcmEncoder::Encode(std::vector<float>(2400, value));  // a tenth of a second
  };
  stream.PlayPcm(piece(0.25f), 24000);
  stream.PlayPcm("", 24000);
  Types::Call(stream, "PlayPcm", {piece(0.5f), 24000, 1});
  EXPECT_NEAR(stream.BufferedSeconds(), 0.2, 1e-6);
  // 0.08 s lie in the first piece, 0.18 s in the second and 0.28 s beyond both, as the empty one
  // adds nothing.
  EXPECT_NEAR(Hear(0.08).x, 0.25, 1e-3);
  EXPECT_NEAR(Hear(0.1).x, 0.5, 1e-3);
  EXPECT_EQ(Hear(0.1).x, 0);
  stream.PlayPcm(piece(0.5f), 48000);
  stream.Clear();
  // At 48000 the piece lasts 0.05 s, so silence after 0.02 s is the work of Clear() and not the
  // piece's end.
  EXPECT_EQ(Hear(0.02).x, 0);
}

TEST_F(AudioSourceTest, ATapHearsAndChangesTheSoundWhileItLives) {
  source.clip = &Constant(0.25f, 60);
  source.volume = 0.5f;
  source.Play();
  std::vector<float> tapped;
  {
    const AudioTap tap(source, [&](std::span<float> samples, int channels) {
      tapped.insert(tapped.end(), samples.begin(), samples.end());
      EXPECT_EQ(channels, 2);
      for (float& sample : samples) sample = -sample;
    });
    // The tap comes before the volume: it gets 0.25, makes it -0.25, and half of that is heard.
    EXPECT_NEAR(Hear(0.1).x, -0.125, 1e-3);
    EXPECT_NEAR(tapped.size(), 0.1 * 2 * AudioOutput::SampleRate(), 2000);
    EXPECT_EQ(tapped.back(), 0.25f);
    source.Stop();
    world.Frames();
    EXPECT_EQ(tapped.back(), 0) << "silence is heard, too";
  }
  const auto count = tapped.size();
  world.Frames();
  EXPECT_EQ(tapped.size(), count);
}

TEST_F(AudioSourceTest, ASoundCardKeepsTheTimeOnAThreadOfItsOwn) {
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  ASSERT_TRUE(AudioOutput::UseSoundCard());
  std::atomic<int> started = 0, ended = 0;
  AudioTap tap(source, [&](std::span<float>, int) {
    ++started;
    std::this_thread::yield();
    ++ended;
  });
  while (started == 0) std::this_thread::yield();
  // Removing the tap has to wait for a call that is under way, or started could be one ahead of
  // ended. The yield between the two counters gives such an overlap a chance.
  tap = {};
  EXPECT_EQ(started, ended) << "no call runs any more";
  AudioOutput::LeaveSoundCard();
}

}  // namespace
}  // namespace engine
