#pragma once
#include <boost/describe/class.hpp>
#include <optional>

#include "engine/core/Ref.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace engine {

class Collider;

/// The ground below a character.
struct GroundInfo {
  Vector3 point;
  Vector3 normal;         // of the ground
  Vector3 tangentNormal;  // from the point to the capsule: another one at an edge
  Ref<Collider> collider;
  bool isOnFloor = false;  // its feet touch it, and it isn't too steep to stand
  float distance = 0;      // from the feet
};

/// Finds the ground below the capsule of a CharacterMover, as far down as it reaches.
class GroundDetector : public Component {
 public:
  float reach = 10;  // metres

  std::optional<GroundInfo> Detect() const;
};
BOOST_DESCRIBE_STRUCT(GroundDetector, (), (reach))

}  // namespace engine
