#pragma once
#include <algorithm>
#include <iterator>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "quellin/foundation/SimulationFrame.h"
#include "quellin/interpolation/Sample.h"

namespace quellin::interpolation {

/// The samples of one value that playback still needs, from the oldest, at 0, to the newest. These
/// are few, so the others move up when one is taken out: a frame then finds all of them in the same
/// little memory. Takes new memory only when it is full.
template <ValueKind T>
class SampleBuffer {
  std::vector<Sample<T>> samples_;

 public:
  static constexpr int InitialCapacity = 20;  // and how much it grows by

  /// The samples around a moment. At the ends of the buffer some are the same. Good until the
  /// buffer changes.
  struct AdjecentSamplesResult {
    const Sample<T>& sample0;
    const Sample<T>& sample1;  // the moment lies between this one
    const Sample<T>& sample2;  // and this one
    const Sample<T>& sample3;
    bool isLastSample = false;  // nothing newer than sample2 is there
  };

  /// While there are two, they stand in for the samples around any moment: they lead from the value
  /// that is shown back to the real samples.
  std::optional<std::pair<Sample<T>, Sample<T>>> virtualSamples;

  SampleBuffer() { samples_.reserve(InitialCapacity); }

  int Capacity() const { return static_cast<int>(samples_.capacity()); }
  int Count() const { return static_cast<int>(samples_.size()); }

  /// From 0 to Count() - 1.
  Sample<T>& operator[](int position) { return samples_[position]; }
  const Sample<T>& operator[](int position) const { return samples_[position]; }

  /// The newest sample; none in an empty buffer.
  Sample<T>* Last() { return samples_.empty() ? nullptr : &samples_.back(); }
  const Sample<T>* Last() const { return samples_.empty() ? nullptr : &samples_.back(); }

  /// Replaces the newest sample.
  void SetLast(Sample<T> sample) {
    if (samples_.empty()) return PushFront(std::move(sample));
    *Last() = std::move(sample);
  }

  /// Adds the newest sample. One that is not later than the last one only corrects it: that keeps
  /// its time.
  void PushFront(Sample<T> sample) {
    if (Sample<T>* last = Last(); last && last->time >= sample.time) {
      sample.time = last->time;
      *last = std::move(sample);
      return;
    }
    if (Count() == Capacity()) samples_.reserve(samples_.size() + InitialCapacity);
    samples_.push_back(std::move(sample));
  }

  /// Takes out the oldest sample.
  std::optional<Sample<T>> PopBack() {
    if (samples_.empty()) return {};
    std::optional oldest = std::move(samples_.front());
    RemoveOldest(1);
    return oldest;
  }

  void Reset() {
    samples_.clear();
    virtualSamples.reset();
  }

  /// An empty buffer gives samples of nothing, and a warning.
  AdjecentSamplesResult GetAdjacentSamples(double time, bool ignoreVirtualSamples) const;

  /// Drops what playback has passed, but for the samples that the interpolation needs behind it.
  void RemoveOutdatedSamples(double time, int numberOfSamplesToStayBehind);
  void RemoveAllButLastSample() {
    if (Count() > 1) RemoveOldest(Count() - 1);
  }

  /// The seconds between the last few samples, one pause left out; none when that can't be told.
  std::optional<double> TryMeasureSampleInterval() const;
  /// The mean latency of the last few samples without the largest one.
  std::optional<double> TryMeasureSampleLatency() const;

  /// Walks from the oldest to the newest sample. Samples may be added meanwhile.
  class Iterator {
   public:
    explicit Iterator(const SampleBuffer& buffer) : buffer_(&buffer) {}
    const Sample<T>& operator*() const { return (*buffer_)[position_]; }
    Iterator& operator++() { return ++position_, *this; }
    bool operator==(std::default_sentinel_t) const { return position_ >= buffer_->Count(); }

   private:
    const SampleBuffer* buffer_;
    int position_ = 0;
  };
  Iterator begin() const { return Iterator(*this); }
  std::default_sentinel_t end() const { return {}; }

  std::string ToString() const;

 private:
  static constexpr int kSamplesToMeasure = 5;

  void RemoveOldest(int count) { samples_.erase(samples_.begin(), samples_.begin() + count); }

