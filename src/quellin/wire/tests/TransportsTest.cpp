/*
 * Runs the UDP, TCP and fallback transports through opening, exchange and failure, and checks
 * octets sent, packets handed out and errors raised. UDP and TCP tests talk to scripted sockets on
 * the loopback address; the fallback test uses fakes whose errors it raises by hand. Time has two
 * sources: timeouts and delays follow a clock which the tests move with Pass, while waiting for
 * sockets polls in real milliseconds. The fixture gathers errors and packets, and its Open must
 * come before an exchange, since it also subscribes to the errors.
 */
#include <gmock/gmock.h>

#include <thread>

#include "engine/core/CaughtLines.h"
#include "engine/platform/CommandLine.h"
#include "quellin/wire/CompoundTransport.h"
#include "quellin/wire/DefaultTransportFactory.h"
#include "quellin/wire/TcpTransport.h"
#include "quellin/wire/TransportConditioner.h"
#include "quellin/wire/UdpTransport.h"
#include "quellin/wire/tests/FakeTransport.h"
#include "quellin/wire/tests/ScriptedServer.h"
#include "quellin/wire/tests/TestClock.h"

namespace quellin::wire {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

class TransportsTest : public testing::Test {
 protected:
  // Title and message go into one string, so that a test can match either of them. The handler
  // writes into the fixture, which must therefore outlive the transport; the tests keep their
  // transports as locals.
  void NoteErrors(ITransport& transport) {
    transport.OnError.Add([this](const ConnectionException& failure) {
      errors.push_back(TextOf(failure.GetPrettyMessage().title, ": ", failure.what()));
    });
  }

  template <class Side>
  static EndpointData EndpointOf(const Side& side) {
    EndpointData endpoint;
    endpoint.host = "127.0.0.1";
    endpoint.port = side.Port();
    endpoint.roomId = kRoom;
    endpoint.uniqueRoomId = kUniqueRoom;
    return endpoint;
  }

  // Opening can take several rounds, and Receive is what drives it. The loop ends once the state
  // is no longer Opening, or after about two seconds. It doesn't check for success, so that a test
  // can look at a refusal.
  template <class Side>
  void Open(ITransport& transport, const Side& side) {
    NoteErrors(transport);
    transport.Open(EndpointOf(side), {});
    for (int i = 0; i < 2000 && transport.State() == TransportState::Opening; ++i) {
      transport.Receive(packets);
      std::this_thread::sleep_for(1ms);
    }
  }

  /// What has come, up to so many packets or errors.
  std::vector<Octets> Receive(ITransport& transport, std::size_t count = 1) {
    packets.clear();
    // An error ends the wait as well. If one was noted earlier, the loop doesn't run at all and
    // the answer is empty, so a test that expects packets must have no errors before.
    for (int i = 0; i < 2000 && packets.size() < count && errors.empty(); ++i) {
      transport.Receive(packets);
      if (packets.size() < count) std::this_thread::sleep_for(1ms);
    }
    std::vector<Octets> received;
    for (const auto& packet : packets) {
      // The offset buffer begins behind the header that the transport has read, so the tests
      // compare contents only.
      received.emplace_back(packet->GetOffsetBuffer().begin(), packet->GetOffsetBuffer().end());
    }
    return received;
  }

  TestClock clock;
  StubStats stats;
  const Logger logger = Log::GetLogger<TransportsTest>();
  std::vector<std::string> errors;
  std::vector<Rented<InOctetStream>> packets;
};

/// What holds for both kinds of UDP.
class UdpTest : public TransportsTest, public testing::WithParamInterface<TransportConfiguration> {
 protected:
  static bool IsExperimental() { return GetParam() != TransportConfiguration::Default; }

