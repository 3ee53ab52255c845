/*
 * Keeps each waiting command in one of two places: commandQueue_ while the window is full,
 * sequenceBuffer_ once it has a number. For each packet the caller runs Serialize() and then
 * either MarkAsSent() or ClearLastSerializationResult(), and reports the fate of a sent packet
 * through OnDeliveryInfo().
 */
#pragma once
#include <vector>

#include "quellin/core/IOutNetworkChannel.h"
#include "quellin/core/SendSequenceBuffer.h"
#include "quellin/core/SentCache.h"
#include "quellin/core/Stats.h"
#include "quellin/foundation/IDefinition.h"

namespace quellin::core {

/// The channel for commands that must arrive in order. It takes nothing else.
class OutOrderedNetworkChannel final : public IOutNetworkChannel {
 public:
  OutOrderedNetworkChannel(const IDefinition& schema, IStats& stats, const Logger& logger);

  // These throw.
  void CreateEntity(const Entity& entity, std::span<const ComponentData> data) override;
  void UpdateComponents(const Entity& entity, std::span<const ComponentData> data) override;
  void RemoveComponents(const Entity& entity,
                        std::span<const std::uint32_t> componentTypes) override;
  void DestroyEntity(const Entity& entity) override;
  void PushInput(const InputData& input, wire::BitTags tags, std::uint32_t maxBitCount) override;

  void PushCommand(const IEntityCommand& command, wire::BitTags tags,
                   std::uint32_t maxBitCount) override;

  /// Commands do not count.
  bool HasChangesForEntity(const Entity&) const override { return false; }
  void ClearAllChangesForEntity(const Entity&) override {}

  // Looks at both places, since a command leaves the queue as soon as it enters the window, which
  // may be before it is written.
  bool HasChanges() const override { return !commandQueue_.empty() || !sequenceBuffer_.IsEmpty(); }
  bool Serialize(wire::SerializerContext& ctx, AbsoluteSimulationFrame packetFrame,
                 const Vector3d& floatingOrigin, bool holdOnToCommands) override;
  const ChangeBuffer::Updates* MarkAsSent(std::uint32_t packetID) override;
  // The window is not told of any sending here, so for it the messages count as not sent by this
  // attempt.
  void ClearLastSerializationResult() override { written_.clear(); }
  void OnDeliveryInfo(std::uint32_t packetID, bool wasDelivered) override;
  void Reset() override;

 private:
  using MessageIDs = std::vector<wire::MessageID>;

  void FillWindow();

  IStats& stats_;
  // Must stay declared before sentCache_, which the constructor initializes from it.
  const Logger logger_;
  const wire::MessageSerializer messageSerializer_;
  std::vector<wire::SerializedEntityMessage> commandQueue_;  // for which there is no number yet
  SendSequenceBuffer sequenceBuffer_;
  // For each packet in flight, the IDs of the commands that it carried.
  SentCache<MessageIDs> sentCache_;
  MessageIDs written_;                                // by the last Serialize()
  std::vector<wire::OrderedMessage> messagesToSend_;  // scratch
};

}  // namespace quellin::core
