#include "engine/loop/Allowance.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <condition_variable>
#include <ctime>
#include <mutex>
#include <stdexcept>
#include <string>
#include <utility>

#include "engine/loop/Background.h"
#include "engine/loop/MainThread.h"

namespace engine {
namespace {

double SecondsOfThread() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

struct Memory {
  std::mutex first;  // of those who wait
  std::mutex mutex;
  std::condition_variable freed;
  std::size_t taken = 0;
};

// Threads of their own read for the space to which the person goes on. However much there is to do
// in the background for the present one, that keeps nobody there. Never torn down: threads may
// still use it when the program ends.
Memory& TheMemory() {
  static auto* memory = new std::array<Memory, 2>;
  return (*memory)[Background::IsWorking() || MainThread::IsCurrent()];
}

}  // namespace

Allowance::Allowance(double seconds)
    : before_(std::exchange(now_, this)), begin_(SecondsOfThread()), end_(begin_ + seconds) {}

Allowance::~Allowance() {
  now_ = before_;
}

const Allowance* Allowance::Spent() {
  const double now = now_ ? SecondsOfThread() : 0;
  const Allowance* each = now_;
  while (each && now < each->end_) each = each->before_;
  return each;
}

bool Allowance::Lasts() {
  return !(isGivenUp_ && *isGivenUp_) && !Spent();
}

void Allowance::Check() {
  if (isGivenUp_ && *isGivenUp_) throw Cancelled();
  const Allowance* spent = Spent();
  if (!spent) return;
  const auto seconds = static_cast<int>(spent->end_ - spent->begin_);
  throw std::runtime_error("Reading it takes more than " + std::to_string(seconds) +
                           " s of processor time");
}

MemoryTurn::MemoryTurn(std::size_t octets) {
  constexpr std::size_t kSmall = 64 << 20, kMost = 1 << 30;
  constexpr std::size_t kMostAtOnce = 4;
  if (octets <= kSmall) return;
  octets = std::max(octets, kMost / kMostAtOnce);
  auto& memory = TheMemory();
  const bool waits = !MainThread::IsCurrent();
  // No space can hold as many, so nobody honest is refused.
  if (waits && !Background::StepAside()) {
    throw std::runtime_error("Too many large things are waiting to be read");
  }
  std::unique_lock first(memory.first, std::defer_lock);
  if (waits) first.lock();
  std::unique_lock lock(memory.mutex);
  while (waits && memory.taken > 0 && memory.taken + octets > kMost) {
    Allowance::Check();
    memory.freed.wait_for(lock, std::chrono::milliseconds(100));
  }
  memory.taken += taken_ = octets;
}

MemoryTurn::~MemoryTurn() {
  if (taken_ == 0) return;
  auto& memory = TheMemory();
  const std::lock_guard lock(memory.mutex);
  memory.taken -= taken_;
  memory.freed.notify_one();
}

}  // namespace engine
