/*
 * Serializes entity changes into packets and reads them back, pinning down the wire format bit by
 * bit. Changes collects the updates and writes them as one message, and ReadFrom expects a packet
 * that holds just such a message. Around these two, the tests check the packet header, the room
 * reserved for closing markers, what happens when a packet is too small, and the refusal of
 * malformed input. The bit strings are grouped by field, and Joined makes them comparable with the
 * text of a packet.
 */
#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"
#include "quellin/wire/Deserialize.h"
#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/PacketHeader.h"
#include "quellin/wire/Serialize.h"
#include "quellin/wire/tests/AvatarSchema.h"
#include "quellin/wire/tests/TestPacket.h"

namespace quellin::wire {
namespace {

using namespace avatars;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::ThrowsMessage;

// The frame that both writer and reader take as the packet's own; frames of entities travel as
// distances from it.
constexpr std::int64_t kFrame = 1000;

/// The changes of some entities, to be written into one message.
class Changes {
 public:
  OutgoingEntityUpdate& Add(std::uint32_t index, EntityOperation operation,
                            std::vector<ComponentData> components = {}) {
    updates_.push_back(OutgoingEntityUpdate::New());
    OutgoingEntityUpdate& update = *updates_.back();
    update.operation = operation;
    for (const auto& data : components) update.components.UpdateComponent(ComponentChange(data));
    // The change only points at the update, so the handle in updates_ has to stay rented until
    // WriteInto is done. The version 3 stands both in the entity and in its meta.
    changes_.push_back({{index, 3}, &update, {.version = 3, .operation = operation}});
    return update;
  }
  // Gives access to the meta, which lies in the change and not in the update that Add returns. The
  // reference holds only until the next Add, which may move the vector.
  EntityChange& Last() { return changes_.back(); }

  std::vector<std::uint32_t> WriteInto(TestPacket& packet) const {
    std::vector<Entity> written;
    WriteEntityUpdates(written, changes_, kFrame, AvatarSchema(), packet.ctx);
    std::vector<std::uint32_t> indices;
    for (const Entity& entity : written) indices.push_back(entity.index);
    return indices;
  }

