/*
 * Checks the layer that worsens a connection on purpose, by holding, dropping, delaying, repeating
 * or altering packets. The fixture puts a TransportConditioner around a FakeTransport, whose
 * incoming and sent lists are the far end. Tests change the shared configuration while it is in
 * use, and time passes only through clock. Delayed packets move during a call, so a test advances
 * the clock first and then calls Received.
 */
#include "quellin/wire/TransportConditioner.h"

#include <gmock/gmock.h>

#include "quellin/wire/tests/FakeTransport.h"
#include "quellin/wire/tests/TestClock.h"

namespace quellin::wire {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

/// What may happen happens, and everything is average.
class Murphy : public IRandom {
 public:
  // 0 lies below any positive rate, so a rate of 1 takes effect each time, while a rate of 0 still
  // lets packets pass.
  double NextDouble() override { return 0; }
  double NextNormalDistribution(double mean, double) override { return mean; }
};

class TransportConditionerTest : public testing::Test {
 protected:
  // Receives once and names each packet by its first octet. The call also sends outgoing packets
  // whose delay is over.
  std::vector<int> Received() {
    std::vector<Rented<InOctetStream>> packets;
    conditioner.Receive(packets);
    std::vector<int> numbers;
    for (const auto& packet : packets) numbers.push_back(packet->ReadUint8());
    return numbers;
  }

  TestClock clock;
  std::shared_ptr<TransportConditioner::Configuration> network =
      std::make_shared<TransportConditioner::Configuration>(std::make_unique<Murphy>());
  std::unique_ptr<FakeTransport> owned = std::make_unique<FakeTransport>();
  // Must be declared before conditioner, which empties owned. The object itself does not move, so
  // the reference stays good.
  FakeTransport& transport = *owned;
  TransportConditioner conditioner{std::move(owned), network, clock};
};

TEST_F(TransportConditionerTest, LetsEverythingPassAtFirst) {
  Send(conditioner, {1, 2});
  transport.incoming = {{3}, {4}};
  EXPECT_THAT(Received(), ElementsAre(3, 4));
  EXPECT_THAT(transport.sent, ElementsAre(ElementsAre(1, 2)));
  EXPECT_EQ(conditioner.Description(), "Fake (Conditioned)");
  EXPECT_TRUE(conditioner.CanSend());
  network->SetCanSend(false);
  EXPECT_FALSE(conditioner.CanSend());
}

TEST_F(TransportConditionerTest, HoldsAndDropsPacketsAndTells) {
  std::vector<std::string> calls;
  network->HoldOutgoingPackets(true);
  // Fires for the first of three packets and not again, and a held packet already counts as sent.
  network->OnNextPacketSentOneShot([&] { calls.push_back("sent"); });
  for (std::uint8_t i = 1; i <= 3; ++i) Send(conditioner, {i});
  EXPECT_THAT(calls, ElementsAre("sent"));
  EXPECT_THAT(transport.sent, IsEmpty());
  conditioner.ReleaseAllHeldOutgoingPackets();
  EXPECT_THAT(transport.sent, ElementsAre(ElementsAre(1), ElementsAre(2), ElementsAre(3)));

  network->HoldOutgoingPackets(false);
  network->DropNextOutPacket([&] { calls.push_back("dropped"); });
  Send(conditioner, {4});
  Send(conditioner, {5});
  EXPECT_THAT(calls, ElementsAre("sent", "dropped"));
  EXPECT_THAT(transport.sent.back(), ElementsAre(5));
  EXPECT_EQ(transport.sent.size(), 4u);
}

TEST_F(TransportConditionerTest, DelaysInOrder) {
  network->SetConditions({.sendDelaySec = 0.25, .receiveDelaySec = 0.5});
  Send(conditioner, {1});
  transport.incoming = {{7}};
  // 240 ms is short of the 250 ms for sending. The Received call that follows picks up packet 7,
  // whose 500 ms start there.
  clock.Pass(240ms);
  EXPECT_THAT(Received(), IsEmpty());
  EXPECT_THAT(transport.sent, IsEmpty());
  clock.Pass(10ms);
  Received();
  EXPECT_THAT(transport.sent, ElementsAre(ElementsAre(1)));

  // Packet 2 still has a delay when the conditions are lifted. Packet 3 has none, yet must not
  // overtake it, so both go out at once.
  Send(conditioner, {2});
  network->SetConditions({});
  Send(conditioner, {3});
  EXPECT_THAT(transport.sent, ElementsAre(ElementsAre(1), ElementsAre(2), ElementsAre(3)));

  // 240 + 10 + 490 = 740 ms, just when packet 7 is due. Packet 8 has no delay and must still come
  // second.
  clock.Pass(490ms);
  transport.incoming = {{8}};
  EXPECT_THAT(Received(), ElementsAre(7, 8));
}

TEST_F(TransportConditionerTest, LosesRepeatsAndSpoilsPackets) {
  network->SetConditions({.receiveDropRate = 1, .sendDuplicateRateSec = 1});
  Send(conditioner, {1, 2});
  transport.incoming = {{7}};
  clock.Pass(1s);
  EXPECT_THAT(Received(), IsEmpty());
  Received();
  EXPECT_THAT(transport.sent, ElementsAre(ElementsAre(1, 2), ElementsAre(1, 2)));

  // Tampering starts at half the length: of four octets the last two have their bits flipped, 0x0F
  // to 0xF0.
  network->SetConditions({.packetTamperRate = 1, .tamperRate = 1, .tamperStart = 0.5});
  Send(conditioner, {0x0F, 0x0F, 0x0F, 0x0F});
  EXPECT_THAT(transport.sent.back(), ElementsAre(0x0F, 0x0F, 0xF0, 0xF0));
}

}  // namespace
}  // namespace quellin::wire
