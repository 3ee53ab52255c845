/*
 * Writes the parts of a packet's body into the context's bit stream: floating origin, channel ids,
 * message types, entity updates and the marks that end each list. Callers reserve room for an end
 * mark before they fill the list, then write the mark. A full stream does not throw by itself, so
 * markers check for overflow afterwards, while entities are tried one at a time and taken back if
 * they do not fit. EntityWriter keeps the index from which the next entity is counted, and so has
 * to learn which tries stayed.
 */
#include "quellin/wire/Serialize.h"

#include <algorithm>
#include <stdexcept>

#include "quellin/wire/OutProtocolBitStream.h"
#include "quellin/wire/PacketFormat.h"
#include "quellin/wire/VarInt.h"

namespace quellin::wire {
namespace {

// Where the protocol knows no channel ids, the functions for channels write nothing and reserve 0
// bits.
bool HasChannels(const SerializerContext& ctx) {
  return ctx.protocolVersion >= Version::VersionIncludesChannelID;
}

void CheckNothingLost(const SerializerContext& ctx, const char* failure) {
  if (ctx.bitStream.OverflowBitCount() > 0) throw std::runtime_error(failure);
}

/// The size of what was written from `start` on, also if it did not fit.
std::uint32_t BitsTaken(const OutBitStream& stream, std::uint32_t start) {
  // Position() does not include what ran over, so the room left and the overflow are added: from
  // 900 to 990 with 10 bits remaining and an overflow of 25, the size is 90 + 10 + 25 = 125.
  const std::uint32_t written = stream.Position() - start;
  const std::uint32_t overflow = stream.OverflowBitCount();
  return overflow > 0 ? written + stream.RemainingBitCount() + overflow : written;
}

/// True for an entity that has just been tried, and that no packet can hold.
bool WarnIfTooBig(const Entity& entity, std::int64_t size, const SerializerContext& ctx) {
  const std::int64_t maxSize = ctx.FreeBitsInEmptyPacket() - ctx.SizeInBits(kMessageTypeBits);
  // An entity may fail just because others came before it. With a maximum of 8000 bits, one of 500
  // can wait for the next packet, while one of 9000 gets the warning.
  if (!ctx.IsStreamFull() || size <= maxSize) return false;
  ctx.logger.Warning(log::Warning::SerializeEntityTooBig,
                     {{"entity", entity}, {"entitySizeBits", size}, {"maxSizeBits", maxSize}});
  return true;
}

/// Writes the entities of one message.
class EntityWriter {
 public:
  EntityWriter(AbsoluteSimulationFrame packetFrame, const ISchemaSpecificComponentSerialize& schema,
               SerializerContext& ctx)
      : packetFrame_(packetFrame), schema_(schema), ctx_(ctx), stream_(ctx.bitStream) {}

  void Write(const EntityChange& change) {
    if (change.update->operation == EntityOperation::Unknown) {
      ctx_.logger.Error(log::Error::SerializeInvalidEntityOperation,
                        {{"entity", change.id}, {"operation", change.update->operation}});
      return;
    }
    WriteIndex(change.id);
    WriteMeta(change.meta);
    // A destroyed entity has a reason in place of components; a reader tells the two apart by the
    // operation in the meta, which therefore goes first.
    if (change.update->IsDestroy()) {
      stream_.WriteBits(static_cast<std::uint32_t>(change.meta.destroyReason), kDestroyReasonBits);
    } else {
      WriteComponents(change.update->components);
    }
  }

  /// What was written last stays in the packet: the next index counts from it.
  void Keep() { lastIndex_ = triedIndex_; }

  void WriteEnd() { WriteShortVarInt(stream_, Entity::EndOfEntities); }

 private:
  void WriteIndex(const Entity& entity) {
    entity.AssertRelative();
    // Signed, as indices need not rise: 7 after 10 is written as distance 3 and a sign bit of 0.
    // The first entity of a message counts from 0.
    const int delta = static_cast<int>(entity.index) - static_cast<int>(lastIndex_);
    WriteShortVarInt(stream_, static_cast<std::uint16_t>(std::abs(delta)));
    stream_.WriteBits(delta >= 0, 1);
    // Merely noted here. If 12 was kept and 20 is then taken back, a following 15 must count 3
    // from 12, as a reader never sees the 20.
    triedIndex_ = entity.index;
  }

