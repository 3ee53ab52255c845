/*
 * Checks the commands of the schema and how the schema answers ids it doesn't know. Commands are
 * filled with arguments, written, compared with bits worked out by hand, and read back. Those
 * about authority and scenes are also made and recognised through the functions that the engine
 * calls. The last test compares the id compiled into the schema with the one in the settings that
 * ship with the program.
 */
#include <gmock/gmock.h>

#include "engine/platform/Folders.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "schema/tests/Bits.h"

namespace zevrin::schema {
namespace {

using namespace quellin;
using interpolation::Bytes, interpolation::UntypedValue;
using testing::ThrowsMessage;

Bytes NewBytes(std::string_view text) {
  return std::make_shared<std::vector<std::uint8_t>>(text.begin(), text.end());
}

TEST(Commands, StandInPacketsBitByBit) {
  struct Case {
    std::uint32_t type;
    std::vector<UntypedValue> arguments;
    std::string bits;
    std::string words;
  };
  // Arguments follow each other without flags or masks, so a command without arguments takes no
  // bits at all. An authority type has two bits: 3 is 11 and 1 is 01. Octets come behind a
  // seven-bit count, "hé" being 3 of them, and null octets are written like empty ones, as
  // 0000000.
  const Case cases[] = {
      {0, {7u, 3}, "#00000007 11", "AuthorityRequest(requester: 7, authorityType: 3)"},
      {1,
       {7u, true, 1},
       "#00000007 1 01",
       "AuthorityTransfer(newAuthority: 7, accepted: True, authorityType: 1)"},
      {2, {true, false}, "1 0", "QuerySynced(liveQuerySynced: True, globalQuerySynced: False)"},
      {3, {}, "", "AdoptOrphan()"},
      {5, {-1}, "#7FFFFFFF", "SceneIndexChanged(sceneIndex: -1)"},
      {9, {}, "", "QuellinPawn.NetworkKick()"},
      {10, {true}, "1", "QuellinPawn.NetworkMute(value: True)"},
      {12, {NewBytes("hé")}, "0000011 #68C3A9", "Chat.SendChatMessage(encodedMessage: hé)"},
      {13,
       {5, NewBytes("\1\2")},
       "#80000005 0000010 #0102",
       "QuellinView.SyncData(uid: 5, data: 2 octets)"},
      {14, {Bytes()}, "0000000", "Chat.SendChatMessage(encodedMessage: )"},
      {19, {5}, "#80000005", "QuellinIntEventReplicator.InvokeEventRemotely(value: 5)"},
      {20, {}, "", "QuellinVoidCommand.ExecuteCommand()"},
  };
  const Coder coder;
  for (const auto& [type, arguments, expected, words] : cases) {
    const auto command = coder.schema.NewCommand(type);
    // Must stop the test, not just note the failure: the copy below would otherwise run past the
    // end of the command's arguments.
    ASSERT_EQ(command->Arguments().size(), arguments.size());
    std::ranges::copy(arguments, command->Arguments().begin());
    EXPECT_EQ(coder.Write(*command), Bits(expected)) << words;
    const auto read = coder.ReadCommand(type, Bits(expected));
    EXPECT_EQ(read->InWords(), words);
    // Entity and target come from the caller of the reader, not from the bits, and the routing of
    // a command that was read equals its target.
    EXPECT_EQ(read->entity, (Entity{5, 3}));
    EXPECT_EQ(read->target, MessageTarget::Other);
    EXPECT_EQ(read->routing, MessageTarget::Other);
  }
}

TEST(Definition, MakesAndKnowsTheCommandsAboutAuthority) {
  const Definition& schema = Definition::Instance();
  const Entity entity{5, 3};
  const auto request = schema.CreateAuthorityRequest(entity, ClientID(7), AuthorityType::Full);
  const auto transfer =
      schema.CreateAuthorityTransfer(entity, ClientID(7), true, AuthorityType::State);
  EXPECT_EQ(request->entity, entity);
  // Target and routing differ in a command made here: it is meant for the state authority alone,
  // but routed to All.
  EXPECT_EQ(request->target, MessageTarget::StateAuthorityOnly);
  EXPECT_EQ(request->routing, MessageTarget::All);
  EXPECT_EQ(request->channelID, ChannelID::Default);
  EXPECT_EQ(transfer->target, MessageTarget::Other);

  const auto asked = schema.TryGetAuthorityRequestCommand(*request);
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->requester, ClientID(7));
  EXPECT_EQ(asked->authorityType, AuthorityType::Full);
  const auto given = schema.TryGetAuthorityTransferCommand(*transfer);
  ASSERT_TRUE(given);
  EXPECT_EQ(given->newAuthority, ClientID(7));
  EXPECT_TRUE(given->accepted);
  EXPECT_EQ(given->authorityType, AuthorityType::State);
  // Asked about a command of another kind, these functions return nothing and don't throw, so a
  // caller can try them one after another.
  EXPECT_FALSE(schema.TryGetAuthorityRequestCommand(*transfer));
  EXPECT_FALSE(schema.TryGetAuthorityTransferCommand(*schema.CreateAdoptOrphanCommand(entity)));

  const auto scene = schema.CreateSceneIndexChangedCommand(entity, -3);
  EXPECT_EQ(schema.TryGetSceneIndexChangedCommand(*scene), -3);
  EXPECT_EQ(schema.TryGetSceneIndexChangedCommand(*request), std::nullopt);
}

TEST(Definition, RefusesWhatItDoesNotKnow) {
  const Coder coder;
  // Reading an unknown id throws, and the message names the id. The component ids end at 67.
  EXPECT_THAT(
      [&] { coder.ReadComponent(68, "0"); },
      ThrowsMessage<std::out_of_range>("Missing serialization implementation for a component: 68"));
  EXPECT_THAT(
      [&] { coder.ReadCommand(21, ""); },
      ThrowsMessage<std::out_of_range>("Missing serialization implementation for a command: 21"));

  std::vector<log::Error> errors;
  Logger::OnLogErrorEventExt.Add([&](const engine::Object*, log::Error id, std::string_view,
                                     LogArgView) { errors.push_back(id); });
  wire::TestPacket packet;
  wire::OutProtocolBitStream out(packet.bits);
  const auto record = coder.schema.CreateGlobalComponent();
  // Writing doesn't throw for an id it has no implementation for: it logs an error, returns 0 and
  // leaves the packet empty. 49 is such an id although it can be read. The id passed decides, as
  // the next call shows: command 3 is known, 21 is not.
  EXPECT_EQ(coder.schema.WriteComponentUpdate(*record, 49, true, 0, out, coder.logger), 0);
  coder.schema.WriteCommand(*coder.schema.NewCommand(3), 21, out, coder.logger);
  EXPECT_EQ(packet.Text(), "");
  // 11 is known but doesn't fit this record. That is a bad cast and adds nothing to the logged
  // errors.
  EXPECT_THROW(coder.schema.WriteComponentUpdate(*record, 11, true, 0, out, coder.logger),
               std::bad_cast);
  EXPECT_THAT(errors, testing::ElementsAre(log::Error::DefinitionMissingComponentImplementation,
                                           log::Error::DefinitionMissingCommandImplementation));
}

TEST(Definition, IsTheOneThatTheProgramAnnounces) {
  engine::Folders::SetAssets(ASSETS);
  RuntimeSettings::Load();
  // Whoever changes the schema's id must change it in the settings too, or this fails.
  EXPECT_EQ(RuntimeSettings::Instance().schemaID, Definition::schemaId);
}

}  // namespace
}  // namespace zevrin::schema
