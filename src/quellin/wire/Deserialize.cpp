/*
 * Turns the bits of a packet back into channels, message types and entity updates. Fields have no
 * fixed places, so each read must take just the bits that were written, in the same order.
 * ReadWorldUpdate() drives one EntityReader through a message, and the reader carries the entity
 * index from one entity to the next. Values that make no sense, such as an index out of range, are
 * thrown as exceptions.
 */
#include "quellin/wire/Deserialize.h"

#include <stdexcept>

#include "quellin/wire/InProtocolBitStream.h"
#include "quellin/wire/PacketFormat.h"
#include "quellin/wire/VarInt.h"

namespace quellin::wire {
namespace {

/// Reads the entities of one message.
class EntityReader {
 public:
  EntityReader(AbsoluteSimulationFrame packetFrame,
               const ISchemaSpecificComponentDeserialize& schema, InBitStream& stream,
               const Logger& logger)
      : packetFrame_(packetFrame), schema_(schema), stream_(stream), logger_(logger) {}

  /// False at the end of the message.
  bool Read(IncomingEntityUpdate& update) {
    if (!ReadIndex()) return false;
    update.meta = ReadMeta();
    // For a destroyed entity neither a frame nor components follow; reading on would take bits of
    // the next entity.
    if (update.meta.IsDestroyed()) return true;
    const AbsoluteSimulationFrame frame = ReadFrame();
    if (update.meta.IsAlive()) ReadComponents(update.components, frame);
    return true;
  }

 private:
  bool ReadFlag() { return stream_.ReadBits(1) == 1; }

  bool ReadIndex() {
    const int delta = ReadShortVarInt(stream_);
    if (delta == Entity::EndOfEntities) return false;
    // Indices travel as distances from the entity before, starting at 0, with a flag for the
    // direction: 5 forward and then 3 back give 5 and 2.
    index_ += ReadFlag() ? delta : -delta;
    if (index_ < 0 || index_ > static_cast<int>(Entity::MaxRelativeID)) {
      throw std::out_of_range(TextOf("Invalid entity index: ", index_));
    }
    return true;
  }

  EntityWithMeta ReadMeta() {
    EntityWithMeta meta{.hasMeta = ReadFlag(), .operation = EntityOperation::Update};
    if (!meta.hasMeta) return meta;
    const auto version = static_cast<std::uint8_t>(stream_.ReadBits(Entity::NumVersionBits));
    meta.entityId = {static_cast<std::uint32_t>(index_), version, Entity::Relative};
    meta.hasStateAuthority = ReadFlag();
    meta.hasInputAuthority = ReadFlag();
    meta.isOrphan = ReadFlag();
    meta.lod = stream_.ReadBits(kLodBits);
    meta.operation = static_cast<EntityOperation>(stream_.ReadBits(kOperationBits));
    if (meta.IsDestroyed()) {
      meta.destroyReason = static_cast<DestroyReason>(stream_.ReadBits(kDestroyReasonBits));
    }
    return meta;
  }

  // Without the flag the entity has the packet's own frame. With it comes a distance: packet frame
  // 100 and -3 give 97. The distance -kMaxFrameDelta is kept for an invalid frame.
  AbsoluteSimulationFrame ReadFrame() {
    if (!ReadFlag()) return packetFrame_;
    const int delta = ReadShortVarIntSigned(stream_);
    if (delta == -kMaxFrameDelta) return AbsoluteSimulationFrame::Invalid;
    return packetFrame_ + delta;
  }

  void ReadComponents(DeltaComponents& components, AbsoluteSimulationFrame frame) {
    // Reads from the same stream, so the fields and the states and ids between them move one
    // position forward.
    InProtocolBitStream fields(stream_);
    for (auto left = stream_.ReadBits(kComponentCountBits); left > 0; --left) {
      const auto state = static_cast<ComponentState>(stream_.ReadBits(kComponentStateBits));
      const std::uint32_t id = stream_.ReadBits(kComponentIDBits);
      switch (state) {
        case ComponentState::Update:
          components.UpdateComponent(
              ComponentChange(schema_.ReadComponentUpdate(id, frame, fields, logger_)));
          break;
        case ComponentState::Destruct:
          components.RemoveComponent(id);
          break;
        default:
          // Nothing tells how many bits an unknown state brings with it, so what follows could not
          // be read either.
          throw std::out_of_range(TextOf("expected ComponentState ", ComponentState::Update, " or ",
                                         ComponentState::Destruct, ", received: ", state,
                                         ". The replication server might be outdated."));
      }
    }
  }

  const AbsoluteSimulationFrame packetFrame_;
  const ISchemaSpecificComponentDeserialize& schema_;
  InBitStream& stream_;
  const Logger& logger_;
  int index_ = 0;
};

}  // namespace

Vector3d ReadFloatingOrigin(InBitStream& stream) {
  return InProtocolBitStream(stream).ReadVector3d();
}

std::optional<ChannelID> ReadChannelID(InBitStream& stream) {
  const ChannelID channel(static_cast<std::uint8_t>(stream.ReadBits(kChannelIDBits)));
  if (channel == ChannelID::EndOfChannels) return {};
  return channel;
}

std::optional<MessageType> ReadMessageType(InBitStream& stream) {
  // Too few bits for another type are what is left over at the end, not a message.
  if (stream.RemainingBits() < kMessageTypeBits) return {};
  const auto type = static_cast<MessageType>(stream.ReadBits(kMessageTypeBits));
  if (type == MessageType::EndOfMessages) return {};
  return type;
}

void ReadWorldUpdate(std::vector<Rented<IncomingEntityUpdate>>& updates,
                     AbsoluteSimulationFrame packetFrame, const Vector3d& floatingOrigin,
                     const ISchemaSpecificComponentDeserialize& schema, InBitStream& stream,
                     ChannelID channel, const Logger& logger) {
  // One reader for the whole message, because each index builds on the one before.
  EntityReader reader(packetFrame, schema, stream, logger);
  for (;;) {
    auto update = IncomingEntityUpdate::New();
    // An update is added only once it is complete. When a later entity makes Read() throw, those
    // before it are already in updates.
    if (!reader.Read(*update)) return;
    update->components.Updates().floatingOrigin = floatingOrigin;
    update->channelID = channel;
    updates.push_back(std::move(update));
  }
}

}  // namespace quellin::wire
