#pragma once
#include "engine/ui/PointerEvent.h"
#include "engine/ui/Slider.h"

namespace engine {

/// A view of something larger, which is drawn about in it, or moved by wheel or scrollbars. Where
/// it goes only one way, the view around it takes the other.
class ScrollView : public Component, public DragHandler, public ScrollHandler {
 public:
  Event<Vector2> OnValueChanged;  // where it is now
  Ref<RectTransform> content;
  Ref<RectTransform> viewport;  // none: the view's own rectangle
  bool horizontal = true;
  bool vertical = true;
  Ref<Scrollbar> horizontalBar, verticalBar;
  float wheelStep = 40;  // a notch, in units of the canvas

  /// Shares of what is hidden: (0, 0) shows the lower left corner, (1, 1) the upper right one.
  Vector2 Position() const;
  void SetPosition(Vector2 position);
  float VerticalPosition() const { return Position().y; }
  void SetVerticalPosition(float position) { SetPosition({Position().x, position}); }

  void OnDrag(const PointerEvent& event) override;
  void OnScroll(const PointerEvent& event) override;

 protected:
  void EachFrameLate() override;

 private:
  const RectTransform& View() const;
  Rect ContentInView() const;
  void MoveBy(Vector2 way);
  void HandOn(PointerEvent event, Vector2 PointerEvent::*way,
              void (ScrollView::*how)(const PointerEvent&));
  void FollowBars();
  void ShowOnBars(const Vector2& position);

  std::optional<Vector2> told_;  // by the event
  Vector2 onBars_;               // where this has put the bars
};
BOOST_DESCRIBE_STRUCT(ScrollView, (),
                      (OnValueChanged, content, viewport, horizontal, vertical, horizontalBar,
                       verticalBar, wheelStep))

}  // namespace engine
