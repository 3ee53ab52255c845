#pragma once
#include <optional>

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
///
/// What stands on something that moves, as a person on a boat, is where it is on that: each client
/// sees the boat a moment later than the one before. To the others the boat is its parent; here it
/// goes along without hanging on it, since what hangs on a body becomes a part of that.
class SyncPlace {
 public:
  explicit SyncPlace(QuellinSync& sync) : sync_(sync) {}

  /// The object's.
  engine::Transform& GetTransform() const;
  engine::Vector3 Position() const;
  engine::Quaternion Rotation() const;
  void SetPosition(const engine::Vector3& position);
  void SetRotation(const engine::Quaternion& rotation);

  /// None ends it.
  void Ride(engine::Transform* vehicle);
  engine::Transform* Vehicle() const { return ride_ ? ride_->vehicle.Get() : nullptr; }
  /// Once a frame, when the vehicle has moved.
  void StayAboard();

  /// Whether the object stays where it is in the world when the floating origin moves.
  bool ShouldShift() const;
  void ShiftOrigin(const Vector3d& delta);

 private:
  engine::Rigidbody* MovedBody() const;
  bool IsAboard() const;
  void Measure();
  void GoAlong();

  struct Aboard {
    engine::Ref<engine::Transform> vehicle;
    engine::Vector3 position;  // on it
    engine::Quaternion rotation = engine::Quaternion::identity;
  };

  QuellinSync& sync_;
  std::optional<Aboard> ride_;
  mutable engine::Ref<engine::Transform> transform_;  // the way to it is long, and taken each frame
};

}  // namespace quellin::sync
