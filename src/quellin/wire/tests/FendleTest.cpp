/*
 * Drives the client side of a connection against a scripted server over sockets, while the
 * client's time moves only when a test moves its clock. The fixture turns each callback into a
 * line of text in events, so the tests compare what the application was told and in which order.
 * Connect performs the whole handshake and then clears the events. From there the tests go through
 * timeouts, acknowledgements and resending, the send rate, joining and kicking, malformed packets,
 * and at last the change from UDP to TCP.
 */
#include "quellin/wire/Fendle.h"

#include <gmock/gmock.h>

#include <thread>

#include "engine/core/CaughtLines.h"
#include "engine/platform/CommandLine.h"
#include "quellin/wire/CompoundTransport.h"
#include "quellin/wire/TcpTransport.h"
#include "quellin/wire/UdpTransport.h"
#include "quellin/wire/tests/ScriptedServer.h"
#include "quellin/wire/tests/TestClock.h"

namespace quellin::wire {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

/// A client whose clock the test moves, and what it was told.
class FendleTest : public testing::Test {
 protected:
  // These listeners are added first and therefore run before those a test adds, which decides the
  // order of the lines in events.
  FendleTest() {
    fendle.OnConnect.Add(
        [this](const ConnectResponse& response) { Note("connected, MTU ", response.mtu); });
    fendle.OnDisconnect.Add([this](ConnectionCloseReason reason) { Note("ended: ", reason); });
    fendle.OnError.Add([this](const ConnectionException& failure) {
      Note(failure.GetPrettyMessage().title, ": ", failure.what());
    });
    fendle.OnDeliveryInfo.Add([this](DeliveryInfo info) {
      Note(info.packetSequenceId.value, info.wasDelivered ? " arrived" : " lost");
    });
  }

  template <class... Values>
  void Note(const Values&... values) {
    events.push_back(TextOf(values...));
  }

  virtual std::shared_ptr<ITransport> MakeTransport(const Logger& logger) {
    return std::make_shared<UdpTransport>(TransportConfiguration::Default, stats, logger, clock);
  }

  /// Receives until the condition holds; the network may take a moment.
  template <class Condition>
  void Await(const Condition& condition) {
    // Waits in real time, about two seconds at least before it gives up, and leaves the test clock
    // alone, so waiting cannot cause a timeout of the connection. A failed assertion leaves only
    // this function; the calling test goes on.
    for (int i = 0; i < 2000 && !condition(); ++i) {
      fendle.Receive(packets);
      if (!condition()) std::this_thread::sleep_for(1ms);
    }
    ASSERT_TRUE(condition());
  }
  void AwaitEvents(std::size_t count) {
    Await([&] { return events.size() >= count; });
  }

  void Connect(ConnectionType type = ConnectionType::Client) {
    // The server starts afresh, so that a second connection in the same test does not meet remains
    // of the first.
    server.Restart();
    events.clear();
    fendle.Connect(server.Endpoint(), type);
    server.Receive<ConnectRequest>();
    server.Send(ConnectResponse{ClientID(9), 20, 300, 1000, {}});
    AwaitEvents(1);
    events.clear();
    // Puts the last sending far enough back for a test to send at once.
    clock.Pass(1s);
  }

  void SendPayload(const Octets& payload) {
    OutPacket packet = fendle.CreatePacket();
    packet.stream->WriteOctets(payload);
    fendle.Send(std::move(packet));
  }

  /// One tick at which the client core has nothing to say.
  void Tick() {
    // At the 20 packets per second that Connect agrees on, 50 ms is exactly one interval.
    clock.Pass(50ms);
    fendle.Update();
  }

  /// What has reached the server: so many packets, and whatever else is there.
  std::vector<std::string> Arrived(std::size_t count) {
    std::vector<std::string> texts;
    // Waits for the expected packets and then takes only what is already there, so a surplus
    // packet shows up in the result. It reads past the server's own bookkeeping, so packets taken
    // here are not acknowledged by what the server sends later.
    while (const auto octets = server.side.Receive(texts.size() < count ? 0 : MSG_DONTWAIT)) {
      InOctetStream stream(*octets);
      stream.ReadOctets(UdpSide::HeaderSize);
      OstelHeader::Deserialize(stream);
      const auto mode = FendleHeader::Deserialize(stream).mode;
      texts.push_back(mode == FendleHeader::Mode::OobMode
                          ? ToString(DeserializeOobMessage(stream, Version::CurrentVersion))
                          : "payload");
    }
    return texts;
  }

