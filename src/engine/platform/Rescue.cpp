#include "engine/platform/Rescue.h"

#include <fcntl.h>
#include <semaphore.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <csignal>
#include <cstring>
#include <ctime>
#include <initializer_list>
#include <thread>

#include "engine/core/Printable.h"
#include "engine/core/SpareStack.h"
#include "engine/loop/Frame.h"
#include "engine/platform/Application.h"

namespace engine {
namespace {

constexpr char kLeft[] = "--left=";
constexpr std::size_t kNameAt = sizeof kLeft - 1;  // of the name behind it

// All that a handler needs is ready before: it may ask for no memory and wait for no lock. Nor may
// anything move, as any thread can crash at any time.
struct RescueState {
  std::array<char, 1000> left{};  // ends with a zero, whoever writes into it
  std::vector<std::string> command;
  std::vector<char*> arguments;
  sem_t isNeeded;
  struct sigaction before[NSIG];

  RescueState() { std::ranges::copy(kLeft, left.begin()); }
  const char* Scene() const { return &left[kNameAt]; }
};

RescueState& TheRescue() {
  static auto* state = new RescueState;
  return *state;
}

/// Sockets and locks aren't for the new start.
void CloseFilesAtStart() {
  constexpr int kFirst = STDERR_FILENO + 1, kMost = 65'536;
  if (close_range(kFirst, ~0U, CLOSE_RANGE_CLOEXEC) == 0) return;
  for (int file = kFirst; file < kMost; ++file) fcntl(file, F_SETFD, FD_CLOEXEC);
}

/// On a thread of its own: since the main thread ends, so do the programs that were to end with it.
/// No signal may stop this one as well.
void StartAnew() {
  sigset_t all, before;
  sigfillset(&all);
  pthread_sigmask(SIG_BLOCK, &all, &before);
  while (sem_wait(&TheRescue().isNeeded) != 0) continue;
  CloseFilesAtStart();
  pthread_sigmask(SIG_SETMASK, &before, nullptr);  // the new start keeps it
  execv(TheRescue().arguments[0], TheRescue().arguments.data());
  _exit(1);
}

void WhenCrashing(int signal, siginfo_t* cause, void*) {
  auto& state = TheRescue();
  const bool isByScene = *state.Scene() != 0;
  if (cause->si_code == SI_TIMER && !isByScene) return;
  if (isByScene) {
    for (const char* part : {"error: The program has ended in the space ", state.Scene(), ": ",
                             sigdescr_np(signal), "\n"}) {
      if (write(STDERR_FILENO, part, std::strlen(part)) < 0) break;
    }
  }
  if (isByScene && !state.command.empty() && !Application::IsQuitting()) {
    sem_post(&state.isNeeded);
    for (;;) pause();
  }
  // What was there before does the rest, once the fault comes again.
  sigaction(signal, &state.before[signal], nullptr);
  if (cause->si_code <= 0) raise(signal);  // it doesn't by itself
}

/// Those in a row that are too long for anybody to do something count together.
void LimitFrames(double seconds) {
  constexpr time_t kBearable = 2;  // seconds
  sigevent event = {};
  event.sigev_notify = SIGEV_SIGNAL;
  event.sigev_signo = SIGXCPU;
  timer_t timer;
  if (timer_create(CLOCK_THREAD_CPUTIME_ID, &event, &timer) != 0) return;
  const auto whole = static_cast<time_t>(seconds);
  const auto rest = static_cast<long>((seconds - static_cast<double>(whole)) * 1e9);
  const itimerspec all = {{}, {whole, rest}};
  timer_settime(timer, 0, &all, nullptr);
  Frame::RunFirst([timer, all, before = all]() mutable {
    itimerspec left;
    timer_gettime(timer, &left);
    const bool wasLong = before.it_value.tv_sec - left.it_value.tv_sec > kBearable;
    if (!wasLong) timer_settime(timer, 0, &all, nullptr);
    before = wasLong ? left : all;
  });
}

}  // namespace

void Rescue::Prepare(std::vector<std::string> command, double longestFrame) {
  auto& state = TheRescue();
  state.command = std::move(command);
  if (!state.command.empty()) {
    for (auto& argument : state.command) state.arguments.push_back(argument.data());
    state.arguments.insert(state.arguments.end(), {state.left.data(), nullptr});
    sem_init(&state.isNeeded, 0, 0);
    std::thread(StartAnew).detach();
  }

  MakeSpareStack();
  struct sigaction action = {};
  action.sa_sigaction = WhenCrashing;
  action.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_RESTART;
  for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGXCPU}) {
    sigaction(signal, &action, &state.before[signal]);
  }
  LimitFrames(longestFrame);
}

void Rescue::SetScene(std::string_view name) {
  auto& left = TheRescue().left;
  std::string text = Printable(name);
  std::ranges::replace(text, '\n', ' ');
  const std::size_t length = text.copy(&left[kNameAt], left.size() - kNameAt - 1);
  left[kNameAt + length] = 0;
}

}  // namespace engine