  /// On a port that was free a moment ago.
  void Listen(IListenTransport& transport, UdpSide& first, UdpSide& second) {
    // The temporary side finds a free port and both clients learn it. It must be gone before the
    // transport listens there, or the port would still be taken, and the endpoint must be read
    // before that.
    auto place = std::make_unique<UdpSide>();
    first.TalkTo(*place);
    second.TalkTo(*place);
    const EndpointData endpoint = EndpointOf(*place);
    place.reset();
    NoteErrors(transport);
    transport.Listen(endpoint, {});
  }
  // Unlike Receive, this doesn't stop at an error. After about two seconds it answers with what it
  // has, so callers check the size or use at().
  std::vector<ReceivedPacket> ReceiveFrom(IListenTransport& transport, std::size_t count) {
    std::vector<ReceivedPacket> received;
    for (int i = 0; i < 2000 && received.size() < count; ++i) {
      transport.ReceiveFrom(received);
      if (received.size() < count) std::this_thread::sleep_for(1ms);
    }
    return received;
  }
};
// The last argument names each test after its configuration instead of its index.
INSTANTIATE_TEST_SUITE_P(, UdpTest,
                         testing::Values(TransportConfiguration::Default,
                                         TransportConfiguration::ManagedWithExperimentalUDP),
                         [](const auto& info) { return TextOf(info.param); });

TEST_P(UdpTest, TakesOnlyWhatIsForThisRoomAndSession) {
  UdpSide server;
  UdpTransport transport(GetParam(), stats, logger, clock);
  Open(transport, server);
  // The header has four octets: two for the room and two for the session, low octet first. The
  // session is still 0, as the server hasn't answered yet.
  Send(transport, {1, 2});
  EXPECT_THAT(*server.Receive(), ElementsAre(kRoom, 0, 0, 0, 1, 2));

  const engine::CaughtLines lines;
  // The first two are shorter than a header and the third is for room 8. The fourth is taken and
  // sets the session to 0x0105, so the fifth, with 0x0106, is dropped. The last is a header alone
  // and counts as an empty packet.
  server.Send({});
  server.Send({kRoom, 0, 1});
  server.Send({8, 0, 5, 0, 1});
  server.Send({kRoom, 0, 5, 1, 10});
  server.Send({kRoom, 0, 6, 1, 11});
  server.Send({kRoom, 0, 5, 1});
  EXPECT_THAT(Receive(transport, 2), ElementsAre(ElementsAre(10), IsEmpty()));
  // The matchers cover the whole log, so one more line for a dropped packet would fail the test.
  // The two kinds report the wrong room in different words.
  if (IsExperimental()) {
    EXPECT_THAT(lines.Texts(), ElementsAre(AllOf(HasSubstr("actual=8"), HasSubstr("expected=7"))));
  } else {
    EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("DrislInvalidRoomID"),
                                           AllOf(HasSubstr("room=8"), HasSubstr("expected=7"))));
  }

  // From now on the transport sends the session it has learned, as 5, 1. After Close it sends
  // nothing, and the server asks without waiting, since nothing is to come.
  Send(transport, {3});
  EXPECT_THAT(*server.Receive(), ElementsAre(kRoom, 0, 5, 1, 3));
  transport.Close();
  Send(transport, {4});
  EXPECT_FALSE(server.Receive(MSG_DONTWAIT));
}

TEST_P(UdpTest, HearsNobodyButTheServer) {
  UdpSide server, stranger;
  UdpTransport transport(GetParam(), stats, logger, clock);
  Open(transport, server);
  // The server learns the client's address only from a packet, and the stranger then takes it over
  // from the server.
  Send(transport, {});
  server.Receive();
  stranger.TakeClientOf(server);
  // Room and form are right, so only the sender's address can rule this packet out. If it were
  // taken, it would come first and the result would be 1 instead of 2.
  stranger.Send({kRoom, 0, 9, 0, 1});
  server.Send({kRoom, 0, 5, 0, 2});
  EXPECT_THAT(Receive(transport), ElementsAre(ElementsAre(2)));
}

TEST_P(UdpTest, OnlyTheUsualKindCanBeBlocked) {
  engine::CommandLine::Set({"zevrin", "--dev-blockudp"});
  UdpSide server;
  UdpTransport transport(GetParam(), stats, logger, clock);
  Open(transport, server);
  Send(transport, {1});
  // Where a packet must come, the server waits for it; where none may come, it only looks.
  EXPECT_EQ(server.Receive(IsExperimental() ? 0 : MSG_DONTWAIT).has_value(), IsExperimental());
}

