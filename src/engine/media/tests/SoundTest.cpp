/*
 * Checks how samples are converted, buffered and stored, mostly with inputs small enough to work
 * out by hand. The file tests write a WAV file, read it back while the writer is still open, and
 * cut it short. The last one holds a large share of memory to see that a big read in the
 * background waits for it.
 */
#include "engine/media/Sound.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "engine/loop/Allowance.h"
#include "engine/loop/Background.h"
#include "engine/media/PcmEncoder.h"
#include "engine/media/RingBuffer.h"
#include "engine/platform/TestPlatform.h"
#include "engine/scene/Asset.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::FloatNear;

TEST(PcmEncoder, WritesSixteenBitsAndLimitsTheLoudest) {
  // Two octets a sample, the lower one first: 0.5 becomes 0x4000, and 1 and 3 both end at 0x7fff,
  // -1 and -3 at 0x8000. A value just short of one step below zero becomes 0, as does NAN. The
  // length of 16 is given because the text contains zeros.
  const std::string octets =
      PcmEncoder::Encode(std::vector{0.f, 0.5f, -1.f, 1.f, 3.f, -3.f, -0.99f / 32768, NAN});
  EXPECT_EQ(octets, std::string("\0\0\0\x40\0\x80\xff\x7f\xff\x7f\0\x80\0\0\0\0", 16));
  // Seven octets hold three samples, and the odd one at the end is dropped.
  EXPECT_THAT(PcmEncoder::Decode(octets.substr(0, 7)), ElementsAre(0, 0.5f, -1));
}

TEST(PcmEncoder, ResamplesEachChannelForItself) {
  const std::vector<float> samples = {0, 1, 2, 3, 4, 5};
  EXPECT_THAT(PcmEncoder::Resample(samples, 48000, 24000), ElementsAre(0, 2, 4));
  // As two channels these are the pairs (0,1), (2,3) and (4,5). Means go in between, such as
  // (1,2), and the last pair is repeated because nothing follows it to blend with.
  EXPECT_THAT(PcmEncoder::Resample(samples, 24000, 48000, 2),
              ElementsAre(0, 1, 1, 2, 2, 3, 3, 4, 4, 5, 4, 5));
  // Five samples would give 2.5 and three would give 1.5; both become 2.
  EXPECT_EQ(PcmEncoder::Resample(std::vector<float>(5), 2, 1).size(), 2u) << "halves to even";
  EXPECT_EQ(PcmEncoder::Resample(std::vector<float>(3), 2, 1).size(), 2u);
  EXPECT_TRUE(PcmEncoder::Resample({}, 44100, 48000).empty());
}

// Put makes room by dropping the oldest: after 1 to 5 a ring of four holds 2 to 5. Write takes
// what fits and returns how many that were: with two places free it accepts 6 and 7 and refuses 8.
TEST(RingBuffer, DropsTheOldestOrRefusesTheNewest) {
  RingBuffer<int> ring(4);
  ring.Put(std::vector{1, 2, 3});
  ring.Put(std::vector{4, 5});
  EXPECT_EQ(ring[0], 2);
  EXPECT_EQ(ring[3], 5);
  EXPECT_EQ(ring.Write(std::vector{6}), 0u);
  std::vector<int> taken(2);
  EXPECT_EQ(ring.Take(taken), 2u);
  EXPECT_EQ(ring.Write(std::vector{6, 7, 8}), 2u);
  EXPECT_THAT(ring.TakeAll(), ElementsAre(4, 5, 6, 7));
  ring.Put(std::vector{1, 2, 3, 4, 5, 6});
  EXPECT_THAT(ring.TakeAll(), ElementsAre(3, 4, 5, 6));
}

TEST(SoundFile, ReadsWhatWasWrittenAlsoWhenItBreaksOff) {
  const TestPlatform platform;
  const std::filesystem::path file = platform.folder + "/written.wav";
  SoundWriter writer(file, 2, 8000);
  const std::vector<float> samples = {0.5f, -0.5f, 0.25f, 2};
  // The count is in moments, not samples: four samples on two channels are two moments.
  writer.Add(samples.data(), 2);
  // The file is whole although the writer is still at work.
  const Sound sound = ReadSound(Assets::ReadFile(file));
  EXPECT_EQ(sound.rate, 8000);
  EXPECT_EQ(sound.Moments(), 2u);
  EXPECT_THAT(sound.samples, ElementsAre(FloatNear(0.5f, 1e-3), FloatNear(-0.5f, 1e-3),
                                         FloatNear(0.25f, 1e-3), FloatNear(1, 1e-3)));

  const std::string octets = Assets::ReadFile(file);
  EXPECT_EQ(ReadSound(octets).samples, sound.samples);
  // Four octets are one moment of two 16-bit channels, so one of the two moments remains.
  EXPECT_EQ(ReadSound(octets.substr(0, octets.size() - 4)).Moments(), 1u);
  EXPECT_THROW(ReadSound("<html>"), std::runtime_error);
  EXPECT_THROW(ReadSound(""), std::runtime_error);
}

TEST(SoundFile, ALargeOneWaitsForOtherLargeThings) {
  const TestPlatform platform;
  const std::filesystem::path file = platform.folder + "/long.wav";
  // The writer is a temporary and is gone at the end of this statement, before the file is read.
  SoundWriter(file, 1, 8000).Add(std::vector<float>(17 << 20).data(), 17 << 20);
  const std::string octets = Assets::ReadFile(file);
  // Stands for another large piece of work that holds its turn until reset.
  std::optional<MemoryTurn> other(std::size_t{1} << 30);
  const auto sound = InBackground([&] { return ReadSound(octets).Moments(); });
  // Gives the background read the time it would need if it didn't wait, so that IsDone being false
  // below means something.
  for (int i = 0; i < 2; ++i) ReadSound(octets);  // takes as long; this thread never waits
  MainThread::RunPosted();
  EXPECT_FALSE(sound.IsDone());
  other.reset();
  while (!sound.IsDone()) MainThread::RunPosted();
  EXPECT_EQ(sound.Result(), 17u << 20);
}

}  // namespace
}  // namespace engine
