#pragma once

namespace engine {

/// How many pixels the screen has on an inch, as it says itself. Desktops say 96 or 100 whatever
/// they have.
class PixelDensity {
 public:
  static float PerInch() { return perInch_; }  // 0: nobody knows
  static void Set(float perInch) { perInch_ = perInch; }

 private:
  static inline float perInch_ = 0;
};

}  // namespace engine