TEST_P(UdpTest, TellsThatItCannotBegin) {
  // This side holds its port for the whole test, so listening there has to fail.
  const UdpSide taken;
  UdpListenTransport transport(GetParam(), stats, logger, clock);
  NoteErrors(transport);
  transport.Listen(EndpointOf(taken), {});
  EndpointData nowhere = EndpointOf(taken);
  // The experimental kind already refuses a host name, while the usual one needs a name that
  // cannot be resolved. Both errors come from the calls themselves, as nothing here calls Receive,
  // and the failed Listen doesn't keep the same transport from trying Open.
  nowhere.host = IsExperimental() ? "localhost" : "no..host";
  transport.Open(nowhere, {});
  EXPECT_EQ(transport.State(), TransportState::Closed);
  EXPECT_THAT(errors,
              ElementsAre(HasSubstr(IsExperimental() ? "Listen failed" : "Failed to listen"),
                          HasSubstr(IsExperimental() ? "Open failed" : "Failed to open")));
}

TEST_P(UdpTest, AListenerHearsEverybodyInItsRoomAndAnswersEach) {
  UdpSide ann, ben;
  UdpListenTransport transport(GetParam(), stats, logger, clock);
  Listen(transport, ann, ben);
  ann.Send({kRoom, 0, 0, 0, 1});
  // This one is for another room and must be missing below, so Ben's second packet is the second
  // one received.
  ben.Send({8, 0, 0, 0, 2});
  ben.Send({kRoom, 0, 9, 0, 3});
  const auto received = ReceiveFrom(transport, 2);
  ASSERT_EQ(received.size(), 2u);
  // The listener takes off the room only. The two octets of the session stay in front of the
  // contents, since one listener serves many sessions and its caller must tell them apart.
  EXPECT_THAT(received[0].stream->GetOffsetBuffer(), ElementsAre(0, 0, 1));
  EXPECT_THAT(received[1].stream->GetOffsetBuffer(), ElementsAre(9, 0, 3));
  EXPECT_EQ(received[1].from.ToString(), TextOf("127.0.0.1:", ben.Port()));

  // The two octets differ, so that a wrong order would show: 0x12AB goes out as AB, 12, and its
  // text follows the order on the wire.
  const SessionID session = 0x12AB;
  transport.SendTo(PacketOf(transport, {4}), received[0].from, session);
  transport.SendTo(PacketOf(transport, {5}), received[1].from, 9);
  EXPECT_THAT(*ann.Receive(), ElementsAre(kRoom, 0, 0xAB, 0x12, 4));
  EXPECT_THAT(*ben.Receive(), ElementsAre(kRoom, 0, 9, 0, 5));
  EXPECT_EQ(session.ToString(), "AB12");

  clock.Pass(60s);
  transport.Receive(packets);
  EXPECT_THAT(errors, IsEmpty()) << "silence is no failure";
}

TEST_P(UdpTest, AListenerCanBeGivenABadNetwork) {
  UdpSide ann, ben;
  const auto network = std::make_shared<TransportConditioner::Configuration>();
  ListenTransportConditioner transport(
      std::make_unique<UdpListenTransport>(GetParam(), stats, logger, clock), network, clock);
  Listen(transport, ann, ben);
  ann.Send({kRoom, 0, 0, 0, 1});
  // The answer needs an address, and the listener knows Ann's only from her packet. at() throws if
  // nothing has come.
  const IPEndPoint to = ReceiveFrom(transport, 1).at(0).from;

  // The first packet is dropped, the second waits out its second of delay, and the third is held
  // until it is released. Both tamper rates are 1, yet the contents are expected unchanged.
  network->SetConditions({.sendDelaySec = 1, .packetTamperRate = 1, .tamperRate = 1});
  network->DropNextOutPacket(nullptr);
  transport.SendTo(PacketOf(transport, {2}), to, 5);
  transport.SendTo(PacketOf(transport, {3}), to, 5);
  // This holds only what is sent from here on: the packet with 3 is already waiting and still goes
  // out after its delay.
  network->HoldOutgoingPackets(true);
  transport.SendTo(PacketOf(transport, {4}), to, 5);
  EXPECT_FALSE(ann.Receive(MSG_DONTWAIT));
  clock.Pass(1s);
  // Passing the time sends nothing by itself; the transport has to be called for the delayed
  // packet to leave.
  transport.Receive(packets);
  EXPECT_THAT(*ann.Receive(), ElementsAre(kRoom, 0, 5, 0, 3));
  transport.ReleaseAllHeldOutgoingPackets();
  EXPECT_THAT(*ann.Receive(), ElementsAre(kRoom, 0, 5, 0, 4));
}

