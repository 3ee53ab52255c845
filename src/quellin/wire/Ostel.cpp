/*
 * Keeps the sending and receiving sides of reliable packet numbering. WriteHeader() only reads the
 * state; OnPacketSent() then moves on to the next id. ReadHeader() checks a reliable packet's own
 * id, then takes in its acknowledgements, and raises the delivery reports last.
 */
#include "quellin/wire/Ostel.h"

#include <stdexcept>

#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {

std::string DeliveryInfo::ToString() const {
  return TextOf("[Delivery ", packetSequenceId, " wasDelivered:", wasDelivered, "]");
}

OstelHeader Ostel::WriteHeader(OutOctetStream& stream, bool isReliable) {
  OstelHeader header;
  if (isReliable) {
    // The pending count includes the packet about to be written: with 31 unacknowledged it is 32,
    // and one more may go.
    if (!CanSend()) {
      throw std::runtime_error(TextOf("Can't increment ostel, outgoing: ", outgoing_,
                                      " last received: ", lastReceivedByRemote_,
                                      " number of pending ", NumberOfPacketsPending()));
    }
    header = {true, outgoing_, lastReceivedToUs_, receiveMask_};
  }
  header.Serialize(stream);
  return header;
}

void Ostel::OnPacketSent(SequenceID id, bool isReliable) {
  if (isReliable && id == outgoing_) outgoing_ = outgoing_.Next();
}

std::optional<Ostel::Received> Ostel::ReadHeader(InOctetStream& stream) {
  if (stream.RemainingOctetCount() == 0) {
    logger_.Warning(log::Warning::OstelLessThan1Byte);
    return {};
  }
  Received received;
  try {
    received.header = OstelHeader::Deserialize(stream);
    const auto& [isReliable, packetID, receivedID, receiveMask] = received.header;
    if (!isReliable) return received;
    if (!connected || !ReceivedToUs(packetID)) return {};
    received.didAck = ReceivedByRemote(receivedID, receiveMask);
  } catch (const std::exception& failure) {
    logger_.Warning(log::Warning::OstelInvalidPacket, {{"exception", failure}});
    return {};
  }
  // Stands outside the try, so a listener's exception reaches the caller instead of being logged
  // as an invalid packet.
  ReportDeliveries();
  return received;
}

bool Ostel::ReceivedToUs(SequenceID id) {
  if (!lastReceivedToUs_.IsValidSuccessor(id)) return false;
  // In 64 bits, because shifting a 32-bit value by 32 is undefined. With mask 1, last id 5 and new
  // id 8 the mask becomes binary 1001: 8 and 5 have arrived, 6 and 7 have not.
  const std::uint64_t earlier = std::uint64_t{receiveMask_.bits} << lastReceivedToUs_.Distance(id);
  receiveMask_.bits = static_cast<std::uint32_t>(earlier) | 1;
  lastReceivedToUs_ = id;
  return true;
}

bool Ostel::ReceivedByRemote(SequenceID id, ReceiveMask mask) {
  if (id == lastReceivedByRemote_) return false;
  // The pending count reaches up to outgoing_, which has not been sent, hence the strict
  // comparison. With last 5 and outgoing 9, id 8 passes at distance 3, while 9 and the older 4
  // throw.
  const bool isOnItsWay = lastReceivedByRemote_.Distance(id) < NumberOfPacketsPending();
  if (!isOnItsWay) {
    throw std::runtime_error(
        TextOf("last: ", lastReceivedByRemote_, " received:", id, " msg:Stale packet detected"));
  }
  while (lastReceivedByRemote_ != id) {
    lastReceivedByRemote_ = lastReceivedByRemote_.Next();
    delivered_[lastReceivedByRemote_.value] = mask.bits >> lastReceivedByRemote_.Distance(id) & 1;
  }
  return true;
}

// A listener that throws keeps the later reports waiting for the next packet; none is lost.
void Ostel::ReportDeliveries() {
  while (lastReported_ != lastReceivedByRemote_) {
    lastReported_ = lastReported_.Next();
    OnDeliveryInfo.Raise({delivered_[lastReported_.value], lastReported_});
  }
}

}  // namespace quellin::wire
