/*
 * Each packet goes through the same steps: the listener hears its frame, the channels read their
 * parts, and then all channels are flushed until a round hands over nothing. The channels share
 * one resolver, rebuilt for each round from what still waits. A throw while reading leaves the
 * packet before the flush, though its frame has been told by then.
 */
#include "quellin/core/InConnection.h"

#include <cmath>
#include <stdexcept>

#include "quellin/wire/Deserialize.h"
#include "quellin/wire/PacketHeader.h"

namespace quellin::core {

void InConnection::SetMaximumTransmissionUnit(int mtu) {
  constexpr int kMargin = 128;
  // With an mtu of 1200, a packet counts as full from 1072 octets on.
  fullPacketOctets_ = mtu - kMargin;
}

void InConnection::ProcessIncomingPacket(wire::InOctetStream& packet) {
  const auto header = wire::PacketHeader::Deserialize(packet);
  listener_.HandleServerSimulationFrame(header.simulationFrame);
  wire::InBitStream stream = header.OpenBitStream(packet);
  const bool hasUpdates = ReadMultipleChannels(stream, header.simulationFrame);
  while (FlushChangeBuffer()) continue;  // what has been delivered may be what others waited for

  const int octetCount = static_cast<int>(packet.RemainingOctetCount());
  if (!hasUpdates && octetCount >= fullPacketOctets_) {
    logger_.Warning(log::Warning::CoreInConnectionPacketFullOfMessages);
  }
  listener_.HandlePacketReceived(octetCount);
}

bool InConnection::ReadMultipleChannels(wire::InBitStream& stream,
                                        AbsoluteSimulationFrame packetFrame) {
  const Vector3d floatingOrigin = ReadFloatingOrigin(stream);
  bool hasUpdates = false;
  while (const auto id = wire::ReadChannelID(stream)) {
    const auto channel = channels_.find(*id);
    if (channel == channels_.end()) {
      // An id comes with no length for its body, so the channels behind an unknown one cannot be
      // found.
      throw std::runtime_error(TextOf("Unexpected channelID: ", *id, " does not exist"));
    }
    hasUpdates |= channel->second->Deserialize(stream, packetFrame, floatingOrigin);
  }
  return hasUpdates;
}

Vector3d InConnection::ReadFloatingOrigin(wire::InBitStream& stream) const {
  const Vector3d origin = wire::ReadFloatingOrigin(stream);
  if (!std::isnan(origin.x) && !std::isnan(origin.y) && !std::isnan(origin.z)) return origin;
  logger_.Warning(log::Warning::CoreInConnectionFloatingOriginNaN, {{"received origin", origin}});
  return {};
}

bool InConnection::FlushChangeBuffer() {
  refsResolver_.Clear();
  // All channels show what waits before one hands anything over, so references are resolved across
  // channels.
  for (const auto& [id, channel] : channels_) channel->GetRefsInfos(refsResolver_);
  refsResolver_.Resolve(entityRegistry_);
  bool hasDelivered = false;
  for (const auto& [id, channel] : channels_) {
    hasDelivered |= channel->FlushBuffer(refsResolver_, listener_);
  }
  return hasDelivered;
}

void InConnection::Clear() {
  for (const auto& [id, channel] : channels_) channel->Clear();
}

}  // namespace quellin::core
