#pragma once
#include <vector>

#include "engine/math/Color.h"

namespace engine {

/// A course of colours over 0 to 1. Keys go by rising time; before the first and after the last
/// their colour holds.
struct Gradient {
  struct ColorKey {
    Color color;  // its alpha does not count
    float time = 0;
  };
  struct AlphaKey {
    float alpha = 1;
    float time = 0;
  };

  std::vector<ColorKey> colorKeys{{Color::white, 0}};
  std::vector<AlphaKey> alphaKeys{{1, 0}};

  Color Evaluate(float time) const;
};

}  // namespace engine
