/*
 * Tests tasks, the main-thread queue and background work without running a frame: the tests call
 * StepTasks() and MainThread::RunPosted() themselves. An outcome from another thread arrives only
 * through that queue, so waiting for one means running the queue until the task is done. Where
 * threads have to be kept busy, the work spins on an atomic flag that the test sets when it has
 * seen enough.
 */
#include "engine/loop/Task.h"

#include <gmock/gmock.h>

#include <atomic>
#include <thread>

#include "engine/core/CaughtLines.h"
#include "engine/loop/Allowance.h"
#include "engine/loop/Background.h"
#include "engine/loop/MainThread.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

Task<int> Twice(Task<int> task) {
  co_return 2 * co_await task;
}

// Never returns, and counts through a reference, so the counter has to be there as long as
// StepTasks() is called.
Task<> CountFrames(int& frames) {
  for (;;) {
    co_await NextFrame();
    ++frames;
  }
}

TEST(Task, RunsToItsFirstWaitAndResumesItsWaitersWhenItEnds) {
  const TaskSource<int> source;
  const auto task = Twice(source.Get());
  EXPECT_FALSE(task.IsDone());
  EXPECT_TRUE(source.Succeed(21));
  // Succeed() has resumed Twice() before it returned, so 2 * 21 is there without any step.
  EXPECT_EQ(task.Result(), 42);
  EXPECT_FALSE(source.Succeed(1)) << "the first outcome counts";
  EXPECT_EQ(Twice(source.Get()).Result(), 42) << "awaiting an ended task does not wait";
}

TEST(Task, YieldResumesOnceAFrame) {
  int frames = 0;
  CountFrames(frames).Forget();
  EXPECT_EQ(frames, 0);
  StepTasks();
  StepTasks();
  EXPECT_EQ(frames, 2);
}

TEST(Task, LogsAFailureOnlyWhenNobodyLooked) {
  const CaughtLines lines;
  {
    const TaskSource<int> seen, unseen;
    // Awaiting counts as looking: the failure of seen is rethrown inside Twice() and becomes that
    // of waiter, which Result() then looks at. Nobody asks unseen, so its state logs when the
    // block ends.
    const auto waiter = Twice(seen.Get());
    seen.Fail(std::runtime_error("seen"));
    EXPECT_THROW(waiter.Result(), std::runtime_error);
    unseen.Fail(std::runtime_error("unseen"));
  }
  EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("unseen")));
}

TEST(Task, CancellingEndsAWaitAtOnceAndIsNoFailure) {
  CancelSource cancel;
  const auto wait = Delay(5, cancel.Token());
  cancel.Cancel();
  EXPECT_EQ(wait.Status(), TaskStatus::Cancelled);
  EXPECT_THROW(wait.Result(), Cancelled);
  // The ended wait is still in the list; this step has to drop it without ending it a second time.
  StepTasks();
}

TEST(MainThread, WorkPostedWhileTheQueueRunsWaitsForTheNextFrame) {
  std::vector<int> order;
  // The thread is joined before the queue runs, so both pieces are there and their order is
  // certain.
  std::thread([&] {
    MainThread::Post([&] {
      order.push_back(1);
      MainThread::Post([&] { order.push_back(3); });
      throw std::runtime_error("ends this call alone");
    });
    MainThread::Post([&] { order.push_back(2); });
  }).join();
  MainThread::RunPosted();
  EXPECT_THAT(order, ElementsAre(1, 2));
  MainThread::RunPosted();
  EXPECT_THAT(order, ElementsAre(1, 2, 3));
}

TEST(Background, HeavyWorkIsDoneElsewhereAndEndsOnTheMainThread) {
  // Yields so that the worker gets on, then runs the queue, without which the task would never be
  // done.
  const auto outcome = [](auto task) {
    while (!task.IsDone()) {
      std::this_thread::yield();
      MainThread::RunPosted();
    }
    return task;
  };
  bool wasMain = true;
  const auto done = outcome(InBackground([&] {
    // Written on the worker and read after the task is done. The queue's mutex lies between the
    // two, so this needs no atomic.
    wasMain = MainThread::IsCurrent();
    return std::string("done");
  }));
  EXPECT_EQ(done.Result(), "done");
  EXPECT_FALSE(wasMain);
  const auto failed = outcome(InBackground([]() -> int { throw std::runtime_error("too heavy"); }));
  EXPECT_THROW(failed.Result(), std::runtime_error);

  Background::DoInPlace();
  const auto inPlace = InBackground([] { return MainThread::IsCurrent(); });
  // The work has been done inside the call, but its outcome still goes through MainThread::Post()
  // and waits for RunPosted().
  EXPECT_FALSE(inPlace.IsDone()) << "also then it takes until the next frame";
  EXPECT_TRUE(outcome(inPlace).Result());
}

