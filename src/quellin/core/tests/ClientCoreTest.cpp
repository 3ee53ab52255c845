/*
 * Runs a ClientCore against a test server in the same process, with a clock that the tests move on
 * by hand. The client's callbacks write lines into a list of events, which a test takes out and
 * compares; what reached the server is read from its journal. In each frame the client receives,
 * then sends, and then the server steps, so the client sees an answer one frame later. The last
 * test goes another way: it asks GetNewClient() for a client and talks to a scripted UDP server.
 */
#include "quellin/core/ClientCore.h"

#include <gmock/gmock.h>

#include <thread>

#include "engine/core/CaughtLines.h"
#include "engine/loop/Background.h"
#include "quellin/core/SerializerException.h"
#include "quellin/core/tests/TestServer.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/wire/tests/ScriptedServer.h"

namespace quellin::core {
namespace {

using namespace std::chrono_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Not;
using testing::Pair;
using testing::StartsWith;

// 0x8000 is 32768, the number of the first entity that the client itself creates in a connection;
// the event texts show it in decimal. kOther is one that the server introduces.
constexpr Entity kOther{5}, kOwn{0x8000};

/// Resolves a name when the test says so.
class SlowResolver final : public IDomainNameResolver {
 public:
  void Resolve(const std::string& hostName, engine::CancelToken cancel, const Logger&,
               std::function<void(const std::string&)> onSuccess,
               std::function<void()> onFailure) override {
    // The usual endpoint is answered within the call, so most tests need not think of lookups.
    // Other names wait in the list below.
    if (hostName == "127.0.0.1") return onSuccess(hostName);
    lookups.push_back([=](const char* address) {
      // A cancelled lookup reports neither success nor failure. This lets a test answer an old
      // lookup late and see that nothing comes of it.
      if (cancel.IsCancelled()) return;
      address ? onSuccess(address) : onFailure();
    });
  }
  // A test calls one of these with an address to let the lookup succeed, or with nullptr to let it
  // fail.
  std::vector<std::function<void(const char* address)>> lookups;
};

class ClientCoreTest : public testing::Test {
 protected:
  // These listeners are added before a test adds its own, so that what happened is noted even
  // where a test's listener throws or ends the connection.
  ClientCoreTest() {
    client.OnConnectedEndpoint.Add([this](const auto& endpoint) { Note("to ", endpoint.host); });
    client.OnConnected.Add([this](ClientID id) { Note("connected as ", id); });
    client.OnDisconnected.Add([this](ConnectionCloseReason why) { Note("disconnected: ", why); });
    client.OnConnectionError.Add([this](const ConnectionException&) { Note("error"); });
    client.OnEntityCreated.Add([this](Entity entity, const IncomingEntityUpdate& update) {
      // Reads the first component without asking whether there is one, so a creation that a test
      // tells of must bring at least one.
      Note("created ", entity, " ", update.components.Updates().SortedValues()[0].data);
    });
    client.OnEntityUpdated.Add([this](Entity entity, const auto&) { Note("updated ", entity); });
    client.OnEntityDestroyed.Add(
        [this](Entity entity, DestroyReason why) { Note("destroyed ", entity, ": ", why); });
    client.OnAuthorityChange.Add([this](const AuthorityChange& change) {
      Note("authority over ", change.entityID, ": ", change.newAuthorityType);
    });
    client.OnAuthorityTransferred.Add([this](Entity entity) { Note("gave away ", entity); });
    client.OnAuthorityRequested.Add([this](const AuthorityRequest& request) {
      Note(request.requesterID, " wants ", request.authorityType);
    });
    client.OnAuthorityRequestRejected.Add([this](const AuthorityRequestRejection& refusal) {
      Note("refused ", refusal.authorityType);
    });
    client.OnCommand.Add([this](const std::shared_ptr<IEntityCommand>& command) {
      // The cast is to a reference: a command of another type would throw std::bad_cast here
      // rather than be noted.
      Note(dynamic_cast<const Say&>(*command).text);
    });
    client.OnSceneIndexChanged.Add(
        [this](const SceneIndexChanged& change) { Note("scene ", change.sceneIndex); });
  }

  template <class... Values>
  void Note(const Values&... values) {
    events.push_back(TextOf(values...));
  }
  // Takes the events out, so each expectation covers just what happened since the call before. A
  // bare call throws away what a test does not care about.
  std::vector<std::string> Events() { return std::exchange(events, {}); }

