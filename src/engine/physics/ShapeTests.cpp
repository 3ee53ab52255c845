/*
 * Answers how two Bullet shapes lie to each other by running Bullet's pairwise convex algorithms
 * directly on them. Sweep(), Gap() and Overlap() hand two convex shapes straight to a convex
 * helper. A shape that is not convex is taken for a scaled triangle mesh: its triangles near the
 * other shape, or along its way, go one by one through the same helper, and the nearest answer is
 * kept. Triangles are looked up in the unscaled space of the mesh and handed on scaled, so that
 * the target's transform alone places them. No state outlives a call.
 */
#include "engine/physics/ShapeTests.h"

#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btContinuousConvexCollision.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btMinkowskiPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>

#include "engine/physics/BulletMath.h"

namespace engine {
namespace {

using Surface = btScaledBvhTriangleMeshShape;

// The cast is unchecked, so callers ask isConvex() first.
const btConvexShape& AsConvex(const btCollisionShape& shape) {
  return static_cast<const btConvexShape&>(shape);
}

std::optional<ShapeHit> SweepConvex(const btConvexShape& moving, const btTransform& from,
                                    const btVector3& way, const btConvexShape& target,
                                    const btTransform& at) {
  btVoronoiSimplexSolver simplex;
  btMinkowskiPenetrationDepthSolver depth;
  btContinuousConvexCollision sweep(&moving, &target, &simplex, &depth);
  btConvexCast::CastResult result;
  const btTransform to(from.getBasis(), from.getOrigin() + way);
  // The fraction is a share of the way, so above 1 the touch lies past its end.
  if (!sweep.calcTimeOfImpact(from, to, at, at, result) || result.m_fraction > 1) return {};
  Vector3 normal = Normalized(FromBullet(result.m_normal));
  // Both vectors have length 1, so this is the cosine between them: -1 is head-on and 0 is a
  // graze. The limit of 0.002 drops ways within about 0.1 degrees of the surface.
  const float steepness = Dot(normal, Normalized(FromBullet(way)));
  constexpr float kBrushing = 0.002f;  // along a surface, not into it
  if (std::abs(steepness) < kBrushing) return {};
  if (steepness > 0) normal = -normal;  // a triangle has no thickness, so its sides get confused
  // A fraction of 0.25 on a way 8 long gives a distance of 2.
  return ShapeHit{FromBullet(result.m_hitPoint), normal, result.m_fraction * way.length()};
}

std::optional<ShapeHit> GapToConvex(const btConvexShape& shape, const btTransform& from,
                                    const btConvexShape& target, const btTransform& at,
                                    float reach) {
  btVoronoiSimplexSolver simplex;
  btMinkowskiPenetrationDepthSolver depth;
  // The target has to be the second shape, since the collector reports the point and the normal on
  // that one, which is where ShapeHit wants them.
  btGjkPairDetector detector(&shape, &target, &simplex, &depth);
  btGjkPairDetector::ClosestPointInput input;
  input.m_transformA = from;
  input.m_transformB = at;
  btPointCollector closest;
  detector.getClosestPoints(input, closest, nullptr);
  // Shapes that overlap have a negative distance, which passes this test and is returned as their
  // depth.
  if (!closest.m_hasResult || closest.m_distance > reach) return {};
  return ShapeHit{FromBullet(closest.m_pointInWorld), FromBullet(closest.m_normalOnBInWorld),
                  closest.m_distance};
}

bool OverlapConvex(const btConvexShape& a, const btTransform& atA, const btConvexShape& b,
                   const btTransform& atB) {
  // The cores of the shapes, without their rounding, are either apart by so much or overlap.
  btGjkEpaSolver2::sResults result;
  if (!btGjkEpaSolver2::Distance(&a, atA, &b, atB, atB.getOrigin() - atA.getOrigin(), result)) {
    return true;
  }
  const btScalar apart = result.witnesses[0].distance(result.witnesses[1]);
  // Adding the margins puts the rounding back. The core of a sphere is its middle and its margin
  // is its radius, so two spheres of radius 0.5 with their middles 0.9 apart overlap, as 0.9 <= 1.
  // Mere touching counts too.
  return apart <= a.getMargin() + b.getMargin();
}

// Hands out the triangles of a mesh that lie in a box of the mesh's own space.
template <class Visit>
class Triangles : public btTriangleCallback {
 public:
  Triangles(const Surface& surface, Visit visit)
      : scale_(surface.getLocalScaling()), visit_(visit) {}

  void processTriangle(btVector3* corners, int, int) override {
    // The corners come as the inner mesh stores them, without the scale. The triangle lives only
    // for this call, so a visitor must copy what it wants to keep.
    btTriangleShape triangle(corners[0] * scale_, corners[1] * scale_, corners[2] * scale_);
    // Bullet's default margin would thicken the triangle and make hits come too early.
    triangle.setMargin(0);
    visit_(triangle);
  }

