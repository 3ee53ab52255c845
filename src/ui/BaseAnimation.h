#pragma once
#include <boost/describe/class.hpp>
#include <functional>

#include "engine/math/AnimationCurve.h"
#include "engine/scene/Component.h"

namespace zevrin::ui {

/// A small movement of a button, a pop-up or a prop. What one kind can't do throws
/// std::logic_error.
class BaseAnimation : public engine::Component {
 public:
  virtual void Play() = 0;
  virtual void PlayWithCallback(std::function<void()> onAnimationEndAction) = 0;
  /// Leaves all where it is.
  virtual void Stop() = 0;
  /// Lengthens the waits before the first round and between rounds.
  virtual void AddDelay(float delayToAdd) = 0;
  virtual bool IsPlaying() const = 0;
};
BOOST_DESCRIBE_STRUCT(BaseAnimation, (), (Play, Stop, AddDelay, IsPlaying))

/// The time of an animation, which passes with the game's or, to go on while that stands still, in
/// fixed steps of real time.
struct Pace {
  float fixedStep = 0;  // seconds; 0: the game's time

  static Pace Of(bool ignoresTimescale, float framerate);
  /// The share of a duration that has passed; all of one that has no length.
  static float Share(float passed, float duration) { return duration > 0 ? passed / duration : 1; }

  float Step() const;
  engine::Task<> NextStep() const;
  engine::Task<> Wait(float seconds) const;
};

/// An animation that waits, follows a curve for some time, and then ends or rests and starts over.
class TimedAnimation : public BaseAnimation {
 public:
  /// One that is under way goes on beside it.
  void Play() override { Start(); }
  void PlayWithCallback(std::function<void()> onAnimationEndAction) override;
  void Stop() override { run_.Stop(); }
  bool IsPlaying() const override { return run_.IsRunning(); }

 protected:
  struct Plan {
    const engine::AnimationCurve& curve;
    float time;
    float startDelay;  // always of the game's time
    float loopDelay = 0;
    bool loops = false;
    Pace pace{};
  };
  /// Asked anew at each step.
  virtual Plan GetPlan() const = 0;

  virtual void Begin() = 0;  // before the delay
  virtual void Pose(float curveValue) = 0;
  virtual void StartOver() { Pose(0); }
  virtual void Finish() = 0;  // the last pose, and the callback

  void Start();
  /// In place of one that is under way, and only if its own object and that one are active.
  void RestartIfActive(const engine::Component& animated);
  /// Calls the callback, once.
  void CallBack();

  std::function<void()> callback_;

 private:
  engine::Routine Run();

  engine::RunningRoutine run_;
};

}  // namespace zevrin::ui
