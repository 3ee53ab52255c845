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

/// The samples of one value that playback still needs, from the oldest, at 0, to the newest. Takes
/// new memory only when it is full.
template <ValueKind T>
class SampleBuffer {
 public:
  static constexpr int InitialCapacity = 20;  // and how much it grows by

  /// The samples around a moment. At the ends of the buffer some are the same.
  struct AdjecentSamplesResult {
    Sample<T> sample0;
    Sample<T> sample1;  // the moment lies between this one
    Sample<T> sample2;  // and this one
    Sample<T> sample3;
    bool isLastSample = false;  // nothing newer than sample2 is there
  };

  /// While there are two, they stand in for the samples around any moment: they lead from the value
  /// that is shown back to the real samples.
  std::optional<std::pair<Sample<T>, Sample<T>>> virtualSamples;

  int Capacity() const { return static_cast<int>(data_.size()); }
  int Count() const { return count_; }

  /// From 0 to Count() - 1.
  Sample<T>& operator[](int position) { return data_[Slot(position)]; }
  const Sample<T>& operator[](int position) const { return data_[Slot(position)]; }

  /// The newest sample; none in an empty buffer.
  Sample<T>* Last() { return count_ > 0 ? &(*this)[count_ - 1] : nullptr; }
  const Sample<T>* Last() const { return count_ > 0 ? &(*this)[count_ - 1] : nullptr; }

  /// Replaces the newest sample.
  void SetLast(Sample<T> sample) {
    if (count_ == 0) return PushFront(std::move(sample));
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
    if (count_ == Capacity()) Grow();
    (*this)[count_++] = std::move(sample);
  }

  /// Takes out the oldest sample.
  std::optional<Sample<T>> PopBack() {
    if (count_ == 0) return {};
    Sample<T> oldest = std::exchange(data_[tail_], {});
    tail_ = Slot(1);
    --count_;
    return oldest;
  }

  void Reset() {
    count_ = tail_ = 0;
    virtualSamples.reset();
  }

  /// An empty buffer gives samples of nothing, and a warning.
  AdjecentSamplesResult GetAdjacentSamples(double time, bool ignoreVirtualSamples) const;

  /// Drops what playback has passed, but for the samples that the interpolation needs behind it.
  void RemoveOutdatedSamples(double time, int numberOfSamplesToStayBehind);
  void RemoveAllButLastSample() {
    while (count_ > 1) PopBack();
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

  int Slot(int position) const {
    const int slot = tail_ + position;
    return slot < Capacity() ? slot : slot - Capacity();
  }

  void Grow() {
    std::rotate(data_.begin(), data_.begin() + tail_, data_.end());
    tail_ = 0;
    data_.resize(data_.size() + InitialCapacity);
  }

  /// The last sample at or before a time, the first after it; -1: none.
  int GetLastSampleIndexBefore(double time) const;
  int GetFirstSampleIndexAfter(double time) const;

  std::vector<Sample<T>> data_ = std::vector<Sample<T>>(InitialCapacity);
  int tail_ = 0;  // where the oldest sample lies
  int count_ = 0;
};

namespace detail {
void WarnOfEmptyBuffer();
}

template <ValueKind T>
int SampleBuffer<T>::GetLastSampleIndexBefore(double time) const {
  int position = count_ - 1;
  while (position >= 0 && (*this)[position].time > time) --position;
  return position;
}

template <ValueKind T>
int SampleBuffer<T>::GetFirstSampleIndexAfter(double time) const {
  const int position = GetLastSampleIndexBefore(time) + 1;
  return position < count_ ? position : -1;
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
  if (count_ == 0) {
    detail::WarnOfEmptyBuffer();
    return {{}, {}, {}, {}, true};
  }
  // Beyond the newest sample the last interval goes on.
  const int index = std::min(GetLastSampleIndexBefore(time), count_ - 2);
  const auto at = [&](int position) { return (*this)[std::clamp(position, 0, count_ - 1)]; };
  return {at(index - 1), at(index), at(index + 1), at(index + 2), index + 2 >= count_};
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
  while (count_ > numberOfSamplesToStayBehind + 1 &&
         (*this)[numberOfSamplesToStayBehind].time <= time) {
    PopBack();
  }
}

template <ValueKind T>
std::optional<double> SampleBuffer<T>::TryMeasureSampleInterval() const {
  double largest = -1, second = -1;
  for (int i = count_ - 1; i > std::max(0, count_ - kSamplesToMeasure); --i) {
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
  for (int i = count_ - 1; i >= std::max(0, count_ - kSamplesToMeasure); --i) {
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
  return text + (count_ == 0 ? "{empty}" : JoinText(*this, ", ")) + "]]";
}

}  // namespace quellin::interpolation
