#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"

namespace engine {

/// Rounds the image on its object, while that is seen whole.
class RoundCorners : public Component {
 public:
  float radius = 8;  // at most half of the shorter side counts
};
BOOST_DESCRIBE_STRUCT(RoundCorners, (), (radius))

}  // namespace engine
