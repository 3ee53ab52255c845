/*
 * Waits for OpenXR frames on a thread of its own, so that a long xrWaitFrame holds up the caller
 * no longer than it allows. Ask requests a wait, the thread stores one answer and Take fetches it;
 * all of them share one block of state under one mutex.
 */
#include "engine/xr/FrameWait.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace engine {

using std::chrono::duration;

struct FrameWait::Shared {
  std::mutex mutex;
  std::condition_variable change;
  bool isAsked = false, isOver = false, hasEnded = false;
  std::optional<Answer> answer;

  void Run(XrSession session) {
    std::unique_lock lock(mutex);
    while (true) {
      change.wait(lock, [this] { return isAsked || isOver; });
      if (isOver) break;
      Answer next{XR_SUCCESS, {XR_TYPE_FRAME_STATE}};
      // Unlocked during the wait, or neither Take nor End could keep its time limit.
      lock.unlock();
      next.result = xrWaitFrame(session, nullptr, &next.frame);
      lock.lock();
      isAsked = false;
      answer = next;
      change.notify_all();
    }
    hasEnded = true;
    change.notify_all();
  }
};

FrameWait::FrameWait(XrSession session) : shared_(std::make_shared<Shared>()) {
  // The thread holds its own share of the state, since it may outlive this object.
  std::thread([shared = shared_, session] { shared->Run(session); }).detach();
}

bool FrameWait::End() {
  constexpr duration<double> kPatience(1);
  std::unique_lock lock(shared_->mutex);
  shared_->isOver = true;
  shared_->change.notify_all();
  // False means that the thread may still be inside xrWaitFrame and using the session.
  return shared_->change.wait_for(lock, kPatience, [this] { return shared_->hasEnded; });
}

void FrameWait::Ask() {
  const std::lock_guard lock(shared_->mutex);
  // isAsked stays set until the answer is there, so waits neither overlap nor replace an answer
  // not yet taken.
  if (!shared_->answer && !std::exchange(shared_->isAsked, true)) shared_->change.notify_all();
}

std::optional<FrameWait::Answer> FrameWait::Take(double seconds) {
  Ask();
  std::unique_lock lock(shared_->mutex);
  // After a timeout the wait goes on, and a later Take gets its answer.
  shared_->change.wait_for(lock, duration<double>(seconds),
                           [this] { return shared_->answer.has_value(); });
  return std::exchange(shared_->answer, std::nullopt);
}

}  // namespace engine
