#include "engine/physics/BoxCollider.h"

#include <BulletCollision/CollisionShapes/btBoxShape.h>

#include "engine/physics/BulletMath.h"

namespace engine {

void BoxCollider::SetSize(const Vector3& size) {
  size_ = size;
  ShapeChanged();
}

std::unique_ptr<btCollisionShape> BoxCollider::MakeShape(const Vector3& scale, bool) const {
  const Vector3 half = engine::Scale(size_, scale) / 2;
  auto box =
      std::make_unique<btBoxShape>(btVector3(AsExtent(half.x), AsExtent(half.y), AsExtent(half.z)));
  // The library rounds off edges by the margin. This little keeps bodies on it steady.
  box->setMargin(std::min(0.01f, box->getMargin()));
  return box;
}

}  // namespace engine
