/*
 * Keeps a list of running tweens and moves each on once a frame. Functions such as Jump give Run a
 * `begin`, which is called when the delay is over, reads the starting value and returns the step
 * that sets the value for a share of the way. The list owns the states, while a Tween only points
 * to one weakly, so dropping it doesn't end the movement. Ending sets a flag; StepAll removes the
 * flagged ones after its round.
 */
#include "engine/animation/Tween.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Guard.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

// Four parabolas of equal steepness that meet at 1. The added numbers are the lowest points
// between the bounces: 0.75, then 0.9375, then 0.984375.
float Bounced(float time) {
  constexpr float kHeight = 7.5625f, kFirst = 1 / 2.75f;
  if (time < kFirst) return kHeight * time * time;
  if (time < 2 * kFirst) return kHeight * std::pow(time - 1.5f * kFirst, 2.f) + 0.75f;
  if (time < 2.5f * kFirst) return kHeight * std::pow(time - 2.25f * kFirst, 2.f) + 0.9375f;
  return kHeight * std::pow(time - 2.625f * kFirst, 2.f) + 0.984375f;
}

// Slow at both ends, as a power of the distance to the nearer one.
float InOut(float time, float power) {
  // With power 2, a time of 0.75 is 0.25 from the end: 0.5 squared and halved is 0.125, so the
  // result is 0.875.
  const float half = std::pow(2 * std::min(time, 1 - time), power) / 2;
  return time < 0.5f ? half : 1 - half;
}

}  // namespace

float Eased(Ease ease, float time) {
  time = Clamp01(time);
  switch (ease) {
    case Ease::Linear:
      return time;
    case Ease::InQuad:
      return time * time;
    case Ease::OutQuad:
      return 1 - (1 - time) * (1 - time);
    case Ease::InOutQuad:
      return InOut(time, 2);
    case Ease::InCubic:
      return time * time * time;
    case Ease::OutCubic:
      return 1 - std::pow(1 - time, 3.f);
    case Ease::InOutCubic:
      return InOut(time, 3);
    case Ease::OutBounce:
      return time == 1 ? 1 : Bounced(time);  // rounding would leave it just short
  }
  return time;
}

struct Tween::State {
  Ref<Object> owner;
  ObjectId object;  // that the owner is part of
  double seconds;
  TweenStyle style;
  Begin begin;
  Step step;
  double time;
  Actor actor = Acting::Now();  // who has begun it
  bool ended = false;

  void MoveOn();
};

// The list is never destroyed, so it can still be used while other static objects are being
// destroyed.
std::vector<std::shared_ptr<Tween::State>>& Tween::Running() {
  static auto* running = new std::vector<std::shared_ptr<State>>;
  return *running;
}

Tween Tween::Run(Object& owner, double seconds, TweenStyle style, Begin begin) {
  const auto* component = dynamic_cast<const Component*>(&owner);
  const double start = -style.delay;
  // For a component this is the object it belongs to, so that StopAll on that object finds the
  // tween too.
  auto state = std::make_shared<State>(&owner, component ? component->Owner().Id() : owner.Id(),
                                       seconds, std::move(style), std::move(begin), Step(), start);
  Running().push_back(state);
  Tween tween;
  tween.state_ = state;
  return tween;
}

void Tween::State::MoveOn() {
  time += Clock::Delta();
  // The delay is negative time: the tween begins once it has run up to zero.
  if (time < 0) return;
  // Only now, so the movement starts from the value after the delay, not from that at the call.
  if (!step) step = begin();
  const double rounds = seconds > 0 ? time / seconds : std::max(style.rounds, 1);
  // Without a duration it ends in this one step, even if the rounds are endless.
  const bool last = seconds <= 0 || (style.rounds > 0 && rounds >= style.rounds);
  // The last round is taken by its number, so a late frame still stops exactly at its end. Two
  // rounds of 0.5 seconds, back and forth: at 0.8 seconds it is in round 1, 0.6 of the way back;
  // at 1.1 seconds it stays in round 1 with share 1 and stops at the start.
  const double round = last ? std::max(style.rounds, 1) - 1 : std::floor(rounds);
  const float share = Eased(style.ease, last ? 1 : static_cast<float>(rounds - round));
  const bool back = style.backAndForth && std::fmod(round, 2) == 1;
  step(back ? 1 - share : share);
  // The step itself may have stopped the tween, and then `whenDone` must not be called.
  if (ended || !last) return;
  ended = true;
  if (style.whenDone) style.whenDone();
}