TEST_F(TransportsTest, TheExperimentalUdpReportsThatNobodyIsThere) {
  auto server = std::make_unique<UdpSide>();
  UdpTransport transport(TransportConfiguration::ManagedWithExperimentalUDP, stats, logger, clock);
  Open(transport, *server);
  // With the port closed, the system answers the next datagram with a refusal, which the socket
  // reports at a later call. So the error appears while receiving, not while sending.
  server.reset();
  Send(transport, {1});
  Receive(transport);
  EXPECT_THAT(errors,
              ElementsAre(AllOf(StartsWith("Error connecting: Connection refused"),
                                HasSubstr("Receive error: Connection refused, From: 127.0.0.1:"))));
}

TEST_F(TransportsTest, TcpCutsTheStreamIntoPackets) {
  TcpSide server;
  TcpTransport transport(stats, clock);
  Send(transport, {0});  // too early
  Open(transport, server);
  Send(transport, {1, 2, 3});
  Send(transport, Octets(0x0201, 7));
  // Each packet follows its length in two octets, low octet first. 18 octets cover the ten of the
  // greeting, the five of the first packet and three of the second: 0x0201 is 513, sent as 1, 2,
  // and then comes the first 7. The octet sent too early is nowhere.
  EXPECT_THAT(server.ReceiveRaw(18), ElementsAre(0x39, 5, 2, 1, 0, 0, 0, 0, 0, 0,  // greeting
                                                 3, 0, 1, 2, 3, 1, 2, 7));

  // This holds a packet of one octet, an empty one, and the length of a third whose contents come
  // with the next send. The transport must keep that length in between.
  server.Send({1, 0, 10, 0, 0, 2, 0});
  EXPECT_THAT(Receive(transport, 2), ElementsAre(ElementsAre(10), IsEmpty()));
  server.Send({11, 12, 1, 0, 13, 0xFF, 0xFF});
  EXPECT_THAT(Receive(transport, 2), ElementsAre(ElementsAre(11, 12), ElementsAre(13)));
  // The length 0xFFFF has already been sent, but the good packets before it come out first and the
  // error waits for a later Receive.
  EXPECT_THAT(errors, IsEmpty());
  Receive(transport);
  EXPECT_THAT(errors, ElementsAre(HasSubstr("Received unexpectedly big packet: 65535B")));
}

TEST_F(TransportsTest, TcpOpensOnceAndBeginsAnewAfterItsEnd) {
  TcpSide server;
  TcpTransport transport(stats, clock);
  int opened = 0;
  transport.OnOpen.Add([&] { ++opened; });
  Open(transport, server);
  {
    // The block limits the catching to the second Open, which leaves a line in the log but opens
    // nothing and raises no second OnOpen.
    const engine::CaughtLines lines;
    transport.Open(EndpointOf(server), {});
    EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("in invalid state")));
  }
  EXPECT_EQ(opened, 1);
  server.Accept();
  // Nine octets are announced and one comes. If Close kept this beginning, the first octets of the
  // next connection would be taken for the rest of it, and the packet with 10 would never appear.
  server.Send({9, 0, 1});  // not the whole packet
  transport.Receive(packets);
  transport.Close();

  TcpSide next;
  Open(transport, next);
  next.Accept();
  next.Send({1, 0, 10});
  EXPECT_THAT(Receive(transport), ElementsAre(ElementsAre(10)));
  EXPECT_EQ(opened, 2);
}

TEST_F(TransportsTest, TcpReportsAClosedConnectionBehindItsLastPackets) {
  TcpSide server;
  TcpTransport transport(stats, clock);
  Open(transport, server);
  server.Accept();
  server.Send({1, 0, 10});
  server.Hang();
  EXPECT_THAT(Receive(transport), ElementsAre(ElementsAre(10)));
  // The server has already hung up, but the end is reported only by a Receive after the one that
  // gave out the last packet.
  EXPECT_THAT(errors, IsEmpty());
  Receive(transport);
  EXPECT_THAT(errors, ElementsAre(StartsWith("Connection closed unexpectedly")));
}

