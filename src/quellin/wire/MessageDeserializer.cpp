/*
 * Decodes commands and inputs by reading a common head of entity, target and component type, and
 * then letting the schema read the fields that belong to that type. Unordered lists start with a
 * count, while an ordered list runs until ReadMessageType yields nothing. The readers share the
 * stream's position, so a head field read out of turn would shift everything behind it.
 */
#include "quellin/wire/MessageDeserializer.h"

#include <stdexcept>

#include "quellin/wire/Deserialize.h"
#include "quellin/wire/InProtocolBitStream.h"
#include "quellin/wire/PacketFormat.h"
#include "quellin/wire/ReceivedFrame.h"
#include "quellin/wire/VarInt.h"

namespace quellin::wire {

void MessageDeserializer::ReadCommands(Commands& commands, InBitStream& stream) const {
  // One octet holds the count, so at most 255 follow.
  for (int left = stream.ReadUint8(); left > 0; --left) commands.push_back(ReadCommand(stream));
}

void MessageDeserializer::ReadInputs(Inputs& inputs, InBitStream& stream) const {
  for (int left = stream.ReadUint8(); left > 0; --left) inputs.push_back(ReadInput(stream));
}

void MessageDeserializer::ReadOrderedCommands(OrderedCommands& commands,
                                              InBitStream& stream) const {
  int id = 0;
  while (const auto type = ReadMessageType(stream)) {
    if (type != MessageType::Command) {
      throw std::runtime_error(TextOf("Unexpected message type '", *type, "'"));
    }
    const int delta = ReadShortVarInt(stream);
    // Ids come as steps from the previous one, starting at 0, with a sign bit behind the size:
    // steps +10, +2 and -1 give 10, 12 and 11.
    id += stream.ReadBits(1) == 1 ? delta : -delta;
    const MessageID checked(id);
    commands.emplace_back(checked, ReadCommand(stream));
  }
}

std::shared_ptr<IEntityCommand> MessageDeserializer::ReadCommand(InBitStream& stream) const {
  InProtocolBitStream fields(stream);
  const Entity entity = fields.ReadEntity();
  const auto target = static_cast<MessageTarget>(stream.ReadBits(kMessageTargetBits));
  const std::uint32_t type = stream.ReadBits(kComponentIDBits);
  const bool hasMeta = fields.ReadMask();
  // Kept aside, because the command exists only once the schema has read its fields, which lie
  // behind these.
  ClientID sender;
  std::int64_t frame = 0;
  if (hasMeta) {
    if (fields.ReadMask()) sender = fields.ReadClientID();
    frame = ReceivedFrame(fields.ReadLong());
  }
  auto command = schema_.ReadCommand(type, entity, target, fields, logger_);
  if (hasMeta) {
    command->usesMeta = true;
    command->senderClientID = sender;
    command->frame = frame;
  }
  return command;
}

std::shared_ptr<IEntityInput> MessageDeserializer::ReadInput(InBitStream& stream) const {
  InProtocolBitStream fields(stream);
  const Entity entity = fields.ReadEntity();
  const auto target = static_cast<MessageTarget>(stream.ReadBits(kMessageTargetBits));
  const std::uint32_t type = stream.ReadBits(kComponentIDBits);
  const auto frame = ReceivedFrame(fields.ReadLong());
  auto input = schema_.ReadInput(type, entity, frame, fields, logger_);
  // The schema's ReadInput isn't given the target, so it is set here.
  input->routing = target;
  return input;
}

}  // namespace quellin::wire
