#pragma once
#include <vector>

#include "quellin/core/AckedEntities.h"
#include "quellin/core/IOutNetworkChannel.h"
#include "quellin/core/SendChangeBuffer.h"
#include "quellin/core/Stats.h"
#include "quellin/foundation/IDefinition.h"
#include "quellin/wire/MessageSerializer.h"

namespace quellin::core {

/// The channel for everything whose order does not matter. Creations and destructions of entities
/// go first, then commands, inputs, and last all other updates.
class OutNetworkChannel final : public IOutNetworkChannel {
 public:
  OutNetworkChannel(const IDefinition& schema, AckedEntities& ackedEntities, IStats& stats,
                    const IDateTimeProvider& clock, const Logger& logger);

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

  bool HasChanges() const override { return changeBuffer_.HasChanges(); }
  bool Serialize(wire::SerializerContext& ctx, AbsoluteSimulationFrame packetFrame,
                 const Vector3d& floatingOrigin, bool holdOnToCommands) override;
  const ChangeBuffer::Updates* MarkAsSent(std::uint32_t packetID) override;
  void ClearLastSerializationResult() override;
  void OnDeliveryInfo(std::uint32_t packetID, bool wasDelivered) override;
  void Reset() override;

 private:
  bool MayServerHave(const Entity& entity, std::uint32_t componentType) const;

  const IDefinition& schema_;
  AckedEntities& ackedEntities_;
  IStats& stats_;
  const Logger logger_;
  const wire::MessageSerializer messageSerializer_;

  SendChangeBuffer changeBuffer_;
  ChangeBufferSentCache sentCache_;

  /// What the last Serialize() wrote. The updates are still in the change buffer.
  struct Written {
    std::vector<Entity> entities;
    std::vector<wire::SerializedEntityMessage> commands, inputs;

    bool IsEmpty() const { return entities.empty() && commands.empty() && inputs.empty(); }
  };
  Written written_;
  std::vector<Entity> tooBigEntities_;  // that it passed over: no packet can hold what they have

  std::vector<EntityChange> existenceChanges_, updateChanges_;  // scratch, like the next
  std::vector<std::uint32_t> removedComponents_;
};

}  // namespace quellin::core
