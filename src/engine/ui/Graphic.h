#pragma once
#include <boost/describe/class.hpp>

#include "engine/math/Color.h"
#include "engine/media/Material.h"
#include "engine/scene/Component.h"
#include "engine/ui/RectTransform.h"

namespace engine {

/// Something that is seen on a canvas, within its object's rectangle.
class Graphic : public Component {
 public:
  Color color = Color::white;
  /// Beside the colour's own, for fading it in and out.
  float alpha = 1;
  Ref<Material> material;  // none: the usual one
  /// Whether it stops the pointer, or lets it through to what lies behind.
  bool takesPointer = true;

  /// How the control that it belongs to shows its state.
  Color stateTint = Color::white;

  /// Brings `alpha` to a value within some seconds. A new call takes over from the last.
  void FadeAlpha(float to, float seconds);

  RectTransform& GetRect() const { return dynamic_cast<RectTransform&>(GetTransform()); }

 private:
  Routine Fade(float to, float seconds);
  RunningRoutine fade_;
};
BOOST_DESCRIBE_STRUCT(Graphic, (), (color, alpha, material, takesPointer, FadeAlpha))

}  // namespace engine
