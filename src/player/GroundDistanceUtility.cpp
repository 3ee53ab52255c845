/*
 * Casts a sphere from the body's middle down its own axis and takes away what lies between the
 * sphere and the body's bottom, so that the result counts from the bottom.
 */
#include "player/GroundDistanceUtility.h"

#include "engine/physics/Physics.h"

namespace zevrin::player {

using namespace engine;

GroundDistance GroundDistanceUtility::CheckGroundDistance(const Collider& body, float skinWidth,
                                                          LayerMask groundLayers,
                                                          const Vector3& down) {
  const Vector3 up = body.GetTransform().Up();
  const Bounds bounds = body.GetBounds();
  const float height = bounds.Size().y;
  const GroundDistance none{false, 10 * height, up};
  if (Angle(-down, up) >= 30) return none;

  const Vector3 across = ProjectOnPlane(bounds.extents, down);
  const float radius = std::max(across.x, across.y) / 2;
  // For a height of 2 and a radius of 0.25 this is 0.75, so a hit at 0.8 lies 0.05 below the
  // bottom.
  const float toBottom = std::max(height / 2 - radius, 0.001f);
  const auto hit = Physics::SphereCast(bounds.center, radius, -up, 1.5f * height, groundLayers);
  if (!hit) return none;
  const float distance = hit->distance - toBottom;
  return {distance < skinWidth, distance, hit->normal};
}

}  // namespace zevrin::player
