#pragma once
#include "engine/physics/Collider.h"
#include "engine/text/Enumeration.h"

namespace engine {

enum class Axis { X, Y, Z };
BOOST_DESCRIBE_ENUM(Axis, X, Y, Z)

/// A cylinder with half a ball at each end.
class CapsuleCollider : public Collider {
 public:
  float Radius() const { return radius_; }
  void SetRadius(float radius);
  /// From end to end. At least a ball remains.
  float Height() const { return height_; }
  void SetHeight(float height);
  /// Along which of the object's axes it lies.
  Axis Direction() const { return direction_; }
  void SetDirection(Axis direction);

 protected:
  std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale, bool convex) const override;

 private:
  float radius_ = 0.5f;
  float height_ = 2;
  Axis direction_ = Axis::Y;
};

}  // namespace engine
