/*
 * Lets a replication server and several clients meet in a Visit, moves time on with Pass and
 * compares what each visitor has seen and been told. The expectations rest on two habits of a
 * Visitor: News gives what has come since it was last asked, and entities holds what came from the
 * server, with one entity for each client but without those the visitor made itself. The
 * parameterised tests run on a good and on a bad network. The last two tests start the server with
 * Start instead and wait by the steady clock.
 */
#include "local/replication/ReplicationServer.h"

#include <gmock/gmock.h>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>

#include "local/replication/tests/Visitor.h"
#include "quellin/core/INetworkTime.h"

namespace zevrin::local::testing {
namespace {

using quellin::ClientID;
using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::IsSupersetOf;
using ::testing::Pair;
using ::testing::UnorderedElementsAre;

class ReplicationServerTest : public ::testing::TestWithParam<bool> {
 protected:
  // Must be declared before network_, whose initialiser reads it.
  const bool isBad_ = GetParam();
  const NetworkConditions network_ = {.lossRate = isBad_ ? 0.3 : 0,
                                      .delay = std::chrono::milliseconds(isBad_ ? 20 : 0),
                                      .jitter = std::chrono::milliseconds(isBad_ ? 80 : 0)};
};
INSTANTIATE_TEST_SUITE_P(Networks, ReplicationServerTest, ::testing::Bool(), [](const auto& info) {
  return info.param ? "WithLossAndDisorder" : "OnAGoodNetwork";
});

TEST_P(ReplicationServerTest, EntitiesAreTheSameOnAllOthers) {
  Visit visit(4, network_);
  Visitor& maker = visit[0];
  std::deque<Entity> made;
  for (int step = 0; step < 100; ++step) {
    made.push_back(maker.Make({maker.Named(TextOf("new ", step)), maker.At(0, 0, 0)}));
    // Picks by place in the queue, not by entity. Once the front one leaves at each step, the
    // places shift by one, so an entity is moved at every other step.
    for (std::size_t i = 0; i < made.size(); i += 2) {
      maker.Change(made[i], maker.At(static_cast<float>(step), 0, 0));
    }
    // Each entity is renamed once, nine steps after it was made: entity 90 becomes "old 99" in the
    // last step.
    if (made.size() > 10) maker.Change(made[made.size() - 10], maker.Named(TextOf("old ", step)));
    if (made.size() > 30) {
      maker.client.DestroyEntity(made.front());
      made.pop_front();
    }
    visit.Pass(0.05);
  }
  // Time for what was lost at the end to be sent again.
  visit.Pass(2);

  std::map<std::string, std::string> expected;
  // Entities 70 to 99 are left, and i counts from 70. Entity 70 was renamed in step 79 and entity
  // 90 (i = 20) in step 99; from 91 on they keep their first names. In step 99 the queue began
  // with 69, so the odd ones moved to 99; the even ones had moved to 98 one step before.
  for (int i = 0; i < 30; ++i) {
    const auto name = i < 21 ? TextOf("old ", i + 79) : TextOf("new ", i + 70);
    expected[name] = quellin::TextOf(engine::Vector3(i % 2 == 0 ? 98 : 99, 0, 0));
  }
  for (int other = 1; other < 4; ++other) EXPECT_EQ(visit[other].Things(), expected);
}

TEST_P(ReplicationServerTest, ALargeValueArrivesWhole) {
  Visit visit(3, network_);
  std::string text;
  for (int i = 0; i < 100'000; ++i) text += static_cast<char>('a' + i * i % 26);
  visit[0].Make({visit[0].Named(text)}, ChannelID::Fragmented);
  visit.Pass(isBad_ ? 30 : 6);
  // The text is looked up as the entity's name, so a piece that is missing or in the wrong place
  // makes Find fail.
  for (int other = 1; other < 3; ++other) EXPECT_TRUE(visit[other].Find(text).IsValid());
}

TEST_P(ReplicationServerTest, OrderedCommandsArriveInOrder) {
  Visit visit(2, network_);
  const Entity thing = visit[0].Make({});
  std::vector<std::string> words;
  for (int i = 0; i < 600; ++i) words.push_back(std::to_string(i));
  for (const ChannelID channel : {ChannelID::Ordered, ChannelID::FragmentedOrdered}) {
    for (const auto& word : words) visit[0].Say(thing, word, MessageTarget::All, channel);
    visit.Pass(isBad_ ? 20 : 4);
    // Comparing the whole list shows gaps, doubles and swaps alike. The second channel can use the
    // same words because the first round's news has been taken by then.
    EXPECT_EQ(visit[1].News(), words) << channel.ToString();
  }
}

TEST_P(ReplicationServerTest, TheClockFollowsTheServerAndNeverGoesBack) {
  Visit visit(1, network_);
  std::int64_t last = visit[0].Now();
  // 1200 frames of a sixtieth of a second make 20 seconds. The clock is compared after each frame,
  // so even a short step back is noticed.
  for (int frame = 0; frame < 60 * 20; ++frame) {
    visit.Pass(1.0 / 60);
    ASSERT_GE(visit[0].Now(), last);
    last = visit[0].Now();
  }
  const auto serverFrame = visit[0].client.NetworkTime().ServerSimulationFrame();
  // Six frames are a tenth of a second.
  EXPECT_NEAR(last, serverFrame, 6);
  // The server's frame has to lie within 15 of 1200 on the good network and of 1320 on the bad
  // one.
  EXPECT_NEAR(serverFrame, 60 * (isBad_ ? 22 : 20), 15);
}

TEST(ReplicationServer, WhatAKilledClientLeavesGoesAfterTheTimeOut) {
  Visit visit(2, {}, {.disconnectTimeout = std::chrono::seconds(5)});
  visit[0].Make({visit[0].Named("lamp")});
  visit[0].Make({visit[0].Named("statue"), visit.schema.New(BuiltIn::Persistence)});
  visit.Pass(0.2);
  EXPECT_EQ(visit[1].entities.size(), 4);  // with one for each client
  visit[0].isDead = true;
  // Half a second short of the time-out, so everything must still be there. The next second passes
  // it and takes the lamp and the dead client's own entity; the statue and the living client's
  // entity stay.
  visit.Pass(4.5);
  EXPECT_EQ(visit[1].entities.size(), 4);
  visit.Pass(1);
  EXPECT_EQ(visit[1].entities.size(), 2);

  // The statue has no owner now, and may get one.
  const Entity statue = visit[1].Find("statue");
  visit[1].client.SendAdoptOrphanRequest(statue);
  visit.Pass(0.2);
  EXPECT_TRUE(visit[1].client.HasAuthorityOverEntity(statue, AuthorityType::Full));
}

TEST(ReplicationServer, WhoseFramesStandStillWhileHeComesInIsNotPutOut) {
  Visit visit(1, {}, {.disconnectTimeout = std::chrono::seconds(5)});
  auto services = quellin::ServicesWith(visit.clock);
  // Does nothing at first, so calling it is harmless even before the client has asked for its
  // timer.
  std::function<void()> speak = [] {};  // once a second, whatever the frames do
  services.keepAliveTimer = [&](auto call) {
    speak = std::move(call);
    // The caller wants something to hold on to; the test itself does the calling, so there is no
    // timer behind it.
    return std::make_shared<int>();
  };
  quellin::core::ClientCore client(visit.schema, quellin::Log::GetLogger<Visitor>(), services);
  client.Connect(visit.endpoint, {}, quellin::ConnectionType::Client);
  // Seven seconds go beyond the time-out of five. Between Connect and UpdateReceiving the client
  // gets no frame, so the calls to speak are all it does in that time.
  for (int second = 0; second < 7; ++second) {
    visit.Pass(1);
    speak();
  }
  EXPECT_EQ(visit[0].entities.size(), 2) << "with one for each client";
  client.UpdateReceiving();
  EXPECT_EQ(client.ClientID(), ClientID(2));
}

TEST(ReplicationServer, AReconnectMeetsAServerThatWasKilledAndStartedAgain) {
  Visit visit(2);
  visit.KillServer();
  // Long enough for both clients to notice by themselves that the server is gone. In the next test
  // the server is back before that.
  visit.Pass(5.1);
  for (Visitor& visitor : visit.visitors) {
    EXPECT_THAT(visitor.News(), Contains("out: Timeout"));
    visitor.entities.clear();
  }
  visit.OpenServer();
  for (Visitor& visitor : visit.visitors) visitor.client.Reconnect();
  visit.Pass(0.2);
  visit[0].Make({visit[0].Named("lamp")});
  visit.Pass(0.2);
  EXPECT_TRUE(visit[1].Find("lamp").IsValid());
}

TEST(ReplicationServer, ARestartedServerTellsClientsOfTheOldOneAtOnce) {
  Visit visit(1);
  visit.KillServer();
  visit.OpenServer();
  // No time passes between the end of the old server and the start of the new one. The client must
  // hear of it within 0.2 seconds, long before a time-out.
  visit.Pass(0.2);
  EXPECT_THAT(visit[0].News(), ElementsAre("out: Unknown"));
}

TEST(ReplicationServer, CommandsGoToThoseWhomTheyAreMeantForAndOnlyTheOwnerSpeaksToAll) {
  Visit visit(3);
  const Entity own = visit[0].Make({visit[0].Named("lamp")});
  visit.Pass(0.2);
  const Entity others = visit[1].Find("lamp");
  // Each client has its own number for the same lamp, so each must speak of it by the one it
  // knows.
  for (auto& [who, lamp] : {std::pair(0, own), std::pair(1, others)}) {
    const std::string name = who == 0 ? "owner" : "other";
    visit[who].Say(lamp, name + " to all", MessageTarget::All);
    visit[who].Say(lamp, name + " to others", MessageTarget::Other);
    visit[who].Say(lamp, name + " to its owner", MessageTarget::StateAuthorityOnly);
    visit[who].Say(lamp, name + " to its player", MessageTarget::InputAuthorityOnly);
  }
  visit.Pass(0.2);
  // What the other client says to all or to others turns up nowhere, and nobody hears his own
  // words. The order is left open, as these commands go by no ordered channel.
  EXPECT_THAT(visit[0].News(), UnorderedElementsAre("other to its owner", "other to its player"));
  for (int i : {1, 2}) {
    EXPECT_THAT(visit[i].News(), UnorderedElementsAre("owner to all", "owner to others"));
  }
}

TEST(ReplicationServer, InputsGoToWhoeverSimulatesTheEntity) {
  Visit visit(3);
  const Entity ball = visit[0].Make({});
  visit.Pass(0.2);
  // The maker still simulates the ball himself, so his input goes to both others.
  visit[0].client.SendInput(visit.schema.NewInput(), 100, ball);
  visit.Pass(0.2);
  EXPECT_THAT(visit[1].News(), ElementsAre("input 100"));
  EXPECT_THAT(visit[2].News(), ElementsAre("input 100"));

  // Client numbers start at 1, so ClientID(2) is visit[1].
  visit[0].client.SendAuthorityTransfer(ball, ClientID(2), true, AuthorityType::State);
  visit.Pass(0.5);
  visit[0].client.SendInput(visit.schema.NewInput(), 101, ball);
  visit.Pass(0.2);
  EXPECT_THAT(visit[1].News(), ElementsAre("has State", "input 101"));
  // Empty because the new holder of the state is now the one receiver; visitor 2 has heard nothing
  // since input 100.
  EXPECT_THAT(visit[2].News(), ElementsAre());
}

TEST(ReplicationServer, AuthorityIsAskedForRefusedAndGiven) {
  Visit visit(3, {}, {.name = "Rooftop"});
  const Entity lamp = visit[0].Make({visit[0].Named("lamp")});
  visit.Pass(0.2);
  const Entity seen = visit[1].Find("lamp");

  visit[0].isGenerous = false;
  visit[1].client.SendAuthorityRequest(seen);
  visit.Pass(0.2);
  // The question reaches the owner even when he refuses, and the one who asked hears of the
  // refusal.
  EXPECT_THAT(visit[0].News(), ElementsAre("2 asks"));
  EXPECT_THAT(visit[1].News(), ElementsAre("refused"));

  visit[0].isGenerous = true;
  visit[0].Change(lamp, visit[0].Named("bright lamp"));  // on the way when it is given away
  visit[1].client.SendAuthorityRequest(seen);
  visit.Pass(0.5);
  EXPECT_THAT(visit[0].News(), ElementsAre("2 asks", "has None"));
  EXPECT_THAT(visit[1].News(), ElementsAre("has Full"));

  visit[1].Change(seen, visit[1].At(1, 0, 0));
  visit.Pass(0.2);
  const auto place = TextOf(engine::Vector3(1, 0, 0));
  // The new name was sent just before the lamp changed hands, and the place comes from the new
  // owner. A third client must end up with both.
  EXPECT_THAT(visit[2].Things(), ElementsAre(Pair("bright lamp", place)));
  EXPECT_EQ(visit[0].entities[lamp][BuiltIn::WorldPosition], place);
  // The lamp is entity 4 because the three clients' own entities come before it. The log may hold
  // other lines as well.
  EXPECT_THAT(visit.log, IsSupersetOf({"Room Rooftop: client 1 makes entity 4: Name(lamp)",
                                       "Room Rooftop: client 2 asks client 1 for entity 4",
                                       "Room Rooftop: client 1 gives entity 4 to client 2"}));
}

TEST(ReplicationServer, PositionsCountFromTheOriginOfWhoeverReceivesThem) {
  Visit visit(2);
  Visitor &maker = visit[0], &other = visit[1];
  maker.client.SetFloatingOrigin({1e6, 0, 0});
  other.client.SetFloatingOrigin({1e6 + 100, 0, 0});
  other.Make({});  // what it sends tells its origin
  visit.Pass(0.2);
  const Entity table = maker.Make({maker.Named("table"), maker.At(1, 2, 3)});
  maker.Make(
      {maker.Named("cup"), maker.At(0, 1, 0), visit.schema.New(BuiltIn::ConnectedEntity, {table})});
  visit.Pass(0.2);
  // The table stands at 1e6 + 1, which is 1 - 100 = -99 from the receiver's origin. The cup is
  // connected to the table and its place counts from there, so it stays as it was sent.
  EXPECT_THAT(other.Things(), ElementsAre(Pair("cup", TextOf(engine::Vector3(0, 1, 0))),
                                          Pair("table", TextOf(engine::Vector3(-99, 2, 3)))));

  // A cup whose table has gone stands alone.
  auto& cup = other.entities[other.Find("cup")];
  EXPECT_EQ(cup[BuiltIn::ConnectedEntity], other.Find("table").ToString());
  maker.client.DestroyEntity(table);
  visit.Pass(0.2);
  // The reference is emptied, so the cup does not go on pointing to an entity that no longer
  // exists.
  EXPECT_EQ(cup[BuiltIn::ConnectedEntity], Entity().ToString());
}

TEST(ReplicationServer, TellsWhenAllThatWasThereHasArrived) {
  Visit visit(1);
  // 200 names of 500 letters are 100,000 octets, more than one datagram can hold, so the latecomer
  // gets them bit by bit.
  for (int i = 0; i < 200; ++i) visit[0].Make({visit[0].Named(std::string(500, 'x'))});
  visit.Pass(6);
  Visitor& late = visit.Enter();
  visit.Pass(0.1);
  late.Make({visit.schema.New(BuiltIn::GlobalQuery)});
  while (late.News().empty()) visit.Pass(0.05);
  // Counted as soon as the answer is there: 200 entities and one for each of the two clients. An
  // answer that came too early would show fewer.
  EXPECT_EQ(late.entities.size(), 202);
  visit.Pass(0.2);
  EXPECT_EQ(visit[0].entities.size(), 2);  // nobody else sees the question
}

TEST(ReplicationServer, RefusesThoseWhoDoNotFit) {
  Visit visit(2, {}, {.maxClients = 2});
  // Lets one more visitor knock and returns what he is told.
  const auto answerTo = [&](const quellin::EndpointData& endpoint) {
    Visitor& visitor = visit.Enter(endpoint);
    visit.Pass(0.2);
    return TextOf(visitor.News());
  };
  auto endpoint = visit.endpoint;
  EXPECT_EQ(answerTo(endpoint), "denied: RoomFull");
  endpoint.schemaId = "another";
  // The room is still full here, so the schema is checked before the number of clients. The same
  // holds for the token below.
  EXPECT_EQ(answerTo(endpoint), "denied: VersionIncompatible");
  // Starts again from the good endpoint, so that the token is the one thing wrong with it besides
  // the full room.
  endpoint = visit.endpoint;
  endpoint.customLocalToken = true;
  endpoint.authToken =
      quellin::AuthToken::Custom("ann", quellin::ConnectionType::Client, "guessed");
  EXPECT_EQ(answerTo(endpoint), "denied: InvalidChallenge");
  endpoint = visit.server->AddRoom();
  visit.server->RemoveRoom(endpoint.roomId);
  EXPECT_EQ(answerTo(endpoint), "denied: RoomNotFound");
  endpoint = visit.server->AddRoom({.cleanupTimeout = std::chrono::seconds(1)});
  visit.Pass(1.1);
  EXPECT_EQ(answerTo(endpoint), "denied: RoomNotFound") << "nobody has come";
  visit.server->RemoveRoom(visit.endpoint.roomId);
  visit.Pass(0.1);
  EXPECT_THAT(visit[0].News(), ElementsAre("out: GracefulClose"));
}

TEST(ReplicationServer, RefusesEntitiesThatAreTooManyOrThereAlready) {
  Visit visit(2, {}, {.maxEntities = 3});
  // Both clients make an entity with this same identity; the server keeps the first and sends the
  // second maker a refusal.
  const auto door = visit.schema.GenerateQuellinUUIDData("door", 0);
  visit[0].Make({door});
  visit.Pass(0.2);
  visit[1].Make({door});
  visit.Pass(0.2);
  EXPECT_THAT(visit[1].News(), ElementsAre("DuplicateDestroy"));
  // Three of the four are accepted although the other client's door is there too, so the limit
  // counts for each client by itself. The refused door does not count.
  for (int i = 0; i < 4; ++i) visit[1].Make({});
  visit.Pass(0.2);
  EXPECT_THAT(visit[1].News(), ElementsAre("MaxEntitiesReached"));
  EXPECT_EQ(visit[0].entities.size(), 2 + 3);
}

TEST(ReplicationServer, ASimulatorMayDoMore) {
  Visit visit(1, {}, {.onlySimulatorsCreate = true});
  Visitor& simulator = visit.Enter(visit.endpoint, quellin::ConnectionType::Simulator);
  visit.Pass(0.2);
  visit[0].Make({visit[0].Named("lamp")});
  simulator.Make({simulator.Named("sun")});
  visit.Pass(0.2);
  // The client is told that his lamp was refused, while the simulator's sun reaches him.
  EXPECT_THAT(visit[0].News(), ElementsAre("UnauthorizedCreate"));
  EXPECT_TRUE(visit[0].Find("sun").IsValid());
  simulator.client.KickConnection(visit[0].client.ClientID(), {});
  visit.Pass(0.2);
  EXPECT_THAT(visit[0].News(), ElementsAre("out: KickedByHost"));
}

TEST(ReplicationServer, OneWhoSendsNonsenseDoesNotDisturbTheOthers) {
  Visit visit(2);
  for (int i = 0; i < 20; ++i) {
    Visitor& confused = visit.Enter();
    // Lets the visitor come in undisturbed first. The damage then comes from a client that the
    // server knows, and there is an entity to refer to below.
    visit.Pass(0.1);
    confused.client.DebugSetNetworkCondition({.packetTamperRate = 1,
                                              .tamperRate = 0.05F,
                                              .tamperStart = 0.1F,
                                              .tamperStartDeviation = 0.3F});
    const Entity other = confused.entities.begin()->first;
    const Entity thing = confused.Make({confused.Named("x"), confused.At(1, 2, 3),
                                        visit.schema.New(BuiltIn::ConnectedEntity, {other})});
    // Together with the fragmented entity that follows, this sends damaged packets through several
    // channels, not just the one for entities.
    confused.Say(thing, "hello", MessageTarget::All, ChannelID::Ordered);
    confused.Make({confused.Named(std::string(3000, 'x'))}, ChannelID::Fragmented);
    visit.Pass(0.3);
    // Stops without a goodbye, so the server has to find out by itself that this client is gone.
    confused.isDead = true;
  }
  visit[0].Make({visit[0].Named("lamp")});
  visit.Pass(7);
  // All that the twenty made has to be gone by now, and the lamp has to have come through.
  EXPECT_THAT(visit[1].Things(), ElementsAre(Pair("lamp", "")));
}

TEST(ReplicationServer, MeetsClientsOverTcpAsWell) {
  Visit visit(1);
  Visitor& other =
      visit.Enter(visit.endpoint, quellin::ConnectionType::Client, quellin::TransportType::TCPOnly);
  visit.Pass(0.3);
  // Too large for a single packet, so fragments have to cross from a TCP client to one that uses
  // the default transport.
  const std::string text(50'000, 'x');
  other.Make({other.Named(text)}, ChannelID::Fragmented);
  visit.Pass(4);
  EXPECT_TRUE(visit[0].Find(text).IsValid());
}

TEST(ReplicationServer, KeepsAFewTcpLinesOfThoseWhoAreNoClients) {
  Visit visit(1);
  Visitor& client =
      visit.Enter(visit.endpoint, quellin::ConnectionType::Client, quellin::TransportType::TCPOnly);
  visit.Pass(0.3);
  boost::asio::io_context context;
  std::vector<boost::asio::ip::tcp::socket> strangers;
  const auto port = static_cast<std::uint16_t>(visit.endpoint.port);
  for (int i = 0; i < 100; ++i) {
    strangers.emplace_back(context).connect({boost::asio::ip::address_v4::loopback(), port});
    strangers.back().non_blocking(true);
    // Lets the server accept the lines in portions while the others are still to come.
    if (i % 20 == 0) visit.Pass(0.02);
  }
  // Less than half a second passes in all, far below the five seconds of patience, so lines are
  // closed for their number and not for their silence.
  visit.Pass(0.3);
  const auto isHungUpOn = [](auto& socket) {
    char octet;
    boost::system::error_code failure;
    socket.read_some(boost::asio::buffer(&octet, 1), failure);
    // A closed line reads as the end of the stream. One that is still held has nothing to read and
    // gives would_block, which is why the sockets do not block.
    return failure == boost::asio::error::eof;
  };
  // Of 100 strangers 64 may stay, so 36 have to go. The real client is not among those counted and
  // can still make a lamp.
  EXPECT_EQ(std::ranges::count_if(strangers, isHungUpOn), 36);
  client.Make({client.Named("lamp")});
  visit.Pass(0.5);
  EXPECT_THAT(visit[0].Things(), ElementsAre(Pair("lamp", "")));
}

TEST(ReplicationServer, RunsOnAThreadOfItsOwn) {
  // Has no visitors; it lends its schema alone.
  Visit visit(0);
  ReplicationServer server(visit.schema, {.log = [](const std::string&) {}});
  server.Start();
  const auto& clock = quellin::SteadyDateTimeProvider::Instance();
  Visitor visitor(visit.schema, clock);
  visitor.client.Connect(server.AddRoom());
  const auto start = clock.UtcNow();
  // The server runs by itself here, so the test gives frames to the visitor alone and gives up
  // after five seconds.
  while (visitor.entities.empty() && clock.UtcNow() - start < std::chrono::seconds(5)) {
    visitor.Frame();
  }
  EXPECT_EQ(visitor.entities.size(), 1);
}

/// Its maker says that it ends, and goodbye at once. Either may be lost, or overtake the other.
TEST(ReplicationServer, WhatItsMakerTakesAlongIsGoneHoweverBadHisLineIs) {
  Visit visit(0);
  ReplicationServer server(
      visit.schema,
      {.network = {.lossRate = 0.1, .jitter = std::chrono::milliseconds(10)}, .log = [](auto&) {}});
  server.Start();
  const auto& clock = quellin::SteadyDateTimeProvider::Instance();
  const auto room = server.AddRoom();
  Visitor ben(visit.schema, clock);
  ben.client.Connect(room);
  for (int i = 0; i < 8; ++i) {
    const std::string name = "crate " + std::to_string(i);
    Visitor ann(visit.schema, clock);
    ann.client.Connect(room);
    // Gives both clients frames until the condition holds or five seconds have passed, and reports
    // how it stands at the end.
    const auto until = [&](const auto& isSo) {
      const auto start = clock.UtcNow();
      while (!isSo() && clock.UtcNow() - start < std::chrono::seconds(5)) {
        ann.Frame();
        ben.Frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
      }
      return isSo();
    };
    ASSERT_TRUE(until([&] { return ann.client.IsConnected() && ben.client.IsConnected(); }));
    // A persistent entity stays when its maker leaves, as the statue does above. So the crate can
    // go only because its end was told, not because Ann has left.
    const Entity crate =
        ann.Make({ann.Named(name), visit.schema.New(BuiltIn::Persistence, {}, ann.Now())});
    ASSERT_TRUE(until([&] { return ben.Find(name) != Entity(); }));
    ann.client.DestroyEntity(crate);
    // The end of the crate has to be on its way before the goodbye, after which this client sends
    // no more news.
    ann.client.Flush({crate});
    ann.client.Disconnect();
    // Ben stays through all eight rounds while Ann is new in each, so losses strike at different
    // moments.
    EXPECT_TRUE(until([&] { return ben.Find(name) == Entity(); })) << name;
  }
}

}  // namespace
}  // namespace zevrin::local::testing
