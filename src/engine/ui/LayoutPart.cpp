/*
 * Sizes and places rectangles by their content, one axis at a time. RebuildLayout runs the parts
 * below a rectangle, fitters before groups, and widths before heights. Groups ask SizeToBe for the
 * size of their members and place them with Put; sizes of nested groups are found by recursion
 * through PreferredSize. Nothing is stored between runs but the rectangles themselves.
 */
#include "engine/ui/LayoutPart.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"

namespace engine {
namespace {

constexpr float kUnseen = 0.001f;  // smaller changes aren't worth a new layout below

float Along(LayoutAxis axis, Vector2 vector) {
  return axis == LayoutAxis::Horizontal ? vector.x : vector.y;
}

void SetSize(RectTransform& rect, LayoutAxis axis, float size) {
  if (std::abs(Along(axis, rect.Size()) - size) < kUnseen) return;
  axis == LayoutAxis::Horizontal ? rect.SetWidth(size) : rect.SetHeight(size);
}

// The lower or left edge comes to lie there in the parent's space.
void SetEdge(RectTransform& rect, LayoutAxis axis, float edge) {
  Vector3 position = rect.LocalPosition();
  float& place = axis == LayoutAxis::Horizontal ? position.x : position.y;
  // The position is that of the rectangle's origin, not of its edge: for an edge at 20 and a Min
  // of -50 it has to be 70.
  const float wanted = edge - Along(axis, rect.LocalRect().Min());
  if (std::abs(place - wanted) < kUnseen) return;
  place = wanted;
  rect.SetLocalPosition(position);
}

// An enabled group goes before a label. A rectangle with neither keeps the size it has.
float ContentSize(const RectTransform& rect, LayoutAxis axis) {
  const SceneObject& object = rect.Owner();
  if (const auto* group = object.Get<LayoutGroup>(); group && group->IsEnabled()) {
    return group->PreferredSize(axis);
  }
  if (const auto* label = object.Get<Label>()) {
    return axis == LayoutAxis::Horizontal ? label->PreferredWidth() : label->PreferredHeight();
  }
  return Along(axis, rect.Size());
}

// What its own fitter will make of it, which has its turn later.
float SizeToBe(const RectTransform& rect, LayoutAxis axis) {
  const auto* fitter = rect.Owner().Get<ContentSizeFitter>();
  const bool fits = fitter && fitter->IsEnabled() &&
                    (axis == LayoutAxis::Horizontal ? fitter->fitsWidth : fitter->fitsHeight);
  if (!fits) return Along(axis, rect.Size());
  return std::max(ContentSize(rect, axis), axis == LayoutAxis::Vertical ? fitter->leastHeight : 0);
}

// Without a LayoutMember the share is 0, which means a size of its own.
float ShareOfRest(const RectTransform& rect) {
  const auto* member = rect.Owner().Get<LayoutMember>();
  return member ? member->share : 0;
}

bool IsIgnored(const RectTransform& rect) {
  const auto* member = rect.Owner().Get<LayoutMember>();
  return member && member->isIgnored;
}

}  // namespace

void LayoutPart::WhenEnabled() {
  // Reaches this part and what is below it; groups above aren't arranged anew by this.
  RebuildLayout(GetRect());
}

void LayoutPart::Put(RectTransform& rect, LayoutAxis axis, float edge, float size) {
  // The size goes first, since SetEdge reads the rectangle's Min, which may change with it.
  SetSize(rect, axis, size);
  SetEdge(rect, axis, edge);
}

void RebuildLayout(RectTransform& rect) {
  auto parts = rect.Owner().GetAllDownwards<LayoutPart>();
  // Groups arrange what has its size.
  std::ranges::stable_partition(
      parts, [](LayoutPart* part) { return dynamic_cast<ContentSizeFitter*>(part) != nullptr; });
  // Heights depend on widths, as texts break their lines.
  for (const LayoutAxis axis : {LayoutAxis::Horizontal, LayoutAxis::Vertical}) {
    // An axis is finished for all parts before the next begins, so heights are measured at the
    // final widths.
    for (LayoutPart* part : parts) {
      if (part->IsEnabled()) part->LayOut(axis);
    }
  }
  // In a loop of its own, so that both axes of all parts are done by then.
  for (LayoutPart* part : parts) {
    if (part->IsEnabled()) part->WhenLaidOut();
  }
}

void ContentSizeFitter::LayOut(LayoutAxis axis) {
  SetSize(GetRect(), axis, SizeToBe(GetRect(), axis));
}

// Inactive and ignored children take no room, and the others close the gap.
std::vector<RectTransform*> LayoutGroup::Members() const {
  std::vector<RectTransform*> members;
  for (Transform* child : GetTransform().Children()) {
    auto* rect = dynamic_cast<RectTransform*>(child);
    if (rect && child->Owner().IsActive() && !IsIgnored(*rect)) members.push_back(rect);
  }
  return members;
}

float LayoutGroup::PreferredSize(LayoutAxis axis) const {
  float size = 0;
  const auto members = Members();
  for (const RectTransform* member : members) {
    const float one = SizeToBe(*member, axis);
    // Sizes add up along the group; across it the largest decides. Members of 20, 30 and 20 with a
    // spacing of 5 need 80 along and, before padding, no more than their largest across.
    size = axis == along_ ? size + one : std::max(size, one);
  }
  if (axis == along_ && members.size() > 1) {
    size += spacing * static_cast<float>(members.size() - 1);
  }
  return size + Along(axis, paddingMin + paddingMax);
}

void LayoutGroup::LayOut(LayoutAxis axis) {
  const Rect& rect = GetRect().LocalRect();
  const float start = Along(axis, rect.Min() + paddingMin);
  const float room = Along(axis, rect.Size() - paddingMin - paddingMax);
  const float share = Along(axis, ShareOf(alignment));
  auto members = Members();
  // Places are given from the lower edge upwards, so the list is reversed to have the first child
  // on top.
  if (axis == LayoutAxis::Vertical) std::ranges::reverse(members);  // from below

  // PreferredSize contains the padding that room already lacks, so it is added back. What remains
  // is the room left beside members and spacing, and it is negative if they don't fit.
  float rest = room - PreferredSize(axis) + Along(axis, paddingMin + paddingMax);
  float shares = 0;
  for (const RectTransform* member : members) {
    if (axis != along_ || ShareOfRest(*member) <= 0) continue;
    shares += ShareOfRest(*member);
    // Members with a share give their own size back to be divided. With a room of 300, a spacing
    // of 10, one member of 40 and two with shares 1 and 2, rest becomes 240, and they get 80 and
    // 160.
    rest += SizeToBe(*member, axis);
  }
  const auto sizeOf = [&](const RectTransform& member) {
    if (axis != along_ && stretches) return room;
    const float own = shares > 0 ? ShareOfRest(member) : 0;
    // If the others need more than there is, members with a share shrink to 0 and not below.
    return own > 0 ? std::max(0.0f, rest) * own / shares : SizeToBe(member, axis);
  };

  // Shares use up the rest, so there is nothing to align. Without them an alignment of 0.5 leaves
  // half of the rest before the first member.
  float next = shares > 0 ? start : start + rest * share;
  for (RectTransform* member : members) {
    const float size = sizeOf(*member);
    Put(*member, axis, axis == along_ ? next : start + (room - size) * share, size);
    next += size + spacing;
  }
}

// As many columns as fit, then fewer if that fills the rows more evenly. A room of 430 with a
// spacing of 10 and a leastWidth of 100 fits 440 / 110 = 4. Five members need 2 rows, and ceil(5 /
// 2) = 3 columns give 3 and 2 instead of 4 and 1.
std::size_t GridLayoutGroup::Columns(std::size_t members) const {
  if (members == 0) return 1;
  // The lower bound of 1 prevents a division by zero when both width and spacing are 0.
  const float fitting = std::floor((Room() + spacing) / std::max(1.0f, leastWidth + spacing));
  const float all = static_cast<float>(members);
  const float rows = std::ceil(all / std::clamp(fitting, 1.0f, all));
  return static_cast<std::size_t>(std::ceil(all / rows));
}

// A row is as high as its highest member. With 3 columns, member 3 opens the second row.
std::vector<float> GridLayoutGroup::RowHeights(const std::vector<RectTransform*>& members) const {
  const std::size_t columns = Columns(members.size());
  std::vector<float> heights;
  for (std::size_t i = 0; i < members.size(); ++i) {
    if (i % columns == 0) heights.push_back(0);
    heights.back() = std::max(heights.back(), SizeToBe(*members[i], LayoutAxis::Vertical));
  }
  return heights;
}

float GridLayoutGroup::PreferredSize(LayoutAxis axis) const {
  // The columns adapt to the width that is there, so the grid asks for no other.
  if (axis == LayoutAxis::Horizontal) return GetRect().Size().x;
  // Each row adds a spacing, one too many in sum. Without members the result would be negative,
  // which is caught below.
  float size = -spacing;
  for (const float height : RowHeights(Members())) size += height + spacing;
  return std::max(0.0f, size) + paddingMin.y + paddingMax.y;
}

void GridLayoutGroup::LayOut(LayoutAxis axis) {
  const Rect& rect = GetRect().LocalRect();
  const auto members = Members();
  const std::size_t columns = Columns(members.size());
  if (axis == LayoutAxis::Horizontal) {
    // The last column has no spacing behind it, so one is added to the room before dividing: 440
    // in 4 columns gives steps of 110 and widths of 100.
    const float step = (Room() + spacing) / static_cast<float>(columns);
    for (std::size_t i = 0; i < members.size(); ++i) {
      const float edge = rect.x + paddingMin.x + step * static_cast<float>(i % columns);
      Put(*members[i], axis, edge, step - spacing);
    }
    return;
  }
  const auto heights = RowHeights(members);
  float top = rect.Max().y - paddingMax.y;
  for (std::size_t i = 0; i < members.size(); ++i) {
    // A new row begins below the one just finished, whose index is i / columns - 1.
    if (i > 0 && i % columns == 0) top -= heights[i / columns - 1] + spacing;
    const float size = SizeToBe(*members[i], axis);
    // Members hang from the top of their row, so a lower one leaves its gap beneath.
    Put(*members[i], axis, top - size, size);
  }
}

}  // namespace engine