 private:
  std::vector<Rented<OutgoingEntityUpdate>> updates_;
  std::vector<EntityChange> changes_;
};

std::vector<Rented<IncomingEntityUpdate>> ReadFrom(TestPacket& packet) {
  std::vector<Rented<IncomingEntityUpdate>> updates;
  InBitStream stream = packet.Read();
  // The type has to be taken off first, because ReadWorldUpdate begins with the entities behind
  // it.
  EXPECT_EQ(ReadMessageType(stream), MessageType::EcsWorldUpdate);
  ReadWorldUpdate(updates, kFrame, {1, 2, 3}, AvatarSchema(), stream, ChannelID::Default,
                  packet.logger);
  // Nothing may be left over, so a reader that stops too early fails here even if its updates look
  // right.
  EXPECT_TRUE(stream.IsEof());
  return updates;
}

TEST(PacketHeader, StandsOnTheWireAsAgreed) {
  OutOctetStream out(32);
  // The frame takes eight octets, lowest first: 0x0102 becomes 2, 1 and six zeros. Tags change
  // only the first octet, from 0x20 to 0x28.
  PacketHeader{.simulationFrame = 0x0102}.Serialize(out);
  PacketHeader{.simulationFrame = 1, .tags = BitTags::Debug}.Serialize(out);
  EXPECT_THAT(out.Octets(),
              ElementsAre(0x20, 2, 1, 0, 0, 0, 0, 0, 0, 0x28, 1, 0, 0, 0, 0, 0, 0, 0));

  // Adds frame -1 and one octet of content to the given start of a header. Finding 0xAB afterwards
  // shows that the header used up exactly its own octets, whichever optional fields it had.
  const auto read = [](std::vector<std::uint8_t> octets) {
    octets.insert(octets.end(), {0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xAB});
    InOctetStream in(octets);
    const auto header = PacketHeader::Deserialize(in);
    EXPECT_EQ(header.simulationFrame, -1);
    EXPECT_EQ(header.OpenBitStream(in).ReadRawBits(8), 0xABu);
    return std::tuple(header.specialCommand, header.clockSpeedFactorTimesThousand, header.tags);
  };
  EXPECT_EQ(read({0x20}), std::tuple(SpecialCommand::Normal, 1000, BitTags::None));
  EXPECT_EQ(read({0x28}), std::tuple(SpecialCommand::Normal, 1000, BitTags::Debug));
  // A reset carries a clock speed, lowest octet first: 0xE8 + 3 * 256 = 1000. Syncing carries none
  // and reads as 0, while a normal header reads as 1000 without carrying any.
  EXPECT_EQ(read({0x81, 0xE8, 3, 0x20}), std::tuple(SpecialCommand::Reset, 1000, BitTags::None));
  EXPECT_EQ(read({0x82, 0x20}), std::tuple(SpecialCommand::Syncing, 0, BitTags::None));
  EXPECT_EQ(read({0x83, 0xDC, 5, 0x20}), std::tuple(SpecialCommand::Synced, 1500, BitTags::None));
  EXPECT_THROW(read({0x40}), std::runtime_error);
  EXPECT_THROW(read({0x00}), std::runtime_error);
}

TEST(SerializerContext, KeepsReservedBitsFree) {
  TestPacket packet(2);
  // Of 16 bits 3 are left, and with 2 reserved only 1 is free. Writing 2 more leaves a single bit,
  // less than the reservation, which counts as 0 and not as a negative number. Once the scope
  // ends, that bit is free again.
  packet.bits.WriteBits(0, 13);
  {
    const auto two = packet.ctx.NewReservationScope(2);
    EXPECT_EQ(packet.ctx.RemainingBitCount(), 1u);
    EXPECT_FALSE(packet.ctx.IsStreamFull());
    packet.bits.WriteBits(0, 2);
    EXPECT_EQ(packet.ctx.RemainingBitCount(), 0u);
    EXPECT_TRUE(packet.ctx.IsStreamFull());
  }
  EXPECT_FALSE(packet.ctx.IsStreamFull());
}

TEST(Serialize, APacketStandsOnTheWireAsAgreed) {
  TestPacket packet;
  WriteFloatingOrigin({-2, 0, 0}, packet.ctx);
  {
    // Room for both closing markers is set aside before the content that could use it up, and the
    // scopes last until the markers are written.
    const auto endOfChannels = NewEndOfChannelsReservationScope(packet.ctx);
    WriteChannelID(ChannelID::Default, packet.ctx);
    const auto endOfMessages = NewEndOfMessagesReservationScope(packet.ctx);
    Changes changes;
    // Indices are written as distances from the entity before, starting at 0, so 5, 3 and 40
    // become 5 on, 2 back and 37 on. The order of the changes therefore shapes the bits.
    changes.Add(5, EntityOperation::Update, {Name::New("A", kFrame)});
    changes.Last().meta.hasStateAuthority = true;
    changes.Add(3, EntityOperation::Create).components.RemoveComponent(34);
    changes.Last().meta.lod = 9;
    changes.Add(40, EntityOperation::Destroy);
    changes.Last().meta.destroyReason = DestroyReason::ClientDestroy;
    EXPECT_THAT(changes.WriteInto(packet), ElementsAre(5, 3, 40));
    WriteEndOfMessages(packet.ctx);
    WriteEndOfChannels(packet.ctx);
  }
  const std::string zeros(64, '0');
  EXPECT_EQ(packet.Text(),
            Joined("11" + zeros.substr(2) + zeros + zeros +  // the origin
                   "0001 00001000"                           // channel 1, entity updates
                   // 5 on; meta: version 3, state authority, lod 0, update
                   "0 101 1  1 0011 1 0 0 0000 10"
                   // the packet's frame; 1 component: update of 32
                   "0 00001  10 0000000000100000"
                   // not stopped, there it is, no frames later, 1 octet: A
                   "0 1 0  0 000001 01000001"
                   // 2 back; meta: version 3, lod 9, create; 1 component: end of 34
                   "0 010 0  1 0011 0 0 0 1001 01  0 00001  11 0000000000100010"
                   // 37 on; meta: version 3, destroy, by the client
                   "10 00100101 1  1 0011 0 0 0 0000 11 001"
                   // the ends of entities, messages and channels
                   "111 11111111 1111"));

  InBitStream stream = packet.Read();
  EXPECT_EQ(ReadFloatingOrigin(stream), (Vector3d{-2, 0, 0}));
  EXPECT_EQ(ReadChannelID(stream), ChannelID::Default);
  EXPECT_EQ(ReadMessageType(stream), MessageType::EcsWorldUpdate);
  std::vector<Rented<IncomingEntityUpdate>> updates;
  ReadWorldUpdate(updates, kFrame, {-2, 0, 0}, AvatarSchema(), stream, ChannelID::Default,
                  packet.logger);
  // A closing marker reads as no value, which is how a reader learns that no message or channel
  // follows.
  EXPECT_FALSE(ReadMessageType(stream));
  EXPECT_FALSE(ReadChannelID(stream));

  ASSERT_EQ(updates.size(), 3u);
  EXPECT_EQ(updates[0]->GetEntity(), (Entity{5, 3}));
  EXPECT_TRUE(updates[0]->meta.hasStateAuthority);
  EXPECT_EQ(updates[0]->components.Updates().floatingOrigin.x, -2);
  const auto& name = dynamic_cast<Name&>(*updates[0]->components.Updates().Find(32)->data);
  EXPECT_EQ(name.value, "A");
  EXPECT_EQ(name.frame, kFrame);
  EXPECT_EQ(updates[1]->GetEntity(), (Entity{3, 3}));
  EXPECT_TRUE(updates[1]->IsCreate());
  EXPECT_EQ(updates[1]->meta.lod, 9u);
  EXPECT_THAT(updates[1]->components.Destroys(), ElementsAre(34));
  EXPECT_EQ(updates[2]->GetEntity(), (Entity{40, 3}));
  EXPECT_EQ(updates[2]->meta.destroyReason, DestroyReason::ClientDestroy);
}

TEST(Serialize, TellsHowFarTheFramesOfAnEntityLieFromThePackets) {
  // An entity tells the frame of its earliest component, and each component how much later its own
  // is. The distance from the packet's frame is cut off at 255: 300 frames ahead is read as 1000 +
  // 255, and the name 2 later as 1257. For an entity too far behind, the frame read is -1.
  struct Case {
    std::int64_t frame;      // of the earlier of two components
    std::string bits;        // behind the meta
    std::int64_t frameRead;  // of the later one, 2 frames younger
  };
  const Case cases[] = {
      {kFrame, "0", kFrame + 2},
      {kFrame - 3, "1 1 0 011", kFrame - 1},
      {kFrame - 300, "1 1 10 11111111", -1},  // too old to be told
      {kFrame + 300, "1 0 10 11111111", kFrame + 257},
  };
  for (const auto& [frame, bits, frameRead] : cases) {
    TestPacket packet;
    Changes changes;
    changes.Add(1, EntityOperation::Update, {Name::New("", frame + 2), Position::New({}, frame)});
    changes.WriteInto(packet);
    const std::string message = packet.Text();
    // Skips the message type, the index and the meta, 27 bits in all, to reach the frame.
    EXPECT_EQ(message.substr(8 + 5 + 14, Joined(bits).size()), Joined(bits));
    const auto updates = ReadFrom(packet);
    const auto& name = *updates[0]->components.Updates().Find(32)->data;
    EXPECT_EQ(name.GetMinSimulationFrame(), frameRead);
  }
}

TEST(Serialize, WritesEntitiesWholeOrNotAtAll) {
  TestPacket tooSmall(27);
  const engine::CaughtLines lines;
  Changes changes;
  for (const int index : {1, 2, 3}) {
    changes.Add(index, EntityOperation::Update, {Name::New(std::string(20, 'x'), kFrame)});
  }
  // The type takes 8 bits, an entity 5 + 14 + 6 + 18 + 10 + 160 = 213, the end 3.
  for (const auto& [octets, fitting] : {std::pair(82, 3), {81, 2}, {55, 2}, {54, 1}}) {
    TestPacket packet(octets);
    packet.ctx.SetBitsRemainingInEmptyPacket();
    EXPECT_EQ(changes.WriteInto(packet).size(), fitting) << octets;
    EXPECT_EQ(ReadFrom(packet).size(), fitting) << octets;
  }
  // An entity that merely has to wait for the next packet is not worth a line in the log.
  EXPECT_THAT(lines.Texts(), IsEmpty());

  // An entity that would not fit even into an empty packet is reported, because waiting cannot
  // help it: 216 bits less 8 for the type and 3 for the end leave 205. The type is taken back too,
  // so the packet stays empty.
  tooSmall.ctx.SetBitsRemainingInEmptyPacket();
  EXPECT_THAT(changes.WriteInto(tooSmall), IsEmpty());
  EXPECT_EQ(tooSmall.Text(), "");
  EXPECT_THAT(lines.Texts(),
              ElementsAre(HasSubstr("entity=1(3) entitySizeBits=213 maxSizeBits=205"),
                          HasSubstr("entity=2(3)"), HasSubstr("entity=3(3)")));

  TestPacket full(2);
  // The 10 bits left cannot hold even a message without entities, which takes 8 + 3 = 11. Without
  // any changes no message is begun at all.
  full.bits.WriteBits(0, 6);
  EXPECT_THAT(changes.WriteInto(full), IsEmpty());
  EXPECT_EQ(full.Text(), "000000");
  EXPECT_THAT(Changes().WriteInto(full), IsEmpty());
  EXPECT_EQ(full.bits.Position(), 6u);
}

TEST(Serialize, KeepsToThePreferredSizeOnceThePacketCarriesSomething) {
  Changes changes;
  changes.Add(1, EntityOperation::Create);
  changes.Add(2, EntityOperation::Create);
  TestPacket packet;
  // The type and the index of the first entity alone take 13 bits, more than is preferred, yet it
  // goes out. Otherwise an entity larger than the preferred size would never be sent; the second
  // one has to wait.
  packet.ctx.preferredMaxBitCount = 10;
  EXPECT_THAT(changes.WriteInto(packet), ElementsAre(1));
}

TEST(Serialize, RefusesMoreComponentsThanItCanCount) {
  // The count has five bits, so 31 is the most it can tell.
  for (const int count : {31, 32}) {
    Changes changes;
    auto& update = changes.Add(1, EntityOperation::Update);
    for (int id = 0; id < count; ++id) update.components.RemoveComponent(id);
    TestPacket packet;
    if (count == 31) {
      changes.WriteInto(packet);
      EXPECT_EQ(ReadFrom(packet)[0]->components.Destroys().size(), 31u);
    } else {
      // The context keeps the section and the entity it was busy with, so whoever catches the
      // exception can name them.
      EXPECT_THROW(changes.WriteInto(packet), std::runtime_error);
      EXPECT_EQ(packet.ctx.section, "EcsWorldUpdate") << "tells where it failed";
      EXPECT_EQ(packet.ctx.entityId.index, 1u);
    }
  }
}

TEST(Serialize, SkipsAnUpdateWithoutOperation) {
  TestPacket packet;
  const engine::CaughtLines lines;
  Changes changes;
  changes.Add(1, EntityOperation::Unknown);
  // It counts as written although the reader finds no entity, only a message with its end.
  EXPECT_THAT(changes.WriteInto(packet), ElementsAre(1)) << "so that it does not come again";
  EXPECT_THAT(ReadFrom(packet), IsEmpty());
  EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("Invalid entity operation.")));
}

