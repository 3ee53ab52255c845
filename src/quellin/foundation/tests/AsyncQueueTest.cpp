/*
 * Checks that the queue hands out items in order, ends waits on the main thread, and loses no item
 * to a cancelled wait.
 */
#include "quellin/foundation/AsyncQueue.h"

#include <gmock/gmock.h>

#include <thread>

namespace quellin {
namespace {

using engine::TaskStatus;

TEST(AsyncQueue, BringsItemsFromOtherThreadsInOrder) {
  AsyncQueue<int> queue;
  // Both waits begin before there is an item, so the third item finds nobody waiting and stays
  // queued.
  const auto first = queue.DequeueAsync(), second = queue.DequeueAsync();
  std::thread([&] {
    for (const int item : {1, 2, 3}) queue.Enqueue(item);
  }).join();
  EXPECT_FALSE(first.IsDone()) << "waits end on the main thread";
  engine::MainThread::RunPosted();
  EXPECT_EQ(first.Result(), 1);
  EXPECT_EQ(second.Result(), 2);
  // Done at once, without RunPosted(), because the item is already there.
  EXPECT_EQ(queue.DequeueAsync().Result(), 3);
}

TEST(AsyncQueue, ACancelledWaitTakesNoItem) {
  // Optional, so that the test can destroy the queue while a wait is open.
  std::optional<AsyncQueue<int>> queue(std::in_place);
  engine::CancelSource cancel;
  const auto waiting = queue->DequeueAsync(cancel.Token());
  cancel.Cancel();
  EXPECT_EQ(waiting.Status(), TaskStatus::Cancelled);
  queue->Enqueue(1);
  engine::MainThread::RunPosted();
  // A cancelled token wins even over a waiting item, and the item stays for the next call.
  EXPECT_EQ(queue->DequeueAsync(cancel.Token()).Status(), TaskStatus::Cancelled);
  EXPECT_EQ(queue->DequeueAsync().Result(), 1);

  const auto left = queue->DequeueAsync();
  queue.reset();
  EXPECT_EQ(left.Status(), TaskStatus::Cancelled);
}

}  // namespace
}  // namespace quellin
