/*
 * Takes the program from its start through its frames to its end. Begin() resets what belongs to
 * one run, Reach() does the work hung in for the stages, and Run() paces frames until the quit
 * flag is up, then calls End(). The flag stands apart from the other state, because signal
 * handlers write it. Whatever wants to quit just sets it, and the frame under way is finished
 * first.
 */
#include "engine/platform/Application.h"

#include <chrono>
#include <csignal>
#include <ctime>
#include <thread>
#include <utility>
#include <vector>

#include "engine/core/Acting.h"
#include "engine/loop/Frame.h"
#include "engine/loop/Sleep.h"
#include "engine/loop/StepTime.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/HeadsetWorn.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/SceneWatch.h"

namespace engine {
namespace {

struct StartWork {
  StartStage stage;
  std::string name;
  std::function<void()> work;
};

struct ApplicationState {
  std::vector<StartWork> startWork;
  int reached = -1;  // the last StartStage
  CancelSource exit;
  double frameRate = 60;
  std::function<void(double)> pacemaker;
  bool hasFocus = true;  // the window
  bool isHeadsetWorn = false;
  std::string version;
};

ApplicationState& TheApplication() {
  // Never destroyed, so that destructors which run at the exit of the process can still use it.
  static auto* state = new ApplicationState;
  return *state;
}

// A signal handler may write hardly any other type; volatile makes the loop read it anew.
volatile std::sig_atomic_t quitting = 0;

void QuitOnSignal(int signal) {
  if (quitting) std::signal(signal, SIG_DFL);  // the next one is obeyed at once
  quitting = 1;
}

/// The terminal has closed. Shell and system both say so, and what is written there from now on
/// reaches nobody: neither may cut the end short.
void QuitOnHangUp(int) {
  std::signal(SIGPIPE, SIG_IGN);
  quitting = 1;
}

void WaitUntil(std::chrono::steady_clock::time_point due) {
  // Covers both ways of waiting, the clock's and the pacemaker's.
  const WaitForOthers time;
  const auto& pacemaker = TheApplication().pacemaker;
  if (!pacemaker) return std::this_thread::sleep_until(due);
  const std::chrono::duration<double> left = due - std::chrono::steady_clock::now();
  if (left.count() > 0) pacemaker(left.count());
}

/// Since it was started.
double SecondsAsleep() {
  timespec all, awake;
  clock_gettime(CLOCK_MONOTONIC, &awake);
  clock_gettime(CLOCK_BOOTTIME, &all);
  return std::difftime(all.tv_sec, awake.tv_sec) +
         static_cast<double>(all.tv_nsec - awake.tv_nsec) / 1e9;
}

/// Tells the clocks when the machine has slept. Only then do the two that it goes by move apart.
class SleepWatch {
 public:
  void Look() {
    constexpr double kShortest = 1;  // the two clocks aren't read in one moment
    const double now = SecondsAsleep();
    // With 5 noted and 35 read, 30 are passed on and 35 is noted. A smaller difference isn't
    // noted, so several short sleeps add up until they count.
    if (now > asleep_ + kShortest) PassAsleep(now - std::exchange(asleep_, now));
  }

