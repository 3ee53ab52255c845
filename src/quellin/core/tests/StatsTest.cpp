/*
 * Checks that what is tracked during a frame shows up once that frame is flushed, and that a
 * repeated flush of the same frame changes nothing.
 */
#include "quellin/core/Stats.h"

#include <gmock/gmock.h>

namespace quellin::core {
namespace {

TEST(Stats, TellWhatHappenedInTheLastFrame) {
  Stats stats;
  stats.TrackOutgoingMessages(MessageType::Command, 3);
  stats.TrackOutgoingMessages(MessageType::EcsWorldUpdate, 2);
  stats.TrackOutgoingPacket(100);
  stats.TrackIncomingPacket(50);
  stats.Flush(1, 0.5);
  // Tracked after frame 1 was flushed, so these 7 octets count for frame 2.
  stats.TrackOutgoingPacket(7);
  stats.Flush(1, 0.5);  // the same frame
  SimpleStats out = stats.FetchSimpleOutStats();
  EXPECT_EQ(out.messageCount, 5);
  EXPECT_EQ(out.commandCount, 3);
  EXPECT_EQ(out.changeCount, 2);
  EXPECT_EQ(out.octetTotalSize, 100);
  // The 0.5 given to Flush is in seconds.
  EXPECT_EQ(out.duration, std::chrono::milliseconds(500));
  EXPECT_EQ(stats.FetchSimpleInStats().octetTotalSize, 50);
  stats.Flush(2, 0.5);
  out = stats.FetchSimpleOutStats();
  EXPECT_EQ(out.octetTotalSize, 7);
  EXPECT_EQ(out.messageCount, 0);
}

}  // namespace
}  // namespace quellin::core
