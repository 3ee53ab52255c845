#include "engine/loop/Background.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/core/Acting.h"
#include "engine/core/Guard.h"
#include "engine/core/SpareStack.h"
#include "engine/loop/Allowance.h"

namespace engine {
namespace {

using SteadyClock = std::chrono::steady_clock;

constexpr unsigned kMostThreads = 4;
constexpr unsigned kMostAside = 256;  // waiting, for the most part
constexpr unsigned kMostSlow = 4;

struct Work {
  std::function<void(bool isWanted)> run;
  const Space* visit = nullptr;  // without which nobody wants it

  bool IsLeft() const { return visit && visit->isLeft; }
};

/// Work that a thread has begun.
struct Begun {
  enum Place { Counted, Aside, Slow, Left };

  Work work;
  SteadyClock::time_point since = SteadyClock::now();
  Place place = Counted;  // all but the first leave room for another thread
  std::atomic<bool> isGivenUp = false;
};

thread_local Begun* ownWork = nullptr;

struct Workers {
  std::mutex mutex;
  std::condition_variable filled;
  std::deque<Work> waiting;
  std::vector<Begun*> running;
  unsigned idle = 0;
  bool isWatched = false;
  bool inPlace = false;

  unsigned Count(Begun::Place place) const {
    return static_cast<unsigned>(std::ranges::count(running, place, &Begun::place));
  }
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
    Begun own{std::move(state.waiting.front())};
    state.waiting.pop_front();
    state.running.push_back(&own);
    lock.unlock();
    ownWork = &own;
    Allowance::EndWith(&own.isGivenUp);
    Guarded("Work in the background failed", nullptr, [&] { own.work.run(true); });
    own.work.run = nullptr;
    Allowance::EndWith(nullptr);
    ownWork = nullptr;
    lock.lock();
    std::erase(state.running, &own);
    if (own.place != Begun::Counted) return;  // another one has taken its place
    ++state.idle;
  }
}

/// Under the lock.
void StartThreads(Workers& state) {
  const unsigned most = std::clamp(std::thread::hardware_concurrency(), 1u, kMostThreads);
  while (state.idle < state.waiting.size() && state.idle + state.Count(Begun::Counted) < most) {
    ++state.idle;
    std::thread([&state] { WorkOn(state); }).detach();
  }
  state.filled.notify_all();
}

/// Not everything that reads can be asked to stop. While others wait, what takes long goes on
/// beside them.
void Watch(Workers& state) {
  constexpr std::chrono::seconds kLong(2);
  std::unique_lock lock(state.mutex);
  while (!state.waiting.empty()) {
    lock.unlock();
    std::this_thread::sleep_for(kLong / 4);
    lock.lock();
    for (Begun* each : state.running) {
      const bool isSlow = each->place == Begun::Counted && SteadyClock::now() - each->since > kLong;
      if (isSlow && state.Count(Begun::Slow) < kMostSlow) each->place = Begun::Slow;
    }
    StartThreads(state);
  }
  state.isWatched = false;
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
  const bool mustWait = state.idle < state.waiting.size();
  if (mustWait && !std::exchange(state.isWatched, true)) {
    std::thread([&state] { Watch(state); }).detach();
  }
}

bool Background::StepAside() {
  if (!ownWork) return true;
  auto& state = TheWorkers();
  const std::lock_guard lock(state.mutex);
  if (ownWork->place != Begun::Counted) return true;
  if (state.Count(Begun::Aside) >= kMostAside) return false;
  ownWork->place = Begun::Aside;
  StartThreads(state);
  return true;
}

bool Background::IsWorking() {
  return ownWork;
}

void Background::GiveUpForLeft() {
  auto& state = TheWorkers();
  std::vector<Work> givenUp;
  {
    const std::lock_guard lock(state.mutex);
    const auto left = std::ranges::stable_partition(state.waiting, std::not_fn(&Work::IsLeft));
    std::ranges::move(left, std::back_inserter(givenUp));
    state.waiting.erase(left.begin(), left.end());
    for (Begun* each : state.running) {
      if (!each->work.IsLeft()) continue;
      each->place = Begun::Left;
      each->isGivenUp = true;
    }
    StartThreads(state);
  }
  for (const Work& work : givenUp) work.run(false);
}

}  // namespace engine
