/*
 * Keeps one collector for each direction. The tracking calls add to it, and Flush() moves its sums
 * into the snapshots that the fetching calls copy, so what was counted after the last flush does
 * not show yet.
 */
#pragma once
#include <cstdint>
#include <mutex>

#include "quellin/foundation/MessageTypes.h"
#include "quellin/wire/IStats.h"

namespace quellin::core {

using wire::IStats, wire::SimpleStats;

/// Counts what it is told, frame by frame.
class Stats final : public IStats {
 public:
  void TrackIncomingPacket(std::uint32_t octetCount) override { in_.TrackPacket(octetCount); }
  void TrackOutgoingPacket(std::uint32_t octetCount) override { out_.TrackPacket(octetCount); }
  void TrackIncomingMessages(MessageType type, std::size_t count) override {
    in_.TrackMessages(type, count);
  }
  void TrackOutgoingMessages(MessageType type, std::size_t count) override {
    out_.TrackMessages(type, count);
  }
  void Flush(int stamp, double deltaTime) override;
  SimpleStats FetchSimpleInStats() const override { return lastIn_; }
  SimpleStats FetchSimpleOutStats() const override { return lastOut_; }

 private:
  class Collector {
   public:
    void TrackPacket(std::uint32_t octetCount);
    void TrackMessages(MessageType type, std::size_t count);
    SimpleStats GetStatsAndClear(int stamp, TimeSpan duration);

   private:
    // Guards the running sums alone. The snapshots in Stats have no lock, so flushing and fetching
    // must not overlap.
    std::mutex mutex_;
    SimpleStats stats_;
  };

  Collector in_, out_;
  SimpleStats lastIn_, lastOut_;
  int lastStamp_ = 0;
};

}  // namespace quellin::core
