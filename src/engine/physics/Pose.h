#pragma once
#include "engine/math/Quaternion.h"

namespace engine {

/// Where a thing is and how it is turned, whatever its scale.
struct Pose {
  Vector3 position;
  Quaternion rotation = Quaternion::identity;

  friend bool operator==(const Pose&, const Pose&) = default;
};

}  // namespace engine
