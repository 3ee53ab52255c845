#pragma once
#include <boost/describe/class.hpp>

#include "engine/math/Color.h"
#include "engine/scene/Listed.h"
#include "engine/text/Enumeration.h"

namespace engine {

/// Directional: like the sun, from far away along its object's forward axis. Point: to all sides.
enum class LightType { Directional, Point };
BOOST_DESCRIBE_ENUM(LightType, Directional, Point)

/// Lights surfaces. Of many, those that matter most where the camera is are seen.
class Light : public Listed<Light> {
 public:
  LightType type = LightType::Directional;
  Color color = Color::white;
  float intensity = 1;
  float range = 10;  // of a point light, metres
};
BOOST_DESCRIBE_STRUCT(Light, (), (color, intensity, range))

}  // namespace engine