  /// The last sample at or before a time, the first after it; -1: none.
  int GetLastSampleIndexBefore(double time) const;
  int GetFirstSampleIndexAfter(double time) const;
};

namespace detail {
void WarnOfEmptyBuffer();
}

template <ValueKind T>
int SampleBuffer<T>::GetLastSampleIndexBefore(double time) const {
  int position = Count() - 1;
  while (position >= 0 && (*this)[position].time > time) --position;
  return position;
}

template <ValueKind T>
int SampleBuffer<T>::GetFirstSampleIndexAfter(double time) const {
  const int position = GetLastSampleIndexBefore(time) + 1;
  return position < Count() ? position : -1;
}

template <ValueKind T>
auto SampleBuffer<T>::GetAdjacentSamples(double time, bool ignoreVirtualSamples) const
    -> AdjecentSamplesResult {
  if (virtualSamples && !ignoreVirtualSamples) {
    const auto& [first, second] = *virtualSamples;
    const int before = GetLastSampleIndexBefore(first.time);
    const int after = GetFirstSampleIndexAfter(second.time);
    return {before < 0 ? first : (*this)[before], first, second,
            after < 0 ? second : (*this)[after], after < 0};
  }
  if (samples_.empty()) {
    static const Sample<T> kNothing;
    detail::WarnOfEmptyBuffer();
    return {kNothing, kNothing, kNothing, kNothing, true};
  }
  // Beyond the newest sample the last interval goes on.
  const int last = Count() - 1;
  const int index = std::min(GetLastSampleIndexBefore(time), last - 1);
  const auto at = [&](int position) -> const Sample<T>& {
    return samples_[std::clamp(position, 0, last)];
  };
  return {at(index - 1), at(index), at(index + 1), at(index + 2), index + 1 >= last};
}

template <ValueKind T>
void SampleBuffer<T>::RemoveOutdatedSamples(double time, int numberOfSamplesToStayBehind) {
  const Sample<T>* last = Last();
  if (!last) return;
  if (virtualSamples) {
    const double end = virtualSamples->second.time;
    if (end < time && end < last->time) virtualSamples.reset();
  }
  const bool rests = last->stopped && last->time <= time;
  if (numberOfSamplesToStayBehind == 0 || rests) return RemoveAllButLastSample();
  int passed = 0;
  while (passed + numberOfSamplesToStayBehind + 1 < Count() &&
         samples_[passed + numberOfSamplesToStayBehind].time <= time) {
    ++passed;
  }
  if (passed > 0) RemoveOldest(passed);
}

template <ValueKind T>
std::optional<double> SampleBuffer<T>::TryMeasureSampleInterval() const {
  double largest = -1, second = -1;
  for (int i = Count() - 1; i > std::max(0, Count() - kSamplesToMeasure); --i) {
    const Sample<T>& older = (*this)[i - 1];
    if (older.stopped) break;
    const auto from = older.Frame(), to = (*this)[i].Frame();
    if (from == AbsoluteSimulationFrame::Invalid || to == AbsoluteSimulationFrame::Invalid)
      continue;
    const double interval = (to - from) / InterpolationSettings::SimulationFramesPerSecond;
    if (interval > largest) {
      second = std::exchange(largest, interval);
    } else {
      second = std::max(second, interval);
    }
  }
  if (largest < 0) return {};
  return second > 0 ? second : largest;
}

template <ValueKind T>
std::optional<double> SampleBuffer<T>::TryMeasureSampleLatency() const {
  double sum = 0, largest = 0;
  int measured = 0;
  for (int i = Count() - 1; i >= std::max(0, Count() - kSamplesToMeasure); --i) {
    const Sample<T>& sample = (*this)[i];
    if (sample.stopped) break;
    if (!sample.latency) continue;
    sum += *sample.latency;
    largest = std::max(largest, *sample.latency);
    ++measured;
  }
  if (measured == 0) return {};
  if (measured == 1) return sum;
  return (sum - largest) / (measured - 1);
}

template <ValueKind T>
std::string SampleBuffer<T>::ToString() const {
  std::string text = "[SampleBuffer {No virtual samples} [";
  if (virtualSamples) {
    text = TextOf("[SampleBuffer {Virtual samples: ", virtualSamples->first, ", ",
                  virtualSamples->second, "} [");
  }
  return text + (Count() == 0 ? "{empty}" : JoinText(*this, ", ")) + "]]";
}

}  // namespace quellin::interpolation