TEST(Serialize, TaggedPacketsHoldTheirMarkersToo) {
  Changes changes;
  for (const int index : {1, 2, 3}) changes.Add(index, EntityOperation::Create);
  // Tags make every value longer, the closing marker included. Going through the sizes one by one
  // moves the end of the packet across the entities, so a reservation that forgot the tags would
  // overflow at one of them.
  for (std::uint32_t octets = 40; octets < 100; ++octets) {
    TestPacket packet(octets, BitTags::Debug);
    changes.WriteInto(packet);
    EXPECT_EQ(packet.bits.OverflowBitCount(), 0u);
    ReadFrom(packet);
  }
}

TEST(Deserialize, RefusesWhatMakesNoSense) {
  // Writes the bits one at a time, exactly as given, which allows messages that the serializer
  // would not produce.
  const auto read = [](const std::string& groups) {
    TestPacket packet;
    for (const char bit : Joined(groups)) packet.bits.WriteBits(bit - '0', 1);
    auto updates = ReadFrom(packet);
    return updates.at(0)->ToString();
  };
  // An update without meta, with a component removed.
  EXPECT_THAT(read("00001000  0 101 1 0  0 00001 11 0000000000000111  111"),
              EndsWith("Components: [Destroys: 7]"));
  EXPECT_THAT([&] { read("00001000  0 101 1 0  0 00001 01 0000000000000111  111"); },
              ThrowsMessage<std::out_of_range>(
                  "expected ComponentState Update or Destruct, received: 1. The replication server "
                  "might be outdated."));
  // Five back from the starting index 0 would be a negative index.
  EXPECT_THROW(read("00001000  0 101 0 0  0 00000  111"), std::out_of_range) << "index -5";

  TestPacket packet;
  // A message type takes 8 bits, so a shorter rest is read as no further message and not as an
  // error.
  packet.bits.WriteBits(0, 7);
  InBitStream sevenBits = packet.Read();
  EXPECT_FALSE(ReadMessageType(sevenBits));
}

}  // namespace
}  // namespace quellin::wire
