/*
 * Drives an ordinary outgoing and incoming channel over a line that holds packets until the test
 * delivers or loses the oldest. The outgoing side must repeat what was lost, leave out what is
 * outdated and say nothing about things the receiver cannot know. The incoming side must hold back
 * what refers to unknown entities. Tests compare the journal's lines, which News hands over and
 * clears, so a bare call to it discards what came before.
 */
#include <gmock/gmock.h>

#include <ranges>

#include "engine/core/CaughtLines.h"
#include "quellin/core/InNetworkChannel.h"
#include "quellin/core/OutNetworkChannel.h"
#include "quellin/core/tests/SomeEntities.h"
#include "quellin/core/tests/TestLine.h"

namespace quellin::core {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

ComponentData NameOf(const std::string& name) {
  return Name::New(name, 1000);
}
ComponentData MoodOf(const std::string& mood) {
  return Mood::New(mood, 1000);
}
ComponentData CarriedBy(const Entity& carrier) {
  return Carrier::New(carrier, 1000);
}

class NetworkChannelTest : public testing::Test {
 protected:
  NetworkChannelTest() {
    line.out = std::make_unique<OutNetworkChannel>(line.schema, line.ackedEntities, line.stats,
                                                   line.clock, line.logger);
    line.in = std::make_unique<InNetworkChannel>(ChannelID::Default, line.schema, line.receiver,
                                                 line.stats, line.clock, line.logger);
  }

  void Create(const Entity& entity, std::vector<ComponentData> data) {
    line.out->CreateEntity(entity, data);
  }
  void Update(const Entity& entity, std::vector<ComponentData> data) {
    // Time moves on before each change, so no two updates are made at the same moment.
    line.clock.Pass(1ms);
    line.out->UpdateComponents(entity, data);
  }
  void Remove(const Entity& entity, std::vector<std::uint32_t> types) {
    line.out->RemoveComponents(entity, types);
  }
  void Say(const std::string& text, const Entity& entity = kAnna) {
    line.out->PushCommand(*MakeSay(entity, text), line.tags, IOutNetworkChannel::kAnySize);
  }
  // Inputs always go to Anna, and the frame is what the journal shows of them.
  void Steer(std::int64_t frame) {
    InputData input;
    input.entity = kAnna;
    input.frame = frame;
    input.input = std::make_shared<wire::avatars::Steer>();
    line.out->PushInput(input, line.tags, IOutNetworkChannel::kAnySize);
  }
  void SendAndDeliver() {
    line.Send();
    line.Deliver();
  }

