/*
 * Checks how commands and inputs become bits, how lists of them share a packet and how they are
 * read back. A message is serialized on its own first, into octets and a bit count; WriteMessages
 * then moves messages from the queue to the written list as long as the packet has room. Ordered
 * commands take another path, with a type and a number before each one and a mark at the end.
 * Tests of the number types that go around close the file.
 */
#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"
#include "quellin/wire/Deserialize.h"
#include "quellin/wire/MessageDeserializer.h"
#include "quellin/wire/MessageSerializer.h"
#include "quellin/wire/tests/AvatarSchema.h"
#include "quellin/wire/tests/TestPacket.h"

namespace quellin::wire {
namespace {

using namespace avatars;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::ThrowsMessage;

class Messages : public testing::Test {
 protected:
  /// A command of 38 + 1 + 7 bits and the text.
  SerializedEntityMessage Serialized(const std::string& text, BitTags tags = BitTags::None) {
    Say command;
    command.entity = {5, 3};
    command.target = MessageTarget::Other;
    command.text = text;
    return serializer_.SerializeCommand(command, tags);
  }

  std::string BitsOf(const SerializedEntityMessage& message) {
    TestPacket packet;
    InBitStream source(message.octets->Octets());
    // The bit count decides how much is copied, so that unused bits in the last octet do not show
    // up in the text.
    packet.bits.WriteFromStream(source, static_cast<int>(message.bitCount));
    return packet.Text();
  }