  // The clock, the stats and the server stand before fendle, because its transports use them:
  // members are built in this order and destroyed in reverse.
  TestClock clock;
  struct : StubStats {
    void TrackIncomingPacket(std::uint32_t) override {}
    void TrackOutgoingPacket(std::uint32_t) override { ++outgoing; }
    int outgoing = 0;
  } stats;
  ScriptedServer<UdpSide> server;
  std::function<void()> keepAlive;  // what the timer calls every second
  std::weak_ptr<void> keepAliveTimer;
  Fendle fendle{Log::GetLogger<FendleTest>(),
                {.transportFactory = [this](const Logger& logger) { return MakeTransport(logger); },
                 .keepAliveTimer =
                     [this](std::function<void()> call) {
                       keepAlive = std::move(call);
                       const auto timer = std::make_shared<int>();
                       // Only a weak pointer is kept here, so it expires as soon as the connection
                       // lets go of its timer, and a test can see that.
                       keepAliveTimer = timer;
                       return timer;
                     },
                 .clock = clock}};
  std::vector<std::string> events;
  std::vector<InPacket> packets;
};

TEST_F(FendleTest, ShakesHandsAndExchangesPackets) {
  fendle.initialScene = 3;
  fendle.connectionValidationPayload = CustomPayload("me");
  fendle.Connect(server.Endpoint(), ConnectionType::Simulator);
  EXPECT_EQ(fendle.State(), ConnectionState::Connecting);
  const ConnectInfo info = server.Receive<ConnectRequest>().info;
  EXPECT_EQ(info.protocolVersion, 11u);
  EXPECT_EQ(info.roomUid, kUniqueRoom);
  EXPECT_EQ(info.schemaId, "schema");
  EXPECT_EQ(info.authToken, "token");
  EXPECT_TRUE(info.isSimulator);
  EXPECT_EQ(info.scene, 3u);
  EXPECT_EQ(info.mtu, 1280);
  EXPECT_EQ(info.userPayload.AsString(), "me");
  // The timer repeats the request while there is no answer yet, without any Update.
  keepAlive();
  EXPECT_EQ(server.Receive<ConnectRequest>().info.scene, 3u) << "also while frames stand still";

  server.Send(ConnectResponse{ClientID(9), 60, 300, 1000, CustomPayload("welcome")});
  AwaitEvents(1);
  EXPECT_THAT(events, ElementsAre("connected, MTU 1000"));
  EXPECT_EQ(fendle.ClientID(), ClientID(9));
  EXPECT_EQ(fendle.SendFrequency(), 60);
  EXPECT_EQ(fendle.ValidatedHostPayload().AsString(), "welcome");

  EXPECT_FALSE(fendle.CanSend()) << "the request went just before";
  // At 60 packets per second the interval is about 17 ms, so 50 ms is more than enough.
  clock.Pass(50ms);
  EXPECT_TRUE(fendle.CanSend());
  // The size comes from the server's answer and not from the 1280 in the request.
  EXPECT_EQ(fendle.CreatePacket().stream->Capacity(), 1000u);
  SendPayload({1, 2, 3});
  EXPECT_THAT(server.Receive().payload, ElementsAre(1, 2, 3));

  // The acknowledgement comes back 80 ms after the packet went out, and half of that round trip is
  // the latency of 40.
  clock.Pass(80ms);
  server.Send(Octets{4, 5});
  AwaitEvents(2);
  EXPECT_EQ(events.back(), "0 arrived");
  ASSERT_EQ(packets.size(), 1u);
  EXPECT_THAT(packets[0].stream->GetOffsetBuffer(), ElementsAre(4, 5));
  EXPECT_EQ(fendle.Ping().latestLatencyMs, 40);

  fendle.Disconnect(ConnectionCloseReason::GracefulClose, false);
  EXPECT_EQ(server.Receive<DisconnectRequest>().reason, ConnectionCloseReason::GracefulClose);
  EXPECT_EQ(events.back(), "ended: GracefulClose");
  Connect();
  EXPECT_EQ(fendle.State(), ConnectionState::Connected) << "once more";
}

TEST_F(FendleTest, AsksAgainUntilTheSilenceIsTooLong) {
  fendle.Connect(server.Endpoint(), ConnectionType::Client);
  // One request goes out on connecting and one with each tick, 100 in all after 99 * 50 = 4950 ms.
  // The next tick reaches the limit of 5 s.
  for (int i = 0; i < 99; ++i) {
    Tick();
    fendle.Receive(packets);
  }
  EXPECT_EQ(Arrived(100).size(), 100u);
  EXPECT_THAT(events, IsEmpty());
  Tick();
  fendle.Receive(packets);
  EXPECT_THAT(events, ElementsAre(StartsWith("Connection timed out: Connection timeout: no valid "
                                             "message received in time, Timeout: 0:00:05")));
  fendle.Disconnect(ConnectionCloseReason::Timeout, false);
  EXPECT_EQ(events.size(), 1u) << "it never was connected";
}

TEST_F(FendleTest, KeepsAliveAndAcknowledgesWhatCame) {
  Connect();
  keepAlive();
  Tick();
  EXPECT_THAT(*server.side.Receive(), ElementsAre(kRoom, 0, kSession, 0, 0, 2, 2));
  EXPECT_THAT(*server.side.Receive(),
              ElementsAre(kRoom, 0, kSession, 0, 0x80, 0x0F, 0xFE, 0, 0, 0, 0, 2, 11));
  // The second argument says that the server ended the connection, so no DisconnectRequest goes
  // out.
  fendle.Disconnect(ConnectionCloseReason::GracefulClose, true);
  EXPECT_TRUE(keepAliveTimer.expired());
  EXPECT_THAT(Arrived(0), IsEmpty()) << "the server ended it and need not be told";
}

TEST_F(FendleTest, TellsOfSilenceAndOfAKick) {
  Connect();
  server.Send(KeepAlive{});
  // With the second from Connect, 5.9 s have passed since the last message was received. Still no
  // timeout is reported, because messages already waiting count before the silence is judged.
  clock.Pass(4900ms);
  server.Send(DisconnectRequest{ConnectionCloseReason::KickedByHost, CustomPayload("bye")});
  fendle.OnError.Add([this](const ConnectionException& failure) {
    const auto* denied = dynamic_cast<const ConnectionDeniedException*>(&failure);
    // Ends the connection from inside its own error callback. The exception can still be read
    // afterwards, so "ended" comes before "bye".
    if (denied) fendle.Disconnect(denied->CloseReason(), true);
    if (denied) Note(denied->HostPayload().AsString());
  });
  AwaitEvents(3);
  EXPECT_THAT(events, ElementsAre(StartsWith("Kicked by host: "), "ended: KickedByHost", "bye"));

  Connect();
  // 1 s from Connect and 3.9 s here make 4.9 s, just short of the limit; the next 100 ms reach it.
  clock.Pass(3900ms);
  fendle.Receive(packets);
  EXPECT_THAT(events, IsEmpty());
  clock.Pass(100ms);
  fendle.Receive(packets);
  EXPECT_THAT(events, ElementsAre(StartsWith("Connection timed out")));
}

TEST_F(FendleTest, RepeatsTheLastPacketWhileNothingIsAcknowledged) {
  Connect(ConnectionType::Simulator);
  // With 32 packets unacknowledged nothing new may be sent, however much time passes. The last one
  // is repeated instead, as the server may have missed it and would then have nothing to
  // acknowledge.
  for (std::uint8_t i = 0; i < 32; ++i) {
    clock.Pass(50ms);
    ASSERT_TRUE(fendle.CanSend());
    SendPayload({i});
  }
  clock.Pass(50ms);
  EXPECT_FALSE(fendle.CanSend());
  fendle.SendKickRequest(ClientID(4), {});  // must wait for room
  fendle.Update();

  std::vector<Octets> sent;
  while (const auto octets = server.side.Receive(MSG_DONTWAIT)) sent.push_back(*octets);
  ASSERT_EQ(sent.size(), 33u);
  EXPECT_EQ(sent[32], sent[31]);

  // The server has seen but the first packet.
  InOctetStream first(sent[0]);
  first.ReadOctets(UdpSide::HeaderSize);
  // Reading the header tells the server's side that packet 0 came, and its next message
  // acknowledges that one alone. This makes room for the kick request, which goes out while the
  // client receives, without another Update.
  server.ostel->ReadHeader(first);
  server.Send(KeepAlive{}, true);
  AwaitEvents(1);
  EXPECT_THAT(events, ElementsAre("0 arrived"));
  EXPECT_EQ(server.Receive<KickRequest>().clientID, ClientID(4));
}

TEST_F(FendleTest, SendsLostMessagesAgainButNoAcknowledgement) {
  Connect(ConnectionType::Simulator);
  fendle.SendKickRequest(ClientID(4), CustomPayload("by"));
  Tick();
  // Packets 0 and 1 are taken past the server's bookkeeping and so count as lost once packet 2 is
  // acknowledged. The kick request is sent again, the Ack is not.
  EXPECT_THAT(Arrived(2), ElementsAre(StartsWith("KickRequest"), "Ack"));
  SendPayload({1});
  EXPECT_THAT(server.Receive().payload, ElementsAre(1));
  server.Send(KeepAlive{}, true);
  AwaitEvents(1);
  EXPECT_THAT(events, ElementsAre("2 arrived")) << "of its own messages the connection is silent";
  EXPECT_EQ(server.Receive<KickRequest>().hostPayload.AsString(), "by");
  EXPECT_THAT(Arrived(0), IsEmpty());
}

TEST_F(FendleTest, SendsAsOftenAsTheServerWants) {
  Connect();
  // A frequency of 0 is raised to 1, which keeps the interval finite.
  server.Send(ChangeSendFrequencyRequest{0});
  Await([&] { return fendle.SendFrequency() == 1; });
  // A pause of 5 s saves up one extra packet and not five: two go out together, and the third has
  // to wait a full second.
  clock.Pass(5s);
  SendPayload({});
  EXPECT_TRUE(fendle.CanSend()) << "one more after a pause";
  SendPayload({});
  clock.Pass(999ms);
  EXPECT_FALSE(fendle.CanSend());
  clock.Pass(1ms);
  EXPECT_TRUE(fendle.CanSend());
}

TEST_F(FendleTest, AsksTheApplicationWhoMayJoin) {
  Connect(ConnectionType::Simulator);
  server.Send(ValidateConnectionRequest{ClientID(4), CustomPayload("let me in")});
  fendle.Receive(packets);
  // Without a listener the connection accepts by itself, so that a joining client is not left
  // waiting.
  EXPECT_TRUE(server.Receive<ValidateConnectionResponse>().accepted) << "nobody minds";

  std::vector<ConnectionValidationRequest> requests;
  fendle.OnValidateConnectionRequest.Add(
      [&](const ConnectionValidationRequest& request) { requests.push_back(request); });
  server.Send(ValidateConnectionRequest{ClientID(5), CustomPayload("let me in")});
  Await([&] { return !requests.empty(); });
  EXPECT_EQ(requests[0].userPayload.AsString(), "let me in");
  // Once somebody listens, nothing is answered until Respond is called, which may be long after
  // the callback returned.
  EXPECT_THAT(Arrived(0), IsEmpty());
  requests[0].Respond({false, CustomPayload("full")});
  const auto response = server.Receive<ValidateConnectionResponse>();
  EXPECT_EQ(response.clientID, ClientID(5));
  EXPECT_FALSE(response.accepted);
  EXPECT_EQ(response.hostPayload.AsString(), "full");

  fendle.Disconnect(ConnectionCloseReason::GracefulClose, true);
  Connect();
  // A request kept from an earlier connection must not reach the server of the present one.
  requests[0].Respond({true, {}});
  EXPECT_THAT(Arrived(0), IsEmpty()) << "that was another connection";
}

TEST_F(FendleTest, OnlySimulatorsKick) {
  Connect();
  const engine::CaughtLines lines;
  fendle.SendKickRequest(ClientID(4), {});
  EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("Only a simulator or a host can kick")));
  EXPECT_THAT(Arrived(0), IsEmpty());
}

