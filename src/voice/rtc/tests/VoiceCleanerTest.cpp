/*
 * Checks that a VoiceCleaner takes the program's own sound out of the microphone but leaves the
 * person in front of it. RoomWithEcho plays a voice through the real mixer, listens in on the
 * output and feeds it back, quieter and later, as what the microphone records. Record then
 * compares the loudness before and after cleaning. A last test sees to it that a low voice is
 * raised while nothing is played.
 */
#include "voice/rtc/VoiceCleaner.h"

#include <gmock/gmock.h>

#include "engine/media/AudioListener.h"
#include "engine/media/AudioOutput.h"
#include "engine/media/AudioSource.h"
#include "engine/media/MediaTypes.h"
#include "engine/media/PcmEncoder.h"
#include "engine/testing/TestWorld.h"
#include "voice/rtc/tests/Speech.h"

namespace zevrin::voice::rtc {
namespace {

// The root of the mean square. It needs at least one sample, or it would divide by zero.
double Loudness(std::span<const float> samples) {
  double squares = 0;
  for (const float sample : samples) squares += sample * sample;
  return std::sqrt(squares / static_cast<double>(samples.size()));
}

/// In seconds.
struct Room {
  double way;         // of the echo
  double frame;       // of the program
  double begins = 0;  // the microphone, after the loudspeakers
};

/// Somebody else's voice comes from the loudspeakers, and a little later out of the microphone.
class RoomWithEcho : public testing::TestWithParam<Room> {
 protected:
  RoomWithEcho() {
    engine::RegisterMediaTypes();
    world.Add<engine::AudioListener>();
    auto& source = world.Add<engine::AudioSource>();
    source.clip = &engine::AudioClip::Make("Other", Sentence());
    source.loop = true;
    source.Play();
    listener_ = engine::AudioOutput::AddListener([this](std::span<const float> heard) {
      // Takes one of the two channels, at a third of its loudness.
      for (std::size_t i = 0; i < heard.size(); i += 2) room_.push_back(heard[i] / 3);
    });
    // The loudspeakers play alone first: 0.09 seconds at 60 frames a second are 5 whole frames.
    world.Frames(static_cast<int>(GetParam().begins / GetParam().frame), GetParam().frame);
    // Reading stays behind playing by the length of the way. For 0.02 seconds `room_` begins with
    // 960 zeros, so the first sound played is recorded 960 samples later.
    at_ = room_.size() - static_cast<std::size_t>(kVoiceRate * GetParam().way);
  }
  // The callback writes to `room_`, which is destroyed before the world is, so it has to be taken
  // off first.
  ~RoomWithEcho() override { engine::AudioOutput::RemoveListener(listener_); }

  /// What the microphone records and what is left of it, in the last of some seconds.
  std::pair<std::vector<float>, std::vector<float>> Record(int seconds,
                                                           std::span<const float> said = {}) {
    std::vector<float> recorded, cleaned;
    const int frames = static_cast<int>(seconds / GetParam().frame);
    for (int frame = 0; frame < frames; ++frame) {
      world.Frames(1, GetParam().frame);
      std::vector<float> samples(static_cast<std::size_t>(kVoiceRate * GetParam().frame));
      for (float& sample : samples) {
        if (!said.empty()) sample = said[at_ % said.size()];
        // There is no check of the end: this relies on each frame having played as many samples as
        // are read here.
        sample += room_[at_++];
      }
      const auto rest = cleaner_.Clean(samples);
      // Keeps the last second alone, when the cleaner has had time to learn: of 360 frames in six
      // seconds, those from 300 on.
      if (frame < frames * (seconds - 1) / seconds) continue;
      recorded.insert(recorded.end(), samples.begin(), samples.end());
      cleaned.insert(cleaned.end(), rest.begin(), rest.end());
    }
    return {recorded, cleaned};
  }

  engine::TestWorld world;

 private:
  std::vector<float> room_ =
      std::vector<float>(static_cast<std::size_t>(kVoiceRate * GetParam().way));
  std::size_t at_ = 0;
  int listener_ = 0;
  VoiceCleaner cleaner_;
};

TEST_P(RoomWithEcho, NobodyHearsHimselfButHisNeighbourIsHeard) {
  const auto [echo, rest] = Record(6);
  // Makes sure that there was an echo to remove.
  EXPECT_GT(Loudness(echo), 0.01);
  EXPECT_LT(Loudness(rest), Loudness(echo) / 10);

  auto said = engine::PcmEncoder::Resample(Sentence().samples, 13, 10);  // a higher voice
  said.erase(said.begin(), said.begin() + kVoiceRate / 3);               // not in chorus
  // The same cleaner goes on with what it has learned in the first six seconds, now with somebody
  // speaking over the echo.
  const auto [both, heard] = Record(4, said);
  EXPECT_GT(Loudness(heard), Loudness(both) / 3);
}

// Short and long ways, a program with only five frames a second, and microphones that open while
// the loudspeakers are already playing.
INSTANTIATE_TEST_SUITE_P(, RoomWithEcho,
                         testing::Values(Room{0.02, 1 / 60.0}, Room{0.2, 1 / 60.0}, Room{0.05, 0.2},
                                         Room{0.005, 1 / 60.0, 0.09}, Room{0.05, 1 / 60.0, 0.09}));

TEST(VoiceCleaner, RaisesALowVoiceAsSoonAsNothingIsPlayed) {
  engine::TestWorld world;
  engine::RegisterMediaTypes();
  world.Add<engine::AudioListener>();
  auto& source = world.Add<engine::AudioSource>();
  auto low = Sentence().samples;
  for (float& sample : low) sample /= 20;
  // Once with nothing played at all, and once with a sound of two seconds at the start, which must
  // not keep the voice low afterwards.
  for (const bool hasClicked : {false, true}) {
    VoiceCleaner cleaner;
    world.Frames();
    if (hasClicked) source.PlayOneShot(&engine::AudioClip::Make("Click", Sentence()));
    std::vector<float> heard;
    for (int second = 0; second < 10; ++second) {
      heard.clear();
      for (int frame = 0; frame < 50; ++frame) {
        world.Frames(1, 0.02);
        // Even seconds say the first half of the sentence and odd ones the second: frame 10 of
        // second 9 starts at (50 + 10) * 960 = 57600.
        const auto at = low.begin() + (second % 2 * 50 + frame) * kVoiceRate / 50;
        const auto rest = cleaner.Clean({at, at + kVoiceRate / 50});
        heard.insert(heard.end(), rest.begin(), rest.end());
      }
    }
    // `heard` is emptied every second, so it holds the tenth, which said the second half. That is
    // why it is compared with that half.
    EXPECT_GT(Loudness(heard), 2 * Loudness({low.begin() + kVoiceRate, low.end()})) << hasClicked;
  }
}

}  // namespace
}  // namespace zevrin::voice::rtc
