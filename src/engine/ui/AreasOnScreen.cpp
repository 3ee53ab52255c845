/*
 * Filters what each overlay canvas collects for drawing down to what can be made out, and turns
 * the rest into upright rectangles in pixels.
 */
#include "engine/ui/AreasOnScreen.h"

#include "engine/text/Texts.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"

namespace engine {
namespace {

bool IsSeen(const ShownGraphic& shown) {
  constexpr float kSeen = 0.3f;  // from that alpha on
  const auto* label = dynamic_cast<const Label*>(shown.graphic);
  // A label with nothing but blanks shows nothing, however opaque its colour.
  const bool isBlank = label && Trim(label->text).empty();
  // Both alphas multiply: a tint faded to 0.5 over a colour of 0.5 gives 0.25, which is below the
  // limit.
  return !isBlank && shown.tint.a * shown.graphic->color.a >= kSeen;
}

}  // namespace

Rect AreaOnScreen(const RectTransform& rect) {
  // Corners 0 and 2 lie opposite each other, so their difference is the size.
  const auto corners = rect.WorldCorners();
  const Vector3 size = corners[2] - corners[0];
  return {corners[0].x, corners[0].y, size.x, size.y};
}

std::vector<Rect> AreasOnScreen(const Canvas* except) {
  std::vector<Rect> areas;
  for (const Canvas* canvas : Canvas::All()) {
    if (canvas == except || !canvas->IsOverlay()) continue;
    for (const ShownGraphic& shown : canvas->Graphics()) {
      if (IsSeen(shown)) areas.push_back(AreaOnScreen(shown.graphic->GetRect()));
    }
  }
  return areas;
}

}  // namespace engine
