/*
 * Turns the octets of a packet into indented lines of text by running the deserializers over them
 * and describing what they give. The reliability header comes first, then the mode decides between
 * an out-of-band message and a payload of channels. Each channel leads to messages, ordered
 * commands or fragments, and a channel packet that is whole is opened and read in the same way.
 * Everything is added to one text; an exception from any depth ends the reading and becomes the
 * last line.
 */
#include "quellin/wire/PacketWords.h"

#include <vector>

#include "quellin/foundation/Log.h"
#include "quellin/foundation/Version.h"
#include "quellin/wire/Deserialize.h"
#include "quellin/wire/FendleHeader.h"
#include "quellin/wire/FragmentationSerializer.h"
#include "quellin/wire/MessageDeserializer.h"
#include "quellin/wire/OobMessages.h"
#include "quellin/wire/OstelHeader.h"
#include "quellin/wire/PacketHeader.h"

namespace quellin::wire {
namespace {

class PacketReader {
 public:
  explicit PacketReader(const ISchemaSpecificComponentDeserialize& schema)
      : schema_(schema), messages_(schema, logger_) {}

  std::string Describe(std::span<const std::uint8_t> packet) {
    try {
      InOctetStream stream(packet);
      ReadHeader(stream);
      if (FendleHeader::Deserialize(stream).mode == FendleHeader::Mode::OobMode) {
        Line(ToString(DeserializeOobMessage(stream, Version::CurrentVersion)));
      } else {
        ReadPayload(stream);
      }
    } catch (const std::exception& failure) {
      // An exception within a channel skips the --depth_ on its way, so this line stands indented
      // at the level where reading stopped.
      Line("cannot be read on: ", failure);
    }
    // text_ is a member and would be copied without std::move. That leaves the reader used up, so
    // it serves for one packet.
    return std::move(text_);
  }

 private:
  template <class... Parts>
  void Line(const Parts&... parts) {
    text_.append(2 * depth_, ' ');
    (AppendText(text_, parts), ...);
    text_ += '\n';
  }

  void ReadHeader(InOctetStream& stream) {
    const auto header = OstelHeader::Deserialize(stream);
    if (!header.isReliable) return Line("unreliable packet");
    Line("reliable packet ", header.packetID.value, ", acknowledges ", header.receivedID.value, " ",
         header.receiveMask);
  }

  void ReadPayload(InOctetStream& stream) {
    const auto header = PacketHeader::Deserialize(stream);
    if (header.specialCommand != SpecialCommand::Normal) {
      // The factor travels in thousandths: 1050 is shown as 1.05. Syncing carries none and shows
      // 0.
      Line("simulation: ", header.specialCommand, ", clock speed ",
           header.clockSpeedFactorTimesThousand / 1000.);
    }
    frame_ = header.simulationFrame;
    InBitStream bits = header.OpenBitStream(stream);
    origin_ = ReadFloatingOrigin(bits);
    Line("frame ", frame_.frame, ", counted from ", origin_);
    while (const auto channel = ReadChannelID(bits)) {
      Line("channel ", *channel);
      ++depth_;
      ReadChannel(*channel, bits);
      --depth_;
    }
  }

  void ReadChannel(ChannelID channel, InBitStream& bits) {
    if (channel == ChannelID::Ordered) return ReadOrderedCommands(bits);
    if (channel == ChannelID::Default) return ReadMessages(channel, bits);
    // What is neither Ordered nor Default is read as a list of channel packet fragments,
    // FragmentedOrdered included.
    ReadFragments(channel, bits);
  }

  void ReadMessages(ChannelID channel, InBitStream& bits) {
    while (const auto type = ReadMessageType(bits)) {
      switch (*type) {
        case MessageType::EcsWorldUpdate:
          ReadEntities(channel, bits);
          break;
        case MessageType::Command:
          ReadCommands(bits);
          break;
        case MessageType::Input:
          ReadInputs(bits);
          break;
        default:
          Line("unknown message ", *type);
      }
    }
  }

  void ReadEntities(ChannelID channel, InBitStream& bits) {
    std::vector<Rented<IncomingEntityUpdate>> updates;
    ThenDescribe(
        [&] { ReadWorldUpdate(updates, frame_, origin_, schema_, bits, channel, logger_); },
        updates, [this](const auto& update) { DescribeEntity(*update); });
  }

  void ReadCommands(InBitStream& bits) {
    MessageDeserializer::Commands commands;
    ThenDescribe([&] { messages_.ReadCommands(commands, bits); }, commands,
                 [this](const auto& command) { DescribeCommand("command", *command); });
  }

  void ReadOrderedCommands(InBitStream& bits) {
    MessageDeserializer::OrderedCommands commands;
    ThenDescribe([&] { messages_.ReadOrderedCommands(commands, bits); }, commands,
                 [this](const auto& command) {
                   // The pair holds the message number first and the command second; the number
                   // goes into the text because order matters in this channel.
                   DescribeCommand(TextOf("no. ", command.first, ": command"), *command.second);
                 });
  }

