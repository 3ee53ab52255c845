/*
 * Feeds InputBuffer and SimulationStateStore with plain frame numbers, without a clock or a
 * network. A producer's inputs go in through AddInput, which shifts them by the delay, and come
 * out through DequeueForSending; those of others come in through ReceiveInput, while TryGetInput
 * predicts what is missing and the buffer remembers the first wrong guess. The last test covers
 * the store of states that a rollback starts from.
 */
#include "quellin/input/InputBuffer.h"

#include <gmock/gmock.h>

#include "quellin/input/SimulationStateStore.h"

namespace quellin::input {
namespace {

using testing::ElementsAre, testing::IsEmpty, testing::Pointee;
using Buffer = InputBuffer<int>;

/// "103: 7", and with a mark where it is a change.
std::vector<std::string> Send(Buffer& buffer, std::int64_t now) {
  std::vector<std::string> sent;
  // Draining also moves the buffer's mark of what was sent, so a second call for the same frame
  // yields nothing.
  while (const auto next = buffer.DequeueForSending(now)) {
    sent.push_back(TextOf(next->frame, ": ", next->input, next->differsFromPrevious ? "!" : ""));
  }
  return sent;
}

TEST(InputBuffer, DelaysInputsAndHandsOutEachFrameOnce) {
  Buffer buffer(32);
  EXPECT_TRUE(buffer.AddInput(7, 100));
  // With the delay of 3 the input lies at frame 103, and a ring of 32 reaches back to 103 - 31 =
  // 72. Frames before the first input hold the default value.
  EXPECT_THAT(buffer.TryPeekInput(72), Pointee(0));
  EXPECT_FALSE(buffer.TryPeekInput(71));
  EXPECT_FALSE(buffer.TryGetInput(104)) << "a producer does not predict";
  EXPECT_THAT(Send(buffer, 100), ElementsAre("103: 7!"));
  EXPECT_THAT(Send(buffer, 100), IsEmpty());
  EXPECT_TRUE(buffer.AddInput(8, 102));
  // The 8 lies at 102 + 3 = 105. Frame 104 repeats the 7, and 106 repeats the 8 because sending
  // fills up to the frame asked for.
  EXPECT_THAT(Send(buffer, 106), ElementsAre("104: 7", "105: 8!", "106: 8"));

  const auto afterJump = Send(buffer, 200);
  ASSERT_EQ(afterJump.size(), 32u) << "what has left the ring is never sent";
  EXPECT_EQ(afterJump.front(), "169: 8");
  EXPECT_THAT(buffer.ToString(), testing::EndsWith("\n200: 8"));
}

TEST(InputBuffer, ALowerDelayChangesNoFrameThatIsThere) {
  Buffer buffer(32);
  buffer.AddInput(7, 100);
  buffer.SetDelay(0);
  EXPECT_FALSE(buffer.AddInput(7, 101));
  // The 7 above added nothing, since frames up to 103 already hold it. The 8 goes to 104, the
  // first frame that is still free, although frame 102 without a delay would come earlier.
  EXPECT_TRUE(buffer.AddInput(8, 102));
  EXPECT_THAT(Send(buffer, 102), ElementsAre("103: 7!", "104: 8!"));
  EXPECT_THROW(buffer.SetDelay(32), std::out_of_range);
  EXPECT_THROW(buffer.SetDelay(-1), std::out_of_range);
  buffer.Reset();
  EXPECT_EQ(buffer.Delay(), 3);
  EXPECT_EQ(buffer.LastFrame(), -1);
}

TEST(InputBuffer, PredictsAndRemembersTheFirstFrameWhereThatWasWrong) {
  Buffer buffer(32);
  buffer.ReceiveInput(1, 100);
  // The first input for a frame stands; a second one is ignored.
  EXPECT_FALSE(buffer.ReceiveInput(9, 100));
  EXPECT_THAT(buffer.TryGetInput(110), Pointee(1));
  EXPECT_FALSE(buffer.ReceiveInput(1, 101));
  EXPECT_TRUE(buffer.ReceiveInput(2, 102));
  // This guess was wrong too, but 102 is the earlier frame and stays the one to go back to.
  EXPECT_FALSE(buffer.ReceiveInput(3, 103));
  EXPECT_EQ(buffer.MispredictionFrame(), 102);
  EXPECT_EQ(buffer.LastAcknowledgedFrame(), 101);

  EXPECT_THAT(buffer.TryGetInput(101), Pointee(1));
  // A read with false leaves the misprediction standing; a normal read clears it, but only once it
  // reaches the wrong frame.
  EXPECT_THAT(buffer.TryGetInput(110, false), Pointee(3));
  EXPECT_TRUE(buffer.MispredictionFrame());
  EXPECT_THAT(buffer.TryGetInput(102), Pointee(2));
  EXPECT_FALSE(buffer.MispredictionFrame());

  EXPECT_THAT(buffer.TryGetInput(500), Pointee(3));
  EXPECT_EQ(buffer.LastFrame(), 103 + 31) << "what is still to come must fit";
  EXPECT_FALSE(buffer.TryGetInput(102));
}

TEST(InputBuffer, WhatAReaderHadToGuessBeyondTheRingCanBeWrongToo) {
  Buffer buffer(32);
  EXPECT_FALSE(buffer.TryGetInput(100));
  // The reader got nothing for frame 100, so even its first input counts as a surprise.
  EXPECT_TRUE(buffer.ReceiveInput(1, 100));
  EXPECT_THAT(buffer.TryGetInput(150), Pointee(1));
  for (int frame = 101; frame < 140; ++frame) {
    EXPECT_FALSE(buffer.ReceiveInput(1, frame));
    buffer.TryGetInput(frame);
  }
  // The reader was given 1 for frame 150, which covers 140 as well, although the ring ended before
  // it at that time.
  buffer.ReceiveInput(2, 140);
  EXPECT_EQ(buffer.MispredictionFrame(), 140);
}

TEST(InputBuffer, SubsequentFramesWaitForTheMissingOne) {
  Buffer buffer(32, 3, true);
  for (const int frame : {100, 103, 102, 103}) buffer.ReceiveInput(frame, frame);
  EXPECT_EQ(buffer.LastReceivedFrame(), 100);
  // Frames 102 and 103 wait for 101, and the second 103 is not queued again.
  EXPECT_EQ(buffer.QueueCount(), 2);
  buffer.ReceiveInput(101, 101);
  EXPECT_EQ(buffer.LastAcknowledgedFrame(), 103);
  EXPECT_THAT(buffer.TryGetInput(102), Pointee(102));
}

TEST(InputBuffer, AnInputFarAheadWaitsUntilThoseBeforeHaveBeenRead) {
  Buffer buffer(32);
  buffer.ReceiveInput(1, 100);
  buffer.ReceiveInput(2, 139);
  EXPECT_EQ(buffer.QueueCount(), 1);
  // The ring spans 99 to 130, so 139 has no place until the reads below have moved it on.
  EXPECT_EQ(buffer.LastFrame(), 99 + 31);
  for (int frame = 100; frame < 145; ++frame) {
    EXPECT_THAT(buffer.TryGetInput(frame), Pointee(frame < 139 ? 1 : 2)) << frame;
  }
  EXPECT_EQ(buffer.QueueCount(), 0);
}

TEST(InputBuffer, TellsOfAnInputThatIsOlderThanItsRing) {
  Buffer buffer(32);
  std::vector<std::int64_t> stale;
  buffer.OnStaleInput.Add([&](int, std::int64_t frame) { stale.push_back(frame); });
  buffer.ReceiveInput(1, 100);
  // This writes frame 203 and leaves 172 as the oldest frame, so 101 has no place any more.
  buffer.AddInput(1, 200);
  EXPECT_TRUE(buffer.ReceiveInput(2, 101));
  EXPECT_THAT(stale, ElementsAre(101));
}

TEST(InputBuffer, AsksForAPauseBeforeAFrameWouldLeaveItThatOthersStillOwe) {
  struct Case {
    int delay;
    bool hasReceived;
    int firstPaused;
  };
  // With a delay of 3, frame 97 writes 100 and pushes out 68; without one, frame 100 is the first
  // to go too far. A buffer that has received inputs stops one frame earlier.
  for (const auto [delay, hasReceived, firstPaused] :
       {Case{3, false, 97}, Case{0, false, 100}, Case{0, true, 99}}) {
    Buffer buffer(32, delay);
    if (hasReceived) buffer.ReceiveInput(1, 68);
    EXPECT_FALSE(buffer.ShouldPause(firstPaused - 1, 68));
    EXPECT_TRUE(buffer.ShouldPause(firstPaused, 68));
  }
}

TEST(SimulationStateStore, KeepsWhatARollbackMayNeed) {
  SimulationStateStore<int> store;
  EXPECT_FALSE(store.TryRollback(5));
  for (int frame = 90; frame < 100; ++frame) store.Add(frame, frame);
  EXPECT_THROW(store.Add(0, 102), std::out_of_range);
  store.Acknowledge(80);
  store.Acknowledge(96);
  EXPECT_THAT(std::vector(store.begin(), store.end()), ElementsAre(96, 97, 98, 99));
  // Going back to a frame needs the state of the one before: 95 has been dropped, and 100 was
  // never stored. For 98 it is the state of 97.
  EXPECT_FALSE(store.TryRollback(96));
  EXPECT_FALSE(store.TryRollback(101));
  EXPECT_EQ(store.TryRollback(98), 97);
  // The rollback has removed 98 and 99, so 98 is next in order again.
  store.Add(-98, 98);
  // An acknowledgement beyond the newest state still keeps that one.
  store.Acknowledge(200);
  EXPECT_THAT(std::vector(store.begin(), store.end()), ElementsAre(-98));
  EXPECT_EQ(store.OldestFrame(), 98);
}

}  // namespace
}  // namespace quellin::input
