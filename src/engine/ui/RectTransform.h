#pragma once
#include <array>

#include "engine/math/Shapes.h"
#include "engine/scene/Transform.h"

namespace engine {

/// The place of something on a screen: a rectangle that hangs on its parent's. The anchors are
/// shares of the parent's rectangle, (0, 0) its lower left corner and (1, 1) its upper right one.
/// Where both are the same point, the rectangle keeps its size; where they differ, it grows with
/// the parent. It is up to date after every change.
///
/// Adding one to an object replaces the plain transform, so add it first.
class RectTransform : public Transform {
 public:
  static constexpr Vector2 kUsualSize{100, 100};  // until somebody says another

  Vector2 AnchorMin() const { return anchorMin_; }
  Vector2 AnchorMax() const { return anchorMax_; }
  void SetAnchorMin(Vector2 anchor) { Change(anchorMin_, anchor); }
  void SetAnchorMax(Vector2 anchor) { Change(anchorMax_, anchor); }

  /// The point that it is placed by and turns about, as a share of its own rectangle.
  Vector2 Pivot() const { return pivot_; }
  void SetPivot(Vector2 pivot) { Change(pivot_, pivot); }

  /// From the anchors to the pivot.
  Vector2 AnchoredPosition() const;
  void SetAnchoredPosition(Vector2 position);

  /// How much larger it is than the room between its anchors: its size, where they are one point.
  Vector2 SizeDelta() const { return sizeDelta_; }
  void SetSizeDelta(Vector2 delta) { Change(sizeDelta_, delta); }

  /// As it is laid out, in its own space, whose origin is the pivot.
  const Rect& LocalRect() const { return rect_; }
  Vector2 Size() const { return rect_.Size(); }
  /// The anchors stay.
  void SetSize(Vector2 size) { SetSizeDelta(sizeDelta_ + size - Size()); }
  void SetWidth(float width) { SetSize({width, Size().y}); }
  void SetHeight(float height) { SetSize({Size().x, height}); }

  /// Lower left, upper left, upper right, lower right.
  std::array<Vector3, 4> WorldCorners() const;

 protected:
  void ParentChanged() override { LayOut(); }

 private:
  void Change(Vector2& member, Vector2 value);
  void LayOut();

  Vector2 anchorMin_{0.5f, 0.5f}, anchorMax_{0.5f, 0.5f};
  Vector2 pivot_{0.5f, 0.5f};
  Vector2 sizeDelta_ = kUsualSize;
  Vector2 anchoredPosition_;
  Vector2 placed_;  // where the anchored position has put it; others may have moved it since
  Rect rect_;
};

}  // namespace engine
