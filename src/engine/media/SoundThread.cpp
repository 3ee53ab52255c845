/*
 * Runs calls one after another on a single detached thread, so that a caller is held up for at
 * most about kPatience. Do() queues the work and may wait; Run() removes an entry only after it
 * has run, so a queue that isn't empty means that something is still going on. One mutex guards
 * the queue, the slowness flag and the failure text.
 */
#include "engine/media/SoundThread.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace engine {
namespace {

constexpr std::chrono::milliseconds kPatience{700};

struct Worker {
  std::mutex mutex;
  std::condition_variable changed;
  std::deque<std::function<void()>> work;  // first what is being done
  bool wasSlow = false;                    // whether the last one took long
  std::string failure;

  Worker() { std::thread(&Worker::Run, this).detach(); }

  void Run() {
    std::unique_lock lock(mutex);
    for (;;) {
      changed.wait(lock, [this] { return !work.empty(); });
      const auto next = work.front();
      // Unlocked while the work runs: it may call NoteFailure() itself, and others can still queue
      // more or ask Hangs().
      lock.unlock();
      const auto start = std::chrono::steady_clock::now();
      next();
      lock.lock();
      // From more than 350 ms on, the next caller only queues its work and doesn't wait.
      wasSlow = std::chrono::steady_clock::now() - start > kPatience / 2;
      work.pop_front();
      changed.notify_all();
    }
  }
};

// Never torn down: it may hang at the program's end.
Worker& TheWorker() {
  static auto* worker = new Worker;
  return *worker;
}

}  // namespace

bool SoundThread::Do(std::function<void()> work) {
  auto& worker = TheWorker();
  std::unique_lock lock(worker.mutex);
  const bool isWorthWaiting = worker.work.empty() && !worker.wasSlow;
  // Queued also when nobody waits, so false means "not yet" and not "refused".
  worker.work.push_back(std::move(work));
  worker.changed.notify_all();
  return isWorthWaiting &&
         worker.changed.wait_for(lock, kPatience, [&] { return worker.work.empty(); });
}

bool SoundThread::Hangs() {
  const std::lock_guard lock(TheWorker().mutex);
  return !TheWorker().work.empty();
}

void SoundThread::NoteFailure(std::string failure) {
  const std::lock_guard lock(TheWorker().mutex);
  TheWorker().failure = std::move(failure);
}

std::string SoundThread::LastFailure() {
  const std::lock_guard lock(TheWorker().mutex);
  return TheWorker().failure;
}

}  // namespace engine
