#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"

// What changes the colours of images.

namespace zevrin::ui::widgets {

/// Sets the alpha of an image's colour.
class ImageUtility : public engine::Component {
 public:
  engine::Ref<engine::Image> _image;  // none: the one on its object

  void SetImage() { _image = Owner().Get<engine::Image>(); }
  void SetAlpha(float alpha);
  void FullAlpha() { SetAlpha(1); }
  void HalfAlpha() { SetAlpha(0.5f); }
  void QuarterAlpha() { SetAlpha(0.25f); }
};
BOOST_DESCRIBE_STRUCT(ImageUtility, (),
                      (_image, SetImage, SetAlpha, FullAlpha, HalfAlpha, QuarterAlpha))

/// Gives the image on its object one of two colours.
class ImageColorChanger : public engine::Component {
 public:
  engine::Color _baseColor, _colorAfterChange;

  void SetBaseColor();
  void SetColorAfterChange();
  /// From any third colour it leads to the base colour.
  void ToggleImageColor();
};
BOOST_DESCRIBE_STRUCT(ImageColorChanger, (),
                      (_baseColor, _colorAfterChange, SetBaseColor, SetColorAfterChange,
                       ToggleImageColor))

/// Lights up a key on the screen under the pointer, by the ImageColorChanger on its object.
class OnPointerEnterKeyboardHandler : public engine::Component, public engine::HoverHandler {
 public:
  void OnPointerEnter(const engine::PointerEvent&) override;
  void OnPointerExit(const engine::PointerEvent& event) override { OnPointerEnter(event); }
};
BOOST_DESCRIBE_STRUCT(OnPointerEnterKeyboardHandler, (), ())

/// Tints a hint while it applies. Either image may be missing.
class ActiveTipsColorHandler : public engine::Component {
 public:
  engine::Ref<engine::Image> outline, icon;
  engine::Color baseColor, changedColor;

  void ChangeColors() { Tint(changedColor, "ChangeColors"); }
  void ResetColors() { Tint(baseColor, "ResetColors"); }

 private:
  void Tint(const engine::Color& color, const char* why);
};
BOOST_DESCRIBE_STRUCT(ActiveTipsColorHandler, (),
                      (outline, icon, baseColor, changedColor, ChangeColors, ResetColors))

}  // namespace zevrin::ui::widgets
