/*
 * Moves content under a view and keeps its position, the scrollbars and an event in step. MoveBy
 * turns drags and wheel turns into shares of the hidden part, and SetPosition turns shares into an
 * anchored position. Once a frame, bars that were moved are followed first, then the resulting
 * position is written back to them and told. Movement along an axis that this view doesn't scroll
 * goes to the ScrollView around it.
 */
#include "engine/ui/ScrollView.h"

#include "engine/ui/ScreenPoint.h"

namespace engine {
namespace {

// What is too small to scroll stays at the upper left.
float ShareAt(float view, float content, float start, float whenAllIsSeen) {
  // A view of 100 on content of 300 that begins 50 before it: 50 of 200 hidden units give 0.25.
  const float hidden = content - view;
  return hidden > 0.01f ? Clamp01(start / hidden) : whenAllIsSeen;
}

}  // namespace

const RectTransform& ScrollView::View() const {
  return viewport ? *viewport : dynamic_cast<RectTransform&>(GetTransform());
}

Rect ScrollView::ContentInView() const {
  // Two opposite corners are enough only while the content isn't turned against the view. Callers
  // must check content first.
  const auto corners = content->WorldCorners();
  const Vector3 min = View().ToLocalPoint(corners[0]), max = View().ToLocalPoint(corners[2]);
  return {min.x, min.y, max.x - min.x, max.y - min.y};
}

Vector2 ScrollView::Position() const {
  if (!content) return {0, 1};
  const Rect view = View().LocalRect(), whole = ContentInView();
  return {ShareAt(view.width, whole.width, view.x - whole.x, 0),
          ShareAt(view.height, whole.height, view.y - whole.y, 1)};
}

void ScrollView::SetPosition(Vector2 position) {
  if (!content) return;
  const Rect view = View().LocalRect(), whole = ContentInView();
  const auto start = [](float viewStart, float view, float whole, float share, float smallShare) {
    // The inverse of ShareAt: 0.25 of 200 hidden units puts the start 50 before the view's. For
    // smaller content the difference is negative, so share 1 lines up the upper edges and share 0
    // the left ones.
    return viewStart - (whole - view) * (whole > view ? Clamp01(share) : smallShare);
  };
  const Vector2 wanted{start(view.x, view.width, whole.width, position.x, 0),
                       start(view.y, view.height, whole.height, position.y, 1)};
  const Vector2 way = wanted - whole.Min();
  if (!Same(way, Vector2::zero)) content->SetAnchoredPosition(content->AnchoredPosition() + way);
}

void ScrollView::MoveBy(Vector2 way) {
  if (!content) return;
  const Rect view = View().LocalRect(), whole = ContentInView();
  const auto moved = [](float view, float whole, float way) {
    // Content that goes right shows more of its left, hence the minus below: 20 of 200 hidden
    // units lower the share by 0.1.
    return whole > view ? way / (whole - view) : 0;
  };
  SetPosition(Position() - Vector2{horizontal ? moved(view.width, whole.width, way.x) : 0,
                                   vertical ? moved(view.height, whole.height, way.y) : 0});
}

void ScrollView::OnDrag(const PointerEvent& event) {
  const Camera* camera = event.pressCamera.Get();
  // Both points go through the camera of the press, so their difference is in the view's units
  // rather than in pixels.
  const auto now = ToLocalPoint(View(), event.position, camera);
  const auto before = ToLocalPoint(View(), event.position - event.delta, camera);
  if (now && before) MoveBy(*now - *before);
  HandOn(event, &PointerEvent::delta, &ScrollView::OnDrag);
}

void ScrollView::OnScroll(const PointerEvent& event) {
  MoveBy({event.scroll.x * wheelStep, -event.scroll.y * wheelStep});
  HandOn(event, &PointerEvent::scroll, &ScrollView::OnScroll);
}

void ScrollView::HandOn(PointerEvent event, Vector2 PointerEvent::*way,
                        void (ScrollView::*how)(const PointerEvent&)) {
  // What this view scrolls by is taken out, so the one around doesn't apply it again: a vertical
  // view passes (5, 30) on as (5, 0).
  if (horizontal) (event.*way).x = 0;
  if (vertical) (event.*way).y = 0;
  const Transform* parent = GetTransform().Parent();
  if (!parent || event.*way == Vector2::zero) return;
  if (auto* around = FindHandler<ScrollView>(&parent->Owner())) Tell(*around, how, event);
}

void ScrollView::FollowBars() {
  Vector2 position = Position();
  const bool byHorizontal = horizontalBar && horizontalBar->Value() != onBars_.x;
  const bool byVertical = verticalBar && verticalBar->Value() != onBars_.y;
  if (byHorizontal) position.x = horizontalBar->Value();
  if (byVertical) position.y = verticalBar->Value();
  SetPosition(position);  // also where the content has become smaller
}

void ScrollView::ShowOnBars(const Vector2& position) {
  const Rect view = View().LocalRect(), whole = ContentInView();
  const auto show = [](const Ref<Scrollbar>& bar, float value, float view, float whole) {
    if (!bar) return value;
    bar->size = whole > view ? view / whole : 1;
    bar->SetSilently(value);
    // The bar may clamp or round what it was given. Remembering its own reading keeps FollowBars
    // from taking that for a move.
    return bar->Value();
  };
  onBars_ = {show(horizontalBar, position.x, view.width, whole.width),
             show(verticalBar, position.y, view.height, whole.height)};
}

void ScrollView::EachFrameLate() {
  if (!content) return;
  // Must come before ShowOnBars, which would overwrite a bar that was just pulled.
  FollowBars();
  const Vector2 position = Position();
  ShowOnBars(position);
  // Empty the first time, so the initial position raises nothing.
  const auto before = std::exchange(told_, position);
  if (before && !Same(*before, position)) OnValueChanged.Raise(position);
}

}  // namespace engine
