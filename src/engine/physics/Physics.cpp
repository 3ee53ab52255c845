/*
 * Answers casts and overlaps with shapes made for a single question, and passes the settings of
 * the world on to PhysicsWorld. The public queries build a Probe and give it to Cast or
 * FindOverlaps. These get colliders from PhysicsWorld, drop those that IsSought refuses and test
 * the rest against the probe. Cast sorts its hits by distance, which the single casts rely on, as
 * First just takes the front one. A position that is no number gives an empty result.
 */
#include "engine/physics/Physics.h"

#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>

#include <algorithm>

#include "engine/physics/BulletMath.h"
#include "engine/physics/LocalPhysics.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/ShapeTests.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

// A shape of its own somewhere in the world.
template <class Shape>
struct Probe {
  Shape shape;
  Pose pose;
};

// A negative radius or a NaN fails the comparison and becomes 0; an infinite one ends at the edge
// of the world.
float AsRadius(float radius) {
  return radius > 0 ? std::min(radius, kEdgeOfTheWorld) : 0;
}

Probe<btSphereShape> Ball(const Vector3& center, float radius) {
  return {btSphereShape(AsRadius(radius)), {center}};
}

// Bullet's capsule stands along y, and its height is the distance between the middles of the half
// balls. So it is put halfway between a and b and turned from up to the line between them: a at
// height 1 and b at height 3 give a height of 2 around height 2.
Probe<btCapsuleShape> Capsule(const Vector3& a, const Vector3& b, float radius) {
  const float between = std::min(Distance(a, b), kEdgeOfTheWorld);
  return {btCapsuleShape(AsRadius(radius), between),
          {(a + b) / 2, Quaternion::FromTo(Vector3::up, b - a)}};
}

Probe<btBoxShape> BoxShape(const Vector3& center, const Vector3& half, const Quaternion& rotation) {
  const btVector3 extents(AsExtent(half.x), AsExtent(half.y), AsExtent(half.z));
  return {btBoxShape(extents), {center, Normalized(rotation)}};
}

// The scene counts as well as layer and trigger: a collider is found only if it shares its physics
// with the active scene.
bool IsSought(const Collider& collider, const Sought& sought) {
  return sought.layers.Has(collider.Owner().layer) &&
         (sought.triggers == Triggers::Included || !collider.IsTrigger()) &&
         SharesPhysicsWithActiveScene(collider.Owner());
}

template <class Shape>
std::vector<CastHit> Cast(const Probe<Shape>& probe, const Vector3& direction, float length,
                          const Sought& sought) {
  std::vector<CastHit> hits;
  // The default length is infinite and would make the way useless for calculation, so it is cut to
  // four times kEdgeOfTheWorld.
  const Vector3 way = Normalized(direction) * std::min(length, 4 * kEdgeOfTheWorld);
  // Written as a negation so that a length that is NaN is turned away too.
  if (!(length > 0) || !IsNumber(probe.pose.position) || SquaredLength(way) == 0) return hits;

  const btTransform from = ToBullet(probe.pose);
  // EachAlong supplies the candidates; whether and where the probe meets one is decided by Sweep.
  PhysicsWorld::Get().EachAlong(
      probe.shape, from, way,
      [&](Collider& collider, const btCollisionShape& shape, const btTransform& at) {
        if (!IsSought(collider, sought)) return;
        const auto hit = Sweep(probe.shape, from, way, shape, at);
        if (!hit) return;
        // A hit in the first millimetre may be something that the probe already stands in, which
        // must not count. Gap decides that, with the same millimetre as tolerance; hits further on
        // don't need the test.
        constexpr float kHair = 0.001f;
        const bool isAtStart = hit->distance < kHair;
        if (isAtStart && Gap(probe.shape, from, shape, at, -kHair)) return;
        hits.push_back({hit->point, hit->normal, hit->distance, &collider});
      });
  // Colliders come in the order of the search, not of the way. Hits at the same distance keep the
  // order in which they were found.
  std::ranges::stable_sort(hits, {}, &CastHit::distance);
  return hits;
}

std::optional<CastHit> First(const std::vector<CastHit>& hits) {
  return hits.empty() ? std::nullopt : std::optional(hits.front());
}

