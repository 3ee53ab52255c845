#pragma once
#include <optional>

#include "engine/math/Vector.h"

class btCollisionShape;
class btConvexShape;
class btTransform;

// How two shapes lie to each other. Inside this module only.

namespace engine {

struct ShapeHit {
  Vector3 point;   // on the target
  Vector3 normal;  // away from the target
  float distance = 0;
};

/// What a shape touches first on its way; the distance is the path of its middle. Of a mesh only
/// the fronts of the triangles count.
std::optional<ShapeHit> Sweep(const btConvexShape& moving, const btTransform& from,
                              const Vector3& way, const btCollisionShape& target,
                              const btTransform& at);

/// The gap between two shapes if it is at most `reach`. A negative one says how deep they are in
/// each other.
std::optional<ShapeHit> Gap(const btConvexShape& shape, const btTransform& from,
                            const btCollisionShape& target, const btTransform& at, float reach);

/// Whether two shapes share some space. Two meshes never do.
bool Overlap(const btCollisionShape& a, const btTransform& atA, const btCollisionShape& b,
             const btTransform& atB);

}  // namespace engine
