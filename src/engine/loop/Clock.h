#pragma once
#include <chrono>
#include <cstdint>

namespace engine {

/// The program's clocks, in seconds as doubles. They never run backwards and stand still within a
/// frame step; the frame moves them. Main thread only.
class Clock {
 public:
  /// Game time since the start, scaled by TimeScale(). Inside a fixed step: that step's own time.
  static double Now();
  static double Delta();

  static double UnscaledNow();
  static double UnscaledDelta();

  /// Length of one fixed step; most time that one frame may make up for.
  static double FixedDelta();
  static double MaximumDelta();
  static bool InFixedStep();

  static double TimeScale();
  static void SetTimeScale(double scale);

  /// Counts from 1.
  static std::int64_t Frame();

  /// Wall clock; tests set it.
  static std::chrono::system_clock::time_point Utc();

 private:
  friend class FrameClock;
};

/// What the frame and tests turn the clocks with.
class FrameClock {
 public:
  /// Begins a frame that lasted so many real seconds. Returns how many fixed steps are due.
  static int BeginFrame(double unscaledSeconds);
  static void BeginFixedStep();
  static void EndFixedSteps();

  /// From now on Utc() stands at this moment and moves with the unscaled clock.
  static void SetUtc(std::chrono::system_clock::time_point now);
};

}  // namespace engine
