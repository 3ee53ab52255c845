#pragma once
#include "engine/core/Ref.h"
#include "engine/math/Quaternion.h"
#include "quellin/foundation/Vector3d.h"

namespace engine {
class Rigidbody;
class Transform;
}  // namespace engine

namespace quellin::sync {

class QuellinSync;

/// An object's replicated place: that of its transform, in the world or below its networked parent,
/// or that of its body.
class SyncPlace {
 public:
  explicit SyncPlace(QuellinSync& sync) : sync_(sync) {}

  /// The object's.
  engine::Transform& GetTransform() const;
  engine::Vector3 Position() const;
  engine::Quaternion Rotation() const;
  void SetPosition(const engine::Vector3& position);
  void SetRotation(const engine::Quaternion& rotation);

  /// Whether the object stays where it is in the world when the floating origin moves.
  bool ShouldShift() const;
  void ShiftOrigin(const Vector3d& delta);

 private:
  engine::Rigidbody* MovedBody() const;

  QuellinSync& sync_;
  mutable engine::Ref<engine::Transform> transform_;  // the way to it is long, and taken each frame
};

}  // namespace quellin::sync
