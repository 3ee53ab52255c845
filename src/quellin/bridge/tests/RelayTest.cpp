/*
 * Checks that a host can carry another player's packets to the server, and what happens when the
 * relay closes a player or fails. The guest's transport does not reach the server itself: it puts
 * packets into a TestPlayer and collects the answers there, while the host's relay serves the same
 * TestPlayer from the other end.
 */
#include "quellin/bridge/tests/Meeting.h"
#include "quellin/periphery/hosting/tests/TestRelay.h"
#include "quellin/wire/tests/FakeTransport.h"

namespace quellin::bridge {
namespace {

using periphery::hosting::TestPlayer, periphery::hosting::TestRelay;

/// A client that has no other way to the server than the host's relay.
struct RelayedLine : wire::ITransportFactory {
  struct Transport : wire::FakeTransport {
    explicit Transport(std::shared_ptr<TestPlayer> player) : player(std::move(player)) {}
    void Send(Rented<wire::OutOctetStream> packet) override {
      // The packet ends with this call, so its octets are copied.
      player->toServer.emplace_back(packet->Octets().begin(), packet->Octets().end());
    }
    void Receive(std::vector<Rented<wire::InOctetStream>>& packets) override {
      // Takes the whole list and leaves an empty one, so no packet is delivered twice. The base
      // class then does the receiving from incoming.
      incoming = std::exchange(player->fromServer, {});
      FakeTransport::Receive(packets);
    }
    const std::shared_ptr<TestPlayer> player;
  };

  std::unique_ptr<wire::ITransport> Create(wire::IStats&, const Logger&) override {
    // Transports made later share the same player, and so the same two lists.
    return std::make_unique<Transport>(player);
  }
  const std::shared_ptr<TestPlayer> player = std::make_shared<TestPlayer>();
};

TEST(Relay, LetsAPlayerTakePartThroughTheHostUntilItClosesHim) {
  Meeting meeting;
  QuellinBridge &host = *meeting.here.bridge, &guest = *meeting.there.bridge;
  const auto relay = std::make_shared<TestRelay>();
  const auto line = std::make_shared<RelayedLine>();
  // Both sides start afresh, because the relay and the transport factory have to be set before
  // Connect.
  host.Disconnect();
  guest.Disconnect();
  host.SetRelay(relay);
  host.Connect(meeting.room);
  ASSERT_TRUE(meeting.Until([&] { return relay->told.starts_with("open"); }));

  // The host must know the player before he connects, or nobody would pass on his first packets.
  relay->RelayManager->OpenRelayConnection(line->player);
  guest.Client()->SetTransportFactory(line);
  guest.Connect(meeting.room);
  meeting.Add(meeting.there, "Ben");
  ASSERT_TRUE(meeting.Until([&] { return !meeting.here.Badges().empty(); }));
  EXPECT_EQ(meeting.here.Badges()[0]->name, "Ben");

  relay->RelayManager->CloseAndRemoveRelayConnection(*line->player);
  meeting.Pass(10);
  EXPECT_EQ(meeting.ClientsInRoom(), 1u) << "the server does not wait for him";
}

TEST(Relay, ItsErrorEndsTheHostsConnectionButNoLaterOne) {
  NetworkedWorld world;
  const auto relay = std::make_shared<TestRelay>();
  world.bridge.SetRelay(relay);
  // In the first round the error ends the connection. In the second, the relay is no longer in use
  // and the same error must leave the new connection alone.
  for (const bool isInUse : {true, false}) {
    world.client.Enter();
    relay->OnError.Raise(ConnectionException("down"));
    EXPECT_NE(world.client.IsConnected(), isInUse);
  }
  // A single open and close over both rounds: the second connection did not open the relay again.
  EXPECT_EQ(relay->told, "open close ");
}

}  // namespace
}  // namespace quellin::bridge
