/*
 * Adds up packets and messages under a lock and, once for each stamp, swaps the sums for empty
 * ones, so that a snapshot covers the time since the flush before it.
 */
#include "quellin/core/Stats.h"

#include <utility>

namespace quellin::core {

void Stats::Flush(int stamp, double deltaTime) {
  // A second flush in the same frame would replace the snapshot with a nearly empty one. As
  // lastStamp_ starts at 0, stamp 0 does nothing at first.
  if (stamp == lastStamp_) return;
  lastStamp_ = stamp;
  const auto duration =
      std::chrono::duration_cast<TimeSpan>(std::chrono::duration<double>(deltaTime));
  lastIn_ = in_.GetStatsAndClear(stamp, duration);
  lastOut_ = out_.GetStatsAndClear(stamp, duration);
}

void Stats::Collector::TrackPacket(std::uint32_t octetCount) {
  const std::lock_guard lock(mutex_);
  ++stats_.packetCount;
  stats_.octetTotalSize += octetCount;
}

void Stats::Collector::TrackMessages(MessageType type, std::size_t count) {
  const int messages = static_cast<int>(count);
  const std::lock_guard lock(mutex_);
  stats_.messageCount += messages;
  if (type == MessageType::EcsWorldUpdate) stats_.changeCount += messages;
  if (type == MessageType::Command) stats_.commandCount += messages;
  if (type == MessageType::Input) stats_.inputCount += messages;
}

SimpleStats Stats::Collector::GetStatsAndClear(int stamp, TimeSpan duration) {
  const std::lock_guard lock(mutex_);
  SimpleStats stats = std::exchange(stats_, {});
  stats.duration = duration;
  stats.stamp = stamp;
  return stats;
}

}  // namespace quellin::core