  void WriteMeta(const SerializedMeta& meta) {
    stream_.WriteBits(1, 1);  // it is there
    // Brought below MaxVersions first, so that the number fits its field.
    stream_.WriteBits(meta.version % Entity::MaxVersions, Entity::NumVersionBits);
    stream_.WriteBits(meta.hasStateAuthority, 1);
    stream_.WriteBits(meta.hasInputAuthority, 1);
    stream_.WriteBits(meta.isOrphan, 1);
    stream_.WriteBits(meta.lod, kLodBits);
    stream_.WriteBits(static_cast<std::uint32_t>(meta.operation), kOperationBits);
  }

  void WriteComponents(const DeltaComponents& components) {
    const AbsoluteSimulationFrame frame = MinSimulationFrame(components);
    const bool isFrameValid = WriteFrame(frame);
    stream_.WriteBits(static_cast<std::uint32_t>(components.Count()), kComponentCountBits);

    // Works on the same stream, so component fields follow their ids without a gap.
    OutProtocolBitStream fields(stream_);
    for (const ComponentChange& change : components.Updates().SortedValues()) {
      WriteComponentID(ComponentState::Update, change.componentSerializeType);
      schema_.WriteComponentUpdate(*change.data, change.componentSerializeType, isFrameValid, frame,
                                   fields, ctx_.logger);
    }
    for (const std::uint32_t id : components.Destroys()) {
      WriteComponentID(ComponentState::Destruct, id);
    }
  }

  void WriteComponentID(ComponentState state, std::uint32_t id) {
    ctx_.componentId = id;
    stream_.WriteBits(static_cast<std::uint32_t>(state), kComponentStateBits);
    stream_.WriteBits(id, kComponentIDBits);
  }

  /// The frame from which the components count theirs.
  AbsoluteSimulationFrame MinSimulationFrame(const DeltaComponents& components) const {
    std::optional<AbsoluteSimulationFrame> earliest;
    for (const ComponentChange& change : components.Updates().SortedValues()) {
      const auto frame = change.data->GetMinSimulationFrame();
      if (!frame) continue;
      if (*frame == 0) {
        ctx_.logger.Error(log::Error::SerializeSimulationFrameZero,
                          {{"component", change.componentSerializeType}});
      }
      // Components without a frame do not count. With frames 98 and 95 the result is 95; if none
      // has a frame, it is the packet's own, which costs a single bit in WriteFrame.
      earliest = earliest ? std::min(*earliest, *frame) : *frame;
    }
    return earliest.value_or(packetFrame_);
  }

  /// False for a frame that lies too far back to be told.
  bool WriteFrame(AbsoluteSimulationFrame frame) {
    // A frame of 990 in packet 1000 gives -10: a set bit, then the number. For 700 the distance of
    // -300 is cut to -255 and the result is false, which WriteComponentUpdate is told. Frame 0 is
    // written as no distance at all.
    const std::int64_t delta = frame == 0 ? 0 : frame - packetFrame_;
    stream_.WriteBits(delta != 0, 1);
    if (delta != 0) {
      const auto told = std::clamp<std::int64_t>(delta, -kMaxFrameDelta, kMaxFrameDelta);
      WriteShortVarIntSigned(stream_, static_cast<std::int16_t>(told));
    }
    return delta >= -kMaxFrameDelta;
  }

