/*
 * Turns a pointer's place along a rectangle into a value between two limits, and the value back
 * into the anchors of fill and handle. Follow and EachFrameLate leave the same room for the
 * handle, so it is drawn where a press would choose its value.
 */
#include "engine/ui/Slider.h"

#include "engine/ui/ScreenPoint.h"

namespace engine {
namespace {

// Along the slider; across it the part stays as it is.
void Stretch(RectTransform& part, bool vertical, float from, float to) {
  Vector2 min = part.AnchorMin(), max = part.AnchorMax();
  (vertical ? min.y : min.x) = from;
  (vertical ? max.y : max.x) = to;
  part.SetAnchorMin(min);
  part.SetAnchorMax(max);
}

}  // namespace

float Slider::Value() const {
  // Rounding and limits apply on reading, so value_ outlasts later changes to them.
  const float value = wholeNumbers ? Round(value_) : value_;
  return std::max(minValue, std::min(maxValue, value));
}

void Slider::SetValue(float value) {
  const float before = Value();
  value_ = value;
  // Compares what is read: with whole numbers, going from 2.1 to 2.3 raises nothing.
  if (Value() != before) OnValueChanged.Raise(Value());
}

float Slider::Share() const {
  return maxValue > minValue ? (Value() - minValue) / (maxValue - minValue) : 0;
}

void Slider::OnPointerDown(const PointerEvent& event) {
  Selectable::OnPointerDown(event);
  Follow(event);
}

void Slider::Follow(const PointerEvent& event) {
  if (!IsInteractable()) return;
  const auto& rect = dynamic_cast<RectTransform&>(GetTransform());
  const auto point = ToLocalPoint(rect, event.position, event.pressCamera.Get());
  if (!point) return;
  const Vector2 way = *point - rect.LocalRect().Min();
  const float share = vertical ? way.y / rect.Size().y : way.x / rect.Size().x;
  // The handle's middle comes to lie under the pointer.
  const float room = 1 - HandleShare();
  // A handle of 0.2 leaves 0.8: a press at 0.5 gives (0.5 - 0.1) / 0.8 = 0.5, and one at 0.1 or
  // before gives 0. A handle that fills the slider leaves no room to divide by.
  const float value = room > 0 ? Clamp01((share - HandleShare() / 2) / room) : 0;
  SetValue(Lerp(minValue, maxValue, value));
}

void Slider::EachFrameLate() {
  Selectable::EachFrameLate();
  const float start = Share() * (1 - HandleShare());
  if (fill) Stretch(*fill, vertical, 0, Share());
  if (handle) Stretch(*handle, vertical, start, start + HandleShare());
}

}  // namespace engine
