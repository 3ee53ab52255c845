/*
 * Keeps a sliding window of latencies and derives from it a ping with the average, the newest
 * value and a verdict on stability.
 */
#include "quellin/wire/LatencyCollection.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace quellin::wire {

void LatencyCollection::AddLatency(int milliseconds) {
  latencies_.push_back(milliseconds);
  if (static_cast<int>(latencies_.size()) > settings_.maxSamples) {
    latencies_.erase(latencies_.begin());
  }
}

Ping LatencyCollection::Ping() const {
  // Average() and Deviation() divide by the number of samples.
  if (latencies_.empty()) return {};
  const int average = Average();
  // The window never holds more than maxSamples, so a higher demand could never be met.
  const int enough = std::min(settings_.minSamplesForStability, settings_.maxSamples);
  const bool isStable = static_cast<int>(latencies_.size()) >= enough &&
                        Deviation(average) <= settings_.maxStablePingDeviation;
  return {average, isStable, latencies_.back()};
}

int LatencyCollection::Average() const {
  const int sum = std::accumulate(latencies_.begin(), latencies_.end(), 0);
  return sum / static_cast<int>(latencies_.size());
}

int LatencyCollection::Deviation(int average) const {
  double squares = 0;
  for (const int latency : latencies_) squares += std::pow(latency - average, 2);
  // Rounded down: 10, 10 and 13 average 11, the squares sum to 6, and the root of 2 becomes 1.
  return static_cast<int>(std::sqrt(squares / static_cast<double>(latencies_.size())));
}

}  // namespace quellin::wire
