#pragma once
#include "engine/ui/Selectable.h"

namespace engine {

/// A number that is chosen by pulling a handle, from the left or from below.
class Slider : public Selectable, public DragHandler {
 public:
  Event<float> OnValueChanged;
  float minValue = 0;
  float maxValue = 1;
  bool wholeNumbers = false;
  bool vertical = false;
  // Parts of the slider's own rectangle: from its start to the value, and around the value.
  Ref<RectTransform> fill, handle;

  /// Within the limits.
  float Value() const;
  /// Raises the event when that is new.
  void SetValue(float value);
  void SetSilently(float value) { value_ = value; }

  void OnPointerDown(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override { Follow(event); }

 protected:
  void EachFrameLate() override;
  /// How much of the slider's length the handle covers.
  virtual float HandleShare() const { return 0; }

 private:
  void Follow(const PointerEvent& event);
  float Share() const;

  float value_ = 0;  // as it was set, perhaps before the limits
};
BOOST_DESCRIBE_STRUCT(Slider, (Selectable),
                      (OnValueChanged, minValue, maxValue, wholeNumbers, vertical, fill, handle))

/// A slider from 0 to 1 whose handle shows how much of the whole is seen.
class Scrollbar : public Slider {
 public:
  float size = 0.2f;

 protected:
  float HandleShare() const override { return Clamp01(size); }
};
BOOST_DESCRIBE_STRUCT(Scrollbar, (Slider), (size))

}  // namespace engine
