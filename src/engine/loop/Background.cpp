#include "engine/loop/Background.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/core/Guard.h"
#include "engine/core/SpareStack.h"

namespace engine {
namespace {

constexpr unsigned kMostThreads = 4;

struct Workers {
  std::mutex mutex;
  std::condition_variable filled;
  std::deque<std::function<void()>> waiting;
  unsigned threads = 0;
  unsigned idle = 0;
  bool inPlace = false;
};

// Never torn down: threads may still wait on it when the program ends.
Workers& TheWorkers() {
  static auto* state = new Workers;
  return *state;
}

void WorkOn(Workers& state) {
  MakeSpareStack();  // it reads what strangers send
  std::unique_lock lock(state.mutex);
  for (;;) {
    ++state.idle;
    state.filled.wait(lock, [&] { return !state.waiting.empty(); });
    --state.idle;
    auto work = std::move(state.waiting.front());
    state.waiting.pop_front();
    lock.unlock();
    Guarded("Work in the background failed", nullptr, work);
    work = nullptr;
    lock.lock();
  }
}

}  // namespace

void Background::DoInPlace() {
  TheWorkers().inPlace = true;
}

void Background::Post(std::function<void()> work) {
  auto& state = TheWorkers();
  if (state.inPlace) return work();
  const std::lock_guard lock(state.mutex);
  state.waiting.push_back(std::move(work));
  const unsigned most = std::clamp(std::thread::hardware_concurrency(), 1u, kMostThreads);
  if (state.idle < state.waiting.size() && state.threads < most) {
    ++state.threads;
    std::thread([&state] { WorkOn(state); }).detach();
  }
  state.filled.notify_one();
}

}  // namespace engine
