#pragma once
#include "engine/view/SurfaceList.h"

namespace engine {

class Camera;

/// Draws what is in the world onto the present picture: surfaces in their light, mist and sky.
class SurfacePainter {
 public:
  /// First, where there is a sun, what throws shadows; then what the camera sees.
  static void PaintShadow(const Matrix4x4& ontoShadow, const SurfaceList& list);
  static void Paint(const Camera& camera, SurfaceList& list);
  /// Onto that picture, before all that is there.
  static void PaintBefore(SurfaceList& list);
};

}  // namespace engine
