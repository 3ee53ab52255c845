#pragma once
#include <memory>

#include "engine/math/Shapes.h"
#include "engine/physics/Pose.h"
#include "engine/scene/Transform.h"

class btCollisionObject;
class btCollisionShape;

namespace engine {

class Pace;
class Rigidbody;

/// A shape that others bump into. Colliders at and below a Rigidbody are parts of that body; all
/// others stand still, unless somebody moves their object. A trigger stops nobody: it tells who is
/// inside, see TriggerListener.
class Collider : public Component, private PlaceWatcher {
 public:
  ~Collider() override;

  bool IsTrigger() const { return isTrigger_; }
  void SetTrigger(bool isTrigger);

  /// The middle of the shape, in the object's space.
  const Vector3& Center() const { return center_; }
  void SetCenter(const Vector3& center);

  /// Later made ones have higher numbers: an order to rely on.
  std::int64_t Number() const { return number_; }

  /// The body that it belongs to, or none.
  Rigidbody* Body() const;

  /// The upright box around it.
  Bounds GetBounds() const;
  /// Where it comes nearest to a point: that point itself when it lies inside.
  Vector3 ClosestPoint(const Vector3& point) const;

 protected:
  Collider();

  /// The shape at a scale, around its middle; none if there is nothing to touch. A part of a body
  /// that is pushed around must be convex.
  virtual std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale, bool convex) const = 0;
  /// To be called when MakeShape() would now give another one.
  void ShapeChanged();

  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  friend class PhysicsWorld;
  friend class Rigidbody;

  void WhenPlaceChanged() override;
  void Follow();
  void StandAlone();
  void Withdraw();
  void JoinBody(Rigidbody* body);
  Pose PoseInWorld() const;
  Pose PoseInBody() const;

  const std::int64_t number_;
  Ref<Pace> pace_;
  bool isTrigger_ = false;
  Vector3 center_;

  // What the world of bodies has of it: a place of its own, or a part of a body.
  bool isPresent_ = false;
  bool isWaiting_ = false;  // to be followed
  bool isShapeStale_ = true;
  Vector3 scale_;
  std::unique_ptr<btCollisionShape> shape_;
  std::unique_ptr<btCollisionObject> standing_;
  Rigidbody* body_ = nullptr;
  Pose poseInBody_;
};

}  // namespace engine
