#pragma once
#include <cstdint>

#include "quellin/foundation/MessageTypes.h"
#include "quellin/foundation/Text.h"

namespace quellin::wire {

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

/// Counts a client's traffic, for tools to read. Transports count packets and their octets, headers
/// included, from every thread; everything else is for the main thread.
class IStats {
 public:
  virtual ~IStats() = default;
  virtual void TrackIncomingPacket(std::uint32_t octetCount) = 0;
  virtual void TrackOutgoingPacket(std::uint32_t octetCount) = 0;
  virtual void TrackIncomingMessages(MessageType type, std::size_t count) = 0;
  virtual void TrackOutgoingMessages(MessageType type, std::size_t count) = 0;

  /// Ends a frame. The stamp is the frame's number; a second call with the same one does nothing.
  virtual void Flush(int stamp, double deltaTime) = 0;

  // Of the frame that ended last.
  virtual SimpleStats FetchSimpleInStats() const = 0;
  virtual SimpleStats FetchSimpleOutStats() const = 0;
};

/// For those who do not count.
class StubStats : public IStats {
 public:
  void TrackIncomingPacket(std::uint32_t) override {}
  void TrackOutgoingPacket(std::uint32_t) override {}
  void TrackIncomingMessages(MessageType, std::size_t) override {}
  void TrackOutgoingMessages(MessageType, std::size_t) override {}
  void Flush(int, double) override {}
  SimpleStats FetchSimpleInStats() const override { return {}; }
  SimpleStats FetchSimpleOutStats() const override { return {}; }
};

}  // namespace quellin::wire
