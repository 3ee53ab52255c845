#pragma once
#include "engine/math/Shapes.h"
#include "engine/platform/Screen.h"

namespace engine {

/// The part of the screen that no notch or bar of the system covers. In a window that is all of it.
class SafeArea {
 public:
  /// Pixels from the lower left corner.
  static Rect Get() {
    return {min_.x, min_.y, static_cast<float>(Screen::Width()) - min_.x - max_.x,
            static_cast<float>(Screen::Height()) - min_.y - max_.y};
  }
  /// How much is covered: at the left and below, at the right and above.
  static void SetInsets(Vector2 min, Vector2 max) {
    min_ = min;
    max_ = max;
  }

 private:
  static inline Vector2 min_, max_;
};

}  // namespace engine
