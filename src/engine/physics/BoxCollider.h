/*
 * A box that can be resized, one unit long on each side at first. Each new size calls
 * ShapeChanged().
 */
#pragma once
#include "engine/physics/Collider.h"

namespace engine {

class BoxCollider : public Collider {
 public:
  const Vector3& Size() const { return size_; }
  void SetSize(const Vector3& size);

 protected:
  std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale, bool convex) const override;

 private:
  Vector3 size_ = Vector3::one;
};

}  // namespace engine
