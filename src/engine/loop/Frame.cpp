/*
 * Runs a frame from a table of named phases and steps that can be changed while the program runs.
 * Run() first moves the clocks, then does the work given to RunFirst(), then walks the phases in
 * order; FixedUpdate is repeated for each fixed step, the others run once. Changes are made to a
 * copy that Set() swaps in whole, so a walk under way keeps its own table. A step that throws is
 * reported and the next one still runs.
 */
#include "engine/loop/Frame.h"

#include <algorithm>
#include <chrono>
#include <deque>
#include <memory>
#include <stdexcept>

#include "engine/core/Guard.h"
#include "engine/loop/Clock.h"
#include "engine/loop/MainThread.h"
#include "engine/loop/StepTime.h"
#include "engine/loop/Task.h"

namespace engine {
namespace {

struct FrameState {
  // Shared, so that a step may replace the phases while they run.
  std::shared_ptr<const Frame::Phases> phases;
  Frame::Phases defaults;
  // A deque, because push_back leaves references to its elements valid: the function that is
  // running may add others. Entries stay and run again in later frames.
  std::deque<std::function<void()>> first;
};

FrameState& TheFrame() {
  static auto* state = [] {
    auto* made = new FrameState;
    // Steps with an empty function only hold a place and a name. RunPhase() skips them until
    // Fill() gives them work.
    made->defaults = {
        {"FixedUpdate",
         {{"ComponentSteps", {}},
          {"Physics", {}},
          {"DelayedWork", [] { StepTasks(Moment::PhysicsStep); }}}},
        {"Update",
         {{"ComponentSteps", {}},
          {"Tasks", [] { StepTasks(); }},
          {"DelayedWork", MainThread::RunPosted}}},
        {"PreLateUpdate", {{"Animation", {}}, {"ComponentSteps", {}}}},
        {"Render",
         {{"Draw", {}},
          {"EndOfFrame", [] { StepTasks(Moment::EndOfFrame); }},
          {"Destruction", {}}}},
    };
    made->phases = std::make_shared<Frame::Phases>(made->defaults);
    return made;
  }();
  return *state;
}

// Both the returned iterator and steps point into the phases passed in, so these must outlive them
// and not be copied in between. Of several steps with one name the first is found.
std::vector<FrameStep>::iterator Find(Frame::Phases& phases, const std::string& phase,
                                      const std::string& step, std::vector<FrameStep>*& steps) {
  const auto inPhase = std::ranges::find(phases, phase, &FramePhase::name);
  if (inPhase == phases.end()) throw std::invalid_argument("The frame has no phase " + phase);
  const auto found = std::ranges::find(inPhase->steps, step, &FrameStep::name);
  if (found == inPhase->steps.end()) {
    throw std::invalid_argument("The frame's phase " + phase + " has no step " + step);
  }
  steps = &inPhase->steps;
  return found;
}

void RunPhase(const FramePhase& phase) {
  for (const auto& step : phase.steps) {
    if (!step.run) continue;
    try {
      step.run();
    } catch (...) {
      ReportFailure("A step of the frame failed (" + step.name + ")", std::current_exception());
    }
  }
}

}  // namespace

Frame::Phases Frame::Get() {
  return *TheFrame().phases;
}
Frame::Phases Frame::Default() {
  return TheFrame().defaults;
}
void Frame::Set(Phases phases) {
  TheFrame().phases = std::make_shared<Phases>(std::move(phases));
}

// Works on a copy: if Find() throws, the present phases are as they were.
void Frame::InsertBefore(const std::string& phase, const std::string& step, FrameStep added) {
  auto phases = Get();
  std::vector<FrameStep>* steps;
  const auto at = Find(phases, phase, step, steps);
  steps->insert(at, std::move(added));
  Set(std::move(phases));
}

void Frame::InsertAfter(const std::string& phase, const std::string& step, FrameStep added) {
  auto phases = Get();
  std::vector<FrameStep>* steps;
  const auto at = Find(phases, phase, step, steps);
  steps->insert(at + 1, std::move(added));
  Set(std::move(phases));
}

// Fills the defaults as well as the present phases, so that a later Set(Default()) doesn't lose
// the work. The first assignment copies run, as the second moves it away.
void Frame::Fill(const std::string& phase, const std::string& step, std::function<void()> run) {
  std::vector<FrameStep>* steps;
  Find(TheFrame().defaults, phase, step, steps)->run = run;
  auto phases = Get();
  Find(phases, phase, step, steps)->run = std::move(run);
  Set(std::move(phases));
}

void Frame::RunFirst(std::function<void()> work) {
  TheFrame().first.push_back(std::move(work));
}

static auto mostForSteps = std::chrono::duration<double>::max();

void LimitStepTime(double seconds) {
  mostForSteps = std::chrono::duration<double>(seconds);
}

static void RunFixedSteps(const FramePhase& phase, int steps) {
  using Steady = std::chrono::steady_clock;
  const auto began = Steady::now();
  // The first due step runs whatever the limit; time is looked at only between steps, and a step
  // that has begun is finished. With a limit of 0.05 s and steps of 0.02 s, steps begin at 0, 0.02
  // and 0.04 s, and none at 0.06 s.
  for (int i = 0; i < steps && (i == 0 || Steady::now() - began < mostForSteps); ++i) {
    FrameClock::BeginFixedStep();
    RunPhase(phase);
  }
  FrameClock::EndFixedSteps();
}

void Frame::Run(double seconds) {
  const int fixedSteps = FrameClock::BeginFrame(seconds);
  const auto& first = TheFrame().first;  // may grow meanwhile
  for (std::size_t i = 0; i < first.size(); ++i)
    Guarded("The start of a frame failed", nullptr, first[i]);
  // Taken after the RunFirst() work, so a Set() from there counts in this frame already; one from
  // a step counts from the next frame.
  const auto phases = TheFrame().phases;
  for (const auto& phase : *phases) {
    phase.name == "FixedUpdate" ? RunFixedSteps(phase, fixedSteps) : RunPhase(phase);
  }
}

}  // namespace engine
