/*
 * Measures time as the sum of finished runs and the run in progress, which exists only while a
 * start time is set. The concurrent variant forwards to the stopwatch it owns under a lock, shared
 * for reading and exclusive for changes.
 */
#include "quellin/foundation/Stopwatch.h"

#include <mutex>

namespace quellin {

TimeSpan SystemStopwatch::Elapsed() const {
  if (!start_) return before_;
  return before_ + std::chrono::duration_cast<TimeSpan>(std::chrono::steady_clock::now() - *start_);
}
void SystemStopwatch::Start() {
  // Starting a running watch changes nothing; a new start time would lose the time since the old
  // one.
  if (!start_) start_ = std::chrono::steady_clock::now();
}
void SystemStopwatch::Reset() {
  before_ = {};
  start_.reset();
}
void SystemStopwatch::Restart() {
  Reset();
  Start();
}
void SystemStopwatch::Stop() {
  // Elapsed() must be read before the start time is cleared. Runs of 3 and 2 seconds add up to 5;
  // stopping a standing watch changes nothing.
  before_ = Elapsed();
  start_.reset();
}

TimeSpan ConcurrentStopwatch::Elapsed() const {
  const std::shared_lock lock(mutex_);
  return stopwatch_->Elapsed();
}
void ConcurrentStopwatch::Start() {
  const std::unique_lock lock(mutex_);
  stopwatch_->Start();
}
void ConcurrentStopwatch::Reset() {
  const std::unique_lock lock(mutex_);
  stopwatch_->Reset();
}
void ConcurrentStopwatch::Restart() {
  // One lock covers both halves, so no reader sees the watch standing at zero.
  const std::unique_lock lock(mutex_);
  stopwatch_->Restart();
}
void ConcurrentStopwatch::Stop() {
  const std::unique_lock lock(mutex_);
  stopwatch_->Stop();
}

}  // namespace quellin
