#include "engine/ui/PanelFitter.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"

namespace engine {

void PanelFitter::LayOut(LayoutAxis axis) {
  const auto* parent = dynamic_cast<const RectTransform*>(GetTransform().Parent());
  if (!parent) return;
  axis == LayoutAxis::Horizontal ? FitWidth(parent->LocalRect()) : FitHeight(parent->LocalRect());
}

void PanelFitter::FitWidth(const Rect& parent) {
  constexpr float kMostWidening = 1.5f;
  const float room = std::max(0.0f, parent.width - 2 * margin);
  const bool fills = room < width * (parent.height > parent.width ? kMostWidening : 1);
  const float size = fills ? room : width;
  Put(GetRect(), LayoutAxis::Horizontal, parent.x + margin + (room - size) * ShareOf(alignment).x,
      size);
}

void PanelFitter::FitHeight(const Rect& parent) {
  const float left = GetRect().LocalPosition().x + GetRect().LocalRect().x;
  const float right = left + GetRect().Size().x;
  const bool sinks = sinksWhenUpright && parent.height > parent.width;
  const float share = sinks ? 0 : ShareOf(alignment).y;
  const Vector2 middle = parent.Center();

  float bottom = parent.y + margin, top = parent.Max().y - margin;
  if (right > parent.Max().x - freeCorner.x) top = std::min(top, parent.Max().y - freeCorner.y);
  if (freeMiddle > 0 && left < middle.x && right > middle.x) {
    if (share == 1) bottom = middle.y + freeMiddle;
    if (share == 0) top = std::min(top, middle.y - freeMiddle);
  }
  const float size = std::min(WantedHeight(), std::max(0.0f, top - bottom));
  const float edge = parent.y + margin + (parent.height - 2 * margin - size) * share;
  Put(GetRect(), LayoutAxis::Vertical, std::min(edge, top - size), size);

  if (view && view->verticalBar)
    view->verticalBar->Owner().SetActive(view->verticalBar->size < 0.999f);
}

float PanelFitter::WantedHeight() const {
  const auto* column = Owner().Get<LayoutGroup>();
  if (height > 0 || !column) return height;
  const float asItIs = column->PreferredSize(LayoutAxis::Vertical);
  if (!view || !view->content) return asItIs;
  return asItIs - view->Owner().Need<RectTransform>().Size().y + view->content->Size().y;
}

}  // namespace engine
