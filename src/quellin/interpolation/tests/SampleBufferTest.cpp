/*
 * Follows a buffer of timed samples from filling and growing to finding the four samples around a
 * moment, dropping those that playback has passed, and measuring interval and latency. PushFront
 * adds the newest sample, PopBack takes the oldest, and iteration goes from oldest to newest. Most
 * checks therefore need only the times, and the measuring helpers return -1 where there is nothing
 * to measure.
 */
#include "quellin/interpolation/SampleBuffer.h"

#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"

namespace quellin::interpolation {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

using Buffer = SampleBuffer<int>;

// The times have to rise, since a sample that is not later than the newest would change that one
// instead of being added.
Buffer BufferOf(std::initializer_list<double> times) {
  Buffer buffer;
  for (const double time : times) buffer.PushFront({.time = time});
  return buffer;
}

std::vector<double> TimesOf(const Buffer& buffer) {
  std::vector<double> times;
  for (const auto& sample : buffer) times.push_back(sample.time);
  return times;
}

TEST(SampleBuffer, KeepsTheOrderWhenItGrows) {
  Buffer buffer;
  double time = 0;
  const auto push = [&](int count) {
    while (count-- > 0) buffer.PushFront({.time = ++time});
  };
  push(20);
  for (int i = 1; i <= 5; ++i) EXPECT_EQ(buffer.PopBack()->time, i);
  // Twenty pushed, five taken and five pushed make 20 again, which still fits. One more doubles
  // the capacity, and samples 6 to 26 have to come through in order.
  push(5);
  EXPECT_EQ(buffer.Capacity(), 20);
  push(1);
  EXPECT_EQ(buffer.Capacity(), 40);
  std::vector<double> expected(21);
  std::iota(expected.begin(), expected.end(), 6);
  EXPECT_THAT(TimesOf(buffer), ElementsAreArray(expected));
}

TEST(SampleBuffer, ASampleThatIsNotLaterCorrectsTheNewest) {
  Buffer buffer = BufferOf({1, 3});
  // 2.5 is not later than 3, so value, stop and latency go to the newest sample while its time
  // stays 3.
  buffer.PushFront({.value = 7, .stopped = true, .time = 2.5, .latency = 0.1});
  EXPECT_THAT(TimesOf(buffer), ElementsAre(1, 3));
  EXPECT_EQ(buffer.Last()->value, 7);
  EXPECT_TRUE(buffer.Last()->stopped);
  EXPECT_EQ(buffer.Last()->latency, 0.1);
  // SetLast replaces the time too, even with one before the sample that precedes it.
  buffer.SetLast({.time = 0.5});
  EXPECT_THAT(TimesOf(buffer), ElementsAre(1, 0.5));
}

TEST(SampleBuffer, FindsTheSamplesAroundAMoment) {
  // The span to show lies between samples 1 and 2. A moment right on a sample begins the span
  // there, so 2 among 1, 2, 3 gives 2 and 3. Past the end the last span stays: 9 after 1, 2 still
  // gives 1 and 2. Where an outer neighbour is missing the end sample is repeated, and isLast
  // tells that sample 2 is the newest.
  const struct {
    std::initializer_list<double> samples;
    double time;
    std::vector<double> expected;
    bool isLast;
  } cases[] = {
      {{5}, 1, {5, 5, 5, 5}, true},
      {{1, 2}, 0.5, {1, 1, 1, 2}, false},
      {{1, 2}, 1, {1, 1, 2, 2}, true},
      {{1, 2}, 9, {1, 1, 2, 2}, true},
      {{1, 2, 3}, 1.5, {1, 1, 2, 3}, false},
      {{1, 2, 3}, 2, {1, 2, 3, 3}, true},
      {{1, 2, 3, 4, 5}, 2.5, {1, 2, 3, 4}, false},
      {{1, 2, 3, 4, 5}, 4, {3, 4, 5, 5}, true},
  };
  for (const auto& [samples, time, expected, isLast] : cases) {
    SCOPED_TRACE(testing::PrintToString(samples) + " at " + std::to_string(time));
    const Buffer buffer = BufferOf(samples);
    const auto found = buffer.GetAdjacentSamples(time, false);
    EXPECT_THAT(expected, ElementsAre(found.sample0.time, found.sample1.time, found.sample2.time,
                                      found.sample3.time));
    EXPECT_EQ(found.isLastSample, isLast);
  }
}

TEST(SampleBuffer, VirtualSamplesStandInForAnyMoment) {
  Buffer buffer = BufferOf({1, 2, 3});
  buffer.virtualSamples = {{.time = 2.5}, {.time = 3.2}};
  const auto timesAt = [&](double time) {
    const auto found = buffer.GetAdjacentSamples(time, false);
    return std::vector{found.sample0.time, found.sample1.time, found.sample2.time,
                       found.sample3.time, found.isLastSample ? 1. : 0.};
  };
  // The virtual pair is the span even at 0, long before it. The real samples only lend neighbours:
  // 2 is the last one before 2.5, and as none comes after 3.2, that is repeated.
  EXPECT_THAT(timesAt(0), ElementsAre(2, 2.5, 3.2, 3.2, 1));
  buffer.PushFront({.time = 4});
  // The real sample at 4 now follows the pair, so the span no longer ends with the newest.
  EXPECT_THAT(timesAt(9), ElementsAre(2, 2.5, 3.2, 4, 0));
  // With true the virtual pair is passed over, and 2.2 falls between the real 2 and 3.
  EXPECT_EQ(buffer.GetAdjacentSamples(2.2, true).sample1.time, 2);

  // The pair stays while playback is at its end, 3.2, and goes once that is passed.
  buffer.RemoveOutdatedSamples(3.2, 1);
  EXPECT_TRUE(buffer.virtualSamples);
  buffer.RemoveOutdatedSamples(3.3, 1);
  EXPECT_FALSE(buffer.virtualSamples);
}

TEST(SampleBuffer, WarnsWhenThereIsNothingToShow) {
  // Has to exist before the call below, or the warning would not be caught.
  const engine::CaughtLines lines;
  EXPECT_TRUE(Buffer().GetAdjacentSamples(1, false).isLastSample);
  EXPECT_THAT(lines.Texts(),
              testing::Contains(testing::HasSubstr("Trying to get a sample from an empty")));
}

TEST(SampleBuffer, DropsWhatPlaybackHasPassed) {
  // `behind` is how many passed samples stay: at 0.12 a 1 keeps 0.1, and a 2 keeps 0.05 as well.
  // If fewer have been passed, nothing is dropped. Once playback reaches a newest sample at rest,
  // that one alone is left, whatever `behind` says; at 0.14 it is not reached yet.
  const struct {
    double time;
    int behind;
    bool rests;
    std::vector<double> left;
  } cases[] = {
      {0.12, 0, false, {0.15}},
      {0.12, 1, false, {0.1, 0.15}},
      {0.12, 2, false, {0.05, 0.1, 0.15}},
      {0.04, 1, false, {0, 0.05, 0.1, 0.15}},
      {0.15, 2, true, {0.15}},
      {0.14, 2, true, {0.05, 0.1, 0.15}},
  };
  for (const auto& [time, behind, rests, left] : cases) {
    Buffer buffer = BufferOf({0, 0.05, 0.1, 0.15});
    buffer.Last()->stopped = rests;
    buffer.RemoveOutdatedSamples(time, behind);
    EXPECT_THAT(TimesOf(buffer), ElementsAreArray(left)) << time << ' ' << behind;
  }
}

TEST(SampleBuffer, MeasuresHowOftenSamplesCome) {
  const auto measured = [](std::initializer_list<int> frames, int stoppedAt = -1) {
    Buffer buffer;
    for (const int frame : frames) buffer.PushFront({0, frame == stoppedAt, frame / 60.});
    return buffer.TryMeasureSampleInterval().value_or(-1);
  };
  EXPECT_DOUBLE_EQ(measured({0, 3, 6, 9, 12}), 0.05);
  EXPECT_DOUBLE_EQ(measured({0, 12, 15, 18, 21}), 0.05);  // one pause does not count
  EXPECT_DOUBLE_EQ(measured({0, 60, 63, 66, 69, 72}), 0.05);
  // Two samples are enough: 6 / 60 = 0.1.
  EXPECT_DOUBLE_EQ(measured({0, 6}), 0.1);
  EXPECT_DOUBLE_EQ(measured({-1, 3, 6}), 0.05);  // -1: no frame
  // The stop at frame 3 lies between the samples, which leaves no interval to measure.
  EXPECT_EQ(measured({0, 3, 6}, 3), -1);
  EXPECT_EQ(measured({0}), -1);
}

TEST(SampleBuffer, MeasuresHowLongSamplesTravel) {
  const auto measured = [](std::vector<std::optional<double>> latencies, bool stops = false) {
    Buffer buffer;
    double time = 0;
    for (const auto& latency : latencies) buffer.PushFront({0, false, ++time, latency});
    buffer.Last()->stopped = stops;
    return buffer.TryMeasureSampleLatency().value_or(-1);
  };
  // The one slow sample of 0.1 does not raise the result.
  EXPECT_DOUBLE_EQ(measured({0.04, 0.03, 0.02, 0.1}), 0.03);
  // Samples without a latency are skipped, so the 0.2 is still found behind four of them.
  EXPECT_DOUBLE_EQ(measured({9, 0.2, {}, {}, {}, {}}), 0.2);
  EXPECT_EQ(measured({{}, {}}), -1);
  // Nothing is measured while the newest sample is at rest, although both latencies are known.
  EXPECT_EQ(measured({0.1, 0.1}, true), -1);
}

TEST(SampleBuffer, ReadsAsText) {
  SampleBuffer<engine::Vector2> buffer;
  EXPECT_EQ(buffer.ToString(), "[SampleBuffer {No virtual samples} [{empty}]]");
  // Makes a pair of default samples, which the text shows as two zero vectors at time 0.
  buffer.virtualSamples.emplace();
  buffer.PushFront({{1, 2}, true, 1.5});
  EXPECT_EQ(
      buffer.ToString(),
      "[SampleBuffer {Virtual samples: Value: (0.00, 0.00), Stopped: False Time: 0, Value: "
      "(0.00, 0.00), Stopped: False Time: 0} [Value: (1.00, 2.00), Stopped: True Time: 1.5]]");
}

}  // namespace
}  // namespace quellin::interpolation
