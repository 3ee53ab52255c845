#include "engine/platform/Rescue.h"

#include <semaphore.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstring>
#include <ctime>
#include <initializer_list>
#include <thread>

#include "engine/core/Printable.h"
#include "engine/loop/Frame.h"
#include "engine/platform/Application.h"

namespace engine {
namespace {

constexpr std::string_view kLeft = "--left=";

// All that a handler needs is ready before: it may ask for no memory and wait for no lock.
struct RescueState {
  std::string left{kLeft};
  std::vector<std::string> command;
  std::vector<char*> arguments;
  sem_t isNeeded;
  struct sigaction before[NSIG];

  const char* Scene() const { return left.data() + kLeft.size(); }
};

RescueState& TheRescue() {
  static auto* state = new RescueState;
  return *state;
}

/// On a thread of its own: since the main thread ends, so do the programs that were to end with it.
void StartAnew() {
  while (sem_wait(&TheRescue().isNeeded) != 0) continue;
  close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC);
  execv(TheRescue().arguments[0], TheRescue().arguments.data());
  _exit(1);
}

void WhenCrashing(int signal, siginfo_t* cause, void*) {
  auto& state = TheRescue();
  const bool isByScene = *state.Scene() != 0;
  if (signal == SIGXCPU && !isByScene) return;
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

  static char stack[1 << 16];  // the usual one may be full
  const stack_t other = {stack, 0, sizeof stack};
  sigaltstack(&other, nullptr);
  struct sigaction action = {};
  action.sa_sigaction = WhenCrashing;
  action.sa_flags = SA_SIGINFO | SA_ONSTACK;
  for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGXCPU}) {
    sigaction(signal, &action, &state.before[signal]);
  }
  LimitFrames(longestFrame);
}

void Rescue::SetScene(std::string_view name) {
  auto& state = TheRescue();
  state.left = std::string(kLeft) + Printable(name);
  std::ranges::replace(state.left, '\n', ' ');
  if (!state.arguments.empty()) state.arguments.end()[-2] = state.left.data();
}

}  // namespace engine