  const AbsoluteSimulationFrame packetFrame_;
  const ISchemaSpecificComponentSerialize& schema_;
  SerializerContext& ctx_;
  OutBitStream& stream_;
  std::uint32_t lastIndex_ = 0, triedIndex_ = 0;
};

}  // namespace

void WriteFloatingOrigin(const Vector3d& floatingOrigin, SerializerContext& ctx) {
  ctx.StartSection("FloatOrigin");
  OutProtocolBitStream(ctx.bitStream).WriteVector3d(floatingOrigin);
  ctx.EndSection();
}

SerializerContext::ReservationScope NewEndOfChannelsReservationScope(SerializerContext& ctx) {
  // The scope has to be held while channels are written, so that they leave room for the end mark.
  return ctx.NewReservationScope(HasChannels(ctx) ? ctx.SizeInBits(kChannelIDBits) : 0);
}

void WriteChannelID(ChannelID channel, SerializerContext& ctx) {
  if (!HasChannels(ctx)) return;
  if (!channel.IsValid()) {
    throw std::invalid_argument(TextOf("Invalid ChannelID ", channel, ", only channels ",
                                       ChannelID::MinValue, "-", ChannelID::MaxValue,
                                       " are supported"));
  }
  ctx.bitStream.WriteBits(channel.value, kChannelIDBits);
  CheckNothingLost(ctx, "Failed to write ChannelID, not enough space left");
}

void WriteEndOfChannels(SerializerContext& ctx) {
  if (!HasChannels(ctx)) return;
  ctx.bitStream.WriteBits(ChannelID::EndOfChannels.value, kChannelIDBits);
  CheckNothingLost(ctx, "Failed to write EndOfChannels, not enough space left");
}

SerializerContext::ReservationScope NewEndOfMessagesReservationScope(SerializerContext& ctx) {
  return ctx.NewReservationScope(ctx.SizeInBits(kMessageTypeBits));
}

// Does not look for overflow itself: WriteEndOfMessages throws on it, and WriteEntityUpdates takes
// the message back.
void WriteMessageType(MessageType type, SerializerContext& ctx) {
  ctx.bitStream.WriteBits(static_cast<std::uint32_t>(type), kMessageTypeBits);
}

void WriteEndOfMessages(SerializerContext& ctx) {
  WriteMessageType(MessageType::EndOfMessages, ctx);
  CheckNothingLost(ctx, "Failed to write EndOfMessages, not enough space left for marker");
}

void WriteEntityUpdates(std::vector<Entity>& writtenEntities, std::span<const EntityChange> changes,
                        AbsoluteSimulationFrame packetFrame,
                        const ISchemaSpecificComponentSerialize& schema, SerializerContext& ctx,
                        std::vector<Entity>* tooBigEntities) {
  // No changes, no message: not even its type is written.
  if (changes.empty()) return;
  OutBitStream& stream = ctx.bitStream;
  const std::uint32_t messageStart = stream.Position();
  ctx.StartSection("EcsWorldUpdate");
  WriteMessageType(MessageType::EcsWorldUpdate, ctx);
  // Held to the end of the function, so that the entities leave room for what WriteEnd() writes:
  // two pieces of three bits.
  const auto endOfEntities =
      ctx.NewReservationScope(ctx.SizeInBits(kEndOfEntitiesBits, kEndOfEntitiesBits));
  if (ctx.IsStreamFull()) {
    // Not even the head of the message fits, so nothing of it may stay behind.
    stream.Seek(messageStart);
    return ctx.EndSection();
  }

  EntityWriter writer(packetFrame, schema, ctx);
  const std::uint32_t listStart = stream.Position();
  bool hasPassedOver = false;
  for (const EntityChange& change : changes) {
    ctx.SetEntity(change.id);
    const std::uint32_t start = stream.Position();
    writer.Write(change);
    // The size has to be taken before KeepOrRewind, which may put the stream back to start and
    // with it lose the measure of what was tried.
    const bool neverFits = WarnIfTooBig(change.id, BitsTaken(stream, start), ctx);
    hasPassedOver |= neverFits;
    if (neverFits && tooBigEntities) tooBigEntities->push_back(change.id);
    if (ctx.KeepOrRewind(start)) {
      writer.Keep();
      // Added after the entity is sure to stay, so the caller can take the list as what this
      // packet holds.
      writtenEntities.push_back(change.id);
    } else if (!neverFits) {
      // An entity that would fit an empty packet ends the list, and smaller ones after it are not
      // tried, so none overtakes it. One that never fits is passed over instead, or it would hold
      // up all behind it.
      break;
    }
  }
  if (hasPassedOver && stream.Position() == listStart) {
    stream.Seek(messageStart);  // or an empty list would take room in every packet from now on
  } else {
    writer.WriteEnd();
  }
  ctx.EndSection();
}

}  // namespace quellin::wire
