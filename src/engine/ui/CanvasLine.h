#pragma once
#include <vector>

#include "engine/scene/Component.h"
#include "engine/ui/Image.h"

namespace engine {

/// A line from point to point on a canvas, as in a chart. The points count from the lower left
/// corner of its object's rectangle; each stretch is an image below that object.
class CanvasLine : public Component {
 public:
  float width = 2;
  Color color = Color::white;

  const std::vector<Vector2>& Points() const { return points_; }
  void SetPoints(std::vector<Vector2> points);

 private:
  void AddStretch(Vector2 from, Vector2 to);

  std::vector<Vector2> points_;
  std::vector<Ref<SceneObject>> stretches_;
};
BOOST_DESCRIBE_STRUCT(CanvasLine, (), (width, color))

}  // namespace engine
