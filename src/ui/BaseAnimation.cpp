/*
 * Plays an animation as one routine: Begin, the start delay, a pose at each step, and Finish after
 * the last round. Pace decides whether steps and rests follow the game's clock or fixed real time.
 * The plan is asked for again at each step, so changed settings act on a running animation.
 */
#include "ui/BaseAnimation.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::ui {

Pace Pace::Of(bool ignoresTimescale, float framerate) {
  constexpr float kUsualFramerate = 90;
  if (!ignoresTimescale) return {};
  return {1 / (framerate > 0 ? framerate : kUsualFramerate)};
}

float Pace::Step() const {
  return fixedStep > 0 ? fixedStep : static_cast<float>(engine::Clock::Delta());
}

engine::Task<> Pace::NextStep() const {
  return fixedStep > 0 ? engine::RealDelay(fixedStep) : engine::NextFrame();
}

engine::Task<> Pace::Wait(float seconds) const {
  return fixedStep > 0 ? engine::RealDelay(seconds) : engine::Delay(seconds);
}

void TimedAnimation::PlayWithCallback(std::function<void()> onAnimationEndAction) {
  callback_ = std::move(onAnimationEndAction);
  Start();
}

void TimedAnimation::Start() {
  run_ = StartRoutine(Run());
}

void TimedAnimation::RestartIfActive(const engine::Component& animated) {
  if (!Owner().IsActiveInHierarchy() || !animated.Owner().IsActiveInHierarchy()) return;
  Stop();
  Start();
}

void TimedAnimation::CallBack() {
  // Taken first: it may well leave the next one.
  if (const auto callback = std::exchange(callback_, {})) callback();
}

engine::Routine TimedAnimation::Run() {
  Begin();
  co_await engine::Delay(GetPlan().startDelay);
  float timer = 0;
  for (bool goesOn = true; goesOn;) {
    const Plan plan = GetPlan();
    timer += plan.pace.Step();
    // The share can pass 1: with a time of 0.25 and steps of 0.1 it is 0.4, 0.8, then 1.2, which
    // ends the round.
    Pose(plan.curve.Evaluate(Pace::Share(timer, plan.time)));
    if (timer >= plan.time) {
      timer = 0;
      goesOn = plan.loops;
      if (goesOn) {
        StartOver();
        co_await plan.pace.Wait(plan.loopDelay);
      }
    }
    // Also reached after the last round, so its pose stays for one step before Finish.
    co_await plan.pace.NextStep();
  }
  Finish();
}

}  // namespace zevrin::ui
