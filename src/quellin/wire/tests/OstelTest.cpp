/*
 * Checks the header that numbers reliable packets and acknowledges those of the other side. Two
 * Side objects play client and server: Send() writes a header and records it as sent, and the
 * octets go by hand into the other's Receive(), or are left out to play a loss. Every header
 * carries the last number received and a mask of those before it, except the single octet of an
 * unreliable packet. From these the sender's listener learns, in order, what was delivered and
 * what was lost.
 */
#include "quellin/wire/Ostel.h"

#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"
#include "quellin/foundation/Log.h"
#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// One side of a connection that stands.
struct Side {
  Side() {
    ostel.connected = true;
    // The listener keeps a pointer to this Side, so the object must not be copied or moved. It
    // notes the report before it throws, which lets a test see the one that failed too.
    ostel.OnDeliveryInfo.Add([this](DeliveryInfo info) {
      reports.emplace_back(info.packetSequenceId.value, info.wasDelivered);
      if (info.packetSequenceId.value == throwAt) throw std::runtime_error("listener");
    });
  }

  std::vector<std::uint8_t> Send(bool isReliable = true) {
    OutOctetStream stream(16);
    const auto header = ostel.WriteHeader(stream, isReliable);
    // Must get the number that the header was written with, as the later reports name the packet
    // by it.
    ostel.OnPacketSent(header.packetID, isReliable);
    return {stream.Octets().begin(), stream.Octets().end()};
  }

  std::optional<Ostel::Received> Receive(const std::vector<std::uint8_t>& octets) {
    InOctetStream stream(octets);
    return ostel.ReadHeader(stream);
  }

  Ostel ostel{Log::GetLogger<Side>()};
  std::vector<std::pair<int, bool>> reports;
  // No packet has the number -1, so by default the listener does not throw.
  int throwAt = -1;
};

TEST(Ostel, HeadersStandOnTheWireAsAgreed) {
  Side side;
  EXPECT_THAT(side.Send(false), ElementsAre(0));
  // 1 for reliable, id 0 in 11 bits, received 2047 in 11, mask 0 in 32, and a 0
  EXPECT_THAT(side.Send(), ElementsAre(0x80, 0x0F, 0xFE, 0, 0, 0, 0));

  ASSERT_TRUE(side.Receive({0x80, 0x0F, 0xFE, 0, 0, 0, 0}));
  // 1 00000000011 11111111111 0...: id 3
  ASSERT_TRUE(side.Receive({0x80, 0x3F, 0xFE, 0, 0, 0, 0}));
  // 1 00000000001 00000000011 0...01001 0: id 1; of theirs 3 and 0 have arrived
  EXPECT_THAT(side.Send(), ElementsAre(0x80, 0x10, 0x06, 0, 0, 0, 0x12));
}

TEST(Ostel, ReportsTheFateOfEveryReliablePacketInOrder) {
  Side client, server;
  std::vector<std::vector<std::uint8_t>> sent;
  for (int i = 0; i < 4; ++i) sent.push_back(client.Send());
  for (const int i : {0, 1, 3}) EXPECT_TRUE(server.Receive(sent[i]));
  // Packet 3 has already arrived, and a number behind the newest one is not taken any more.
  EXPECT_FALSE(server.Receive(sent[2])) << "too late";
  EXPECT_FALSE(server.Receive(sent[3])) << "twice";

  const auto answer = client.Receive(server.Send());
  EXPECT_TRUE(answer->didAck);
  // The lowest bit stands for 3, the newest, and each higher bit for one packet earlier. The 0 in
  // second place is packet 2, which is reported as lost.
  EXPECT_EQ(answer->header.receiveMask.bits, 0b1101u);
  EXPECT_THAT(client.reports, ElementsAre(std::pair(0, true), std::pair(1, true),
                                          std::pair(2, false), std::pair(3, true)));
  EXPECT_FALSE(client.Receive(server.Send())->didAck) << "nothing new";
  EXPECT_EQ(client.reports.size(), 4u);
}

TEST(Ostel, AListenerThatThrowsLosesNoReport) {
  Side client, server;
  client.throwAt = 0;
  server.Receive(client.Send());
  server.Receive(client.Send());
  EXPECT_THROW(client.Receive(server.Send()), std::runtime_error);
  // The first answer broke off after the report for 0. The next one brings the report for 1 and
  // does not repeat the one for 0.
  EXPECT_TRUE(client.Receive(server.Send()));
  EXPECT_THAT(client.reports, ElementsAre(std::pair(0, true), std::pair(1, true)));
}