  AvatarSchema schema_;
  Logger logger_ = Log::GetLogger<Messages>();
  MessageSerializer serializer_{schema_, logger_};
  MessageDeserializer deserializer_{schema_, logger_};
};

// entity 5 version 3, target 2, type 6
const std::string kSayHeader = Joined("0000000000000101 0011 10 0000000000000110");

TEST_F(Messages, CommandsStandOnTheWireAsAgreed) {
  EXPECT_EQ(BitsOf(Serialized("A")), kSayHeader + Joined("0  0 000001 01000001"));

  Say command;
  command.entity = {5, 3};
  command.target = MessageTarget::Other;
  command.usesMeta = true;
  command.senderClientID = ClientID(9);
  command.frame = 1;
  const std::string frame = std::string(63, '0') + "1", empty = "0000000";
  EXPECT_EQ(BitsOf(serializer_.SerializeCommand(command, BitTags::None)),
            kSayHeader + "10" + frame + empty);
  // The last argument decides whether the sender is written: the flag turns to 1 and 32 bits with
  // client 9 go in before the frame. The call above has the same sender in its command and leaves
  // it out.
  EXPECT_EQ(BitsOf(serializer_.SerializeCommand(command, BitTags::None, true)),
            kSayHeader + "11" + std::string(28, '0') + "1001" + frame + empty);

  // The header has no place for an absolute entity, so serializing one has to fail instead of
  // losing that mark.
  command.entity.isAbsolute = true;
  EXPECT_THROW(serializer_.SerializeCommand(command, BitTags::None), std::exception);
}

TEST_F(Messages, ArriveInCountedLists) {
  for (const BitTags tags : {BitTags::None, BitTags::Debug}) {
    TestPacket packet(1280, tags);
    std::vector<SerializedEntityMessage> queue, written;
    Say command;
    command.entity = {5, 3};
    command.target = MessageTarget::All;
    command.usesMeta = true;
    command.senderClientID = ClientID(9);
    command.frame = 1234;
    command.text = "hello";
    queue.push_back(serializer_.SerializeCommand(command, tags, true));
    // The second command has no meta data, which shows that the reader takes the flag anew for
    // each message of a list.
    queue.push_back(Serialized("there", tags));
    WriteMessages(written, MessageType::Command, queue, packet.ctx);
    EXPECT_THAT(written, SizeIs(2));
    EXPECT_THAT(queue, IsEmpty());

    InputData input;
    input.entity = {7, 1};
    input.frame = 99;
    const auto steer = std::make_shared<Steer>();
    steer->direction = 42;
    input.input = steer;
    queue.push_back(serializer_.SerializeInput(input, MessageTarget::StateAuthorityOnly, tags));
    // The written list is not cleared in between; the packet now holds a second list, with its own
    // type and count, right behind the first.
    WriteMessages(written, MessageType::Input, queue, packet.ctx);

    InBitStream stream = packet.Read();
    MessageDeserializer::Commands commands;
    MessageDeserializer::Inputs inputs;
    EXPECT_EQ(ReadMessageType(stream), MessageType::Command);
    deserializer_.ReadCommands(commands, stream);
    EXPECT_EQ(ReadMessageType(stream), MessageType::Input);
    deserializer_.ReadInputs(inputs, stream);
    // Both readers must have stopped exactly where their lists end, debug tags included, or bits
    // would be left over here.
    EXPECT_TRUE(stream.IsEof());

    ASSERT_THAT(commands, SizeIs(2));
    EXPECT_EQ(commands[0]->entity, (Entity{5, 3}));
    EXPECT_EQ(commands[0]->target, MessageTarget::All);
    EXPECT_TRUE(commands[0]->usesMeta);
    EXPECT_EQ(commands[0]->senderClientID, ClientID(9));
    EXPECT_EQ(commands[0]->frame, 1234);
    // The cast to a reference throws if the deserializer made another type from the type number,
    // so it checks that as well.
    EXPECT_EQ(dynamic_cast<Say&>(*commands[1]).text, "there");
    EXPECT_FALSE(commands[1]->usesMeta);
    ASSERT_THAT(inputs, SizeIs(1));
    EXPECT_EQ(inputs[0]->frame, 99);
    EXPECT_EQ(dynamic_cast<Steer&>(*inputs[0]).direction, 42);
  }
}

TEST_F(Messages, APacketTakesAsManyAsItHasRoomFor) {
  const auto taken = [&](int commands, std::uint32_t room, std::uint32_t preferred = 100000) {
    TestPacket packet(4096);
    // Fills the packet with zeros until exactly the wanted room is left. With a room of 109, 32768
    // - 109 = 32659 bits go in first.
    packet.bits.WriteBytesUnaligned(std::vector<std::uint8_t>(4096),
                                    static_cast<int>(packet.bits.RemainingBitCount() - room));
    // The preferred size counts from the start of the packet, so the filling has to be added. The
    // default of 100000 lies beyond the 32768 bits of the packet and plays no part.
    packet.ctx.preferredMaxBitCount = packet.bits.Position() + preferred;
    std::vector<SerializedEntityMessage> queue, written;
    for (int i = 0; i < commands; ++i) queue.push_back(Serialized(""));
    WriteMessages(written, MessageType::Command, queue, packet.ctx);
    EXPECT_EQ(written.size() + queue.size(), commands);
    EXPECT_EQ(packet.bits.OverflowBitCount(), 0u);
    return written.size();
  };
  // 16 bits in front, 46 for each command, and one bit must stay free.
  EXPECT_EQ(taken(3, 16 + 2 * 46 + 1), 2u);
  // 108 bits would hold both commands to the last bit, but the one that must stay free pushes the
  // second out.
  EXPECT_EQ(taken(3, 16 + 2 * 46), 1u);
  EXPECT_EQ(taken(3, 16 + 46), 0u);
  EXPECT_EQ(taken(3, 1000, 20), 1u) << "the first may pass the preferred size";
  // Room is not the limit here: 300 commands would take 16 + 300 * 46 = 13816 bits. The other 45
  // stay in the queue for a later packet.
  EXPECT_EQ(taken(300, 16000), 255u) << "the count has 8 bits";
}

TEST_F(Messages, OneThatNoPacketCanHoldStaysAndIsReported) {
  const engine::CaughtLines lines;
  std::vector<SerializedEntityMessage> queue, written;
  // 46 bits and 20 letters of 8 make 206. The packet has 160, less 16 for type and count, which
  // leaves the 144 of the report.
  queue.push_back(Serialized(std::string(20, 'x')));
  const auto write = [&](bool isMeasured) {
    TestPacket packet(20);
    // The report depends on this measure, taken while the packet is still empty. Without it the
    // message waits in the queue and no line is logged.
    if (isMeasured) packet.ctx.SetBitsRemainingInEmptyPacket();
    WriteMessages(written, MessageType::Command, queue, packet.ctx);
    EXPECT_EQ(packet.Text(), "");
  };
  write(false);
  EXPECT_THAT(lines.Texts(), IsEmpty());
  write(true);
  EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("target=5(3) sizeBits=206 maxSizeBits=144")));
  // The report does not remove the message; whoever owns the queue has to deal with it.
  EXPECT_THAT(queue, SizeIs(1));
}

