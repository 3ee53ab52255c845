/*
 * Builds the library's capsule along the chosen axis from radius, height and the object's scale.
 * Each setter calls ShapeChanged(), as the shape is made from these values.
 */
#include "engine/physics/CapsuleCollider.h"

#include <BulletCollision/CollisionShapes/btCapsuleShape.h>

#include "engine/physics/BulletMath.h"

namespace engine {

void CapsuleCollider::SetRadius(float radius) {
  radius_ = radius;
  ShapeChanged();
}

void CapsuleCollider::SetHeight(float height) {
  height_ = height;
  ShapeChanged();
}

void CapsuleCollider::SetDirection(Axis direction) {
  direction_ = direction;
  ShapeChanged();
}

std::unique_ptr<btCollisionShape> CapsuleCollider::MakeShape(const Vector3& scale, bool) const {
  const float x = std::abs(scale.x), y = std::abs(scale.y), z = std::abs(scale.z);
  const auto sized = [&](float along, float across) {
    const float radius = AsExtent(radius_ * across);
    // The library counts only the part between the half balls. A height of 2 with a radius of 0.5
    // leaves 1; a height of 0.6 leaves 0, which is a ball.
    return std::pair(radius, std::max(0.f, AsExtent(height_ * along) - 2 * radius));
  };
  switch (direction_) {
    case Axis::X: {
      // Across, the larger scale counts, as a capsule can't be oval.
      const auto [radius, middle] = sized(x, std::max(y, z));
      return std::make_unique<btCapsuleShapeX>(radius, middle);
    }
    case Axis::Z: {
      const auto [radius, middle] = sized(z, std::max(x, y));
      return std::make_unique<btCapsuleShapeZ>(radius, middle);
    }
    default: {
      const auto [radius, middle] = sized(y, std::max(x, z));
      return std::make_unique<btCapsuleShape>(radius, middle);
    }
  }
}

}  // namespace engine
