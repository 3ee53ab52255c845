#pragma once
#include "engine/physics/Collider.h"

namespace engine {

/// Stays round under an uneven scale, by its largest side.
class SphereCollider : public Collider {
 public:
  float Radius() const { return radius_; }
  void SetRadius(float radius);

 protected:
  std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale, bool convex) const override;

 private:
  float radius_ = 0.5f;
};

}  // namespace engine
