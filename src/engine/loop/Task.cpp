/*
 * Ends tasks, resumes those who wait for them, and keeps the lists of waits that the frame steps
 * through. A wait is a TaskSource tied to a token and stored with a condition under its Moment;
 * StepTasks() tests the conditions. An outcome leads to End(), which calls the waiters at once, so
 * coroutines go on inside StepTasks() or CancelSource::Cancel() and not later.
 */
#include "engine/loop/Task.h"

#include <array>

#include "engine/core/Guard.h"
#include "engine/loop/Clock.h"

namespace engine {

void CancelToken::WhenCancelled(std::function<void()> call) const {
  if (!state_) return;
  if (state_->cancelled) return call();
  state_->calls.push_back(std::move(call));
}

void CancelSource::Cancel() {
  auto state = token_.state_;
  if (std::exchange(state->cancelled, true)) return;
  // The flag is already set and the list emptied before the first call. So a call that itself uses
  // WhenCancelled() is answered at once and doesn't change the list being walked.
  const auto calls = std::exchange(state->calls, {});
  for (const auto& call : calls) Guarded("Cancelling failed", nullptr, call);
}

namespace detail {

TaskState::~TaskState() {
  if (status_ == TaskStatus::Failed && !observed_) ReportFailure("A task failed", failure_);
}

bool TaskState::Fail(std::exception_ptr failure) {
  if (status_ != TaskStatus::Running) return false;
  // Stored before End(), because the waiters run in there and ask for it.
  failure_ = failure;
  try {
    std::rethrow_exception(failure);
  } catch (const Cancelled&) {
    return End(TaskStatus::Cancelled);
  } catch (...) {
    return End(TaskStatus::Failed);
  }
}

std::exception_ptr TaskState::Failure() {
  observed_ = true;
  return failure_;
}

void TaskState::WhenDone(std::function<void()> call) {
  if (status_ != TaskStatus::Running) return call();
  waiters_.push_back({Acting::Now(), std::move(call)});
}

bool TaskState::End(TaskStatus status) {
  if (status_ != TaskStatus::Running) return false;
  status_ = status;
  // A waiter may let go of the last task or source that holds this state; without keep it would be
  // destroyed in the middle of the loop.
  const auto keep = shared_from_this();
  const auto waiters = std::exchange(waiters_, {});
  for (const auto& [actor, call] : waiters) {
    const Acting as(actor);
    Guarded("The end of a task was handled badly", nullptr, call);
  }
  return true;
}

}  // namespace detail

namespace {

struct Wait {
  TaskSource<> source;
  std::function<bool()> condition;
};

// One list for each Moment, whose values 0 to 2 are the index. A fourth moment needs a longer
// array.
std::vector<Wait>& Waits(Moment moment) {
  static auto* waits = new std::array<std::vector<Wait>, 3>;
  return (*waits)[static_cast<std::size_t>(moment)];
}

Task<> WaitFor(Moment moment, std::function<bool()> condition, const CancelToken& token) {
  const TaskSource<> source;
  // If the token is cancelled already, the source ends right here. The wait is stored all the
  // same, and StepTasks() drops it as done.
  token.WhenCancelled([source] { source.Cancel(); });
  Waits(moment).push_back({source, std::move(condition)});
  return source.Get();
}

bool Always() {
  return true;
}

}  // namespace

Task<> Until(std::function<bool()> condition, CancelToken token) {
  return WaitFor(Moment::Frame, std::move(condition), token);
}

Task<> NextFrame(CancelToken token) {
  return WaitFor(Moment::Frame, Always, token);
}
Task<> NextPhysicsStep(CancelToken token) {
  return WaitFor(Moment::PhysicsStep, Always, token);
}
Task<> EndOfFrame(CancelToken token) {
  return WaitFor(Moment::EndOfFrame, Always, token);
}

Task<> Delay(double seconds, CancelToken token) {
  return Until([end = Clock::Now() + seconds] { return Clock::Now() >= end; }, std::move(token));
}

Task<> RealDelay(double seconds, CancelToken token) {
  return Until([end = Clock::UnscaledNow() + seconds] { return Clock::UnscaledNow() >= end; },
               std::move(token));
}

// Awaits one after the other, which costs no extra time as the tasks run anyway. The failure
// passed on is the first in the order of the list, not in time; later ones are caught here and so
// count as looked at.
Task<> WhenAll(std::vector<Task<>> tasks) {
  std::exception_ptr first;
  for (const auto& task : tasks) {
    try {
      co_await task;
    } catch (...) {
      if (!first) first = std::current_exception();
    }
  }
  if (first) std::rethrow_exception(first);
}

void StepTasks(Moment moment) {
  // What starts to wait in here is for the next time.
  auto waits = std::exchange(Waits(moment), {});
  for (auto& wait : waits) {
    if (wait.source.Get().IsDone()) continue;  // cancelled
    bool due = false;
    if (!Guarded("A wait failed", nullptr, [&] { due = wait.condition(); })) {
      wait.source.Cancel();
    } else if (due) {
      // Resumes the waiting coroutine right here. If that asks for NextFrame() again, the new wait
      // goes into the list emptied above, not into the one being walked.
      wait.source.Succeed();
    } else {
      Waits(moment).push_back(std::move(wait));
    }
  }
}

}  // namespace engine
