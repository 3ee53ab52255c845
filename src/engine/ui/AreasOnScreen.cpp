#include "engine/ui/AreasOnScreen.h"

#include "engine/ui/Canvas.h"

namespace engine {

Rect AreaOnScreen(const RectTransform& rect) {
  const auto corners = rect.WorldCorners();
  const Vector3 size = corners[2] - corners[0];
  return {corners[0].x, corners[0].y, size.x, size.y};
}

std::vector<Rect> AreasOnScreen(const Canvas* except) {
  constexpr float kSeen = 0.3f;  // from that alpha on
  std::vector<Rect> areas;
  for (const Canvas* canvas : Canvas::All()) {
    if (canvas == except || !canvas->IsOverlay()) continue;
    for (const ShownGraphic& shown : canvas->Graphics()) {
      if (shown.tint.a * shown.graphic->color.a < kSeen) continue;
      areas.push_back(AreaOnScreen(shown.graphic->GetRect()));
    }
  }
  return areas;
}

}  // namespace engine