  static EndpointData Endpoint(const std::string& host = "127.0.0.1") {
    EndpointData endpoint;
    endpoint.host = host;
    endpoint.port = 32001;
    endpoint.schemaId = "schema";
    endpoint.authToken = "token";
    return endpoint;
  }
  // The request leaves in the first frame and the answer is read in the second. A failed
  // ASSERT_TRUE leaves this helper but not the test that called it. The events of connecting are
  // dropped, so tests start with an empty list.
  void Connect() {
    client.Connect(Endpoint());
    Frame();
    Frame();
    ASSERT_TRUE(client.IsConnected());
    Events();
  }
  /// One send tick, and the server's.
  void Frame() {
    // Time passes first, so that a send tick is due when UpdateSending() is called. Tests that
    // need to stop between receiving and sending do these steps by hand.
    clock.Pass(50ms);
    client.UpdateReceiving();
    client.UpdateSending();
    server->Step();
  }
  void Frames(int count) {
    while (count-- > 0) Frame();
  }

  Entity Create(const std::string& name, ChannelID channel = ChannelID::Default) {
    return client.CreateEntity(std::vector{Name::New(name, 1000)}, false, channel);
  }
  void Rename(const Entity& entity, const std::string& name) {
    client.UpdateComponents(entity, std::vector{Name::New(name, 1000)});
  }
  // With the default authority the client is told that it has none over the entity. To give it
  // some, a test must name the type.
  TestServer::News Named(const Entity& entity, EntityOperation operation,
                         AuthorityType authority = AuthorityType::None) {
    return {entity, operation, authority, {Name::New("somebody", server->frame)}};
  }

