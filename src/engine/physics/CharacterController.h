#pragma once
#include <boost/describe/class.hpp>

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace engine {

/// A CharacterMover for those who don't want to mind the ground: it walks while it stands and falls
/// as it is told while it doesn't. The size of its body is that of its CapsuleCollider.
class CharacterController : public Component {
 public:
  /// Whether its feet are on a floor, now.
  bool IsGrounded() const;
  /// Moves by a way in the world.
  void Move(const Vector3& way);
};
BOOST_DESCRIBE_STRUCT(CharacterController, (), ())

}  // namespace engine
