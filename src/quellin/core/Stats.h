#pragma once
#include <cstdint>
#include <mutex>

#include "quellin/foundation/MessageTypes.h"
#include "quellin/wire/ITransport.h"

namespace quellin::core {

/// The traffic in one direction during one frame.
struct SimpleStats {
  int packetCount = 0;
  std::int64_t octetTotalSize = 0;
  int messageCount = 0;  // of these:
  int changeCount = 0;
  int commandCount = 0;
  int inputCount = 0;
  TimeSpan duration{};  // of the frame
  int stamp = 0;
};

/// Counts a client's traffic, for tools to read. Transports count packets from their own threads;
/// everything else is for the main thread.
class Stats final : public wire::IStats {
 public:
  void TrackIncomingPacket(std::uint32_t octetCount) override { in_.TrackPacket(octetCount); }
  void TrackOutgoingPacket(std::uint32_t octetCount) override { out_.TrackPacket(octetCount); }
  void TrackIncomingMessages(MessageType type, std::size_t count) {
    in_.TrackMessages(type, count);
  }
  void TrackOutgoingMessages(MessageType type, std::size_t count) {
    out_.TrackMessages(type, count);
  }

  /// Ends a frame. The stamp is the frame's number; a second call with the same one does nothing.
  void Flush(int stamp, double deltaTime);

  // Of the frame that ended last.
  const SimpleStats& FetchSimpleInStats() const { return lastIn_; }
  const SimpleStats& FetchSimpleOutStats() const { return lastOut_; }

 private:
  class Collector {
   public:
    void TrackPacket(std::uint32_t octetCount);
    void TrackMessages(MessageType type, std::size_t count);
    SimpleStats GetStatsAndClear(int stamp, TimeSpan duration);

   private:
    std::mutex mutex_;
    SimpleStats stats_;
  };

  Collector in_, out_;
  SimpleStats lastIn_, lastOut_;
  int lastStamp_ = 0;
};

}  // namespace quellin::core
