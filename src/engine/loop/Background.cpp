#include "engine/loop/Background.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/core/Acting.h"
#include "engine/core/Guard.h"
#include "engine/core/SpareStack.h"

namespace engine {
namespace {

constexpr unsigned kMostThreads = 4;

struct Work {
  std::function<void(bool isWanted)> run;
  const Space* visit = nullptr;  // without which nobody wants it

  bool IsLeft() const { return visit && visit->isLeft; }
};

struct Workers {
  std::mutex mutex;
  std::condition_variable filled;
  std::deque<Work> waiting;
  std::vector<const Work*> running;  // one for each thread that counts and isn't idle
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
    state.filled.wait(lock, [&] { return !state.waiting.empty(); });
    --state.idle;
    Work work = std::move(state.waiting.front());
    state.waiting.pop_front();
    state.running.push_back(&work);
    lock.unlock();
    Guarded("Work in the background failed", nullptr, [&] { work.run(true); });
    work.run = nullptr;
    lock.lock();
    if (std::erase(state.running, &work) == 0) return;  // another one has taken its place
    ++state.idle;
  }
}

/// Under the lock.
void StartThreads(Workers& state) {
  const unsigned most = std::clamp(std::thread::hardware_concurrency(), 1u, kMostThreads);
  while (state.idle < state.waiting.size() && state.idle + state.running.size() < most) {
    ++state.idle;
    std::thread([&state] { WorkOn(state); }).detach();
  }
  state.filled.notify_all();
}

}  // namespace

void Background::DoInPlace(bool inPlace) {
  TheWorkers().inPlace = inPlace;
}
bool Background::IsInPlace() {
  return TheWorkers().inPlace;
}

void Background::Post(std::function<void()> work) {
  Post([work = std::move(work)](bool) { work(); }, IfLeft::IsDone);
}

void Background::Post(std::function<void(bool isWanted)> run, IfLeft ifLeft) {
  const bool isForVisit = ifLeft == IfLeft::IsGivenUp;
  Work work{std::move(run), isForVisit ? Acting::Now().WhichSpace() : nullptr};
  if (work.IsLeft()) return work.run(false);
  auto& state = TheWorkers();
  if (state.inPlace) return work.run(true);
  const std::lock_guard lock(state.mutex);
  state.waiting.push_back(std::move(work));
  StartThreads(state);
}

void Background::GiveUpForLeft() {
  auto& state = TheWorkers();
  std::vector<Work> givenUp;
  {
    const std::lock_guard lock(state.mutex);
    const auto left = std::ranges::stable_partition(state.waiting, std::not_fn(&Work::IsLeft));
    std::ranges::move(left, std::back_inserter(givenUp));
    state.waiting.erase(left.begin(), left.end());
    std::erase_if(state.running, [](const Work* work) { return work->IsLeft(); });
    StartThreads(state);
  }
  for (const Work& work : givenUp) work.run(false);
}

}  // namespace engine
