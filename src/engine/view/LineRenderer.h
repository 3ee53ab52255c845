#pragma once
#include "engine/math/Color.h"
#include "engine/view/Renderer.h"

namespace engine {

/// Draws a line from point to point, which always shows the camera its full width.
class LineRenderer : public Renderer {
 public:
  std::vector<Vector3> points;
  bool isInWorld = true;  // so are its points; otherwise they are in the object's space
  bool loop = false;      // and back to the first
  float width = 0.1f;     // metres
  Color color = Color::white;

  Bounds GetBounds() const override;

 private:
  Vector3 PlaceOf(std::size_t point) const;
  void Show(SurfaceList& list) const override;
};
BOOST_DESCRIBE_STRUCT(LineRenderer, (Renderer), (points, isInWorld, loop, width, color))

}  // namespace engine
