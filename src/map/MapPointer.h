#pragma once
#include "engine/math/Vector.h"

namespace zevrin::map {

/// What people point at the map with: the first finger, a hand with a headset, or the mouse while
/// there is neither.
class MapPointer {
 public:
  /// In pixels of the main camera; the origin without any of them.
  static engine::Vector2 Position();
  /// Not a hand that points at nothing: its position is where it pointed last.
  static bool IsAnywhere();
  /// Whether a lone finger or the left button has gone down in this frame.
  static bool WasPressed();
  static bool IsOverCanvas();

  /// The same for the panels of a screen alone, without the signs that stand on the map.
  static bool IsMouseOverPanel();
  /// Whether a finger or a button has gone down on one in this frame.
  static bool HasPressedPanel();
};

}  // namespace zevrin::map
