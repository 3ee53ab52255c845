#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/LayerMask.h"

namespace zevrin::player {

struct GroundDistance {
  bool isGrounded = false;
  float distance = 0;  // from the body's bottom; ten times its height where no ground was found
  engine::Vector3 normal;
};

/// Looks for the ground below a body. It stands when that is nearer than `skinWidth`, unless it
/// leans 30 degrees or more from where things fall from.
class GroundDistanceUtility {
 public:
  static GroundDistance CheckGroundDistance(const engine::Collider& body, float skinWidth,
                                            engine::LayerMask groundLayers,
                                            const engine::Vector3& down);
};

}  // namespace zevrin::player