  void ReadInputs(InBitStream& bits) {
    MessageDeserializer::Inputs inputs;
    ThenDescribe([&] { messages_.ReadInputs(inputs, bits); }, inputs,
                 [this](const auto& input) {
                   Line("input ", input->GetComponentType(), " for ", input->entity, " in frame ",
                        input->frame);
                 });
  }

  /// Describes what has been read, also when the rest could not be.
  template <class Read, class List, class Describe>
  static void ThenDescribe(Read read, const List& list, Describe describe) {
    // Holds the failure back until the list has been described: if the read throws after adding
    // two of five entities, both get their lines, and then the same exception goes on to Describe.
    // The list has to come by reference, as it is still empty when this method is called.
    std::exception_ptr failure;
    try {
      read();
    } catch (...) {
      failure = std::current_exception();
    }
    for (const auto& item : list) describe(item);
    if (failure) std::rethrow_exception(failure);
  }

  void DescribeEntity(const IncomingEntityUpdate& update) {
    const EntityWithMeta& meta = update.meta;
    // Flags that are not set and a level of detail of 0 add nothing to the line.
    Line("entity ", meta.entityId, ": ", meta.operation,
         meta.IsDestroyed() ? TextOf(", ", meta.destroyReason) : "",
         meta.hasStateAuthority ? ", state authority" : "",
         meta.hasInputAuthority ? ", input authority" : "", meta.isOrphan ? ", orphan" : "",
         meta.lod > 0 ? TextOf(", level of detail ", meta.lod) : "");
    ++depth_;
    for (const ComponentChange& change : update.components.Updates().SortedValues()) {
      Line("component ", change.componentSerializeType, ": ", change.data->InWords());
    }
    for (const std::uint32_t id : update.components.Destroys()) Line("component ", id, " removed");
    --depth_;
  }

  void DescribeCommand(std::string_view what, const IEntityCommand& command) {
    Line(what, " ", command.InWords(), " for ", command.entity, " to ", command.target,
         command.usesMeta
             ? TextOf(", from client ", command.senderClientID, " in frame ", command.frame)
             : "");
  }

  void ReadFragments(ChannelID channel, InBitStream& bits) {
    for (;;) {
      const ChannelPacketID id = fragments_.ReadChannelPacketID(bits);
      if (id == ChannelPacketID::EndOfChannelPackets) return;
      // A copy from before the fragments are read, since reading moves bits on. If the channel
      // packet proves to be whole, its content is read from this copy, while bits already stands
      // at the next record.
      const InBitStream record = bits;
      const auto run = fragments_.DeserializeChannelPacketFragments(bits, nullptr);
      // One past the last octet, and so the length of a run that starts at 0: index 0 and count 10
      // give 10, shown as "0 to 9".
      const std::uint32_t end = run.section.LastIndex() + 1;
      Line("channel packet ", id.Value(), ": octets ", run.section.Index(), " to ", end - 1,
           run.isLast ? ", the last" : "");
      // Pieces of a larger channel packet are not put together here, so a run is opened just when
      // it holds both the first octet and the last.
      if (run.section.Index() == 0 && run.isLast) ReadChannelPacket(channel, record, end);
    }
  }

  /// A channel packet that has come in one piece.
  void ReadChannelPacket(ChannelID channel, InBitStream record, std::uint32_t length) {
    ChunkedOutOctetStream content;
    // The second pass over the same record, this time with a stream to take the content. record is
    // passed by value, so the caller's position does not move.
    fragments_.DeserializeChannelPacketFragments(record, &content);
    content.Seek(length);
    // The content was written with the same tags as the packet around it, so the new stream takes
    // them over; otherwise tagged bits would be read as values.
    InBitStream body(content.Octets(), record.HasTags() ? BitTags::Debug : BitTags::None);
    ++depth_;
    // The channel decides the form of the content: numbered commands here, typed messages for the
    // others.
    if (channel == ChannelID::FragmentedOrdered) {
      ReadOrderedCommands(body);
    } else {
      ReadMessages(channel, body);
    }
    --depth_;
  }

  const ISchemaSpecificComponentDeserialize& schema_;
  // Must be declared before messages_, which is built with it: members are built in the order of
  // their declaration.
  const Logger logger_ = Log::GetLogger<PacketReader>();
  const MessageDeserializer messages_;
  const FragmentationSerializer fragments_;

  std::string text_;
  std::size_t depth_ = 0;
  // ReadPayload sets frame_ and origin_ before it reads the first channel, because ReadEntities
  // hands both to ReadWorldUpdate.
  AbsoluteSimulationFrame frame_;
  Vector3d origin_;
};

}  // namespace

std::string DescribePacket(std::span<const std::uint8_t> packet,
                           const ISchemaSpecificComponentDeserialize& schema) {
  return PacketReader(schema).Describe(packet);
}

}  // namespace quellin::wire