TEST_F(FendleTest, ListenersMayEndTheConnectionAtAnyTime) {
  // Runs in the middle of the handshake, while the client is still receiving. Connect clears the
  // events afterwards, so only the failed sending remains to be compared.
  fendle.OnConnect.Add([this](const ConnectResponse&) {
    fendle.Disconnect(ConnectionCloseReason::GracefulClose, false);
  });
  Connect();
  EXPECT_EQ(fendle.State(), ConnectionState::Disconnected);
  EXPECT_TRUE(keepAliveTimer.expired());
  fendle.Receive(packets);
  fendle.Update();
  fendle.Send({});
  EXPECT_THAT(events, ElementsAre(HasSubstr("Sending failed due to null transport")));
}

TEST_F(FendleTest, BearsWhateverComes) {
  Connect();
  const auto send = [this](Octets octets) {
    // Each packet gets the right room and session in front, so it passes the transport and fails
    // only in the headers behind.
    octets.insert(octets.begin(), {kRoom, 0, kSession, 0});
    server.side.Send(octets);
  };
  send({0});
  send({0, 2});
  send({0, 2, 3});
  send({0, 2, 4, 1, 0, 0, 0, 0xFF, 0xFF});
  AwaitEvents(4);
  EXPECT_THAT(events, testing::Each(HasSubstr("Failed to deserialize packet headers")));
  EXPECT_EQ(fendle.State(), ConnectionState::Connected) << "whether it goes on, others decide";
}

