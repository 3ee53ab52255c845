#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/Image.h"

namespace engine {

/// While it is switched on, the image on its object fades from one colour to another instead of
/// showing its picture and colour.
class UIGradient : public Component {
 public:
  Color from = Color::white;  // at the left, or below
  Color to = Color::white;
  bool vertical = false;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  Ref<Image> image_;
  Ref<Texture> ramp_, covered_;
  Color coveredColor_;
};
BOOST_DESCRIBE_STRUCT(UIGradient, (), (from, to, vertical))

}  // namespace engine
