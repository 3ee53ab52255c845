/*
 * Writes messages once into pooled memory and later copies their bits into packets.
 * SerializeCommand and SerializeInput produce the stored form, CheckSize turns away one that
 * exceeds a given budget, and WriteMessages or WriteOrderedCommands puts it into a packet. The
 * first of these works out beforehand what fits, since its count precedes the messages; the second
 * writes one command at a time and takes back the one that doesn't fit. The layout must match what
 * MessageDeserializer reads.
 */
#include "quellin/wire/MessageSerializer.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>

#include "quellin/wire/InBitStream.h"
#include "quellin/wire/OutProtocolBitStream.h"
#include "quellin/wire/PacketFormat.h"
#include "quellin/wire/Serialize.h"
#include "quellin/wire/VarInt.h"

namespace quellin::wire {
namespace {

constexpr int kCountBits = 8;
// The greatest number that kCountBits can hold.
constexpr std::size_t kMaxCount = 255;

void CopyMessage(const SerializedEntityMessage& message, SerializerContext& ctx) {
  ctx.SetEntity(message.targetEntity);
  InBitStream source(message.octets->Octets());
  // The bit count is needed besides the octets, as the last octet may be partly filled.
  ctx.bitStream.WriteFromStream(source, static_cast<int>(message.bitCount));
}

/// How many messages from the front of the queue the packet can take.
std::size_t CountThatFits(const std::vector<SerializedEntityMessage>& queue,
                          const SerializerContext& ctx) {
  constexpr int kHeaderBits = kMessageTypeBits + kCountBits;
  // A message beyond this wouldn't fit even into an empty packet, which earns it a warning.
  const std::int64_t maxSize = ctx.FreeBitsInEmptyPacket() - kHeaderBits;
  const std::int64_t room = ctx.RemainingBitCount();
  const std::int64_t preferredRoom =
      std::int64_t{ctx.preferredMaxBitCount} - ctx.ReservedBits() - ctx.bitStream.Position();
  // The type and the count take their room before the first message does.
  std::int64_t used = ctx.SizeInBits(kHeaderBits, 2);
  std::size_t count = 0;
  for (; count < std::min(queue.size(), kMaxCount); ++count) {
    const SerializedEntityMessage& message = queue[count];
    if (message.bitCount > maxSize) {
      ctx.logger.Warning(log::Warning::SerializeMessageTooBig, {{"target", message.targetEntity},
                                                                {"sizeBits", message.bitCount},
                                                                {"maxSizeBits", maxSize}});
    }
    used += message.bitCount;
    const bool carriesSomething = ctx.hasSerializedChanges || count > 0;
    // The hard limit is room. The preferred size may be passed only by the first message of a
    // packet without changes, or a big one would wait forever: with room 8000, preferred 4000 and
    // 5000 used after the first, that message goes, and the next one stops here.
    if (used >= room || (used > preferredRoom && carriesSomething)) break;
  }
  return count;
}

}  // namespace

// Takes the worst case of everything else off the packet: 1200 octets are 9600 bits, less 72 for
// flags and frame, 192 for the floating origin, 20 for the number, and the bits of lists and tags.
// The capacity must exceed that sum, as the subtraction is unsigned.
std::uint32_t LargestMessageBitCount(std::uint32_t packetCapacity, BitTags tags) {
  constexpr int kFlagsAndFrameBits = 8 + 64, kFloatingOriginBits = 3 * 64;
  constexpr int kNumberBits = 20;  // of an ordered command, at most; more than the others' count
  // A channel, a kind of message, and the marker that ends each list.
  constexpr int kListBits = 2 * (kChannelIDBits + kMessageTypeBits);
  constexpr int kWrites = 14;  // that all these take, at most
  const int tagBits = tags == BitTags::Debug ? DebugBitsSize(kWrites) : 0;
  return 8 * packetCapacity -
         (kFlagsAndFrameBits + kFloatingOriginBits + kListBits + kNumberBits + tagBits);
}

// Takes the message and gives it back, so that a call can be wrapped around the serializing one.
SerializedEntityMessage CheckSize(SerializedEntityMessage message, std::uint32_t maxBitCount) {
  if (message.bitCount <= maxBitCount) return message;
  throw std::length_error(TextOf("it takes ", message.bitCount, " bits, and a packet has room for ",
                                 maxBitCount, ". Send less, or use a fragmented channel."));
}

MessageSerializer::MessageSerializer(const ISchemaSpecificComponentSerialize& schema,
                                     const Logger& logger)
    : schema_(schema),
      logger_(logger.With<MessageSerializer>()),
      streams_(Pool<ChunkedOutOctetStream>::Builder()
                   .WithReturnAction(&ChunkedOutOctetStream::Reset)
                   .Build()) {}

// Writes the head that ReadCommand and ReadInput expect, then whatever writeRest adds.
template <class WriteRest>
SerializedEntityMessage MessageSerializer::Serialize(const IEntityMessage& message,
                                                     MessageTarget target, BitTags tags,
                                                     WriteRest writeRest) const {
  SerializedEntityMessage serialized{message.entity, streams_.Rent()};
  OutBitStream stream(*serialized.octets, tags);
  OutProtocolBitStream fields(stream);
  fields.WriteEntity(message.entity);
  stream.WriteBits(static_cast<std::uint32_t>(target), kMessageTargetBits);
  stream.WriteBits(message.GetComponentType(), kComponentIDBits);
  writeRest(fields);
  // Brings pending bits into the octets, which outlive this writer.
  stream.Flush();
  serialized.bitCount = stream.Position();
  return serialized;
}

SerializedEntityMessage MessageSerializer::SerializeCommand(const IEntityCommand& command,
                                                            BitTags tags,
                                                            bool includeSenderClientId) const {
  return Serialize(command, command.target, tags, [&](OutProtocolBitStream& fields) {
    // The sender stands inside the metadata, so without usesMeta it is left out even if asked for.
    if (fields.WriteMask(command.usesMeta)) {
      if (fields.WriteMask(includeSenderClientId)) fields.WriteClientID(command.senderClientID);
      fields.WriteLong(command.frame);
    }
    schema_.WriteCommand(command, command.GetComponentType(), fields, logger_);
  });
}

SerializedEntityMessage MessageSerializer::SerializeInput(const InputData& input,
                                                          MessageTarget target,
                                                          BitTags tags) const {
  return Serialize(input, target, tags, [&](OutProtocolBitStream& fields) {
    fields.WriteLong(input.frame);
    schema_.WriteInput(*input.input, input.GetComponentType(), fields, logger_);
  });
}

void WriteMessages(std::vector<SerializedEntityMessage>& written, MessageType type,
                   std::vector<SerializedEntityMessage>& queue, SerializerContext& ctx) {
  ctx.StartSection(AsString(type));
  const std::size_t count = CountThatFits(queue, ctx);
  if (count > 0) {
    WriteMessageType(type, ctx);
    ctx.bitStream.WriteBits(static_cast<std::uint32_t>(count), kCountBits);
    const auto end = queue.begin() + static_cast<std::ptrdiff_t>(count);
    for (auto message = queue.begin(); message != end; ++message) CopyMessage(*message, ctx);
    // From here on the preferred size binds later lists in this packet too.
    ctx.hasSerializedChanges = true;
    std::move(queue.begin(), end, std::back_inserter(written));
    queue.erase(queue.begin(), end);
  }
  ctx.EndSection();
}

void WriteOrderedCommands(std::vector<MessageID>& written, std::span<const OrderedMessage> messages,
                          SerializerContext& ctx) {
  ctx.StartSection("OrderedCommands");
  // Reserved first, so that the marker still has room after the last command.
  const auto endOfMessages = NewEndOfMessagesReservationScope(ctx);
  OutBitStream& stream = ctx.bitStream;
  const std::uint32_t listStart = stream.Position();
  int previousID = 0;
  for (const auto& [id, message] : messages) {
    const std::uint32_t start = stream.Position();
    WriteMessageType(MessageType::Command, ctx);
    // Ids 10, 12 and 11 go out as 10, 2 and 1 with sign bits 1, 1 and 0.
    const int delta = id.Value() - previousID;
    WriteShortVarInt(stream, static_cast<std::uint16_t>(std::abs(delta)));
    stream.WriteBits(delta >= 0, 1);
    CopyMessage(*message, ctx);
    // A smaller command further back isn't tried, which keeps the order.
    if (!ctx.KeepOrRewind(start)) break;
    written.push_back(id);
    previousID = id.Value();
  }
  if (stream.Position() > listStart) WriteEndOfMessages(ctx);
  ctx.EndSection();
}

}  // namespace quellin::wire
