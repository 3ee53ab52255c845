/*
 * Writes colours straight into images: an alpha alone, one of two colours, or a tint for a hint.
 */
#include "ui/widgets/Tints.h"

#include "engine/core/Console.h"
#include "ui/widgets/Beside.h"

namespace zevrin::ui::widgets {

using engine::Image;

void ImageUtility::SetAlpha(float alpha) {
  if (!_image) SetImage();
  _image->color.a = alpha;
}

void ImageColorChanger::SetBaseColor() {
  Beside<Image>(*this).color = _baseColor;
}

void ImageColorChanger::SetColorAfterChange() {
  Beside<Image>(*this).color = _colorAfterChange;
}

void ImageColorChanger::ToggleImageColor() {
  // The image's present colour is the only state, so a colour set elsewhere counts too.
  Same(Beside<Image>(*this).color, _baseColor) ? SetColorAfterChange() : SetBaseColor();
}

void OnPointerEnterKeyboardHandler::OnPointerEnter(const engine::PointerEvent&) {
  // Leaving comes here as well, so from the base colour a visit changes it and back.
  Beside<ImageColorChanger>(*this).ToggleImageColor();
}

void ActiveTipsColorHandler::Tint(const engine::Color& color, const char* why) {
  if (icon) icon->color = color;
  // Without an outline the icon is still tinted, but nothing is logged.
  if (!outline) return;
  outline->color = color;
  engine::LogInfo("[ActiveTipsColorHandler] " + outline->Owner().name + ' ' + why, this);
}

}  // namespace zevrin::ui::widgets
