#pragma once
#include "engine/media/Texture.h"
#include "engine/ui/Graphic.h"

namespace engine {

/// From which side an image is filled: from the left, from below, or clockwise from the top.
enum class FillMethod { Horizontal, Vertical, Radial };
BOOST_DESCRIBE_ENUM(FillMethod, Horizontal, Vertical, Radial)

/// A picture, or a plain area of its colour. The colour tints the picture.
class Image : public Graphic {
 public:
  Ref<Texture> sprite;
  bool keepsAspect = false;  // fits the picture into the rectangle instead of stretching it
  FillMethod fillMethod = FillMethod::Horizontal;

  /// What is seen instead in some states of the control that it belongs to.
  Ref<Texture> stateSprite;
  /// None: a plain area.
  const Texture* Picture() const { return stateSprite ? stateSprite.Get() : sprite.Get(); }

  /// The share of it that is seen, 0 to 1.
  float FillAmount() const { return fillAmount_; }
  void SetFillAmount(float amount) { fillAmount_ = Clamp01(amount); }

 private:
  float fillAmount_ = 1;
};
BOOST_DESCRIBE_STRUCT(Image, (Graphic), (sprite, keepsAspect, fillMethod))

/// Any texture as it is, or a part of it: films, downloaded pictures, what a camera sees.
class RawImage : public Graphic {
 public:
  Ref<Texture> texture;
  Rect part{0, 0, 1, 1};  // shares of the texture, from the lower left
};
BOOST_DESCRIBE_STRUCT(RawImage, (Graphic), (texture, part))

}  // namespace engine