  TestLine line;
};

TEST_F(NetworkChannelTest, ExistenceGoesBeforeMessagesAndThoseBeforeUpdates) {
  Create(kAnna, {NameOf("Anna")});
  SendAndDeliver();
  EXPECT_THAT(line.News(), ElementsAre("Create 32768 Anna"));

  Update(kAnna, {NameOf("Anne")});
  Steer(11);
  Steer(12);
  Steer(13);
  Say("one");
  Say("two");
  Create(kBert, {NameOf("Bert")});
  SendAndDeliver();
  // Queued in another order, but the listener hears of the creation first, then of the update, the
  // commands and the inputs. Commands and inputs keep their order among themselves.
  EXPECT_THAT(line.News(), ElementsAre("Create 32769 Bert", "Update 32768 Anne", "one", "two",
                                       "input 11", "input 12", "input 13"));
  EXPECT_FALSE(line.out->HasChanges());
  EXPECT_FALSE(line.out->HasChangesForEntity(kAnna));
}

TEST_F(NetworkChannelTest, MessagesCanBeHeldBack) {
  Create(kAnna, {NameOf("Anna")});
  Say("hello");
  // The second argument holds messages back, while the creation still goes out.
  line.Send(1280, true);
  line.Deliver();
  EXPECT_THAT(line.News(), ElementsAre("Create 32768 Anna"));
  // Only the command is left, and it may not go, so there is nothing to send.
  EXPECT_FALSE(line.Send(1280, true));
  EXPECT_TRUE(line.Send());
  line.Deliver();
  line.Deliver();
  EXPECT_THAT(line.News(), ElementsAre("hello"));
}

TEST_F(NetworkChannelTest, WhatIsLostIsSaidAgainUnlessItIsOutdated) {
  Create(kAnna, {NameOf("Anna"), MoodOf("glad")});
  Create(kBert, {NameOf("Bert")});
  SendAndDeliver();
  line.News();

  Update(kAnna, {NameOf("Anne"), Position::New({1, 2, 3}, 1000)});
  Update(kBert, {NameOf("Bart")});
  Say("first");
  line.Send();
  Update(kAnna, {NameOf("Ann")});
  Say("second");
  line.Send();
  line.out->DestroyEntity(kBert);
  line.Send();
  // Loses the oldest packet, which held Anne, the position, Bart and "first". The two with Ann,
  // "second" and the destruction are still to come.
  line.Lose();
  Say("third");
  line.Deliver();
  line.Deliver();
  EXPECT_THAT(line.News(), ElementsAre("Update 32768 Ann", "second", "Destroy 32769"));
  SendAndDeliver();
  // Anne was replaced by Ann, and Bert is gone, so of the lost updates only the position is
  // repeated. "first" comes after "second": this channel does not keep commands in order across
  // packets.
  EXPECT_THAT(line.News(), ElementsAre("Update 32768 (1.00, 2.00, 3.00)", "first", "third"));
  EXPECT_FALSE(line.out->HasChanges());
}

TEST_F(NetworkChannelTest, ALostCreationTakesTheLaterChangesWithIt) {
  Create(kAnna, {NameOf("Anna")});
  line.Send();
  Update(kAnna, {MoodOf("glad")});
  line.Send();
  Update(kAnna, {NameOf("Anne")});
  line.Lose();
  // The mood arrives for an entity whose creation was lost, so the listener must not hear of it.
  line.Deliver();
  EXPECT_THAT(line.News(), IsEmpty()) << "nobody knows her yet";
  // One more packet is enough for the creation, the newest name and the mood that was sent after
  // the lost creation.
  SendAndDeliver();
  EXPECT_THAT(line.receiver.entities,
              ElementsAre(Pair(kAnna, ElementsAre(Pair(32, "Anne"), Pair(41, "glad")))));
}

TEST_F(NetworkChannelTest, OfAnEntityThatTheServerNeverKnewNothingIsSaid) {
  Create(kAnna, {NameOf("Anna")});
  // No packet has left since the creation, so the two cancel out.
  line.out->DestroyEntity(kAnna);
  EXPECT_FALSE(line.out->HasChanges());

  Create(kBert, {NameOf("Bert")});
  line.Send();
  line.out->DestroyEntity(kBert);
  EXPECT_FALSE(line.out->HasChanges()) << "the creation may still be lost";
  line.Deliver();
  // Now that the creation has arrived, the receiver knows Bert and has to be told that he is gone.
  EXPECT_TRUE(line.out->HasChanges());
  SendAndDeliver();
  EXPECT_THAT(line.News(), ElementsAre("Create 32769 Bert", "Destroy 32769"));
}

TEST_F(NetworkChannelTest, ChangesThatMustArriveInOrderAreRepeatedUntilTheyHave) {
  Create(kAnna, {MoodOf("glad")});
  SendAndDeliver();
  line.News();

  Update(kAnna, {MoodOf("sad")});
  line.Send();
  Update(kAnna, {NameOf("Anne")});
  line.Send();
  line.Lose();
  line.Deliver();
  // The mood was still unconfirmed when the second packet was written, so it went along with the
  // name. Losing the first packet therefore costs nothing.
  EXPECT_THAT(line.News(), ElementsAre("Update 32768 Anne sad"));
  while (line.out->HasChanges()) SendAndDeliver();
  line.News();

  Update(kAnna, {MoodOf("glad")});
  line.Send();
  Update(kAnna, {NameOf("Ann")});
  line.Send();
  // Confirms the mood before the third packet is written. The second, already under way, repeats
  // "glad", the third does not.
  line.Deliver();
  Update(kAnna, {NameOf("Anna")});
  line.Send();
  line.Deliver();
  line.Deliver();
  EXPECT_THAT(line.News(),
              ElementsAre("Update 32768 glad", "Update 32768 Ann glad", "Update 32768 Anna"));
}

TEST_F(NetworkChannelTest, RemovesOnlyComponentsThatTheServerMayKnow) {
  Create(kAnna, {NameOf("Anna")});
  SendAndDeliver();
  line.News();
  Update(kAnna, {MoodOf("sad")});
  // 41 is the mood, which was set and removed before a packet left. The receiver never had it, so
  // an update arrives that names no component.
  Remove(kAnna, {41});
  SendAndDeliver();
  EXPECT_THAT(line.News(), ElementsAre("Update 32768"));
  Remove(kAnna, {32});
  SendAndDeliver();
  EXPECT_THAT(line.News(), ElementsAre("Update 32768 -32"));

  // Somebody else's entity, which this client has taken over.
  constexpr Entity dora{7};
  // Put straight into the journal, because this channel never sends that component.
  line.receiver.entities[dora][40] = "32768";
  // Marks her as known to the other side, so she can be updated without being created here.
  line.ackedEntities.AddReceived(dora);
  Update(dora, {NameOf("Dora")});
  SendAndDeliver();
  // Unlike the mood above, this removal is sent although the channel never sent the component: on
  // an entity received from elsewhere the other side may have it.
  Remove(dora, {40});
  SendAndDeliver();
  EXPECT_THAT(line.News(), ElementsAre("Update 7 Dora", "Update 7 -40"));
}

TEST_F(NetworkChannelTest, WhoeverWaitsBecomesMoreUrgent) {
  std::vector<Entity> crowd;
  for (std::uint32_t i = 0; i < 40; ++i) {
    crowd.push_back({0x8000 + i});
    Create(crowd.back(), {NameOf("N")});
  }
  SendAndDeliver();
  line.News();
  // Everybody changes all the time, and a packet holds a few. Still nobody is forgotten.
  std::map<std::string, int> turns;
  for (int round = 0; round < 100; ++round) {
    for (const Entity& entity : crowd) Update(entity, {NameOf("M")});
    // The small limit leaves room for a few of the 40 updates, so the channel has to choose.
    line.Send(60);
    line.Deliver();
    // The name is always the same, so a line differs only by its entity, and this counts the turns
    // of each.
    for (const auto& news : line.News()) ++turns[news];
  }
  EXPECT_EQ(turns.size(), crowd.size());
  const auto [least, most] = std::ranges::minmax(std::views::values(turns));
  // If the luckiest had 20 turns, the unluckiest needs at least 15.
  EXPECT_LE(most - least, most / 4);
}

TEST_F(NetworkChannelTest, UpdatesWaitForTheEntitiesThatTheyReferTo) {
  Create(kAnna, {NameOf("Anna")});
  SendAndDeliver();
  line.News();

  Create(kCleo, {NameOf("Cleo")});
  line.Send();  // arrives last
  Create(kBert, {CarriedBy(kCleo)});
  Update(kAnna, {CarriedBy(kBert)});
  Say("to the unknown", kCleo);
  line.Send();
  line.Lose();
  line.Deliver();
  // Bert refers to Cleo, whose creation was lost, Anna refers to Bert, and the command is for
  // Cleo. So the whole packet waits.
  EXPECT_THAT(line.News(), IsEmpty());
  SendAndDeliver();
  // Cleo's creation releases the chain in the order of its references: Bert, then Anna, then the
  // command.
  EXPECT_THAT(line.News(), ElementsAre("Create 32770 Cleo", "Create 32769 32770",
                                       "Update 32768 32769", "to the unknown"));
}

TEST_F(NetworkChannelTest, CommandsDoNotWaitForEver) {
  Say("too early");
  SendAndDeliver();
  line.clock.Pass(4s);
  Say("early");
  SendAndDeliver();
  // "too early" has now waited six seconds and "early" two. Only the second is still there when
  // Anna is created.
  line.clock.Pass(2s);
  line.Flush();
  Create(kAnna, {NameOf("Anna")});
  SendAndDeliver();
  EXPECT_THAT(line.News(), ElementsAre("Create 32768 Anna", "early"));

  // Anna exists, but a command for the state authority also waits until the receiver has that
  // authority.
  line.receiver.hasAuthority = false;
  line.out->PushCommand(*MakeSay(kAnna, "to the authority", MessageTarget::StateAuthorityOnly), {},
                        IOutNetworkChannel::kAnySize);
  SendAndDeliver();
  EXPECT_THAT(line.News(), IsEmpty());
  line.receiver.hasAuthority = true;
  // Looks at waiting commands again without a new packet.
  line.Flush();
  EXPECT_THAT(line.News(), ElementsAre("to the authority"));
}

TEST_F(NetworkChannelTest, WhatWaitsForADestroyedEntityIsDropped) {
  Create(kAnna, {NameOf("Anna")});
  SendAndDeliver();
  line.receiver.hasAuthority = false;
  line.out->PushCommand(*MakeSay(kAnna, "to the authority", MessageTarget::StateAuthorityOnly), {},
                        IOutNetworkChannel::kAnySize);
  SendAndDeliver();
  // Takes the waiting command with it. The entity created next has the same ID and the authority
  // is there, yet the command must not reach it.
  line.out->DestroyEntity(kAnna);
  SendAndDeliver();
  Create(kAnna, {NameOf("Anna")});
  line.receiver.hasAuthority = true;
  SendAndDeliver();
  EXPECT_THAT(line.News(), ElementsAre("Create 32768 Anna", "Destroy 32768", "Create 32768 Anna"));
}

TEST_F(NetworkChannelTest, UnknownMessagesAreReported) {
  const engine::CaughtLines lines;
  // Written by hand, without the outgoing channel. The first byte is read as the message code.
  wire::TestPacket packet;
  packet.bits.WriteUint8(99);
  packet.bits.WriteUint8(255);
  wire::InBitStream stream = packet.Read();
  line.in->Deserialize(stream, 1, {});
  EXPECT_THAT(lines.Texts().back(), HasSubstr("MessageCode=99"));
}

}  // namespace
}  // namespace quellin::core
