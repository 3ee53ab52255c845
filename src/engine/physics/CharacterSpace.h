#pragma once
#include <memory>
#include <optional>

#include "engine/physics/BulletMath.h"
#include "engine/physics/ShapeTests.h"

class btConvexShape;

namespace engine {

class CapsuleCollider;
class Collider;

/// The world around a character's capsule, as if that were elsewhere: without itself, triggers and
/// other characters. Inside this module only.
class CharacterSpace {
 public:
  /// The capsule keeps this much away from everything.
  static constexpr float kSkin = 0.01f;

  explicit CharacterSpace(const CapsuleCollider& capsule);
  ~CharacterSpace();

  struct Hit : ShapeHit {
    Collider* collider = nullptr;
  };

  /// What the capsule meets first if its middle goes that way.
  std::optional<Hit> Sweep(const Vector3& middle, const Vector3& way) const;
  /// What it is deepest in.
  std::optional<Hit> Overlap(const Vector3& middle) const;
  /// The normal of the ground where the capsule met it; at an edge, of the ground behind the edge.
  Vector3 GroundNormal(const Hit& hit) const;

 private:
  bool IsInTheWay(const Collider& other) const;
  std::optional<Hit> Sweep(const btConvexShape& shape, const Pose& from, const Vector3& way) const;

  const CapsuleCollider& capsule_;
  Quaternion rotation_;
  std::unique_ptr<btConvexShape> shape_;  // with the skin
};

}  // namespace engine
