/*
 * Bakes the two colours into a strip of 32 pixels, lends it to the image on the same object as its
 * sprite, and puts the image's own sprite and colour back when switched off.
 */
#include "engine/ui/UIGradient.h"

#include "engine/scene/SceneObject.h"

namespace engine {

void UIGradient::WhenEnabled() {
  constexpr int kSteps = 32;
  image_ = Owner().Get<Image>();
  if (!image_) return;
  ramp_ = &Texture::Make("Gradient", vertical ? 1 : kSteps, vertical ? kSteps : 1);
  for (int step = 0; step < kSteps; ++step) {
    // Divided by 31, so that the first step gives exactly `from` and the last `to`.
    ramp_->SetPixel(vertical ? 0 : step, vertical ? step : 0,
                    Lerp(from, to, static_cast<float>(step) / (kSteps - 1)));
  }
  ramp_->Upload();
  covered_ = std::exchange(image_->sprite, ramp_);
  coveredColor_ = std::exchange(image_->color, Color::white);
}

void UIGradient::WhenDisabled() {
  if (image_) {
    image_->sprite = covered_;
    image_->color = coveredColor_;
  }
  if (ramp_) Assets::Release(ramp_.Get());
}

}  // namespace engine
