/*
 * Keeps one shared record of game time, real time and the frame count, which the getters read and
 * FrameClock moves. BeginFrame() comes first and says how many fixed steps are due;
 * BeginFixedStep() then comes before each of them, and EndFixedSteps() once after the last. In
 * between, Now(), Delta() and their unscaled twins answer for the step instead of the frame.
 * Nothing here takes a lock, so one thread has to do it all.
 */
#include "engine/loop/Clock.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <utility>

#include "engine/loop/LongFrame.h"
#include "engine/loop/Sleep.h"

namespace engine {
namespace {

struct Times {
  double now = 0, delta = 0;
  double unscaledNow = 0, unscaledDelta = 0;
  double fixedDelta = 1.0 / 50, maximumDelta = 1.0 / 3;
  double scale = 1;
  std::int64_t frame = 0;

  double fixedNow = 0;  // end of the last fixed step, in game time
  double unscaledFixedNow = 0;
  double unscaledPerStep = 0;
  bool inFixedStep = false;

  std::optional<std::chrono::system_clock::time_point> setUtc;
  double setUtcAt = 0;
};

Times times;

}  // namespace

double Clock::Now() {
  return times.inFixedStep ? times.fixedNow : times.now;
}
double Clock::Delta() {
  return times.inFixedStep ? times.fixedDelta : times.delta;
}
double Clock::UnscaledNow() {
  return times.inFixedStep ? times.unscaledFixedNow : times.unscaledNow;
}
double Clock::UnscaledDelta() {
  return times.inFixedStep ? times.fixedDelta : times.unscaledDelta;
}
double Clock::FixedDelta() {
  return times.fixedDelta;
}
double Clock::MaximumDelta() {
  return times.maximumDelta;
}
bool Clock::InFixedStep() {
  return times.inFixedStep;
}
double Clock::TimeScale() {
  return times.scale;
}
void Clock::SetTimeScale(double scale) {
  times.scale = std::max(0.0, scale);
}
std::int64_t Clock::Frame() {
  return times.frame;
}

std::chrono::system_clock::time_point Clock::Utc() {
  if (!times.setUtc) return std::chrono::system_clock::now();
  const std::chrono::duration<double> since(times.unscaledNow - times.setUtcAt);
  return *times.setUtc + std::chrono::duration_cast<std::chrono::system_clock::duration>(since);
}

// Each exchange puts the new length in place and keeps the old one for the destructor, so nested
// objects must end in reverse order. Inside a fixed step Delta() still gives fixedDelta.
LongFrame::LongFrame(double seconds, double unscaledSeconds)
    : usual_(std::exchange(times.delta, seconds)),
      usualUnscaled_(std::exchange(times.unscaledDelta, unscaledSeconds)) {}

LongFrame::~LongFrame() {
  times.delta = usual_;
  times.unscaledDelta = usualUnscaled_;
}

void PassAsleep(double seconds) {
  times.unscaledNow += std::max(0.0, seconds);
}

int FrameClock::BeginFrame(double unscaledSeconds) {
  const double before = times.unscaledNow;
  times.unscaledDelta = std::max(0.0, unscaledSeconds);
  times.unscaledNow += times.unscaledDelta;
  // The cap comes before the scale: a frame of 0.5 s at scale 2 counts as 1/3 * 2, about 0.67 s.
  times.delta = std::min(times.unscaledDelta, times.maximumDelta) * times.scale;
  times.now += times.delta;
  ++times.frame;

  int steps = 0;
  // A hair of tolerance, so that 50 frames of 1/50 s give 50 steps.
  while (times.fixedNow + (steps + 1) * times.fixedDelta <= times.now + 1e-9) ++steps;
  // The fixed steps of a frame share out its real time, so that theirs never runs back.
  times.unscaledFixedNow = before;
  // Two steps in a frame of 0.05 s get 0.025 s each; with no step due there is nothing to divide
  // by.
  times.unscaledPerStep = steps ? (times.unscaledNow - before) / steps : 0;
  return steps;
}

void FrameClock::BeginFixedStep() {
  times.inFixedStep = true;
  times.fixedNow += times.fixedDelta;
  // The min keeps rounding in the sum from carrying a step past the frame's own time.
  times.unscaledFixedNow =
      std::min(times.unscaledFixedNow + times.unscaledPerStep, times.unscaledNow);
}

// Afterwards fixedNow is less than one step behind now, so the next BeginFrame() doesn't count the
// skipped steps again.
void FrameClock::EndFixedSteps() {
  // Past those that there was no time for.
  while (times.fixedNow + times.fixedDelta <= times.now + 1e-9) times.fixedNow += times.fixedDelta;
  times.inFixedStep = false;
}

void FrameClock::SetUtc(std::chrono::system_clock::time_point now) {
  times.setUtc = now;
  times.setUtcAt = times.unscaledNow;
}

}  // namespace engine
