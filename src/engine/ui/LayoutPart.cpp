#include "engine/ui/LayoutPart.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"

namespace engine {
namespace {

constexpr float kUnseen = 0.001f;  // smaller changes aren't worth a new layout below

float Along(Axis axis, Vector2 vector) {
  return axis == Axis::Horizontal ? vector.x : vector.y;
}

void SetSize(RectTransform& rect, Axis axis, float size) {
  if (std::abs(Along(axis, rect.Size()) - size) < kUnseen) return;
  axis == Axis::Horizontal ? rect.SetWidth(size) : rect.SetHeight(size);
}

// The lower or left edge comes to lie there in the parent's space.
void SetEdge(RectTransform& rect, Axis axis, float edge) {
  Vector3 position = rect.LocalPosition();
  float& place = axis == Axis::Horizontal ? position.x : position.y;
  const float wanted = edge - Along(axis, rect.LocalRect().Min());
  if (std::abs(place - wanted) < kUnseen) return;
  place = wanted;
  rect.SetLocalPosition(position);
}

float ContentSize(const RectTransform& rect, Axis axis) {
  const SceneObject& object = rect.Owner();
  if (const auto* group = object.Get<LayoutGroup>(); group && group->IsEnabled()) {
    return group->PreferredSize(axis);
  }
  if (const auto* label = object.Get<Label>()) {
    return axis == Axis::Horizontal ? label->PreferredWidth() : label->PreferredHeight();
  }
  return Along(axis, rect.Size());
}

// What its own fitter will make of it, which has its turn later.
float SizeToBe(const RectTransform& rect, Axis axis) {
  const auto* fitter = rect.Owner().Get<ContentSizeFitter>();
  const bool fits = fitter && fitter->IsEnabled() &&
                    (axis == Axis::Horizontal ? fitter->fitsWidth : fitter->fitsHeight);
  return fits ? ContentSize(rect, axis) : Along(axis, rect.Size());
}

}  // namespace

void LayoutPart::WhenEnabled() {
  RebuildLayout(GetRect());
}

void RebuildLayout(RectTransform& rect) {
  auto parts = rect.Owner().GetAllDownwards<LayoutPart>();
  // Groups arrange what has its size.
  std::ranges::stable_partition(
      parts, [](LayoutPart* part) { return dynamic_cast<ContentSizeFitter*>(part) != nullptr; });
  // Heights depend on widths, as texts break their lines.
  for (const Axis axis : {Axis::Horizontal, Axis::Vertical}) {
    for (LayoutPart* part : parts) {
      if (part->IsEnabled()) part->LayOut(axis);
    }
  }
}

void ContentSizeFitter::LayOut(Axis axis) {
  SetSize(GetRect(), axis, SizeToBe(GetRect(), axis));
}

std::vector<RectTransform*> LayoutGroup::Members() const {
  std::vector<RectTransform*> members;
  for (Transform* child : GetTransform().Children()) {
    auto* rect = dynamic_cast<RectTransform*>(child);
    if (rect && child->Owner().IsActive()) members.push_back(rect);
  }
  return members;
}

float LayoutGroup::PreferredSize(Axis axis) const {
  float size = 0;
  const auto members = Members();
  for (const RectTransform* member : members) {
    const float one = SizeToBe(*member, axis);
    size = axis == along_ ? size + one : std::max(size, one);
  }
  if (axis == along_ && members.size() > 1) {
    size += spacing * static_cast<float>(members.size() - 1);
  }
  return size + Along(axis, paddingMin + paddingMax);
}

void LayoutGroup::LayOut(Axis axis) {
  const Rect& rect = GetRect().LocalRect();
  const float start = Along(axis, rect.Min() + paddingMin);
  const float room = Along(axis, rect.Size() - paddingMin - paddingMax);
  const float share = Along(axis, ShareOf(alignment));
  auto members = Members();
  if (axis == Axis::Vertical) std::ranges::reverse(members);  // from below

  float next = start + (room - PreferredSize(axis) + Along(axis, paddingMin + paddingMax)) * share;
  for (RectTransform* member : members) {
    const float size = axis != along_ && stretches ? room : SizeToBe(*member, axis);
    SetSize(*member, axis, size);
    SetEdge(*member, axis, axis == along_ ? next : start + (room - size) * share);
    next += size + spacing;
  }
}

}  // namespace engine
