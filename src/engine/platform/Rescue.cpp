#include "engine/platform/Rescue.h"

#include <fcntl.h>
#include <semaphore.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <cstring>
#include <initializer_list>
#include <thread>

#include "engine/core/Printable.h"
#include "engine/core/SpareStack.h"
#include "engine/platform/Application.h"

namespace engine {
namespace {

constexpr char kLeft[] = "--left=";
constexpr std::size_t kNameAt = sizeof kLeft - 1;  // of the name behind it

/// Ends with a zero, whoever writes into it.
using Text = std::array<char, 1000>;

// All that a handler needs is ready before: it may ask for no memory and wait for no lock. Nor may
// anything move, as any thread can crash at any time.
struct RescueState {
  Text left{}, next{};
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

thread_local Text sceneOfThread{};

void Write(std::string_view scene, Text& into, std::size_t at) {
  into[at + scene.copy(&into[at], into.size() - at - 1)] = 0;
}

std::string InOneLine(std::string_view scene) {
  std::string text = Printable(scene);
  std::ranges::replace(text, '\n', ' ');
  return text;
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

/// Called by any thread, also one that crashes. Returns where nothing starts anew.
void LeaveScene(const char* why) {
  auto& state = TheRescue();
  for (const char* part :
       {"error: The program has ended in the space ", state.Scene(), ": ", why, "\n"}) {
    if (write(STDERR_FILENO, part, std::strlen(part)) < 0) break;
  }
  if (state.command.empty() || Application::IsQuitting()) return;
  sem_post(&state.isNeeded);
  for (;;) pause();
}

void WhenCrashing(int signal, siginfo_t* cause, void*) {
  if (sceneOfThread[0] != 0) Write(sceneOfThread.data(), TheRescue().left, kNameAt);
  if (*TheRescue().Scene() != 0) LeaveScene(sigdescr_np(signal));
  // What was there before does the rest, once the fault comes again.
  sigaction(signal, &TheRescue().before[signal], nullptr);
  if (cause->si_code <= 0) raise(signal);  // it doesn't by itself
}

void WatchScenes(SceneWatch watch) {
  for (;;) {
    const char* excess = watch.Look();
    const bool isByNext = excess && TheRescue().next[0] != 0 && watch.TakesTooMuchMemory();
    if (isByNext) Write(TheRescue().next.data(), TheRescue().left, kNameAt);
    if (*TheRescue().Scene() == 0) {
      watch.Forget();
    } else if (excess) {
      LeaveScene(excess);
      raise(SIGXCPU);
    }
  }
}

}  // namespace

void Rescue::Prepare(std::vector<std::string> command, const SceneLimits& limits) {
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
  for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) {
    sigaction(signal, &action, &state.before[signal]);
  }
  std::thread(WatchScenes, SceneWatch(limits)).detach();
}

void Rescue::SetScene(std::string_view scene) {
  Write(InOneLine(scene), TheRescue().left, kNameAt);
}
void Rescue::SetNextScene(std::string_view scene) {
  Write(InOneLine(scene), TheRescue().next, 0);
}
void Rescue::SetSceneOfThread(std::string_view scene) {
  Write(InOneLine(scene), sceneOfThread, 0);
}

}  // namespace engine
