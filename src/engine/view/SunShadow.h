#pragma once
#include "engine/math/Matrix4x4.h"

namespace engine {

class Camera;
class Light;

/// What the first light from far away doesn't reach, near a camera: a picture of the world as that
/// light sees it.
class SunShadow {
 public:
  /// The light that throws shadows; none if there is none.
  static const Light* Sun();
  /// From the world onto the shadow's picture, [-1, 1], for what the camera has before it.
  static Matrix4x4 OntoPicture(const Light& sun, const Camera& camera);

  /// Draw on it with that, then use its texture, by its number.
  static void Begin();
  static unsigned Texture();

  static constexpr float kReach = 25;  // metres, half of the picture's side
  static constexpr int kSide = 1024;   // pixels
};

}  // namespace engine
