/*
 * Checks the text that DescribePacket makes of a packet's octets. Two helpers build the packets
 * with the real serializers: one wraps a single Oob message, the other combines entity updates,
 * commands and fragments. The tests compare the text for whole packets, cut one short, and feed
 * thousands of randomly damaged ones to the same function. The order of writes in the helpers is
 * the order on the wire, so moving a line there changes what the reader finds.
 */
#include "quellin/wire/PacketWords.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <limits>

#include "quellin/foundation/Version.h"
#include "quellin/wire/FendleHeader.h"
#include "quellin/wire/FragmentationSerializer.h"
#include "quellin/wire/MessageSerializer.h"
#include "quellin/wire/OobMessages.h"
#include "quellin/wire/OstelHeader.h"
#include "quellin/wire/PacketHeader.h"
#include "quellin/wire/Serialize.h"
#include "quellin/wire/tests/AvatarSchema.h"
#include "quellin/wire/tests/TestPacket.h"

namespace quellin::wire {
namespace {

using namespace avatars;
using testing::EndsWith;
using PacketOctets = std::vector<std::uint8_t>;

PacketOctets OobPacket(const OobMessage& message) {
  OutOctetStream stream(2048);
  // Reliability follows from the kind of message, which is why the DisconnectRequest below is
  // expected as an unreliable packet.
  OstelHeader{.isReliable = IsReliable(message), .packetID = {5}}.Serialize(stream);
  FendleHeader{FendleHeader::Mode::OobMode}.Serialize(stream);
  SerializeOobMessage(stream, message, Version::CurrentVersion);
  return {stream.Octets().begin(), stream.Octets().end()};
}

/// A packet with something in every kind of channel.
PacketOctets FullPacket(BitTags tags) {
  const AvatarSchema schema;
  const Logger logger = Log::GetLogger<AvatarSchema>();
  const MessageSerializer serializer(schema, logger);
  Say say;
  say.entity = {5, 3};
  say.text = "hello";
  say.usesMeta = true;
  say.frame = 98;

  OutgoingEntityUpdate created, destroyed;
  created.operation = EntityOperation::Create;
  for (const auto& data : {Position::New({1, 2, 3}, 100), Name::New("Ann", 101)}) {
    created.components.UpdateComponent(ComponentChange(data));
  }
  destroyed.operation = EntityOperation::Destroy;
  // Holds pointers to created and destroyed, so both must live until the writes are done. The
  // second change sets no reason, and the expected text shows BadReason for it.
  const EntityChange changes[] = {
      {{5, 3}, &created, {.version = 3, .hasStateAuthority = true, .operation = created.operation}},
      {{9, 0}, &destroyed, {.operation = destroyed.operation}}};

  // Runs twice: straight into the packet for the default channel, and into a separate body that is
  // sent as fragments. The same lines therefore appear under channel 1 and, further indented,
  // under channel packet 1.
  const auto writeMessages = [&](SerializerContext& ctx) {
    std::vector<Entity> entities;
    std::vector<SerializedEntityMessage> commands, written;
    commands.push_back(serializer.SerializeCommand(say, tags));
    WriteEntityUpdates(entities, changes, 100, schema, ctx);
    WriteMessages(written, MessageType::Command, commands, ctx);
    WriteEndOfMessages(ctx);
  };

  OutOctetStream stream(2048);
  OstelHeader{.isReliable = true, .packetID = {5}, .receivedID = {7}}.Serialize(stream);
  FendleHeader{FendleHeader::Mode::NormalMode}.Serialize(stream);
  PacketHeader{.simulationFrame = 100, .tags = tags}.Serialize(stream);
  OutBitStream bits(stream, tags);
  SerializerContext ctx(bits, logger);
  WriteFloatingOrigin({10, 0, 0}, ctx);
  WriteChannelID(ChannelID::Default, ctx);
  writeMessages(ctx);

  WriteChannelID(ChannelID::Ordered, ctx);
  const auto command = serializer.SerializeCommand(say, tags);
  const OrderedMessage ordered[] = {{MessageID(7), &command}};
  std::vector<MessageID> ids;
  WriteOrderedCommands(ids, ordered, ctx);

  WriteChannelID(ChannelID::Fragmented, ctx);
  ChunkedOutOctetStream body;
  OutBitStream bodyBits(body, tags);
  SerializerContext bodyCtx(bodyBits, logger);
  writeMessages(bodyCtx);
  // The last, partly filled octet reaches the body only with the flush, so this must come before
  // Position and Octets are used.
  bodyBits.Flush();
  const FragmentationSerializer fragments;
  // A section is a start and a length: {20, 3} reads as octets 20 to 22. The first section covers
  // the whole body, so its content can be described; the second is a piece from the middle and is
  // just listed.
  const FragmentSection all[] = {{0, body.Position()}}, later[] = {{20, 3}};
  std::vector<FragmentSection> sections;
  fragments.SerializeChannelPacketFragments(sections, {1, 31}, body.Octets(), {}, all, ctx);
  fragments.SerializeChannelPacketFragments(sections, {2, 31}, body.Octets(), {}, later, ctx);
  fragments.WriteEndOfChannelPackets(ctx);
  WriteEndOfChannels(ctx);
  bits.Flush();
  return {stream.Octets().begin(), stream.Octets().end()};
}

TEST(PacketWords, TellWhatAPacketHolds) {
  EXPECT_EQ(DescribePacket(FullPacket(BitTags::None), AvatarSchema()),
            R"(reliable packet 5, acknowledges 7 [Mask:00000000000000000000000000000000]
frame 100, counted from (10.00, 0.00, 0.00)
channel 1
  entity 5(3): Create, state authority
    component 28: (1.00, 2.00, 3.00)
    component 32: Ann
  entity 9: Destroy, BadReason
  command 6 for 5(3) to StateAuthorityOnly, from client 0 in frame 98
channel 2
  no. 7: command 6 for 5(3) to StateAuthorityOnly, from client 0 in frame 98
channel 3
  channel packet 1: octets 0 to 50, the last
    entity 5(3): Create, state authority
      component 28: (1.00, 2.00, 3.00)
      component 32: Ann
    entity 9: Destroy, BadReason
    command 6 for 5(3) to StateAuthorityOnly, from client 0 in frame 98
  channel packet 2: octets 20 to 22
)");
  // A reader that lost its place anywhere in the tagged stream would not arrive at the last
  // fragment, so comparing the end is enough.
  EXPECT_THAT(DescribePacket(FullPacket(BitTags::Debug), AvatarSchema()),
              EndsWith("channel packet 2: octets 20 to 22\n"));
  EXPECT_EQ(DescribePacket(OobPacket(DisconnectRequest{}), AvatarSchema()),
            "unreliable packet\nDisconnectRequest: [ Reason: Unknown, HasPayload: False ]\n");
}

TEST(PacketWords, TellWhereAPacketBreaksOff) {
  PacketOctets packet = FullPacket(BitTags::None);
  // The cut falls inside channel 1, where the next read wants 32 bits and 30 are left. The text
  // must keep what was read before the failure and then tell why it stops.
  packet.resize(60);
  EXPECT_THAT(DescribePacket(packet, AvatarSchema()),
              EndsWith("channel 1\n  cannot be read on: requested:32 remaining:30\n"));
}

TEST(PacketWords, RefuseATimeThatNoClockReaches) {
  OutOctetStream stream(64);
  // Writing accepts the smallest 64-bit number; it is the reader that must refuse it.
  PacketHeader{.simulationFrame = std::numeric_limits<std::int64_t>::min()}.Serialize(stream);
  InOctetStream received(stream.Octets());
  EXPECT_THROW(PacketHeader::Deserialize(received), std::out_of_range);
}

/// Changes a packet as a broken or hostile sender might.
void Mutate(PacketOctets& packet, std::mt19937& random) {
  // Gives 0 to count - 1. The max keeps a count of 0 from dividing by zero; the result is then 0.
  const auto upTo = [&](std::size_t count) { return random() % std::max<std::size_t>(count, 1); };
  // Makes one to four changes. Cutting at position 0 or erasing the last octet leaves nothing to
  // index, hence the check for an empty packet before each change.
  for (std::size_t changes = 1 + upTo(4); changes > 0 && !packet.empty(); --changes) {
    const std::size_t at = upTo(packet.size());
    switch (upTo(5)) {
      case 0:
        packet[at] ^= 1 << upTo(8);
        break;
      case 1:
        packet[at] = static_cast<std::uint8_t>(random());
        break;
      case 2:
        packet.resize(at);
        break;
      case 3:
        // Sets five octets to ones, or fewer at the end: in a packet of 10, position 8 changes
        // two.
        std::fill(packet.begin() + at, packet.begin() + std::min(at + 5, packet.size()), 0xFF);
        break;
      case 4:
        packet.erase(packet.begin() + at);
        break;
    }
  }
}

// Every run tries the same packets. FUZZ_ROUNDS=100000000 keeps it busy for hours.
TEST(PacketWords, ReadAnyOctetsWithoutHarm) {
  // The log settings are shared by the whole process, so later tests would run at level Error if
  // these were not put back at the end.
  const auto settings = Log::GetSettings();
  Log::SetSettings({.logLevel = LogLevel::Error});
  const char* const wanted = std::getenv("FUZZ_ROUNDS");
  // atol gives 0 for a text without a number, and the loop then tries nothing.
  const long rounds = wanted ? std::atol(wanted) : 20000;
  const AvatarSchema schema;
  const std::vector<PacketOctets> seeds = {
      FullPacket(BitTags::None),
      FullPacket(BitTags::Debug),
      OobPacket(ConnectRequest{{.protocolVersion = 11, .schemaId = "a", .authToken = "b"}}),
      OobPacket(ConnectResponse{ClientID(9), 20, 300, 1000, CustomPayload("x")}),
      OobPacket(ValidateConnectionResponse{ClientID(7), true, CustomPayload("x")}),
  };
  std::mt19937 random(1);
  for (long round = 0; round < rounds; ++round) {
    PacketOctets packet = seeds[random() % seeds.size()];
    Mutate(packet, random);
    // The text is not compared. The test fails when a call throws or crashes, so DescribePacket
    // has to report bad octets in its text.
    DescribePacket(packet, schema);
  }
  Log::SetSettings(settings);
}

}  // namespace
}  // namespace quellin::wire
