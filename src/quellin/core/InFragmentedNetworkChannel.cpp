/*
 * Puts channel packets together from fragments that may be spread over several packets, and passes
 * each whole body to the wrapped channel. The vector of waiting packets and lastTakenID_ move
 * together: place 0 is always the number right after the last one taken. Reading and clearing
 * change both, while resolving and handing over are left to the wrapped channel.
 */
#include "quellin/core/InFragmentedNetworkChannel.h"

namespace quellin::core {

void InFragmentedNetworkChannel::ChannelPacket::ResetState() {
  data.Reset();
  fragments.Clear();
  // The length must go, or a reused packet would be measured by its old one. Frame and origin can
  // stay: the first fragment sets them before the packet can be complete.
  octetCount.reset();
}

InFragmentedNetworkChannel::InFragmentedNetworkChannel(
    std::unique_ptr<IInNetworkChannel> wrappedChannel)
    : wrappedChannel_(std::move(wrappedChannel)),
      spareChannelPackets_(Pool<ChannelPacket>::Builder().Prefill(0).WithReusables().Build()),
      lastTakenID_(fragmentationSerializer_.MaxChannelPacketID(),
                   fragmentationSerializer_.MaxChannelPacketID()) {}

bool InFragmentedNetworkChannel::Deserialize(wire::InBitStream& stream,
                                             AbsoluteSimulationFrame packetFrame,
                                             const Vector3d& floatingOrigin) {
  for (;;) {
    const auto id = fragmentationSerializer_.ReadChannelPacketID(stream);
    if (id == wire::ChannelPacketID::EndOfChannelPackets) break;
    // Fragments of an unwanted packet are read all the same, to bring the stream to the next id.
    ReadFragments(TryGetChannelPacket(id), stream, packetFrame, floatingOrigin);
  }
  return ReadCompleteChannelPackets(stream.HasTags() ? wire::BitTags::Debug : wire::BitTags::None);
}

/// None for one that has been read or given up, or lies too far ahead.
InFragmentedNetworkChannel::ChannelPacket* InFragmentedNetworkChannel::TryGetChannelPacket(
    wire::ChannelPacketID id) {
  if (!lastTakenID_.IsValidSuccessor(id)) return nullptr;
  // If 5 was taken last and 8 arrives, the distance is 3 and the place 2; 6 and 7 get empty
  // packets in front of it.
  const std::uint32_t place = lastTakenID_.Distance(id) - 1;
  while (channelPackets_.size() <= place) channelPackets_.push_back(spareChannelPackets_.Rent());
  return channelPackets_[place].get();
}

void InFragmentedNetworkChannel::ReadFragments(ChannelPacket* channelPacket,
                                               wire::InBitStream& stream,
                                               AbsoluteSimulationFrame packetFrame,
                                               const Vector3d& floatingOrigin) {
  const auto [section, isLast, reference] =
      fragmentationSerializer_.DeserializeChannelPacketFragments(
          stream, channelPacket ? &channelPacket->data : nullptr);
  if (!channelPacket) return;
  channelPacket->fragments.Add(section);
  if (isLast) channelPacket->octetCount = section.LastIndex() + 1;
  if (section.Index() == 0) {
    // Values count from the packet that carried the first fragment, unless the fragment names
    // another frame or origin. Later fragments may come with other frames, which do not matter.
    channelPacket->referenceFrame = reference.simulationFrame.value_or(packetFrame);
    channelPacket->floatingOrigin = reference.floatingOrigin.value_or(floatingOrigin);
  }
}

bool InFragmentedNetworkChannel::ReadCompleteChannelPackets(wire::BitTags tags) {
  bool hasUpdates = false;
  for (std::size_t place = 0; place < channelPackets_.size();) {
    if (!channelPackets_[place]->IsComplete()) {
      ++place;
      continue;
    }
    // With place 1 complete and 0 not, 0 is dropped and 1 is read. What was at 2 is then at 0,
    // where the search goes on.
    for (; place > 0; --place) TakeOldest();
    const auto packet = TakeOldest();
    packet->data.Seek(*packet->octetCount);
    wire::InBitStream body(packet->data.Octets(), tags);
    hasUpdates |=
        wrappedChannel_->Deserialize(body, packet->referenceFrame, packet->floatingOrigin);
  }
  return hasUpdates;
}

Rented<InFragmentedNetworkChannel::ChannelPacket> InFragmentedNetworkChannel::TakeOldest() {
  auto packet = std::move(channelPackets_.front());
  channelPackets_.erase(channelPackets_.begin());
  lastTakenID_ = lastTakenID_.Next();
  return packet;
}

void InFragmentedNetworkChannel::GetRefsInfos(RefsResolver& resolver) const {
  wrappedChannel_->GetRefsInfos(resolver);
}

bool InFragmentedNetworkChannel::FlushBuffer(const RefsResolver& resolver, IInListener& listener) {
  return wrappedChannel_->FlushBuffer(resolver, listener);
}

void InFragmentedNetworkChannel::Clear() {
  channelPackets_.clear();
  const std::uint32_t last = fragmentationSerializer_.MaxChannelPacketID();
  lastTakenID_ = {last, last};
  wrappedChannel_->Clear();
}

}  // namespace quellin::core
