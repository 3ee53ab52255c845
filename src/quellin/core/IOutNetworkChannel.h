#pragma once
#include <cstdint>
#include <span>

#include "quellin/core/ChangeBuffer.h"
#include "quellin/foundation/EntityMessages.h"
#include "quellin/foundation/Vector3d.h"
#include "quellin/wire/SerializerContext.h"

namespace quellin::core {

/// One of the lines on which a client talks to its server. It queues what is to be said, writes as
/// much of it as fits into each packet, and says it again if the packet is lost.
///
/// Each packet: Serialize(), then MarkAsSent(), also when the channel wrote nothing; or
/// ClearLastSerializationResult() when the packet is not sent after all. Later, in the order of
/// sending, OnDeliveryInfo().
class IOutNetworkChannel {
 public:
  virtual ~IOutNetworkChannel() = default;

  virtual void CreateEntity(const Entity& entity, std::span<const ComponentData> data) = 0;
  virtual void UpdateComponents(const Entity& entity, std::span<const ComponentData> data) = 0;
  virtual void RemoveComponents(const Entity& entity,
                                std::span<const std::uint32_t> componentTypes) = 0;
  virtual void DestroyEntity(const Entity& entity) = 0;

  // A channel that needs a message to fit into one packet throws std::length_error for one of more
  // bits: it would hold up all behind it for good.
  static constexpr std::uint32_t kAnySize = 0xFFFFFFFF;
  virtual void PushCommand(const IEntityCommand& command, wire::BitTags tags,
                           std::uint32_t maxBitCount) = 0;
  virtual void PushInput(const InputData& input, wire::BitTags tags, std::uint32_t maxBitCount) = 0;

  /// Whether something about the entity waits or is on its way. What no packet can hold, and so
  /// would wait for ever, does not count.
  virtual bool HasChangesForEntity(const Entity& entity) const = 0;
  virtual void ClearAllChangesForEntity(const Entity& entity) = 0;

  virtual bool HasChanges() const = 0;
  /// Writes the channel's body. False when there was nothing to write, or no room.
  virtual bool Serialize(wire::SerializerContext& ctx, AbsoluteSimulationFrame packetFrame,
                         const Vector3d& floatingOrigin, bool holdOnToCommands) = 0;
  /// Returns the updates that went with the packet, for listeners to look at; may be none.
  virtual const ChangeBuffer::Updates* MarkAsSent(std::uint32_t packetID) = 0;
  virtual void ClearLastSerializationResult() = 0;
  virtual void OnDeliveryInfo(std::uint32_t packetID, bool wasDelivered) = 0;

  /// For a new connection.
  virtual void Reset() = 0;
};

}  // namespace quellin::core
