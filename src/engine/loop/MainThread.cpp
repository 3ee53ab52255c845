/*
 * Hands work from other threads to the main thread through one queue behind a mutex. Post() only
 * appends; RunPosted() takes the whole queue and runs it on the calling thread.
 */
#include "engine/loop/MainThread.h"

#include <mutex>
#include <thread>
#include <vector>

#include "engine/core/Guard.h"

namespace engine {
namespace {

struct Queue {
  std::mutex mutex;
  std::vector<std::function<void()>> work;
};

Queue& TheQueue() {
  static auto* queue = new Queue;  // threads may post until the very end
  return *queue;
}

std::atomic<std::thread::id> mainThread = std::this_thread::get_id();

}  // namespace

void MainThread::Post(std::function<void()> work) {
  const std::lock_guard lock(TheQueue().mutex);
  TheQueue().work.push_back(std::move(work));
}

bool MainThread::IsCurrent() {
  return std::this_thread::get_id() == mainThread;
}
void MainThread::Adopt() {
  mainThread = std::this_thread::get_id();
}

void MainThread::RunPosted() {
  std::vector<std::function<void()>> due;
  {
    const std::lock_guard lock(TheQueue().mutex);
    // Taken out under the lock but run after it: work that posts again would otherwise lock the
    // same mutex twice.
    due.swap(TheQueue().work);
  }
  for (auto& work : due) Guarded("Posted work failed", nullptr, work);
}

}  // namespace engine
