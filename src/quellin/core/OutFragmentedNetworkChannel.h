#pragma once
#include <memory>
#include <vector>

#include "quellin/core/FragmentMap.h"
#include "quellin/core/IOutNetworkChannel.h"
#include "quellin/core/SentCache.h"
#include "quellin/foundation/Pool.h"
#include "quellin/wire/FragmentationSerializer.h"

namespace quellin::core {

/// Lets another channel say things that are too long for one packet. That channel writes into
/// channel packets of any length, which travel in fragments; what is lost of them is sent again. It
/// hears of the fate of each as if it had been a packet.
///
/// Old channel packets go first. One that arrives complete before an older one makes that one lost.
class OutFragmentedNetworkChannel final : public IOutNetworkChannel {
 public:
  OutFragmentedNetworkChannel(std::unique_ptr<IOutNetworkChannel> wrappedChannel,
                              const Logger& logger);

  void CreateEntity(const Entity& entity, std::span<const ComponentData> data) override;
  void UpdateComponents(const Entity& entity, std::span<const ComponentData> data) override;
  void RemoveComponents(const Entity& entity,
                        std::span<const std::uint32_t> componentTypes) override;
  void DestroyEntity(const Entity& entity) override;
  void PushCommand(const IEntityCommand& command, wire::BitTags tags,
                   std::uint32_t maxBitCount) override;
  void PushInput(const InputData& input, wire::BitTags tags, std::uint32_t maxBitCount) override;

  bool HasChangesForEntity(const Entity& entity) const override;
  void ClearAllChangesForEntity(const Entity& entity) override;

  bool HasChanges() const override;
  bool Serialize(wire::SerializerContext& ctx, AbsoluteSimulationFrame packetFrame,
                 const Vector3d& floatingOrigin, bool holdOnToCommands) override;
  const ChangeBuffer::Updates* MarkAsSent(std::uint32_t packetID) override;
  void ClearLastSerializationResult() override;
  void OnDeliveryInfo(std::uint32_t packetID, bool wasDelivered) override;
  void Reset() override;

 private:
  struct ChannelPacket {
    std::uint32_t id = 0;
    wire::ChunkedOutOctetStream data;
    FragmentMap pendingFragments;  // still to be sent
    FragmentMap ackedFragments;
    AbsoluteSimulationFrame referenceFrame;  // what the values in it count from
    Vector3d floatingOrigin;

    void ResetState();
    bool IsFullyAcked() const { return ackedFragments.IsWhole(data.Position()); }
  };
  struct SentFragments {
    std::uint32_t channelPacketID;
    wire::FragmentSection section;
  };

  bool CreateNewChannelPacket(const wire::SerializerContext& ctx,
                              AbsoluteSimulationFrame packetFrame, const Vector3d& floatingOrigin,
                              bool holdOnToCommands);
  std::uint32_t GetPreferredMaxBitCount(std::uint32_t remainingBitCount) const;
  void WarnIfVeryBig(std::uint32_t octetCount) const;
  bool SerializeChannelPacketFragments(const ChannelPacket& channelPacket,
                                       AbsoluteSimulationFrame packetFrame,
                                       const Vector3d& floatingOrigin,
                                       wire::SerializerContext& ctx);
  ChannelPacket* FindChannelPacket(std::uint32_t id) const;
  void AckCompleteChannelPacketsAndDropOlder();
  void AckOrDropChannelPacket(bool ack);

  const std::unique_ptr<IOutNetworkChannel> wrappedChannel_;
  const Logger logger_;
  const wire::FragmentationSerializer fragmentationSerializer_;
  const Pool<ChannelPacket> spareChannelPackets_;

  std::vector<Rented<ChannelPacket>> channelPackets_;  // on their way, the oldest first
  wire::ChannelPacketID nextChannelPacketID_;
  SentCache<std::vector<SentFragments>> sentCache_;

  // By the last Serialize().
  std::vector<SentFragments> written_;
  const ChangeBuffer::Updates* writtenUpdates_ = nullptr;
  std::vector<wire::FragmentSection> sections_;  // scratch
};

}  // namespace quellin::core