TEST(Background, WorkForASpaceThatIsLeftHoldsUpNobody) {
  Space inn, park;
  static std::atomic<int> begun = 0;
  static std::atomic<bool> isOver = false;  // some may look at it after the test
  const auto hold = [] {
    ++begun;
    while (!isOver) std::this_thread::yield();
    return 0;
  };
  std::vector<Task<int>> asked;
  {
    const Acting as(Actor(Actor::Stranger, inn));
    // All are asked for in the name of inn, the space that is left below. Those that begin hold
    // their threads until isOver is set.
    for (int i = 0; i < 20; ++i) asked.push_back(InBackground(hold, IfLeft::IsGivenUp));
  }
  while (begun == 0) std::this_thread::yield();
  inn.isLeft = true;
  Background::GiveUpForLeft();
  // Taken after the giving up: what has begun by now is all that may ever begin for inn.
  const int most = begun;
  EXPECT_EQ(asked.back().Status(), TaskStatus::Cancelled);

  const Acting as(Actor(Actor::Stranger, park));
  // Has to end while isOver is still false, that is, while the work begun for inn still spins on
  // its threads.
  const auto next = InBackground([] { return 1; }, IfLeft::IsGivenUp);
  while (!next.IsDone()) MainThread::RunPosted();
  EXPECT_EQ(next.Result(), 1);
  isOver = true;
  while (!asked.front().IsDone()) MainThread::RunPosted();
  EXPECT_EQ(begun, most) << "no more was begun";
}

TEST(Background, ReadersAreToldToStopInTheEndOrOnceNobodyWaits) {
  const auto read = [] {
    const Allowance allowance(0.05);
    // The inner allowance is far larger, yet the outer one of 0.05 s still has to end the loop.
    const Allowance ofOnePart(1e9);
    while (Allowance::Lasts()) continue;
    // Throws once the allowance is used up, and that becomes the task's failure; the return is
    // there for the result type.
    Allowance::Check();
    return 0;
  };
  const auto tooLong = InBackground(read);
  while (!tooLong.IsDone()) MainThread::RunPosted();
  EXPECT_THAT([&] { tooLong.Result(); },
              ::testing::ThrowsMessage<std::runtime_error>(HasSubstr("of processor time")));

  Space inn;
  std::atomic<bool> hasBegun = false;
  const auto readForever = [&] {
    // So large that only being given up can end the loop.
    const Allowance allowance(1e9);
    // Set from within the work, so that the space is left while the reader runs and not before it
    // has begun.
    hasBegun = true;
    while (Allowance::Lasts()) continue;
    Allowance::Check();
    return 0;
  };
  const Acting as(Actor(Actor::Stranger, inn));
  const auto left = InBackground(readForever, IfLeft::IsGivenUp);
  while (!hasBegun) std::this_thread::yield();
  inn.isLeft = true;
  Background::GiveUpForLeft();
  while (!left.IsDone()) MainThread::RunPosted();
  EXPECT_EQ(left.Status(), TaskStatus::Cancelled);
}

TEST(Background, SmallThingsPassLargeAndSlowOnes) {
  std::atomic<bool> isOver = false;
  std::atomic<int> atOnce = 0, most = 0;
  const auto large = [&] {
    const MemoryTurn turn(std::size_t{1} << 30);
    most = std::max<int>(most, ++atOnce);
    while (!isOver) std::this_thread::yield();
    // The turn is held until after this is computed, so 0 means that no other large one was at
    // work. The results are checked for that at the end.
    return --atOnce;
  };
  const auto slow = [&] {
    while (!isOver) std::this_thread::yield();
    return 0;
  };
  constexpr int kLarge = 250;  // as many pictures as a space may have, if each is read in 64 MB
  std::vector<Task<int>> asked;
  for (int i = 0; i < kLarge; ++i) asked.push_back(InBackground(large));
  // These take no memory turn; they hold up others by their time alone.
  for (int i = 0; i < 4; ++i) asked.push_back(InBackground(slow));
  // Must get through while isOver is false, with all the large and slow work asked for before it
  // and none of it able to finish.
  const auto small = InBackground([] {
    const MemoryTurn turn(1000);
    return 0;
  });
  while (!small.IsDone()) MainThread::RunPosted();
  // Joined before isOver is set, so this thread must get its large turn although the large work
  // above can't have ended. It doesn't touch atOnce, so most stays a count of the tasks alone.
  std::thread([] { const MemoryTurn turn(std::size_t{1} << 30); }).join();  // for the next space
  isOver = true;
  for (const auto& each : asked) {
    while (!each.IsDone()) MainThread::RunPosted();
    EXPECT_EQ(each.Result(), 0);
  }
  EXPECT_EQ(most, 1) << "large ones wait for each other";
}

}  // namespace
}  // namespace engine
