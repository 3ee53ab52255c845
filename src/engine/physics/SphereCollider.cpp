/*
 * Makes a Bullet sphere from the radius and the scale, and reports a new radius through
 * ShapeChanged() once it is stored.
 */
#include "engine/physics/SphereCollider.h"

#include <BulletCollision/CollisionShapes/btSphereShape.h>

#include "engine/physics/BulletMath.h"

namespace engine {

void SphereCollider::SetRadius(float radius) {
  radius_ = radius;
  ShapeChanged();
}

std::unique_ptr<btCollisionShape> SphereCollider::MakeShape(const Vector3& scale, bool) const {
  // Signs are dropped: (-3, 1, 2) gives 3.
  const float largest = std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
  return std::make_unique<btSphereShape>(AsExtent(radius_ * largest));
}

}  // namespace engine