template <class Shape>
std::vector<Collider*> FindOverlaps(const Probe<Shape>& probe, const Sought& sought) {
  std::vector<Collider*> found;
  if (!IsNumber(probe.pose.position)) return found;
  const btTransform from = ToBullet(probe.pose);
  // The box around the probe only narrows the search. A collider inside that box can still miss
  // the shape, hence the test with Overlap.
  btVector3 min, max;
  probe.shape.getAabb(from, min, max);
  PhysicsWorld::Get().EachNear(
      Bounds::Between(FromBullet(min), FromBullet(max)),
      [&](Collider& collider, const btCollisionShape& shape, const btTransform& at) {
        if (IsSought(collider, sought) && Overlap(probe.shape, from, shape, at)) {
          found.push_back(&collider);
        }
      });
  // Makes the result independent of the order in which the world was searched.
  std::ranges::sort(found, {}, &Collider::Number);
  return found;
}

}  // namespace

Vector3 Physics::Gravity() {
  return PhysicsWorld::Get().gravity;
}
void Physics::SetGravity(const Vector3& gravity) {
  constexpr float kMost = 1000;
  // A gravity that is no number is ignored and the old one stays; a huge one is limited to kMost.
  if (IsNumber(gravity)) PhysicsWorld::Get().gravity = Limited(gravity, kMost);
}

LayerMask Physics::LayersCollidingWith(int layer) {
  return PhysicsWorld::Get().LayersCollidingWith(layer);
}
void Physics::SetLayersCollide(int a, int b, bool collide) {
  PhysicsWorld::Get().SetLayersCollide(a, b, collide);
}

bool Physics::IsRunning() {
  return PhysicsWorld::Get().isRunning;
}
// Only sets the flag. The fixed step of the frame reads it before it moves the world on, while
// casts and overlaps here don't look at it.
void Physics::SetRunning(bool running) {
  PhysicsWorld::Get().isRunning = running;
}

std::optional<CastHit> Physics::Raycast(const Vector3& origin, const Vector3& direction,
                                        float length, const Sought& sought) {
  // Collects and sorts all hits before it takes one, so it is no cheaper than RaycastAll.
  return First(RaycastAll(origin, direction, length, sought));
}

std::vector<CastHit> Physics::RaycastAll(const Vector3& origin, const Vector3& direction,
                                         float length, const Sought& sought) {
  // A ray is a ball with radius 0, so it takes the same path as the other casts.
  return Cast(Ball(origin, 0), direction, length, sought);
}

std::optional<CastHit> Physics::SphereCast(const Vector3& center, float radius,
                                           const Vector3& direction, float length,
                                           const Sought& sought) {
  return First(Cast(Ball(center, radius), direction, length, sought));
}

std::optional<CastHit> Physics::CapsuleCast(const Vector3& a, const Vector3& b, float radius,
                                            const Vector3& direction, float length,
                                            const Sought& sought) {
  return First(Cast(Capsule(a, b, radius), direction, length, sought));
}

// The box keeps its rotation all along the way; only its place changes.
std::optional<CastHit> Physics::BoxCast(const Vector3& center, const Vector3& halfSize,
                                        const Quaternion& rotation, const Vector3& direction,
                                        float length, const Sought& sought) {
  return First(Cast(BoxShape(center, halfSize, rotation), direction, length, sought));
}

// The overlap queries give plain pointers. Unlike the Ref in a CastHit these don't show when a
// collider has been destroyed, so use them at once rather than keep them.
std::vector<Collider*> Physics::OverlapSphere(const Vector3& center, float radius,
                                              const Sought& sought) {
  return FindOverlaps(Ball(center, radius), sought);
}

std::vector<Collider*> Physics::OverlapCapsule(const Vector3& a, const Vector3& b, float radius,
                                               const Sought& sought) {
  return FindOverlaps(Capsule(a, b, radius), sought);
}

std::vector<Collider*> Physics::OverlapBox(const Vector3& center, const Vector3& halfSize,
                                           const Quaternion& rotation, const Sought& sought) {
  return FindOverlaps(BoxShape(center, halfSize, rotation), sought);
}

}  // namespace engine