TEST(Ostel, StopsAfter32PacketsWithoutAnswerAndCountsAroundTheEnd) {
  Side client, server;
  // Each round is answered at once, so the limit of 32 is not reached and the next number climbs
  // to 2030.
  for (int id = 0; id < 2030; ++id) {
    server.Receive(client.Send());
    client.Receive(server.Send());
  }
  std::vector<std::vector<std::uint8_t>> sent;
  while (client.ostel.CanSend()) sent.push_back(client.Send());
  EXPECT_EQ(sent.size(), 32u);
  EXPECT_EQ(client.ostel.OutgoingSequenceID().value, (2030 + 32) % 2048);
  EXPECT_FALSE(client.ostel.IsValidSeqToSend(client.ostel.OutgoingSequenceID()));
  EXPECT_THROW(client.Send(), std::runtime_error);

  client.reports.clear();
  // Just the last packet arrives, number 13. Its answer settles all 32 at once: 2030 to 2047 are
  // reports 0 to 17, 0 to 13 are reports 18 to 31, and the last alone was delivered.
  server.Receive(sent.back());
  client.Receive(server.Send());
  EXPECT_TRUE(client.ostel.CanSend());
  EXPECT_TRUE(client.ostel.IsValidSeqToSend(client.ostel.OutgoingSequenceID()));
  // The next number in turn may go out, but not the one after it, although there is room again.
  EXPECT_FALSE(client.ostel.IsValidSeqToSend(client.ostel.OutgoingSequenceID().Next()));
  ASSERT_EQ(client.reports.size(), 32u);
  EXPECT_EQ(client.reports[17], std::pair(2047, false));
  EXPECT_EQ(client.reports[18], std::pair(0, false));
  EXPECT_EQ(client.reports[31], std::pair(13, true));
}

TEST(Ostel, DropsWhatItCannotBelieve) {
  Side side;
  const engine::CaughtLines lines;
  EXPECT_FALSE(side.Receive({}));
  // The first bit announces a reliable header of 7 octets, but 4 are there. The failed read ends
  // in a log line and an empty result, not in an exception for the caller.
  EXPECT_FALSE(side.Receive({0x80, 0, 0, 0}));
  // id 0, received 39: 40 ahead of the last one
  EXPECT_FALSE(side.Receive({0x80, 0x00, 0x4E, 0, 0, 0, 2}));
  EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("header too small"), HasSubstr("Reading too"),
                                         HasSubstr("Stale packet detected")));
  EXPECT_THAT(side.reports, IsEmpty());

  side.ostel.connected = false;
  // Without a connection a well-formed reliable header is dropped, while the unreliable one below
  // still gets through.
  EXPECT_FALSE(side.Receive({0x80, 0x1F, 0xFE, 0, 0, 0, 0}));
  EXPECT_TRUE(side.Receive({0x00}));
}

TEST(Ostel, BelievesNoAcknowledgementOfWhatItNeverSent) {
  Side side;
  const engine::CaughtLines lines;
  EXPECT_FALSE(side.Receive({0x80, 0x00, 0x00, 0, 0, 0, 2})) << "received 0, before any was sent";
  side.Send();
  side.Send();
  EXPECT_FALSE(side.Receive({0x80, 0x10, 0x0A, 0, 0, 0, 0x7E})) << "received 5";
  // Packets 0 and 1 are out, so 2 is the first number that was never sent, one past what may be
  // acknowledged.
  EXPECT_FALSE(side.Receive({0x80, 0x20, 0x04, 0, 0, 0, 0x0E})) << "received 2";
  EXPECT_THAT(lines.Texts(), AllOf(testing::SizeIs(3), Each(HasSubstr("Invalid ostel packet"))));
  EXPECT_THAT(side.reports, IsEmpty());
  EXPECT_TRUE(side.ostel.CanSend());

  // The refused headers must have left no mark. The mask 0b11 now confirms 1 and 0, and both
  // reports still come, in order.
  EXPECT_TRUE(side.Receive({0x80, 0x30, 0x02, 0, 0, 0, 0x06})) << "received 1";
  EXPECT_THAT(side.reports, ElementsAre(std::pair(0, true), std::pair(1, true)));
}

}  // namespace
}  // namespace quellin::wire