TEST_F(FendleTest, ReportsARequestThatFitsIntoNoPacket) {
  EndpointData endpoint = server.Endpoint();
  // The token alone exceeds the 1280 octets of a packet. The failure is reported during Connect
  // itself, before anything is received.
  endpoint.authToken = std::string(1300, 'x');
  fendle.Connect(endpoint, ConnectionType::Client);
  EXPECT_THAT(events, ElementsAre(HasSubstr("Failed to send the connect request")));
}

TEST_F(FendleTest, HoldsTheMtuWithinBounds) {
  fendle.Connect(server.Endpoint(), ConnectionType::Client);
  server.Receive<ConnectRequest>();
  // Both the send frequency and the MTU arrive as 0 and are raised to 1 and 256.
  server.Send(ConnectResponse{ClientID(9), 0, 300, 0, {}});
  AwaitEvents(1);
  EXPECT_THAT(events, ElementsAre("connected, MTU 256"));
  EXPECT_EQ(fendle.SendFrequency(), 1);
}

/// UDP does not get through; TCP does.
class FendleBehindAWallTest : public FendleTest {
 protected:
  // The command line belongs to the whole process, so the destructor has to set it back or later
  // tests would find UDP blocked too. The base fixture already exists by now, but its transport is
  // made only on connecting.
  FendleBehindAWallTest() { engine::CommandLine::Set({"test", "--dev-blockudp"}); }
  ~FendleBehindAWallTest() override { engine::CommandLine::Set({"test"}); }

