#pragma once
#include "engine/physics/Rigidbody.h"

namespace engine {

/// A body that forces and bumps move along x and y alone, and turn about z.
class Rigidbody2D : public Rigidbody {
 public:
  Rigidbody2D() { isFlat_ = true; }
};
BOOST_DESCRIBE_STRUCT(Rigidbody2D, (Rigidbody), ())

}  // namespace engine