 private:
  double asleep_ = SecondsAsleep();
};

void RunStartWork(const StartWork& work) {
  Guarded("At the start, " + work.name, nullptr, work.work);
}

template <class... Args>
Notice<Args...>& MakeNotice(const char* name) {
  // Lives as long as the process, for whoever still holds on to it at the end.
  return *new Notice<Args...>(name);
}

// The part is one of the two fields that HasFocus() joins, hence the look before and after. If the
// window loses the focus while the headset is worn, nobody is told.
void ChangeFocus(bool& part, bool value) {
  const bool before = Application::HasFocus();
  part = value;
  const bool now = Application::HasFocus();
  if (now != before) Application::FocusChanged().Raise(now);
}

}  // namespace

// Start work, frame rate and pacemaker stay, so the same work runs again in the next run. The exit
// source is new, since End() has cancelled the old one.
void Application::Begin() {
  TheApplication().exit = CancelSource();
  TheApplication().reached = -1;
  TheApplication().hasFocus = true;
  TheApplication().isHeadsetWorn = false;
  quitting = 0;
  Reach(StartStage::Earliest);
}

void Application::AtStart(StartStage stage, const std::string& name, std::function<void()> work) {
  auto& all = TheApplication().startWork;
  std::erase_if(all, [&](const StartWork& each) { return each.name == name; });
  all.push_back({stage, name, std::move(work)});
  // Runs a copy: the work may call AtStart() itself, and the list would then move its entries.
  if (static_cast<int>(stage) <= TheApplication().reached) RunStartWork(StartWork(all.back()));
}

void Application::Reach(StartStage stage) {
  while (TheApplication().reached < static_cast<int>(stage)) {
    // Counted up before the work runs. What that work adds for this stage runs at once in
    // AtStart(), and not again here, because the loop goes over a copy.
    const auto next = static_cast<StartStage>(++TheApplication().reached);
    const auto all = TheApplication().startWork;
    for (const auto& work : all) {
      if (work.stage == next) RunStartWork(work);
    }
  }
}

void Application::Run() {
  std::signal(SIGINT, QuitOnSignal);
  std::signal(SIGTERM, QuitOnSignal);
  // The call returns the handler from before. If hang-ups were ignored, they are again from the
  // next line on.
  const bool isDetached = std::signal(SIGHUP, QuitOnHangUp) == SIG_IGN;  // by nohup, say
  if (isDetached) std::signal(SIGHUP, SIG_IGN);
  constexpr double kMostForSteps = 0.25;  // of a frame, in seconds
  LimitStepTime(kMostForSteps);
  using Steady = std::chrono::steady_clock;
  auto last = Steady::now(), due = last;
  SleepWatch sleep;
  while (!IsQuitting()) {
    // From one due time to the next, so that waking up late doesn't add up. What was missed is not
    // made up for.
    const std::chrono::duration<double> length(1 / FrameRate());
    // At 50 frames a second, due at 100 ms and awake at 103, the next is due at 120, not 123. If
    // the frame lasts until 150, it is due at 150.
    due = std::max(due + std::chrono::duration_cast<Steady::duration>(length), Steady::now());
    WaitUntil(due);
    const auto now = Steady::now();
    // A pacemaker may come back early. Due at 120 and back at 110, the next is then due at 130;
    // otherwise the due time would run ahead.
    due = std::min(due, now);
    // Before the frame, so that the clocks know of a sleep when it begins.
    sleep.Look();
    Frame::Run(std::chrono::duration<double>(now - last).count());
    last = now;
  }
  End();
}

void Application::End() {
  // First of all, so that everybody told below finds IsQuitting() true, even if End() was called
  // directly.
  quitting = 1;
  TheApplication().exit.Cancel();
  Quitting().Raise();
  Ending().Raise();
  // Last, so that what the listeners have changed in them is kept.
  Guarded("Saving the preferences", nullptr, Preferences::Save);
}

void Application::Quit() {
  quitting = 1;
}
bool Application::IsQuitting() {
  return quitting != 0;
}
CancelToken Application::ExitToken() {
  return TheApplication().exit.Token();
}

Notice<>& Application::Quitting() {
  static auto& notice = MakeNotice("When quitting");
  return notice;
}
Notice<>& Application::Ending() {
  static auto& notice = MakeNotice("When ending");
  return notice;
}
bool Application::HasFocus() {
  return TheApplication().hasFocus || TheApplication().isHeadsetWorn;
}
void Application::SetFocus(bool focused) {
  ChangeFocus(TheApplication().hasFocus, focused);
}
void SetHeadsetWorn(bool isWorn) {
  ChangeFocus(TheApplication().isHeadsetWorn, isWorn);
}

Notice<bool>& Application::FocusChanged() {
  static auto& notice = MakeNotice<bool>("When the focus changed");
  return notice;
}
Notice<bool>& Application::Paused() {
  static auto& notice = MakeNotice<bool>("When pausing");
  return notice;
}
Notice<std::string>& Application::LinkOpened() {
  static auto& notice = MakeNotice<std::string>("When a link was opened");
  return notice;
}

double Application::FrameRate() {
  return TheApplication().frameRate;
}
void Application::SetFrameRate(double framesPerSecond) {
  constexpr double kLeastForOthers = 15;  // the program's own screens need them, too
  // Run() divides by the rate, so zero and less change nothing.
  if (framesPerSecond <= 0) return;
  const bool isOthers = Acting::Now() != Actor::Program;
  TheApplication().frameRate =
      isOthers ? std::max(framesPerSecond, kLeastForOthers) : framesPerSecond;
}

void Application::SetPacemaker(std::function<void(double)> wait) {
  TheApplication().pacemaker = std::move(wait);
}

std::string Application::LaunchLink() {
  return CommandLine::Value("--link").value_or("");
}

std::string Application::Version() {
  return TheApplication().version;
}
void Application::SetVersion(std::string version) {
  TheApplication().version = std::move(version);
}

bool Application::IsDevelopmentBuild() {
  return CommandLine::Has("--development");
}

}  // namespace engine
