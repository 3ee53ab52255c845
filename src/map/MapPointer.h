#pragma once
#include "engine/math/Vector.h"

namespace zevrin::map {

/// What people point at the map with: the first finger, or the mouse while there is none.
class MapPointer {
 public:
  /// In pixels; the origin without either.
  static engine::Vector2 Position();
  /// Whether a lone finger or the left button has gone down in this frame.
  static bool WasPressed();
  static bool IsOverCanvas();

  /// The same for the panels of a screen alone, without the signs that stand on the map.
  static bool IsMouseOverPanel();
  /// Whether a finger or a button has gone down on one in this frame.
  static bool HasPressedPanel();
};

}  // namespace zevrin::map
