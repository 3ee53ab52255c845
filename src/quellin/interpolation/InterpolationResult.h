#pragma once
#include <string>

#include "quellin/interpolation/Sample.h"

namespace quellin::interpolation {

/// Where an interpolator stands at a moment, for its step and for those who watch it. Times are
/// seconds.
template <ValueKind T>
struct InterpolationResult {
  Sample<T> sample0;
  Sample<T> sample1;
  Sample<T> sample2;
  Sample<T> sample3;
  float t = 0;  // the way from sample1 to sample2; above 1 beyond the newest sample; -1: no samples
  double delay = 0;
  double targetDelay = 0;
  double networkLatency = 0;
  double lastSampleLatency = 0;
  double lastSampleInterval = 0;
  double measuredSampleInterval = 0;
  bool isStopped = false;       // the value rests
  double virtualOvershoot = 0;  // how far the virtual samples lead beyond the real ones

  std::string ToString() const {
    return TextOf("1:", sample1, " 2:", sample2, " t:", t, " delay:", delay,
                  " targetDelay:", targetDelay, " networkLatency", networkLatency,
                  " measuredSampleInterval:", measuredSampleInterval, " isStopped:", isStopped);
  }
};

}  // namespace quellin::interpolation
