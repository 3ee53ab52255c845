/*
 * Answers what would stop a character's capsule, or what it is stuck in, for whatever middle the
 * caller names. The constructor builds one Bullet capsule, fattened by the skin, and keeps the
 * scale and rotation of that moment; after a change of either, a new object is needed. Sweeps and
 * overlaps take candidates from PhysicsWorld, drop those that IsInTheWay() refuses, and keep a
 * single hit, the nearest or the deepest.
 */
#include "engine/physics/CharacterSpace.h"

#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>

#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CharacterMover.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/SceneObject.h"

namespace engine {

CharacterSpace::CharacterSpace(const CapsuleCollider& capsule)
    : capsule_(capsule), rotation_(capsule.GetTransform().Rotation()) {
  const Vector3 scale = capsule.GetTransform().Scale();
  const float radius = AsExtent(capsule.Radius() * std::max(std::abs(scale.x), std::abs(scale.z)));
  // Bullet counts only the straight part between the round ends as height. A scaled radius of 0.5
  // and height of 2 leave 1 straight, and with the skin the shape is 2.02 tall. A capsule lower
  // than its two ends becomes a ball.
  const float straight = AsExtent(capsule.Height() * scale.y) - 2 * radius;
  shape_ = std::make_unique<btCapsuleShape>(radius + kSkin, std::max(0.f, straight));
}

CharacterSpace::~CharacterSpace() = default;

// What hangs below the character's own transform is left out too, so nothing it carries can block
// it.
bool CharacterSpace::IsInTheWay(const Collider& other) const {
  return !other.IsTrigger() && PhysicsWorld::Get().MayCollide(capsule_, other) &&
         !other.GetTransform().IsBelowOrSame(capsule_.GetTransform()) &&
         !other.Owner().Get<CharacterMover>();
}

std::optional<CharacterSpace::Hit> CharacterSpace::Sweep(const btConvexShape& shape,
                                                         const Pose& from,
                                                         const Vector3& way) const {
  std::optional<Hit> nearest;
  if (Length(way) < 1e-6f) return nearest;
  const btTransform start = ToBullet(from);
  PhysicsWorld::Get().EachAlong(
      shape, start, way,
      [&](Collider& other, const btCollisionShape& target, const btTransform& at) {
        if (!IsInTheWay(other)) return;
        const auto hit = engine::Sweep(shape, start, way, target, at);
        if (hit && (!nearest || hit->distance < nearest->distance)) nearest = Hit{*hit, &other};
      });
  return nearest;
}

std::optional<CharacterSpace::Hit> CharacterSpace::Sweep(const Vector3& middle,
                                                         const Vector3& way) const {
  return Sweep(*shape_, {middle, rotation_}, way);
}

std::optional<CharacterSpace::Hit> CharacterSpace::Overlap(const Vector3& middle) const {
  std::optional<Hit> deepest;
  const btTransform at = ToBullet(Pose{middle, rotation_});
  btVector3 min, max;
  shape_->getAabb(at, min, max);
  PhysicsWorld::Get().EachNear(
      Bounds::Between(FromBullet(min), FromBullet(max)),
      [&](Collider& other, const btCollisionShape& target, const btTransform& place) {
        if (!IsInTheWay(other)) return;
        // With a reach of 0 only what touches or overlaps counts, and the lowest distance lies
        // deepest.
        const auto gap = Gap(*shape_, at, target, place, 0);
        if (gap && (!deepest || gap->distance < deepest->distance)) deepest = Hit{*gap, &other};
      });
  return deepest;
}

Vector3 CharacterSpace::GroundNormal(const Hit& hit) const {
  // Looks down on a spot a little farther in than where it was met.
  constexpr float kIn = 0.02f, kAbove = 0.05f;
  const Vector3 outwards = Normalized(ProjectOnPlane(hit.normal, Vector3::up));
  const Vector3 above = hit.point - outwards * kIn + Vector3::up * kAbove;
  // A ball of radius 0 acts as a ray from 0.05 above the spot to 0.05 below it. If it meets
  // nothing, the normal of the first hit has to do.
  const auto ground = Sweep(btSphereShape(0), {above}, Vector3::up * (-2 * kAbove));
  return ground ? ground->normal : hit.normal;
}

}  // namespace engine
