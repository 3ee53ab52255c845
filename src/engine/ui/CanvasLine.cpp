/*
 * Shows a line as one thin, turned image for each pair of neighbouring points. SetPoints removes
 * the old images and makes new ones; width and colour are read only then, so a change to them
 * shows after the next call.
 */
#include "engine/ui/CanvasLine.h"

#include <cmath>
#include <numbers>

#include "engine/scene/SceneObject.h"

namespace engine {

void CanvasLine::SetPoints(std::vector<Vector2> points) {
  for (const auto& stretch : std::exchange(stretches_, {})) {
    // A stretch may have been destroyed by others in the meantime.
    if (stretch) DestroyNow(stretch.Get());
  }
  points_ = std::move(points);
  // No point or a single one gives no stretch.
  for (std::size_t i = 1; i < points_.size(); ++i) AddStretch(points_[i - 1], points_[i]);
}

void CanvasLine::AddStretch(Vector2 from, Vector2 to) {
  const Vector2 way = to - from;
  const float degrees = std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>;
  auto& stretch = SceneObject::Make("Stretch", &GetTransform());
  auto& rect = stretch.Add<RectTransform>();
  rect.SetAnchorMin({0, 0});
  rect.SetAnchorMax({0, 0});
  // The middle of the left edge sits on the starting point and is what the image turns about. From
  // (0, 0) to (30, 40) it is 50 long and turned by about 53 degrees.
  rect.SetPivot({0, 0.5f});
  rect.SetSizeDelta({std::hypot(way.x, way.y), width});
  rect.SetAnchoredPosition(from);
  rect.SetLocalRotation(Quaternion::Euler(0, 0, degrees));
  auto& image = stretch.Add<Image>();
  image.color = color;
  image.takesPointer = false;
  stretches_.emplace_back(&stretch);
}

}  // namespace engine
