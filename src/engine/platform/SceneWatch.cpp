#include "engine/platform/SceneWatch.h"

#include <fcntl.h>
#include <poll.h>
#include <pthread.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <thread>
#include <utility>

#include "engine/loop/Frame.h"

namespace engine {

/// What the system tells in lines like "VmSwap:   12 kB". Reading it takes no memory, as there may
/// be none.
class SystemFile {
 public:
  explicit SystemFile(int file) {
    const auto length = pread(file, text_.data(), text_.size() - 1, 0);
    text_[static_cast<std::size_t>(std::max<ssize_t>(length, 0))] = 0;
  }
  /// What stands behind a name; "" if it is missing.
  const char* Find(const char* name) const {
    const char* found = std::strstr(text_.data(), name);
    return found ? found + std::strlen(name) : "";
  }
  double Gigabytes(const char* name) const { return std::atof(Find(name)) / (1 << 20); }

 private:
  std::array<char, 1 << 14> text_{};
};

namespace {

std::atomic<int> frames = 0, waitsForOthers = 0;

double SecondsOf(clockid_t clock) {
  timespec time = {};
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

/// Somebody has stopped the terminal, or the program that reads what this one writes.
bool IsOutputHeld() {
  std::array<pollfd, 2> files{{{STDOUT_FILENO, POLLOUT, 0}, {STDERR_FILENO, POLLOUT, 0}}};
  return poll(files.data(), files.size(), 0) >= 0 &&
         std::ranges::any_of(files, [](const pollfd& file) { return file.revents == 0; });
}

}  // namespace

SceneWatch::SceneWatch(const SceneLimits& limits)
    : limits_(limits),
      process_(open("/proc/self/status", O_RDONLY | O_CLOEXEC)),
      machine_(open("/proc/meminfo", O_RDONLY | O_CLOEXEC)) {
  pthread_getcpuclockid(pthread_self(), &mainThread_);
  Frame::RunFirst([] { ++frames; });
}

const char* SceneWatch::Look() {
  constexpr double kBearable = 0.1;  // of the longest frame
  constexpr double kAtTimes = 3;     // times as long
  const double moment = limits_.longestFrame / 80;
  std::this_thread::sleep_for(std::chrono::duration<double>(moment));
  const SystemFile process(process_);
  const double cost = Cost(process);
  const int number = frames;
  if (std::exchange(number_, number) == number) {
    frame_ += cost;
  } else {
    const bool wasLong = frame_ > kBearable * limits_.longestFrame;
    row_ = wasLong ? row_ + frame_ : 0;
    owed_ = wasLong ? owed_ + frame_ : std::max(owed_ - moment, 0.0);
    frame_ = 0;
  }
  const bool isDebugged = std::atoi(process.Find("TracerPid:")) != 0;
  if (isDebugged) Forget();
  if (std::max(row_ + frame_, (owed_ + frame_) / kAtTimes) > limits_.longestFrame) {
    return "it has held up the program";
  }
  return !isDebugged && TakesTooMuchMemory(process) ? "it takes too much memory" : nullptr;
}

/// How much of the last moment the present frame has cost, in seconds.
double SceneWatch::Cost(const SystemFile& process) {
  constexpr double kWait = 1.0 / 3;
  const double moment = limits_.longestFrame / 80;
  const double worked = SecondsOf(mainThread_), allWorked = SecondsOf(CLOCK_PROCESS_CPUTIME_ID);
  const double cost = worked - std::exchange(worked_, worked);
  const double all = allWorked - std::exchange(allWorked_, allWorked);
  // Otherwise it works, waits for a disk or for the processor, or is stopped.
  const bool isWaiting = process.Find("State:\t")[0] == 'S';
  const bool isForScene = waitsForOthers == 0 ? !IsOutputHeld() : all > moment / 2;
  return isWaiting && isForScene ? cost + kWait * moment : cost;
}

/// An honest space ends only where the system would soon end this program, or another one.
bool SceneWatch::TakesTooMuchMemory(const SystemFile& process) const {
  const double taken = process.Gigabytes("RssAnon:") + process.Gigabytes("VmSwap:");
  if (taken > limits_.memory) return true;
  const SystemFile machine(machine_);
  const double all = machine.Gigabytes("MemTotal:");
  const double left = machine.Gigabytes("MemAvailable:") + machine.Gigabytes("SwapFree:");
  return taken > all / 2 && left < all / 16;
}

bool SceneWatch::TakesTooMuchMemory() const {
  return TakesTooMuchMemory(SystemFile(process_));
}

WaitForOthers::WaitForOthers() {
  ++waitsForOthers;
}
WaitForOthers::~WaitForOthers() {
  --waitsForOthers;
}

}  // namespace engine
