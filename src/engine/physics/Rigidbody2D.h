#pragma once
#include "engine/physics/Rigidbody.h"

namespace engine {

/// A body that forces and bumps move along x and y alone, and turn about z.
class Rigidbody2D : public Rigidbody {
 public:
  Rigidbody2D() { isFlat_ = true; }

  // As MovePosition() and MoveRotation(), at its depth and in degrees about z.
  void MoveInPlane(const Vector2& position) {
    MovePosition({position.x, position.y, Position().z});
  }
  void TurnInPlane(float degrees) { MoveRotation(Quaternion::Euler(0, 0, degrees)); }
};
BOOST_DESCRIBE_STRUCT(Rigidbody2D, (Rigidbody), ())

}  // namespace engine
