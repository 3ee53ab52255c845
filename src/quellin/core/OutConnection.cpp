/*
 * Hands changes to numbered channels and lets each one that has something to say write its part of
 * a packet. A packet goes through Serialize, then MarkAsSent with its number, then OnDeliveryInfo
 * once its fate is known. While an entity is held, its updates and removals are refused and the
 * channels are told to keep commands back; UpdateHeldEntities ends the hold.
 */
#include "quellin/core/OutConnection.h"

#include <algorithm>
#include <stdexcept>

#include "quellin/core/SerializerException.h"
#include "quellin/wire/PacketHeader.h"
#include "quellin/wire/Serialize.h"

namespace quellin::core {

IOutNetworkChannel& OutConnection::GetChannel(ChannelID channel) const {
  const auto found = channels_.find(channel);
  if (found == channels_.end()) {
    throw std::invalid_argument(TextOf("Channel with ID ", channel, " doesn't exist."));
  }
  return *found->second;
}

void OutConnection::UpdateEntity(const Entity& entity, std::span<const ComponentData> data,
                                 ChannelID channel) {
  // Checked before the channel is looked up, so for a held entity even an unknown channel leads to
  // a log entry and not to an exception.
  if (IsEntityInAuthTransfer(entity)) {
    logger_.Error(log::Error::CoreOutConnectionUpdateOnHeldEntity, {{"entity", entity}});
    return;
  }
  GetChannel(channel).UpdateComponents(entity, data);
}

void OutConnection::RemoveComponents(const Entity& entity,
                                     std::span<const std::uint32_t> componentTypes,
                                     ChannelID channel) {
  if (IsEntityInAuthTransfer(entity)) {
    logger_.Error(log::Error::CoreOutConnectionRemoveComponentHeldEntity, {{"entity", entity}});
    return;
  }
  GetChannel(channel).RemoveComponents(entity, componentTypes);
}

void OutConnection::ClearAllChangesForEntity(const Entity& entity) {
  for (const auto& [id, channel] : channels_) channel->ClearAllChangesForEntity(entity);
}

bool OutConnection::HasChangesForEntity(const Entity& entity) const {
  return std::ranges::any_of(
      channels_, [&](const auto& entry) { return entry.second->HasChangesForEntity(entity); });
}

void OutConnection::UpdateHeldEntities() {
  // The entities are gathered first and removed afterwards, because removing them would change the
  // set while it is being walked.
  releasedEntities_.clear();
  for (const auto& [entity, held] : heldEntities_) {
    if (!HasChangesForEntity(entity)) releasedEntities_.push_back(entity);
  }
  for (const Entity& entity : releasedEntities_) {
    // A listener may have ended the connection, and with it the hold.
    if (!heldEntities_.Remove(entity)) continue;
    ClearAllChangesForEntity(entity);  // what was too big to be sent
    // Raised after the removal, so a listener can already update the entity again.
    OnAuthorityTransferred.Raise(entity);
  }
}

bool OutConnection::HasChanges() const {
  return std::ranges::any_of(channels_,
                             [](const auto& entry) { return entry.second->HasChanges(); });
}

void OutConnection::Serialize(wire::OutOctetStream& packet,
                              AbsoluteSimulationFrame clientSimulationFrame, wire::BitTags tags) {
  wire::PacketHeader{.simulationFrame = clientSimulationFrame, .tags = tags}.Serialize(packet);
  wire::OutBitStream stream(packet, tags);
  wire::SerializerContext ctx(stream, logger_);
  try {
    WriteChannels(ctx, clientSimulationFrame);
  } catch (...) {
    // Channels before the failing one may have taken messages out of their queues. Each channel is
    // told, so that those messages go back and can leave with the next packet.
    for (const auto& [id, channel] : channels_) channel->ClearLastSerializationResult();
    RethrowWithContext(ctx);
  }
  stream.Flush();
}

void OutConnection::WriteChannels(wire::SerializerContext& ctx,
                                  AbsoluteSimulationFrame clientSimulationFrame) {
  wire::WriteFloatingOrigin(floatingOrigin, ctx);
  const auto endOfChannels = wire::NewEndOfChannelsReservationScope(ctx);
  for (const auto& [id, channel] : channels_) {
    if (!channel->HasChanges()) continue;
    // The channel's number is written before it is known whether anything of the channel fits. If
    // nothing does, the stream goes back to this place and the number is overwritten.
    const std::uint32_t start = ctx.bitStream.Position();
    wire::WriteChannelID(id, ctx);
    ctx.SetBitsRemainingInEmptyPacket();
    if (!channel->Serialize(ctx, clientSimulationFrame, floatingOrigin, !heldEntities_.IsEmpty())) {
      ctx.bitStream.Seek(start);
    }
  }
  wire::WriteEndOfChannels(ctx);
}

void OutConnection::MarkAsSent(std::uint32_t packetID, std::uint32_t octetCount) {
  sentInfo_.changesSentPerChannel.clear();
  sentInfo_.totalChanges = 0;
  sentInfo_.octetCount = static_cast<int>(octetCount);
  for (const auto& [id, channel] : channels_) {
    // Channels that wrote nothing are told the number too, since OnDeliveryInfo will later name it
    // to all of them. Null means that there are no updates to report, not that the channel was
    // silent: a fragmented one may have sent the rest of an older body.
    const ChangeBuffer::Updates* const changes = channel->MarkAsSent(packetID);
    if (!changes) continue;
    sentInfo_.changesSentPerChannel.emplace_back(id, changes);
    sentInfo_.totalChanges += static_cast<int>(changes->Count());
  }
  // The same record is filled again for the next packet, so a listener must copy what it wants to
  // keep.
  OnPacketSent.Raise(sentInfo_);
}

void OutConnection::OnDeliveryInfo(std::uint32_t packetID, bool wasDelivered) {
  for (const auto& [id, channel] : channels_) channel->OnDeliveryInfo(packetID, wasDelivered);
}

void OutConnection::Reset() {
  for (const auto& [id, channel] : channels_) channel->Reset();
  // Holds end here without OnAuthorityTransferred being raised.
  heldEntities_.Clear();
}

}  // namespace quellin::core