  // Members are built in this order and destroyed in reverse. The core comes after all that it is
  // given and after the events, so these still exist while it is being destroyed.
  const std::shared_ptr<TestServer> server = std::make_shared<TestServer>();
  const std::shared_ptr<SlowResolver> resolver = std::make_shared<SlowResolver>();
  const TestSchema schema;
  TestClock clock;
  std::vector<std::string> events;
  ClientCore core{schema, Log::GetLogger<ClientCoreTest>(), {server, resolver, nullptr, clock}};
  IClient& client = core;
};

TEST_F(ClientCoreTest, ConnectsAndComesBack) {
  const auto settings = std::make_shared<ConnectionSettings>();
  // A listener that throws must not spoil the connection: the client still counts as connected
  // below, and the note of the fixture's listener is there.
  client.OnConnected.Add([](ClientID) { throw std::runtime_error("tripped"); });
  client.Connect(Endpoint(), settings);
  Frame();
  EXPECT_TRUE(client.IsConnecting());
  Frame();
  EXPECT_TRUE(client.IsConnected());
  // The client writes the MTU agreed with the server into the settings object that the caller
  // handed over.
  EXPECT_EQ(settings->mtu, 1000);
  EXPECT_EQ(client.NetworkTime().ClientSimulationFrame(), 1003);
  EXPECT_THAT(Events(), ElementsAre("to 127.0.0.1", "connected as 9"));

  EXPECT_EQ(Create("Anna"), kOwn);
  client.Disconnect();
  EXPECT_THAT(Events(), ElementsAre("disconnected: GracefulClose"));
  EXPECT_FALSE(client.EntityExists(kOwn));
  // Disconnect() has sent its message at once, but the server reads it in its next step. No client
  // frame is needed for that.
  server->Step();
  EXPECT_THAT(server->oobMessages.back(), HasSubstr("GracefulClose"));

  // A second Disconnect() raises no second event. Reconnect() then uses the endpoint of before,
  // and the numbers of entities start again, so Anna is kOwn once more.
  client.Disconnect();
  EXPECT_THAT(Events(), IsEmpty());
  client.Reconnect();
  Frames(2);
  EXPECT_THAT(Events(), ElementsAre("to 127.0.0.1", "connected as 9"));
  EXPECT_EQ(Create("Anna"), kOwn);
}

TEST_F(ClientCoreTest, RefusesWhatCannotConnect) {
  const engine::CaughtLines lines;
  // A refusal shows in the log and in the state of the client, not as an event; hence the empty
  // list at the end.
  const auto expectRefusal = [&](const EndpointData& endpoint, const std::string& why) {
    client.Connect(endpoint);
    EXPECT_THAT(lines.Texts().back(), HasSubstr("Connection attempt failed"));
    EXPECT_THAT(lines.Texts().back(), HasSubstr(why));
  };
  EndpointData endpoint = Endpoint();
  endpoint.authToken = "";
  expectRefusal(endpoint, "authToken");
  expectRefusal(Endpoint(""), "host");
  EXPECT_TRUE(client.IsDisconnected());
  Connect();
  // An attempt made while connected is turned down and leaves the present connection as it was.
  expectRefusal(Endpoint(), "already connected");
  EXPECT_TRUE(client.IsConnected());
  EXPECT_THAT(Events(), IsEmpty());
}

TEST_F(ClientCoreTest, ServersOnThisMachineGetATokenOfTheirOwn) {
  RuntimeSettings::SetInstance({.localDevelopmentSecret = "secret"});
  EndpointData endpoint = Endpoint();
  // For this region the client replaces the token in the endpoint by one that it makes itself.
  // With customLocalToken set, the caller's own token stays.
  endpoint.region = "local";
  client.Connect(endpoint);
  EXPECT_THAT(client.LastEndpointData().authToken, StartsWith("ey"));
  client.Disconnect();
  endpoint.customLocalToken = true;
  client.Connect(endpoint);
  EXPECT_EQ(client.LastEndpointData().authToken, "token");
}

TEST_F(ClientCoreTest, TheLastOfSeveralNamesCounts) {
  client.Connect(Endpoint("one.example"));
  client.Connect(Endpoint("two.example"));
  // Both lookups are answered, the first one too late: the second Connect() has cancelled it. So
  // one connection is made, and its endpoint keeps the name, not the address.
  for (const auto& lookUp : resolver->lookups) lookUp("127.0.0.1");
  EXPECT_THAT(Events(), ElementsAre("to two.example"));
  Frames(2);
  const Entity anna = Create("Anna");
  Frames(2);
  // The client has full authority over what it created, so this news is noted as an update and not
  // as a change of authority.
  server->Tell({Named(anna, EntityOperation::Update, AuthorityType::Full)});
  Frame();
  EXPECT_THAT(Events(), ElementsAre("connected as 9", "updated 32768"));

  client.Disconnect();
  Events();
  client.Connect(Endpoint("nobody.example"));
  // A name that cannot be resolved leaves the client disconnected without an event, since no
  // connection had begun.
  resolver->lookups.back()(nullptr);
  EXPECT_TRUE(client.IsDisconnected());
  EXPECT_THAT(Events(), IsEmpty());
}

TEST_F(ClientCoreTest, TellsWhyAConnectionEnded) {
  Connect();
  server->Tell({Named(kOther, EntityOperation::Create)});
  // Both the creation and the request to disconnect are waiting when the client next receives. The
  // request wins, and the creation is not reported.
  server->Send(wire::DisconnectRequest{ConnectionCloseReason::RoomFull, {}});
  Frame();
  EXPECT_THAT(Events(), ElementsAre("error", "disconnected: RoomFull"))
      << "nothing is heard of the room any more";
  EXPECT_FALSE(client.NetworkTime().IsTimeSynced());

  Connect();
  // The listener ends the connection and starts another while the client is still handling the
  // error. The end is then reported once, with the listener's reason and not the server's, and the
  // new attempt is not torn down with the old connection.
  client.OnConnectionError.Add([this](const ConnectionException&) {
    client.Disconnect();
    client.Reconnect();
  });
  server->Send(wire::DisconnectRequest{ConnectionCloseReason::ServerHighLoad, {}});
  Frames(3);
  EXPECT_THAT(Events(), ElementsAre("error", "disconnected: GracefulClose", "to 127.0.0.1",
                                    "connected as 9"));
}

TEST_F(ClientCoreTest, APacketThatMakesNoSenseEndsTheConnection) {
  const engine::CaughtLines lines;
  Connect();
  // These octets cannot be read as a packet. The valid news behind them must not be heard, as the
  // connection is over by then. The log tells which packet it was.
  server->SendRaw({0x20, 1, 2, 3});
  server->Tell({Named(kOther, EntityOperation::Create)});
  Frame();
  EXPECT_THAT(Events(), ElementsAre("disconnected: InvalidData"));
  EXPECT_THAT(lines.Texts(), Contains(AllOf(HasSubstr("caller=ProcessIncomingPacket"),
                                            HasSubstr("header=Seq: 2 Reliable: True OOB: False"))));
}

TEST_F(ClientCoreTest, WhatItMakesAppearsAtTheServerOnABadNetwork) {
  Connect();
  server->badness = 0.3;
  // A fixed seed makes the same choices in each run, so a failure can be repeated.
  std::mt19937 random(3);
  std::map<Entity, std::string> expected;
  for (int i = 0; i < 1000; ++i) {
    const std::string name = std::to_string(i);
    const auto channel = i % 3 == 0 ? ChannelID::Fragmented : ChannelID::Default;
    if (random() % 4 == 0) expected[Create(name, channel)] = name;
    for (auto& [entity, value] : expected) {
      // The assignment changes what is expected and what is sent in one go. An entity made a
      // moment ago may be renamed before the server has heard of it.
      if (random() % 10 == 0) Rename(entity, value = name);
    }
    // Keeps at most 30 entities alive at the end of each round. The map is sorted, so the one with
    // the lowest number goes first, perhaps while changes to it are still on their way.
    if (expected.size() > 30) {
      client.DestroyEntity(expected.begin()->first);
      expected.erase(expected.begin());
    }
    Frame();
  }
  // With the network good again, these frames give time to send once more whatever was lost before
  // the two sides are compared.
  server->badness = 0;
  Frames(50);
  std::map<Entity, std::string> received;
  // The journal keeps the name of an entity under 32. An entity whose destruction did not arrive
  // would remain here and make the comparison fail.
  for (auto& [entity, values] : server->journal.entities) received[entity] = values[32];
  EXPECT_EQ(received, expected);
}

TEST_F(ClientCoreTest, CommandsInOrderAndLongValuesArriveOnABadNetwork) {
  Connect();
  const Entity anna = Create("Anna");
  Frames(3);
  server->badness = 0.3;
  std::vector<std::string> expected;
  // All are sent without a frame in between, and 600 is more than the 512 that an ordered channel
  // may have on their way, so the last ones have to wait for room.
  for (int i = 0; i < 600; ++i) {
    expected.push_back(std::to_string(i));
    client.SendCommand(*MakeSay(anna, expected.back()), ChannelID::Ordered);
  }
  // 102400 octets against an MTU of 1000 make more than a hundred pieces, and with losses some of
  // them have to be sent again.
  const std::string novel(100 * 1024, 'x');
  const Entity bert = Create(novel, ChannelID::Fragmented);
  client.SendCommand(*MakeSay(anna, novel), ChannelID::FragmentedOrdered);
  // 603 lines are the creations of Anna and Bert, the 600 short commands and the long one. The
  // limit of 1000 frames ends the test if something does not arrive.
  for (int i = 0; i < 1000 && server->journal.lines.size() < 603; ++i) Frame();
  EXPECT_EQ(server->journal.entities[bert][32], novel);
  EXPECT_THAT(server->journal.lines, Contains(novel));
  // The numbers have at most three digits, up to 599, so this leaves the short commands alone. The
  // long values travel on other channels and may arrive anywhere among them.
  std::erase_if(server->journal.lines, [](auto& line) { return line.size() > 3; });
  EXPECT_EQ(server->journal.lines, expected);
}

TEST_F(ClientCoreTest, ACommandArrivesOrIsRefusedWhateverItsSize) {
  for (const bool useDebugStreams : {false, true}) {
    const auto settings = std::make_shared<ConnectionSettings>();
    settings->useDebugStreams = useDebugStreams;
    client.Connect(Endpoint(), settings);
    Frames(2);
    const Entity entity = Create("Anna");
    // Returns false when the client refuses the size at once. A command that it accepts has to
    // arrive: getting lost without a word is the failure looked for here.
    const auto arrives = [&](std::size_t size, ChannelID channel) {
      const std::string text(size, 'a');
      try {
        client.SendCommand(*MakeSay(entity, text), channel);
      } catch (const std::length_error&) {
        return false;
      }
      // An older line with more letters would also contain the text, so the earlier ones have to
      // go before looking.
      server->journal.lines.clear();
      Frames(3);
      EXPECT_THAT(server->journal.lines, Contains(HasSubstr(text))) << size << " octets";
      return true;
    };
    // Numbers of ordered commands take most room when they are high.
    for (int i = 0; i < 300; ++i) arrives(1, ChannelID::Ordered);
    for (const ChannelID channel : {ChannelID::Default, ChannelID::Ordered}) {
      // Goes down from the MTU to the first size accepted, the most likely one to fail if room is
      // reckoned wrongly. Without debug streams it must be at least 936, which leaves no more than
      // 64 octets for everything else in the packet.
      std::size_t size = 1000;  // the server's MTU
      while (!arrives(size, channel)) --size;
      EXPECT_GT(size, useDebugStreams ? 400u : 935u);
    }
    // With debug streams either answer will do, but if the command is accepted, arrives() still
    // checks that it gets there.
    EXPECT_TRUE(arrives(2000, ChannelID::Fragmented) || useDebugStreams);
    client.Disconnect();
  }
}

TEST_F(ClientCoreTest, AnEntityThatFitsIntoNoPacketHoldsUpNoOther) {
  Connect();
  const Entity first = Create("Anna"), big = Create("Ben"), last = Create("Cleo");
  Frames(2);
  // 1300 octets do not fit into a packet of 1000, so neither this creation nor Ben's new name can
  // leave. They stay pending while the others are changed.
  Create(std::string(1300, 'd'));
  Rename(big, std::string(1300, 'b'));
  Frames(2);
  server->journal.lines.clear();
  Rename(first, "Ada");
  Rename(last, "Cora");
  Create("Eve");
  Frames(2);
  // The creation comes before the updates, and Ben, who stands between the other two, is passed
  // over.
  EXPECT_THAT(server->journal.lines,
              ElementsAre(HasSubstr("Eve"), AllOf(HasSubstr(first.ToString()), HasSubstr("Ada")),
                          AllOf(HasSubstr(last.ToString()), HasSubstr("Cora"))));
  // The short name takes the place of the long one that was still pending, so Ben can be sent
  // again.
  Rename(big, "Bob");
  Frames(2);
  EXPECT_THAT(server->journal.lines.back(), HasSubstr("Bob"));

  // Nor does the client fall silent when it gives such a one away.
  Rename(big, std::string(1300, 'b'));
  EXPECT_TRUE(client.SendAuthorityTransfer(big, ClientID(4), true));
  client.SendCommand(*MakeSay(first, "hello"), ChannelID::Ordered);
  Frames(4);
  EXPECT_THAT(server->journal.lines, IsSupersetOf({"command 102", "hello"}));
  EXPECT_TRUE(client.CanSendUpdates(big));
}

TEST_F(ClientCoreTest, TheTransportIsToldBeforeTheLastPacket) {
  Connect();
  client.Disconnect();
  // Just one packet follows the moment when the transport was told to prepare, and that is the
  // farewell.
  EXPECT_EQ(server->Transport().sentWhenPrepared, server->Transport().sent.size() - 1);
}

TEST_F(ClientCoreTest, HearsOfOthers) {
  Connect();
  using enum EntityOperation;
  // Updates and destructions of entities that the client has not been told of are passed over
  // without an event.
  server->Tell({Named(kOther, Update), Named({6}, Destroy)});
  Frame();
  EXPECT_THAT(Events(), IsEmpty()) << "nobody has been introduced";
  server->Tell({Named(kOther, Create)});
  Frame();
  // A second creation of a known entity counts as an update. The second destruction below raises
  // nothing, as the entity is gone by then.
  server->Tell({Named(kOther, Create)});
  server->Tell(*MakeSay(kOther, "hello"));
  server->Tell(*schema.CreateSceneIndexChangedCommand(kOther, 3));
  server->Tell({{kOther, Destroy, {}, {}, DestroyReason::QueryMoved}});
  server->Tell({{kOther, Destroy}});
  Frame();
  EXPECT_THAT(Events(), ElementsAre("created 5 somebody", "updated 5", "hello", "scene 3",
                                    "destroyed 5: QueryMoved"));
  EXPECT_FALSE(client.EntityExists(kOther));
}

TEST_F(ClientCoreTest, ItsOwnCommandsDoNotComeBack) {
  Connect();
  const Entity anna = Create("Anna");
  const auto echo = MakeSay(anna, "echo");
  echo->usesMeta = true;
  // The client itself is 9, so a command that names 9 as its sender is dropped, and the one event
  // comes from 4.
  for (const ClientID sender : {ClientID(4), ClientID(9)}) {
    echo->senderClientID = sender;
    server->Tell(*echo);
  }
  Frame();
  EXPECT_THAT(Events(), ElementsAre("echo"));
}

TEST_F(ClientCoreTest, AHostDecidesWhoJoins) {
  Connect();
  server->oobMessages.clear();
  const wire::ValidateConnectionRequest request{ClientID(4), CustomPayload("let me in")};
  server->Send(request);
  // Nobody listens yet, and the request is accepted without being asked about. Once there is a
  // listener, its response decides.
  Frame();
  client.OnValidateConnectionRequest.Add([](const wire::ConnectionValidationRequest& request) {
    request.Respond({false, CustomPayload("not you")});
  });
  server->Send(request);
  Frame();
  EXPECT_THAT(server->oobMessages,
              ElementsAre(HasSubstr("Accepted: True"), HasSubstr("Accepted: False")));
}

TEST_F(ClientCoreTest, AListenerMayEndTheConnection) {
  Connect();
  // Entity 6 is in the same news as 5, and 7 is told of separately. Neither may be reported after
  // the listener has disconnected in the middle of handling 5.
  client.OnEntityCreated.Add([this](Entity, const auto&) { client.Disconnect(); });
  using enum EntityOperation;
  server->Tell({Named(kOther, Create), Named({6}, Create)});
  server->Tell({Named({7}, Create)});
  Frame();
  EXPECT_THAT(Events(), ElementsAre("created 5 somebody", "disconnected: GracefulClose"));
  EXPECT_FALSE(client.EntityExists(kOther));
}

TEST_F(ClientCoreTest, AuthorityDecidesWhatMayBeDone) {
  Connect();
  using enum EntityOperation;
  server->Tell({Named(kOther, Create, AuthorityType::Input)});
  Frame();
  EXPECT_TRUE(client.HasAuthorityOverEntity(kOther, AuthorityType::Input));
  // Input authority is too little to destroy an entity, and an invalid entity is the caller's
  // mistake, so both throw. An unknown one is passed over, as it may have gone in the meantime,
  // and a change without state authority is not sent.
  EXPECT_THROW(client.DestroyEntity(kOther), std::logic_error);
  EXPECT_THROW(client.DestroyEntity({}), std::invalid_argument);
  client.DestroyEntity({77});
  Rename(kOther, "Mine");
  Frames(2);
  EXPECT_THAT(server->journal.lines, IsEmpty());

  server->Tell({Named(kOther, Update, AuthorityType::Full)});
  Frame();
  EXPECT_THAT(Events(), ElementsAre(StartsWith("created"), "updated 5", "authority over 5: Full"));
  // Indexing makes an entry for the entity, which the client did not create and the server's
  // journal therefore lacks.
  server->journal.entities[kOther];
  Rename(kOther, "Mine");
  // The client holds state authority itself, so this command has no need to travel and does not
  // show up in the journal.
  client.SendCommand(*MakeSay(kOther, "to myself", MessageTarget::StateAuthorityOnly),
                     ChannelID::Default);
  client.SendCommand(*MakeSay(kOther, "to all"), ChannelID::Default);
  Frames(2);
  EXPECT_THAT(server->journal.lines, ElementsAre("Update 5 Mine", "to all"));

  // The news that authority is gone is received before the change is sent, so the change is
  // dropped and the server keeps the earlier name.
  Rename(kOther, "Too late");
  server->Tell({Named(kOther, Update)});
  clock.Pass(50ms);
  client.UpdateReceiving();
  Frames(2);
  EXPECT_THAT(Events(), ElementsAre("updated 5", "authority over 5: None"));
  EXPECT_EQ(server->journal.entities[kOther][32], "Mine");
}

TEST_F(ClientCoreTest, WhatAnOwnerIsToldTooLateGoesToTheNextOne) {
  Connect();
  using enum EntityOperation;
  const auto tellOwner = [&](const std::string& text) {
    server->Tell(*MakeSay(kOther, text, MessageTarget::StateAuthorityOnly));
    Frame();
  };
  const auto tellOfOwner = [&](EntityOperation operation, AuthorityType authority) {
    server->Tell({Named(kOther, operation, authority)});
    Frame();
  };
  tellOfOwner(Create, AuthorityType::Full);
  // From here the client has given the entity away, but the server has not confirmed it. A command
  // meant for the owner is held until it does, and then sent on.
  EXPECT_TRUE(client.SendAuthorityTransfer(kOther, ClientID(4), true, AuthorityType::Full));
  server->journal.entities[kOther];
  tellOwner("a press");
  Frames(3);
  EXPECT_THAT(server->journal.lines, Not(Contains("a press"))) << "it may not know of him yet";
  tellOfOwner(Update, AuthorityType::None);
  Frames(2);
  EXPECT_THAT(server->journal.lines, Contains("a press"));

  // Now the other way round: the command comes before the news that the client is the owner. It is
  // kept and handed out after the change of authority.
  tellOwner("another press");
  Events();
  tellOfOwner(Update, AuthorityType::Full);
  EXPECT_THAT(Events(), ElementsAre("updated 5", "authority over 5: Full", "another press"));

  // Somebody asks for it and another presses it in the same moment.
  client.OnAuthorityRequested.Add([&](const AuthorityRequest& request) {
    client.SendAuthorityTransfer(kOther, request.requesterID, true, request.authorityType);
  });
  server->Tell(*schema.CreateAuthorityRequest(kOther, ClientID(4), AuthorityType::Full));
  tellOwner("a third press");
  Frames(2);
  tellOfOwner(Update, AuthorityType::None);
  Frames(2);
  EXPECT_THAT(server->journal.lines, Contains("a third press"));
}

TEST_F(ClientCoreTest, AuthorityIsAskedForAndRefused) {
  Connect();
  const Entity anna = Create("Anna");
  Frames(2);
  // The client is 9. It hears a request from 4, but not its own coming back, and a refusal
  // addressed to itself, but not one addressed to 4. An accepted transfer raises no refusal.
  server->Tell(*schema.CreateAuthorityRequest(anna, ClientID(4), AuthorityType::State));
  server->Tell(*schema.CreateAuthorityRequest(anna, ClientID(9), AuthorityType::Full));
  server->Tell(*schema.CreateAuthorityTransfer(anna, ClientID(9), false, AuthorityType::Input));
  server->Tell(*schema.CreateAuthorityTransfer(anna, ClientID(9), true, AuthorityType::Input));
  server->Tell(*schema.CreateAuthorityTransfer(anna, ClientID(4), false, AuthorityType::Full));
  Frame();
  EXPECT_THAT(Events(), ElementsAre("4 wants State", "refused Input")) << "4 is somebody else";
  // Sending a refusal succeeds without taking anything from the client: it keeps full authority
  // and may go on sending updates.
  EXPECT_TRUE(client.SendAuthorityTransfer(anna, ClientID(4), false, AuthorityType::State));
  EXPECT_TRUE(client.HasAuthorityOverEntity(anna, AuthorityType::Full));
  EXPECT_TRUE(client.CanSendUpdates(anna));
}

TEST_F(ClientCoreTest, OnlyWhatOneHasCanBeGivenAway) {
  Connect();
  const engine::CaughtLines lines;
  server->Tell({Named(kOther, EntityOperation::Create, AuthorityType::Input)});
  Frame();
  const Entity anna = Create("Anna");
  // In turn: an entity that is not known, more authority than the client holds, and input
  // authority handed to the server instead of a client. Each is refused with a line in the log,
  // not an exception.
  const struct {
    Entity entity;
    ClientID to;
    AuthorityType authority;
    std::string why;
  } cases[] = {
      {{77}, ClientID(4), AuthorityType::Full, "an entity with no authority"},
      {kOther, ClientID(4), AuthorityType::State, "Insufficient authority"},
      {anna, ClientID::Server, AuthorityType::Input, "cannot be orphaned"},
  };
  for (const auto& [entity, to, authority, why] : cases) {
    EXPECT_FALSE(client.SendAuthorityTransfer(entity, to, true, authority));
    EXPECT_THAT(lines.Texts().back(), HasSubstr(why));
  }
  EXPECT_FALSE(client.SendAuthorityTransfer(anna, ClientID(4), true, AuthorityType::None));
}

TEST_F(ClientCoreTest, TheCommandThatGivesAnEntityAwayIsTheLastWord) {
  Connect();
  const Entity anna = Create("Anna");
  const Entity bert = Create("Bert");
  Frames(3);
  Events();
  server->journal.lines.clear();

  Rename(anna, "Anne");
  // The packet with Anna's new name is lost. The transfer must wait until that name has been sent
  // again, or the change would come after the client had given up its right to make it.
  client.DebugDropNextOutPacket([this] { Note("lost"); });
  Frame();
  // Giving away the state part of full authority leaves input authority, and updates stop at once,
  // before the server has heard of it.
  EXPECT_TRUE(client.SendAuthorityTransfer(anna, ClientID(4), true, AuthorityType::State));
  EXPECT_FALSE(client.CanSendUpdates(anna));
  EXPECT_TRUE(client.HasAuthorityOverEntity(anna, AuthorityType::Input));
  client.SendCommand(*MakeSay(bert, "wait"), ChannelID::Ordered);
  Rename(bert, "Bart");
  Frames(8);
  EXPECT_THAT(Events(), ElementsAre("lost", "authority over 32768: Input", "gave away 32768"));
  // Bert's update does not wait for the transfer and arrives first. "wait" shares the ordered
  // channel with the transfer and so stays behind it.
  EXPECT_THAT(server->journal.lines,
              ElementsAre("Update 32769 Bart", "Update 32768 Anne", "command 102", "wait"));

  const Entity orphan =
      client.CreateEntity(std::vector{Name::New("Cleo", 1000)}, true, ChannelID::Default);
  EXPECT_FALSE(client.HasAuthorityOverEntity(orphan, AuthorityType::Input));
  EXPECT_THAT(Events(), ElementsAre("authority over 32770: None"));
}

TEST_F(ClientCoreTest, ToolsWatchAndHoldUpThePackets) {
  Connect();
  client.DebugOnPacketSent.Add([this](const PacketSentDebugInfo& info) {
    Note("sent ", info.totalChanges, " of channel ", info.changesSentPerChannel.at(0).first);
  });
  client.DebugOnEntityAcked.Add([this](Entity entity) { Note("acked ", entity); });
  // Nothing can be acknowledged while packets are held, so three frames show the sending alone.
  // The acknowledgements come after the release.
  client.DebugHoldAllPackets(true);
  Create("Anna");
  Create("Bert", ChannelID::Fragmented);
  Frames(3);
  EXPECT_THAT(Events(), ElementsAre("sent 2 of channel 1"));
  client.DebugHoldAllPackets(false);
  client.DebugReleaseAllHeldPackets();
  Frames(2);
  EXPECT_THAT(Events(), ElementsAre("acked 32768", "acked 32769"));
  client.DebugStopSerializingUpdates(true);
  Create("Cleo");
  Frames(2);
  EXPECT_THAT(Events(), IsEmpty());
}

TEST_F(ClientCoreTest, AToolMayEndTheConnectionWhenItHearsOfAnEntity) {
  Connect();
  // The connection ends while the client is still reporting acknowledged entities. It must stop
  // there without reporting a second end.
  client.DebugOnEntityAcked.Add([this](Entity) { client.Disconnect(); });
  Create("Anna");
  Create("Bert");
  Frames(3);
  EXPECT_THAT(Events(), ElementsAre("disconnected: GracefulClose"));
}

TEST_F(ClientCoreTest, AnEntityThatCannotBeMadeLeavesNoTrace) {
  Connect();
  // An ordered channel does not take entities, and 7 is no channel. Both calls must throw before
  // the entity is registered, or kOwn would exist afterwards.
  EXPECT_THROW(Create("Anna", ChannelID::Ordered), std::logic_error);
  EXPECT_THROW(Create("Anna", ChannelID(7)), std::invalid_argument);
  EXPECT_FALSE(client.EntityExists(kOwn));
  client.Disconnect();
  EXPECT_THAT(Events(), ElementsAre("disconnected: GracefulClose"));
}

TEST_F(ClientCoreTest, APacketThatCannotBeWrittenLosesNothing) {
  Connect();
  const Entity anna = Create("Anna");
  Frames(3);
  server->journal.lines.clear();
  // These commands are due in the same packet as the update that cannot be written. They must
  // remain pending when writing fails, and arrive once each after the bad value has been replaced.
  client.SendCommand(*MakeSay(anna, "one"), ChannelID::Default);
  client.SendCommand(*MakeSay(anna, "two"), ChannelID::Default);
  constexpr Entity absolute{7, 0, Entity::Absolute};  // has no place in packets
  client.UpdateComponents(anna, std::vector{Carrier::New(absolute, 1000)});
  // The steps of a frame are done by hand, so that the exception is caught around the sending
  // alone.
  clock.Pass(50ms);
  try {
    client.UpdateSending();
    ADD_FAILURE() << "it was written";
  } catch (const SerializerException& failure) {
    EXPECT_EQ(failure.EntityId(), anna);
    EXPECT_THAT(failure.ToStringEx("Anna's body"),
                HasSubstr("[PacketSection=EcsWorldUpdate, Entity=(32768, 'Anna's body'), "
                          "Component=40]: expected relative"));
  }
  client.UpdateComponents(anna, std::vector{Carrier::New(kOther, 1000)});
  Frames(2);
  EXPECT_THAT(server->journal.lines, ElementsAre("one", "two"));
}

TEST(GetNewClient, MakesOneThatFindsItsServer) {
  // Background work is to run in place, so this comes before the client is made and starts its
  // lookup.
  engine::Background::DoInPlace();
  wire::ScriptedServer<wire::UdpSide> server;
  const TestSchema schema;
  const auto client = GetNewClient(schema, Log::GetLogger<IClient>(), TransportType::UDPOnly,
                                   TransportConfiguration::Default, false);
  EndpointData endpoint = server.Endpoint();
  endpoint.host = "localhost";
  client->Connect(endpoint);
  // The result of looking up "localhost" is posted to the main thread; the client sends its
  // request after that has run.
  engine::MainThread::RunPosted();
  server.Receive<wire::ConnectRequest>();
  server.Send(wire::ConnectResponse{ClientID(9), 20, 1, 1280, {}});
  // Real sockets take real time, so the client is asked again after each millisecond, for about
  // two seconds at least before giving up.
  for (int patience = 2000; patience > 0 && !client->IsConnected(); --patience) {
    client->UpdateReceiving();
    std::this_thread::sleep_for(1ms);
  }
  EXPECT_EQ(client->ClientID(), ClientID(9));
  EXPECT_EQ(client->LastEndpointData().host, "localhost");
  client->Disconnect();
  server.Receive<wire::DisconnectRequest>();
}

}  // namespace
}  // namespace quellin::core
