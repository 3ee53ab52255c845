#include "map/MapOverview.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/platform/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/AreasOnScreen.h"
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

Rect AllOf(const std::vector<Rect>& parts) {
  Vector2 low = parts.at(0).Min(), high = parts.at(0).Max();
  for (const Rect& part : parts) {
    low = {std::min(low.x, part.x), std::min(low.y, part.y)};
    high = {std::max(high.x, part.Max().x), std::max(high.y, part.Max().y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

/// Where the lower left corner of the land comes to lie on the screen, with so many pixels for a
/// unit: as near to its middle as nothing covers any part.
std::optional<Vector2> PlaceFor(const std::vector<Rect>& parts, float scale,
                                const std::vector<Rect>& covered) {
  constexpr int kSteps = 17;
  const Rect all = AllOf(parts);
  const Vector2 room = ScreenSize() - all.Size() * scale;
  if (room.x < 0 || room.y < 0) return std::nullopt;
  std::optional<Vector2> best;
  for (int i = 0; i < kSteps * kSteps; ++i) {
    const Vector2 step{static_cast<float>(i % kSteps), static_cast<float>(i / kSteps)};
    const Vector2 place = Scale(room, step / (kSteps - 1));
    const auto isCovered = [&](const Rect& part) {
      const Vector2 low = place + (part.Min() - all.Min()) * scale, size = part.Size() * scale;
      const Rect seen{low.x, low.y, size.x, size.y};
      return std::ranges::any_of(covered, [&](const Rect& area) { return area.Overlaps(seen); });
    };
    if (best && Distance(place, room / 2) >= Distance(*best, room / 2)) continue;
    if (std::ranges::none_of(parts, isCovered)) best = place;
  }
  return best;
}

}  // namespace

/// Late, and by the size that the panels have already seen: they fit themselves to it first.
void MapOverview::EachFrameLate() {
  const Vector2 size = panels.at(0)->Owner().GetUpwards<engine::Canvas>()->GetRect().Size();
  if (std::exchange(window_, size) != size) Show();
}

void MapOverview::Show() {
  constexpr float kSmallest = 0.1f;  // pixels for a unit: then panels may cover what they like
  const float slant = std::sin(GetTransform().Angles().x * std::numbers::pi_v<float> / 180);
  std::vector<Rect> parts;  // as the camera sees them
  for (const auto& [low, high] : land) {
    parts.push_back({low.x, low.y * slant, high.x - low.x, (high.y - low.y) * slant});
  }
  const Rect all = AllOf(parts);
  const auto covered = Covered();
  float scale = ScreenSize().y / all.height;
  auto place = PlaceFor(parts, scale, covered);
  while (!place && scale > kSmallest) place = PlaceFor(parts, scale *= 0.98f, covered);
  if (!place) place = (ScreenSize() - all.Size() * scale) / 2;
  const Vector2 middle = all.Min() + (ScreenSize() / 2 - *place) / scale;

  auto& camera = Owner().Need<ZevMapCamera>();
  const int farthest = static_cast<int>(camera.zoomLevels.size()) - 1;
  camera.ChangeZoomLevelValue(farthest, ScreenSize().y / 2 / scale);
  camera.ChangeZoomLevel(farthest);
  camera.RotateCameraNorth();
  camera.MoveToCoords(middle.x, middle.y / slant, 0);
}

/// What lies under the panels, in pixels.
std::vector<Rect> MapOverview::Covered() const {
  std::vector<Rect> areas;
  for (const auto& panel : panels) {
    engine::RebuildLayout(panel->Owner().GetUpwards<engine::Canvas>()->GetRect());
    areas.push_back(engine::AreaOnScreen(*panel));
  }
  return areas;
}

}  // namespace zevrin::map
