#pragma once
#include <memory>
#include <span>
#include <vector>

#include "quellin/core/ChannelMap.h"
#include "quellin/core/EntityMap.h"
#include "quellin/core/IOutNetworkChannel.h"
#include "quellin/core/PacketSentDebugInfo.h"
#include "quellin/foundation/Channel.h"
#include "quellin/foundation/Signal.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::core {

/// Puts packets together out of what the channels have to say, those with low numbers first.
///
/// An entity whose state authority is given away is held: its updates are refused, and no channel
/// sends commands or inputs until all that was said about it has arrived. So the command that
/// gives it away is the last word.
class OutConnection {
 public:
  using Channels = ChannelMap<IOutNetworkChannel>;

  Signal<const PacketSentDebugInfo&> OnPacketSent;
  Signal<Entity> OnAuthorityTransferred;  // an entity is no longer held

  Vector3d floatingOrigin;  // what the positions in packets count from

  OutConnection(Channels channels, const Logger& logger) : logger_(logger.With<OutConnection>()) {
    for (auto& [id, channel] : channels) AddChannel(id, std::move(channel));
  }

  /// Before the first packet.
  void AddChannel(ChannelID id, std::unique_ptr<IOutNetworkChannel> channel) {
    AddChannelTo(channels_, id, std::move(channel));
  }

  /// Throws for one that does not exist.
  IOutNetworkChannel& GetChannel(ChannelID channel) const;

  void UpdateEntity(const Entity& entity, std::span<const ComponentData> data, ChannelID channel);
  void RemoveComponents(const Entity& entity, std::span<const std::uint32_t> componentTypes,
                        ChannelID channel);
  void ClearAllChangesForEntity(const Entity& entity);

  void HoldChangesForEntity(const Entity& entity) { heldEntities_.Add(entity); }
  bool IsEntityInAuthTransfer(const Entity& entity) const { return heldEntities_.Contains(entity); }
  /// Lets go of those about which everything has arrived.
  void UpdateHeldEntities();

  bool HasChanges() const;
  /// Also such that are on their way.
  bool HasChangesForEntity(const Entity& entity) const;
  /// Writes a packet behind its headers. When that fails, nothing is lost for the next one.
  void Serialize(wire::OutOctetStream& packet, AbsoluteSimulationFrame clientSimulationFrame,
                 wire::BitTags tags);
  /// The packet has left with this number.
  void MarkAsSent(std::uint32_t packetID, std::uint32_t octetCount);
  void OnDeliveryInfo(std::uint32_t packetID, bool wasDelivered);

  void Reset();

 private:
  void WriteChannels(wire::SerializerContext& ctx, AbsoluteSimulationFrame clientSimulationFrame);

  Channels channels_;
  const Logger logger_;
  EntitySet heldEntities_;
  std::vector<Entity> releasedEntities_;  // scratch, like the next
  PacketSentDebugInfo sentInfo_;
};

}  // namespace quellin::core
