#pragma once
#include <cstdint>

#include "engine/math/Quaternion.h"

namespace engine {

/// The program's shared random numbers, for play and looks. Anybody may seed them again, so they
/// must never make ids, nonces or secrets. Main thread only.
class Random {
 public:
  /// From here on the same numbers come in every run.
  static void Seed(std::uint32_t seed);

  /// 0 to 1, both possible.
  static float Value();
  /// Both ends possible.
  static float Range(float min, float max);
  /// Never the upper end, unless both are the same.
  static int Range(int min, int max);

  static Vector3 InsideUnitSphere();
  static Quaternion Rotation();
};

}  // namespace engine