 private:
  const btVector3 scale_;
  Visit visit_;
};

struct Box {
  btVector3 min, max;
};

// Sorts the corners anew after the division, because a negative scale swaps them: with -0.5 the
// range 1 to 3 turns into -2 to -6, and the box has to run from -6 to -2.
Box Unscaled(const btVector3& a, const btVector3& b, const Surface& surface) {
  Box box{a / surface.getLocalScaling(), a / surface.getLocalScaling()};
  box.min.setMin(b / surface.getLocalScaling());
  box.max.setMax(b / surface.getLocalScaling());
  return box;
}

// Those near a shape.
template <class Visit>
void EachTriangleNear(const btConvexShape& shape, const btTransform& from, float reach,
                      const Surface& surface, const btTransform& at, Visit visit) {
  btVector3 min, max;
  // The box is taken in the space of the mesh and then grown by the reach on each side, or
  // triangles beside the shape but within reach would be passed over. It is only a first choice;
  // the visitor still has to measure each triangle.
  shape.getAabb(at.inverseTimes(from), min, max);
  const btVector3 margin(reach, reach, reach);
  const Box box = Unscaled(min - margin, max + margin, surface);
  Triangles triangles(surface, visit);
  surface.getChildShape()->processAllTriangles(&triangles, box.min, box.max);
}

// Those on the way of a shape.
template <class Visit>
void EachTriangleAlong(const btConvexShape& shape, const btTransform& from, const btVector3& way,
                       const Surface& surface, const btTransform& at, Visit visit) {
  const btTransform start = at.inverseTimes(from);
  // The way is a direction, so it is turned into the mesh's space but not moved. The transpose of
  // a rotation is its inverse.
  const btVector3 end = start.getOrigin() + at.getBasis().transpose() * way;
  btVector3 min, max;
  // The box is taken about the origin, with the turn alone, because the cast below adds it to the
  // start and the end itself.
  shape.getAabb(btTransform(start.getBasis()), min, max);
  const Box box = Unscaled(min, max, surface);
  Triangles triangles(surface, visit);
  // The library asks for a changeable shape and changes nothing.
  const_cast<btBvhTriangleMeshShape*>(surface.getChildShape())
      ->performConvexcast(&triangles, start.getOrigin() / surface.getLocalScaling(),
                          end / surface.getLocalScaling(), box.min, box.max);
}

// An odd number of negative factors mirrors the mesh and so flips the normals worked out from its
// corners. (-0.5, 1, 0.5) is mirrored; (-1, 1, -1) is only a half turn.
bool IsMirrored(const Surface& surface) {
  const btVector3& scale = surface.getLocalScaling();
  return scale.x() * scale.y() * scale.z() < 0;
}

}  // namespace

std::optional<ShapeHit> Sweep(const btConvexShape& moving, const btTransform& from,
                              const Vector3& way, const btCollisionShape& target,
                              const btTransform& at) {
  const btVector3 wayThere = ToBullet(way);
  if (target.isConvex()) return SweepConvex(moving, from, wayThere, AsConvex(target), at);

  const auto& surface = static_cast<const Surface&>(target);
  const float front = IsMirrored(surface) ? -1.f : 1.f;
  // The triangles' normals are in the target's space, so the way is turned there to be compared
  // with them.
  const btVector3 localWay = at.getBasis().transpose() * wayThere;
  std::optional<ShapeHit> nearest;
  EachTriangleAlong(moving, from, wayThere, surface, at, [&](const btTriangleShape& triangle) {
    btVector3 normal;
    triangle.calcNormal(normal);
    // Only a way against the front goes on: down onto a normal that points up gives -1, from below
    // it gives 1. The test is negated so that NaN, which compares as false, is dropped as well.
    if (!(normal.dot(localWay) * front < 0)) return;
    auto hit = SweepConvex(moving, from, wayThere, triangle, at);
    if (!hit || (nearest && hit->distance >= nearest->distance)) return;
    // A ray meets faces, also where it just comes by an edge between two of them.
    if (moving.getMargin() == 0) hit->normal = FromBullet(at.getBasis() * normal * front);
    nearest = hit;
  });
  return nearest;
}

std::optional<ShapeHit> Gap(const btConvexShape& shape, const btTransform& from,
                            const btCollisionShape& target, const btTransform& at, float reach) {
  if (target.isConvex()) return GapToConvex(shape, from, AsConvex(target), at, reach);

  std::optional<ShapeHit> nearest;
  // Unlike in Sweep(), both sides of a triangle count here.
  EachTriangleNear(shape, from, reach, static_cast<const Surface&>(target), at,
                   [&](const btTriangleShape& triangle) {
                     const auto gap = GapToConvex(shape, from, triangle, at, reach);
                     if (gap && (!nearest || gap->distance < nearest->distance)) nearest = gap;
                   });
  return nearest;
}

bool Overlap(const btCollisionShape& a, const btTransform& atA, const btCollisionShape& b,
             const btTransform& atB) {
  // Swaps the two if only the second is convex, so that below this line a mesh can only be b. The
  // swapped call passes this test, so it goes no deeper than once.
  if (!a.isConvex()) return b.isConvex() && Overlap(b, atB, a, atA);
  if (b.isConvex()) return OverlapConvex(AsConvex(a), atA, AsConvex(b), atB);

  bool any = false;
  EachTriangleNear(AsConvex(a), atA, 0, static_cast<const Surface&>(b), atB,
                   [&](const btTriangleShape& triangle) {
                     // The walk over the triangles has no early end, so once one overlaps the rest
                     // skip the costly test.
                     any = any || OverlapConvex(AsConvex(a), atA, triangle, atB);
                   });
  return any;
}

}  // namespace engine
