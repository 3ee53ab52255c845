/*
 * Lets a wrapped channel write bodies of any length and spreads them in fragments over as many
 * packets as they need. Serialize notes the fragments it wrote, MarkAsSent files that note under
 * the packet's number, and OnDeliveryInfo turns it into acknowledged fragments or into pending
 * ones again. Two kinds of numbers are in play: those of real packets, which come from the caller,
 * and those of channel packets, which are given out here and are the only ones the wrapped channel
 * hears of.
 */
#include "quellin/core/OutFragmentedNetworkChannel.h"

#include <algorithm>
#include <utility>

#include "quellin/core/SerializerException.h"

namespace quellin::core {

// The id, reference frame and origin are left alone, as CreateNewChannelPacket sets them for each
// new body.
void OutFragmentedNetworkChannel::ChannelPacket::ResetState() {
  data.Reset();
  pendingFragments.Clear();
  ackedFragments.Clear();
}

// Members are set up in the order of their declaration: the serializer has to come before the
// first ID, which asks it for the highest number, and the logger before the cache.
OutFragmentedNetworkChannel::OutFragmentedNetworkChannel(
    std::unique_ptr<IOutNetworkChannel> wrappedChannel, const Logger& logger)
    : wrappedChannel_(std::move(wrappedChannel)),
      logger_(logger.With<OutFragmentedNetworkChannel>()),
      spareChannelPackets_(Pool<ChannelPacket>::Builder().Prefill(0).WithReusables().Build()),
      nextChannelPacketID_(1, fragmentationSerializer_.MaxChannelPacketID()),
      sentCache_(logger_) {}

void OutFragmentedNetworkChannel::CreateEntity(const Entity& entity,
                                               std::span<const ComponentData> data) {
  wrappedChannel_->CreateEntity(entity, data);
}
void OutFragmentedNetworkChannel::UpdateComponents(const Entity& entity,
                                                   std::span<const ComponentData> data) {
  wrappedChannel_->UpdateComponents(entity, data);
}
void OutFragmentedNetworkChannel::RemoveComponents(const Entity& entity,
                                                   std::span<const std::uint32_t> componentTypes) {
  wrappedChannel_->RemoveComponents(entity, componentTypes);
}
void OutFragmentedNetworkChannel::DestroyEntity(const Entity& entity) {
  wrappedChannel_->DestroyEntity(entity);
}
void OutFragmentedNetworkChannel::PushCommand(const IEntityCommand& command, wire::BitTags tags,
                                              std::uint32_t) {
  // The caller's limit is dropped, because a message may stretch over several packets here. The
  // same goes for inputs.
  wrappedChannel_->PushCommand(command, tags, kAnySize);
}
void OutFragmentedNetworkChannel::PushInput(const InputData& input, wire::BitTags tags,
                                            std::uint32_t) {
  wrappedChannel_->PushInput(input, tags, kAnySize);
}
bool OutFragmentedNetworkChannel::HasChangesForEntity(const Entity& entity) const {
  // Fragments on their way need no look of their own: the wrapped channel was told that their body
  // was sent and still waits to hear of its fate.
  return wrappedChannel_->HasChangesForEntity(entity);
}
void OutFragmentedNetworkChannel::ClearAllChangesForEntity(const Entity& entity) {
  wrappedChannel_->ClearAllChangesForEntity(entity);
}

bool OutFragmentedNetworkChannel::HasChanges() const {
  // Fragments that were sent and are not yet answered for do not count; they become pending again
  // only when their packet is lost.
  const auto isPending = [](const auto& packet) { return !packet->pendingFragments.IsEmpty(); };
  return std::ranges::any_of(channelPackets_, isPending) || wrappedChannel_->HasChanges();
}

bool OutFragmentedNetworkChannel::Serialize(wire::SerializerContext& ctx,
                                            AbsoluteSimulationFrame packetFrame,
                                            const Vector3d& floatingOrigin, bool holdOnToCommands) {
  const auto endOfList = fragmentationSerializer_.NewEndOfChannelPacketsReservationScope(ctx);
  const auto write = [&](const Rented<ChannelPacket>& packet) {
    return SerializeChannelPacketFragments(*packet, packetFrame, floatingOrigin, ctx);
  };
  // Stops at the first channel packet that does not fit whole, so that younger ones do not take
  // the room of older ones. A new body is started only when all older pending fragments are in.
  if (std::ranges::all_of(channelPackets_, write) &&
      CreateNewChannelPacket(ctx, packetFrame, floatingOrigin, holdOnToCommands)) {
    write(channelPackets_.back());
  }
  // This relies on the list being empty at the start, so each call must be followed by MarkAsSent
  // or ClearLastSerializationResult before the next one.
  if (written_.empty()) return false;
  fragmentationSerializer_.WriteEndOfChannelPackets(ctx);
  return true;
}

/// True when all that was pending has been written.
bool OutFragmentedNetworkChannel::SerializeChannelPacketFragments(
    const ChannelPacket& channelPacket, AbsoluteSimulationFrame packetFrame,
    const Vector3d& floatingOrigin, wire::SerializerContext& ctx) {
  if (channelPacket.pendingFragments.IsEmpty()) return true;
  wire::ChannelPacketReference reference;
  // The reference is given only where it differs from that of the packet. A body written at frame
  // 500 whose fragments leave in the packet of frame 503 carries the 500 along, because its values
  // count from there.
  if (channelPacket.referenceFrame != packetFrame) {
    reference.simulationFrame = channelPacket.referenceFrame;
  }
  if (channelPacket.floatingOrigin != floatingOrigin) {
    reference.floatingOrigin = channelPacket.floatingOrigin;
  }
  sections_.clear();
  const bool isComplete = fragmentationSerializer_.SerializeChannelPacketFragments(
      sections_, {channelPacket.id, fragmentationSerializer_.MaxChannelPacketID()},
      channelPacket.data.Octets(), reference, channelPacket.pendingFragments.FragmentSections(),
      ctx);
  // The fragments stay pending for now, since the packet may still fail. MarkAsSent takes them
  // off.
  for (const auto& section : sections_) written_.push_back({channelPacket.id, section});
  return isComplete;
}

bool OutFragmentedNetworkChannel::CreateNewChannelPacket(const wire::SerializerContext& ctx,
                                                         AbsoluteSimulationFrame packetFrame,
                                                         const Vector3d& floatingOrigin,
                                                         bool holdOnToCommands) {
  if (channelPackets_.size() >= fragmentationSerializer_.MaxInFlightChannelPackets() ||
      !wrappedChannel_->HasChanges()) {
    return false;
  }
  auto packet = spareChannelPackets_.Rent();
  wire::OutBitStream stream(packet->data,
                            ctx.UseDebugStreams() ? wire::BitTags::Debug : wire::BitTags::None);
  wire::SerializerContext bodyCtx(stream, ctx.logger, ctx.protocolVersion);
  // A hint that lets the body end where this packet ends, if the wrapped channel can manage that.
  bodyCtx.preferredMaxBitCount = GetPreferredMaxBitCount(ctx.RemainingBitCount());
  try {
    if (!wrappedChannel_->Serialize(bodyCtx, packetFrame, floatingOrigin, holdOnToCommands)) {
      // Nothing has been numbered or listed yet, so giving up here leaves no gap in the IDs.
      return false;
    }
  } catch (...) {
    RethrowWithContext(bodyCtx);
  }
  // Has to come before the length is read below, or the last bits could be missing from it.
  stream.Flush();

  packet->id = nextChannelPacketID_;
  // At first the whole body is pending, from octet 0 to its end.
  packet->pendingFragments.Add({0, packet->data.Position()});
  packet->referenceFrame = packetFrame;
  packet->floatingOrigin = floatingOrigin;
  WarnIfVeryBig(packet->data.Position());
  // For the wrapped channel the body is sent as soon as it is written, under its own number. If
  // the real packet fails after this, the body stays in the list with its fragments pending and
  // goes out with a later packet.
  writtenUpdates_ = wrappedChannel_->MarkAsSent(packet->id);
  nextChannelPacketID_ = nextChannelPacketID_.Next();
  channelPackets_.push_back(std::move(packet));
  return true;
}

/// The bits of the longest body that the present packet can take whole.
std::uint32_t OutFragmentedNetworkChannel::GetPreferredMaxBitCount(
    std::uint32_t remainingBitCount) const {
  const auto fits = [&](std::uint32_t octets) {
    const auto header = static_cast<std::uint32_t>(
        fragmentationSerializer_.GetHeaderSizeInBits(0, octets, true, false, false));
    return header + 8 * octets <= remainingBitCount;
  };
  // Starts from what would fit without a header and goes down until the header fits as well. If
  // 1000 bits are left and the header took 30, it would go from 125 octets to 121, as 30 + 968 is
  // within 1000, and return 968. The result is 0 when not even one octet fits.
  std::uint32_t octets = remainingBitCount / 8;
  while (octets > 0 && !fits(octets)) --octets;
  return 8 * octets;
}

void OutFragmentedNetworkChannel::WarnIfVeryBig(std::uint32_t octetCount) const {
  constexpr double kTransferRate = 24700;  // octets a second
  constexpr double kPatience = 5;          // seconds, one way
  const double seconds = octetCount / kTransferRate;
  // Up to 123500 octets pass in silence. 247000 octets take 10 seconds one way, and the warning
  // speaks of 241KB and 20 seconds, as it counts the way twice.
  if (seconds <= kPatience) return;
  logger_.Warning(
      log::Warning::CoreFragmentationVeryBigData,
      TextOf("Started transferring ", octetCount / 1024,
             "KB of data over a fragmented channel. It will take more than ",
             static_cast<int>(2 * seconds),
             " seconds for data to be fully transferred to other clients, with the assumption of "
             "default MTU, default send rate and almost no other data taking up bandwidth. Other "
             "data being sent over the fragmented channel will be on hold while this data is being "
             "transferred. Consider exploring a more suitable approach for syncing data of this "
             "size."));
}

const ChangeBuffer::Updates* OutFragmentedNetworkChannel::MarkAsSent(std::uint32_t packetID) {
  for (const auto& [id, section] : written_) {
    // Each ID must still be found here, so no delivery news may come between Serialize and this
    // call: it could end a channel packet that was just written.
    FindChannelPacket(id)->pendingFragments.Remove(section);
  }
  sentCache_.Enqueue(packetID).swap(written_);
  // The updates are handed out once, with the packet in which their body began. Packets that carry
  // only further fragments give null.
  return std::exchange(writtenUpdates_, nullptr);
}

void OutFragmentedNetworkChannel::ClearLastSerializationResult() {
  written_.clear();
  writtenUpdates_ = nullptr;
  // The bodies in the list are not touched: their fragments were never taken off as pending, so
  // forgetting the notes is enough.
  wrappedChannel_->ClearLastSerializationResult();
}

void OutFragmentedNetworkChannel::OnDeliveryInfo(std::uint32_t packetID, bool wasDelivered) {
  std::vector<SentFragments>* const sent = sentCache_.TryDequeue(packetID);
  if (!sent) {
    logger_.Error(log::Error::CoreChannelOutOrderedNetworkChannelAckNoSent);
    return;
  }
  for (const auto& [id, section] : *sent) {
    ChannelPacket* const packet = FindChannelPacket(id);
    // A channel packet that has ended in the meantime is no longer found, and news about its
    // fragments means nothing any more.
    if (packet) (wasDelivered ? packet->ackedFragments : packet->pendingFragments).Add(section);
  }
  // Left empty because MarkAsSent swaps a cache entry into written_, which has to start out empty.
  sent->clear();
  if (wasDelivered) AckCompleteChannelPacketsAndDropOlder();
}

OutFragmentedNetworkChannel::ChannelPacket* OutFragmentedNetworkChannel::FindChannelPacket(
    std::uint32_t id) const {
  const auto hasID = [&](const auto& packet) { return packet->id == id; };
  const auto found = std::ranges::find_if(channelPackets_, hasID);
  return found == channelPackets_.end() ? nullptr : found->get();
}

void OutFragmentedNetworkChannel::AckCompleteChannelPacketsAndDropOlder() {
  for (std::size_t place = 0; place < channelPackets_.size();) {
    if (!channelPackets_[place]->IsFullyAcked()) {
      ++place;
      continue;
    }
    // Each call takes away the front one, so the complete packet moves up to place 0. With three
    // in the list and the second complete, the first is reported lost, the second delivered, and
    // the search goes on with the third at place 0.
    for (; place > 0; --place) AckOrDropChannelPacket(false);
    AckOrDropChannelPacket(true);
  }
}

/// Ends the way of the oldest one.
void OutFragmentedNetworkChannel::AckOrDropChannelPacket(bool ack) {
  // Copied first, because the packet is gone from the list before the wrapped channel hears of it.
  const std::uint32_t id = channelPackets_.front()->id;
  channelPackets_.erase(channelPackets_.begin());
  wrappedChannel_->OnDeliveryInfo(id, ack);
}

void OutFragmentedNetworkChannel::Reset() {
  channelPackets_.clear();
  nextChannelPacketID_ = {1, fragmentationSerializer_.MaxChannelPacketID()};
  sentCache_.Clear();
  // Drops the pointer to the updates before the wrapped channel, which owns them, is reset.
  ClearLastSerializationResult();
  wrappedChannel_->Reset();
}

}  // namespace quellin::core
