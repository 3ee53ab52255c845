#pragma once
#include <vector>

#include "engine/physics/Pose.h"

namespace engine {

/// The display of a headset. While one is in use the main camera's picture goes there, once for
/// each eye, and the window shows what the first eye sees.
class EyeDisplay {
 public:
  struct Eye {
    Pose place;                      // seen from the camera
    float left, right, bottom, top;  // of the picture, a metre ahead
    int width, height;               // pixels
    unsigned texture;                // to draw on, by its number
  };

  virtual ~EyeDisplay() = default;
  /// What is to be drawn now. Nothing: the window shows its own picture.
  virtual std::vector<Eye> Begin() = 0;
  /// The eyes' textures are finished. Follows each Begin() that gave some.
  virtual void End() = 0;

  /// None: there is no headset.
  static void Use(EyeDisplay* display) { inUse_ = display; }
  static EyeDisplay* InUse() { return inUse_; }

 private:
  inline static EyeDisplay* inUse_ = nullptr;
};

}  // namespace engine