TEST_F(Messages, OrderedCommandsCarryTheirNumbers) {
  const auto message = Serialized("");
  // The first number is written as a step from 0, the others as a step from the one before,
  // followed by a bit that is 1 for forward. A short step takes 5 bits in all, a wide one 20. From
  // 32767 to 0 the plain difference is written, 32767 back, and not one step around the end.
  const std::vector<OrderedMessage> messages = {
      {MessageID(7), &message}, {MessageID(32767), &message}, {MessageID(0), &message}};
  TestPacket packet;
  std::vector<MessageID> written;
  WriteOrderedCommands(written, messages, packet.ctx);
  EXPECT_THAT(written, ElementsAre(MessageID(7), MessageID(32767), MessageID(0)));
  const std::string command = BitsOf(message);
  EXPECT_EQ(packet.Text(), Joined("00010001 0 111 1" + command +                 //  7 on
                                  "00010001 110 0111111111111000 1" + command +  // 32760 on
                                  "00010001 110 0111111111111111 0" + command +  // 32767 back
                                  "11111111"));

  MessageDeserializer::OrderedCommands commands;
  InBitStream stream = packet.Read();
  // No ReadMessageType comes before this call, unlike with the counted lists: the type stands
  // before each command, and the reader goes on until it meets the eight ones.
  deserializer_.ReadOrderedCommands(commands, stream);
  ASSERT_THAT(commands, SizeIs(3));
  EXPECT_EQ(commands[1].first, MessageID(32767));
  EXPECT_EQ(commands[2].first, MessageID(0));
}

TEST_F(Messages, OrderedCommandsThatDoNotFitLeaveNothingBehind) {
  const auto message = Serialized("");  // 46 bits, behind 8 for the type and 5 for the number
  const std::vector<OrderedMessage> messages = {{MessageID(1), &message}, {MessageID(2), &message}};
  for (const auto& [octets, fitting, bits] :
       {std::tuple(16, 2, 2 * 59 + 8), {15, 1, 59 + 8}, {8, 0, 0}}) {
    // One command takes 8 + 5 + 46 = 59 bits and the end 8 more. 16 octets hold the 126 bits for
    // two, 15 octets only the 67 for one. In 8 octets a command would fit, but not with its end,
    // so the packet stays empty.
    TestPacket packet(octets);
    std::vector<MessageID> written;
    WriteOrderedCommands(written, messages, packet.ctx);
    EXPECT_THAT(written, SizeIs(fitting));
    EXPECT_EQ(packet.bits.Position(), static_cast<std::uint32_t>(bits));
  }
}

TEST_F(Messages, AnOrderedChannelHoldsNothingButCommandsWithValidNumbers) {
  const auto read = [&](const std::string& groups) {
    TestPacket packet;
    for (const char bit : Joined(groups)) packet.bits.WriteBits(bit - '0', 1);
    InBitStream stream = packet.Read();
    MessageDeserializer::OrderedCommands commands;
    deserializer_.ReadOrderedCommands(commands, stream);
  };
  EXPECT_THAT([&] { read("00010011"); },
              ThrowsMessage<std::runtime_error>("Unexpected message type 'Input'"));
  // The number is one step back from the starting 0. It gives -1 and must be refused, not taken
  // around to 32767.
  EXPECT_THAT([&] { read("00010001 0 001 0"); },
              ThrowsMessage<std::invalid_argument>("Invalid MessageID: -1"));
}

TEST(SequenceNumbers, GoAround) {
  EXPECT_EQ(MessageID(32767).Next(), MessageID(0));
  // 7 steps lead to 32767, one more to 0 and 5 more to 5.
  EXPECT_EQ(MessageID(32760).Distance(MessageID(5)), 13);
  EXPECT_THROW(MessageID(32768), std::invalid_argument);

  const auto id = [](std::uint32_t value) { return ChannelPacketID(value, 31); };
  EXPECT_EQ(id(31).Next(), id(1)) << "0 is none";
  EXPECT_EQ(id(0).Next(), id(1));
  // As 0 is left out, the way is 31, 1, 2.
  EXPECT_EQ(id(30).Distance(id(2)), 3u);
  // Up to 15 steps ahead count as a successor, just under half of the 31 numbers. From 31, number
  // 15 is 15 steps away and 16 is one too many.
  EXPECT_TRUE(id(31).IsValidSuccessor(id(15)));
  EXPECT_FALSE(id(31).IsValidSuccessor(id(16)));
  EXPECT_FALSE(id(4).IsValidSuccessor(id(4)));
  EXPECT_THROW(id(32), std::invalid_argument);
}

}  // namespace
}  // namespace quellin::wire