TEST_F(TransportsTest, TcpReportsSilenceAndRefusal) {
  auto server = std::make_unique<TcpSide>();
  TcpTransport transport(stats, clock);
  Open(transport, *server);
  // The server has sent nothing since the opening, so five seconds on the test's clock are enough
  // for a timeout.
  clock.Pass(5s);
  transport.Receive(packets);
  EXPECT_THAT(errors, ElementsAre(StartsWith("Connection timed out")));

  TcpTransport refused(stats, clock);
  const LocalSocket deaf(SOCK_STREAM);  // does not listen
  Open(refused, deaf);
  EXPECT_EQ(refused.State(), TransportState::Closed);
  // The timeout of the first transport is still in the list, so only the last error counts here.
  EXPECT_THAT(errors.back(), HasSubstr("Connection refused: TCP connection failure"));
}

TEST_F(TransportsTest, FallsBackOnlyWhenTheFirstTransportStaysSilent) {
  struct Case {
    bool hasReceived;
    TimeSpan after;
    bool isTimeout;
    std::string now;   // who goes on
    std::string next;  // who begins with the next connection
  };
  for (const auto& [hasReceived, after, isTimeout, now, next] : std::vector<Case>{
           {false, 5s, true, "TCP (fallback)", "TCP (fallback)"},
           {false, 5s, false, "UDP", "UDP"},
           {true, 5s, true, "UDP", "TCP (fallback)"},
           {true, 30s, true, "UDP", "UDP"},
       }) {
    // The compounds of one case share this flag, which is how the failure of one decides what the
    // next begins with.
    bool useFallBack = false;
    auto primary = std::make_unique<FakeTransport>("UDP");
    // Moving the pointer doesn't move the object, so the test can still steer it through this
    // reference.
    FakeTransport& udp = *primary;
    const auto make = [&](std::unique_ptr<FakeTransport> first) {
      return std::make_unique<CompoundTransport>(
          std::move(first), std::make_unique<FakeTransport>("TCP"), useFallBack, clock);
    };
    const auto compound = make(std::move(primary));
    int openings = 0, reports = 0;
    compound->OnOpen.Add([&] { ++openings; });
    compound->OnError.Add([&](const ConnectionException&) { ++reports; });
    compound->Open({}, {});
    if (hasReceived) udp.incoming = {{1}};
    // The compound must see the packet before the clock moves: how long ago the first transport
    // was heard decides the third and fourth cases.
    compound->Receive(packets);
    clock.Pass(after);
    if (isTimeout) {
      udp.OnError.Raise(ConnectionTimeoutException(5s));
    } else {
      udp.OnError.Raise(ConnectionException("broken"));
    }
    EXPECT_EQ(compound->Description(), now);
    // A change to TCP opens a second time and keeps the error to itself. Otherwise the first
    // opening stays the only one and the error is passed on.
    EXPECT_EQ(openings, now == "UDP" ? 1 : 2);
    EXPECT_EQ(reports, now == "UDP" ? 1 : 0);
    EXPECT_EQ(make(std::make_unique<FakeTransport>("UDP"))->Description(), next);
  }
}

TEST_F(TransportsTest, TheSettingsChooseTheTransport) {
  const auto made = [&](TransportType type, TransportConfiguration configuration) {
    return DefaultTransportFactory(type, configuration).Create(stats, logger)->Description();
  };
  using enum TransportConfiguration;
  // The description doesn't tell whether there is a fallback: both UDP types give the same name.
  EXPECT_EQ(made(TransportType::UDPWithTCPFallback, Default), "UDP");
  EXPECT_EQ(made(TransportType::UDPOnly, ManagedOnly), "UDP");
  EXPECT_EQ(made(TransportType::UDPWithTCPFallback, ManagedWithExperimentalUDP), "UDPv2");
  EXPECT_EQ(made(TransportType::UDPOnly, ManagedWithExperimentalUDP), "UDPv2");
  EXPECT_EQ(made(TransportType::TCPOnly, ManagedWithExperimentalUDP), "TCP");
  EXPECT_FALSE(DefaultTransportFactory().Create(stats, logger)->IsReliable());
  EXPECT_TRUE(DefaultTransportFactory(TransportType::TCPOnly).Create(stats, logger)->IsReliable());
  // 3 is none of the types, and the factory throws instead of choosing one.
  EXPECT_THROW(made(TransportType{3}, Default), std::out_of_range);
}

}  // namespace
}  // namespace quellin::wire