  std::shared_ptr<ITransport> MakeTransport(const Logger& logger) override {
    return std::make_shared<CompoundTransport>(
        std::make_unique<UdpTransport>(TransportConfiguration::Default, stats, logger, clock),
        std::make_unique<TcpTransport>(stats, clock), useFallBack, clock);
  }

  void ConnectOverTcp() {
    // Await keeps the client receiving until both packets have left, before the test turns to the
    // server's side.
    Await([&] { return stats.outgoing == 2; });  // greeting and request
    tcp.Receive<ConnectRequest>();
    EXPECT_EQ(tcp.side.greeting.uniqueRoomId, kUniqueRoom);
    tcp.Send(ConnectResponse{ClientID(9), 20, 300, 1000, {}});
    Await([&] { return fendle.State() == ConnectionState::Connected; });
    EXPECT_EQ(fendle.TransportDescription(), "TCP (fallback)");
  }

  ScriptedServer<TcpSide> tcp;
  bool useFallBack = false;
};

TEST_F(FendleBehindAWallTest, ComesThroughOverTcpAfterFiveSeconds) {
  fendle.Connect(tcp.Endpoint(), ConnectionType::Client);
  // The change comes at exactly 5 s, 10 ms from here. That is also the limit for silence, yet the
  // events at the end show no timeout: the application learns of the connection only, not of the
  // detour.
  clock.Pass(4990ms);
  fendle.Receive(packets);
  EXPECT_EQ(fendle.TransportDescription(), "UDP");
  clock.Pass(10ms);
  ConnectOverTcp();

  SendPayload({1, 2});
  EXPECT_THAT(tcp.Receive().payload, ElementsAre(1, 2));
  tcp.Send(Octets{3});
  Await([&] { return !packets.empty(); });
  fendle.Disconnect(ConnectionCloseReason::GracefulClose, false);
  EXPECT_EQ(tcp.Receive<DisconnectRequest>().reason, ConnectionCloseReason::GracefulClose);
  EXPECT_THAT(events, ElementsAre("connected, MTU 1000", "0 arrived", "ended: GracefulClose"));
}

}  // namespace
}  // namespace quellin::wire
