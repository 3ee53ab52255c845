#include "map/MapOverview.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/platform/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutPart.h"
#include "map/ZevMapCamera.h"

namespace zevrin::map {

using engine::Rect, engine::Vector2;

namespace {

Vector2 ScreenSize() {
  return {static_cast<float>(engine::Screen::Width()),
          static_cast<float>(engine::Screen::Height())};
}

}  // namespace

void MapOverview::EachFrame() {
  if (const Vector2 size = ScreenSize(); std::exchange(screen_, size) != size) Show();
}

void MapOverview::Show() {
  auto& camera = Owner().Need<ZevMapCamera>();
  const float slant = std::sin(GetTransform().Angles().x * std::numbers::pi_v<float> / 180);
  const Rect free = FreeArea();
  const Vector2 land = high - low, middle = (low + high) / 2;
  const float fits = std::max(land.x / free.width, land.y * slant / free.height);  // units a pixel
  const float size = std::min(fits * ScreenSize().y / 2, widest);
  const Vector2 aside = (free.Center() - ScreenSize() / 2) * (2 * size / ScreenSize().y);

  const int farthest = static_cast<int>(camera.zoomLevels.size()) - 1;
  camera.ChangeZoomLevelValue(farthest, size);
  camera.ChangeZoomLevel(farthest);
  camera.RotateCameraNorth();
  camera.MoveToCoords(middle.x - aside.x, middle.y - aside.y / slant, 0);
}

/// Between those panels that lie across the screen.
Rect MapOverview::FreeArea() const {
  const Vector2 screen = ScreenSize();
  float bottom = 0, top = screen.y;
  for (const auto& panel : panels) {
    if (const auto* canvas = panel->Owner().GetUpwards<engine::Canvas>()) {
      engine::RebuildLayout(canvas->GetRect());
    }
    const auto corners = panel->WorldCorners();
    if (corners[2].x - corners[0].x < screen.x / 2) continue;
    if (corners[0].y + corners[2].y > screen.y) {
      top = std::min(top, corners[0].y);
    } else {
      bottom = std::max(bottom, corners[2].y);
    }
  }
  return {0, bottom, screen.x, std::max(top - bottom, 1.0f)};
}

}  // namespace zevrin::map
