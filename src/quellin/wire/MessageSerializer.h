#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "quellin/foundation/EntityMessages.h"
#include "quellin/foundation/IDefinition.h"
#include "quellin/foundation/Pool.h"
#include "quellin/wire/OutOctetStream.h"
#include "quellin/wire/SequenceNumbers.h"
#include "quellin/wire/SerializerContext.h"

namespace quellin::wire {

/// A command or input as it stands in packets, written once and copied into each that carries it.
struct SerializedEntityMessage {
  Entity targetEntity;
  Rented<ChunkedOutOctetStream> octets;
  std::uint32_t bitCount = 0;
};

/// The most bits of a command or input that is sure to fit into a packet by itself, in any channel,
/// when that has so many octets behind the connection's headers.
std::uint32_t LargestMessageBitCount(std::uint32_t packetCapacity, BitTags tags);

/// Throws std::length_error for a message of more bits than that.
SerializedEntityMessage CheckSize(SerializedEntityMessage message, std::uint32_t maxBitCount);

/// Writes commands and inputs into memory of their own, before there is a packet for them.
class MessageSerializer {
 public:
  MessageSerializer(const ISchemaSpecificComponentSerialize& schema, const Logger& logger);

  SerializedEntityMessage SerializeCommand(const IEntityCommand& command, BitTags tags,
                                           bool includeSenderClientId = false) const;
  SerializedEntityMessage SerializeInput(const InputData& input, MessageTarget target,
                                         BitTags tags) const;

 private:
  template <class WriteRest>
  SerializedEntityMessage Serialize(const IEntityMessage& message, MessageTarget target,
                                    BitTags tags, WriteRest writeRest) const;

  const ISchemaSpecificComponentSerialize& schema_;
  Logger logger_;
  Pool<ChunkedOutOctetStream> streams_;
};

/// Moves messages from the front of the queue into the packet, as many as it has room for, and then
/// to the end of the list of those written.
void WriteMessages(std::vector<SerializedEntityMessage>& written, MessageType type,
                   std::vector<SerializedEntityMessage>& queue, SerializerContext& ctx);

/// A command of an ordered channel, which keeps it until it has arrived.
struct OrderedMessage {
  MessageID id;
  const SerializedEntityMessage* message;
};

/// Writes as many commands as the packet has room for, with the end of messages behind them, and
/// adds their ids to the list. When none fits, nothing is written.
void WriteOrderedCommands(std::vector<MessageID>& written, std::span<const OrderedMessage> messages,
                          SerializerContext& ctx);

}  // namespace quellin::wire
