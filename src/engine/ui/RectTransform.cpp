/*
 * Turns anchors, pivot, size delta and anchored position into a local position and a rectangle
 * about the pivot. A changed property or parent leads to LayOut, which reads the parent's finished
 * rectangle and then goes down to the children.
 */
#include "engine/ui/RectTransform.h"

namespace engine {

Vector2 RectTransform::AnchoredPosition() const {
  return anchoredPosition_ + (static_cast<Vector2>(LocalPosition()) - placed_);
}

void RectTransform::SetAnchoredPosition(Vector2 position) {
  anchoredPosition_ = position;
  placed_ = static_cast<Vector2>(LocalPosition());
  LayOut();
}

void RectTransform::Change(Vector2& member, Vector2 value) {
  if (member == value) return;
  member = value;
  LayOut();
}

void RectTransform::LayOut() {
  const auto* parent = dynamic_cast<const RectTransform*>(Parent());
  const Rect room = parent ? parent->rect_ : Rect{};
  const Vector2 between = anchorMax_ - anchorMin_;
  const Vector2 anchor =
      room.Min() + engine::Scale(anchorMin_ + engine::Scale(between, pivot_), room.Size());

  // Takes in moves made through the local position since the last layout; once placed_ is
  // overwritten, that difference is lost.
  anchoredPosition_ = AnchoredPosition();
  placed_ = anchor + anchoredPosition_;
  if (placed_ != static_cast<Vector2>(LocalPosition())) {
    SetLocalPosition({placed_.x, placed_.y, LocalPosition().z});
  }

  // Under a parent 200 wide, anchors 0 and 1 with a delta of -20 give 180.
  const Vector2 size = engine::Scale(between, room.Size()) + sizeDelta_;
  const Rect rect{-pivot_.x * size.x, -pivot_.y * size.y, size.x, size.y};
  // Children are laid out from this rectangle alone, so an unchanged one ends the descent.
  if (rect == rect_) return;
  rect_ = rect;
  for (Transform* child : Children()) {
    if (auto* below = dynamic_cast<RectTransform*>(child)) below->LayOut();
  }
}

std::array<Vector3, 4> RectTransform::WorldCorners() const {
  const Vector2 min = rect_.Min(), max = rect_.Max();
  return {ToWorldPoint({min.x, min.y, 0}), ToWorldPoint({min.x, max.y, 0}),
          ToWorldPoint({max.x, max.y, 0}), ToWorldPoint({max.x, min.y, 0})};
}

}  // namespace engine
