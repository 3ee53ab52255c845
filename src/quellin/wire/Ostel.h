#pragma once
#include <bitset>
#include <cstdint>
#include <optional>

#include "quellin/foundation/Logger.h"
#include "quellin/foundation/Signal.h"
#include "quellin/wire/OstelHeader.h"

namespace quellin::wire {

/// What became of a reliable packet.
struct DeliveryInfo {
  bool wasDelivered = false;
  SequenceID packetSequenceId;

  std::string ToString() const;
};

/// The reliability layer of one connection attempt. It numbers the reliable packets, tells the
/// other side in each of them which of its own have arrived, refuses those that come twice or too
/// late, and reports the fate of every one that was sent. It repeats nothing itself.
///
/// Each packet: WriteHeader() while it is built, OnPacketSent() right before it is sent. Each
/// packet received: ReadHeader() first of all. All on the main thread, but for headers of
/// unreliable packets, which any thread may write. Whoever listens may end the connection, so keep
/// the Ostel alive during ReadHeader().
class Ostel {
 public:
  /// One report for each reliable packet, in the order of sending.
  Signal<DeliveryInfo> OnDeliveryInfo;

  /// Before the connection stands, reliable packets are refused.
  bool connected = false;

  explicit Ostel(const Logger& logger) : logger_(logger.With<Ostel>()) {}

  /// At most 32 reliable packets are on their way unacknowledged.
  bool CanSend() const { return NumberOfPacketsPending() <= ReceiveMask::Range; }
  int NumberOfPacketsPending() const { return lastReceivedByRemote_.Distance(outgoing_); }
  SequenceID OutgoingSequenceID() const { return outgoing_; }
  SequenceID LastReceivedByRemote() const { return lastReceivedByRemote_; }
  /// Whether a reliable packet with this id is the next one, and may go.
  bool IsValidSeqToSend(SequenceID id) const {
    return id == outgoing_ && lastReceivedByRemote_.IsValidSuccessor(id);
  }

  /// Throws for a reliable packet while CanSend() says no.
  OstelHeader WriteHeader(OutOctetStream& stream, bool isReliable);

  /// A packet that is sent once more changes nothing.
  void OnPacketSent(SequenceID id, bool isReliable);

  struct Received {
    OstelHeader header;
    bool didAck = false;  // it acknowledged something new
  };
  /// None: the packet must be dropped.
  std::optional<Received> ReadHeader(InOctetStream& stream);

 private:
  bool ReceivedToUs(SequenceID id);
  bool ReceivedByRemote(SequenceID id, ReceiveMask mask);
  void ReportDeliveries();

  SequenceID outgoing_;  // of the next reliable packet
  SequenceID lastReceivedByRemote_ = SequenceID::Max;
  SequenceID lastReported_ = SequenceID::Max;
  std::bitset<SequenceID::MaxRange> delivered_;  // by id, up to the last received by the remote

  SequenceID lastReceivedToUs_ = SequenceID::Max;
  ReceiveMask receiveMask_;

  Logger logger_;
};

}  // namespace quellin::wire
