#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/RectTransform.h"
#include "ui/widgets/Beside.h"

// What lets events change the rectangle of its object, one number at a time.

namespace zevrin::ui::widgets {

class RectTransformSetter : public engine::Component {
 public:
  void SetAnchorXMin(float x) { Rect().SetAnchorMin({x, Rect().AnchorMin().y}); }
  void SetAnchorYMin(float y) { Rect().SetAnchorMin({Rect().AnchorMin().x, y}); }
  void SetAnchorXMax(float x) { Rect().SetAnchorMax({x, Rect().AnchorMax().y}); }
  void SetAnchorYMax(float y) { Rect().SetAnchorMax({Rect().AnchorMax().x, y}); }
  void SetPivotX(float x) { Rect().SetPivot({x, Rect().Pivot().y}); }
  void SetPivotY(float y) { Rect().SetPivot({Rect().Pivot().x, y}); }
  void ResetPos() { Rect().SetAnchoredPosition({}); }

  /// All but the pivot.
  void CopyRectTransform(engine::Ref<engine::RectTransform> rectTarget) {
    Rect().SetAnchorMin(rectTarget->AnchorMin());
    Rect().SetAnchorMax(rectTarget->AnchorMax());
    Rect().SetAnchoredPosition(rectTarget->AnchoredPosition());
    Rect().SetSizeDelta(rectTarget->SizeDelta());
  }

 private:
  engine::RectTransform& Rect() const { return Beside<engine::RectTransform>(*this); }
};
BOOST_DESCRIBE_STRUCT(RectTransformSetter, (),
                      (SetAnchorXMin, SetAnchorYMin, SetAnchorXMax, SetAnchorYMax, SetPivotX,
                       SetPivotY, ResetPos, CopyRectTransform))

/// For rectangles whose anchors are one point: it makes the whole size their size delta.
class RectTransformScaler : public engine::Component {
 public:
  void SetWidth(float width) { Rect().SetSizeDelta({width, Rect().Size().y}); }
  void SetHeight(float height) { Rect().SetSizeDelta({Rect().Size().x, height}); }

 private:
  engine::RectTransform& Rect() const { return Beside<engine::RectTransform>(*this); }
};
BOOST_DESCRIBE_STRUCT(RectTransformScaler, (), (SetWidth, SetHeight))

}  // namespace zevrin::ui::widgets