void Tween::StepAll() {
  const HoldAll memory;
  const auto running = Running();  // those begun meanwhile wait for the next frame
  for (const auto& state : running) {
    if (!state->owner) state->ended = true;
    // Also skips those that an earlier tween has stopped in this same round.
    if (state->ended) continue;
    if (!GuardedFor(state->actor, "A tween failed", state->owner.Get(), [&] { state->MoveOn(); })) {
      state->ended = true;
    }
  }
  std::erase_if(Running(), [](const auto& state) { return state->ended; });
}

void Tween::StopAll(const Object& of) {
  for (const auto& state : Running()) {
    // Only sets the flag and leaves the list as it is, so a step may call this while StepAll is
    // running.
    if (state->owner.Id() == of.Id() || state->object == of.Id()) state->ended = true;
  }
}

void Tween::Stop() {
  if (const auto state = state_.lock()) state->ended = true;
}
bool Tween::IsRunning() const {
  const auto state = state_.lock();
  return state && !state->ended && state->owner;
}

Tween Tween::Wait(Object& owner, double seconds, std::function<void()> whenDone) {
  // One round whose step does nothing; what counts is `whenDone` at its end.
  return Run(owner, seconds, {.whenDone = std::move(whenDone)}, [] { return [](float) {}; });
}

Tween Tween::Position(Transform& of, const Vector3& to, double seconds, TweenStyle style) {
  return Jump(of, to, 0, seconds, std::move(style));
}

Tween Tween::Jump(Transform& of, const Vector3& to, float height, double seconds,
                  TweenStyle style) {
  return Run(of, seconds, std::move(style), [&of, to, height] {
    return [&of, from = of.Position(), to, height](float share) {
      // The arc is highest halfway: a height of 2 adds 1.5 at a quarter of the way, 2 at the half
      // and nothing at either end.
      of.SetPosition(Lerp(from, to, share) + Vector3::up * (height * 4 * share * (1 - share)));
    };
  });
}

namespace {

Vector3 Between(const Vector3& a, const Vector3& b, float share) {
  return Lerp(a, b, share);
}
Quaternion Between(const Quaternion& a, const Quaternion& b, float share) {
  return Slerp(a, b, share);
}

// Changes a property of a transform from what it is when the tween begins.
template <auto Get, auto Set, class T>
auto Change(Transform& of, const T& to) {
  // The outer function is the `begin`, the inner one the step. Both hold the transform by
  // reference, which relies on StepAll ending the tween before a step once its owner is gone.
  return [&of, to] {
    return [&of, from = (of.*Get)(), to](float share) { (of.*Set)(Between(from, to, share)); };
  };
}

}  // namespace

Tween Tween::LocalPosition(Transform& of, const Vector3& to, double seconds, TweenStyle style) {
  return Run(of, seconds, std::move(style),
             Change<&Transform::LocalPosition, &Transform::SetLocalPosition>(of, to));
}
Tween Tween::LocalScale(Transform& of, const Vector3& to, double seconds, TweenStyle style) {
  return Run(of, seconds, std::move(style),
             Change<&Transform::LocalScale, &Transform::SetLocalScale>(of, to));
}
Tween Tween::LocalRotation(Transform& of, const Quaternion& to, double seconds, TweenStyle style) {
  return Run(of, seconds, std::move(style),
             Change<&Transform::LocalRotation, &Transform::SetLocalRotation>(of, to));
}

Tween Tween::LocalAngles(Transform& of, const Vector3& to, double seconds, TweenStyle style) {
  return Run(of, seconds, std::move(style), [&of, to] {
    return [&of, from = of.LocalAngles(), to](float share) {
      // Blends the angles as plain numbers: from 0 to 720 degrees it turns twice, while between
      // the two rotations there would be no way to go.
      of.SetLocalRotation(Quaternion::Euler(Lerp(from, to, share)));
    };
  });
}

}  // namespace engine
