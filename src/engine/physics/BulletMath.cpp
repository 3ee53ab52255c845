/*
 * Carries vectors, rotations and poses to the collision library and back, and brings numbers it
 * couldn't work with into range. Only whole poses are held inside the world's edge; single vectors
 * go over as they are.
 */
#include "engine/physics/BulletMath.h"

#include <LinearMath/btTransform.h>

namespace engine {
namespace {

float Inside(float coordinate) {
  // Written as a negation so that what is not a number, which fails every comparison, ends at the
  // edge too.
  if (!(coordinate > -kEdgeOfTheWorld)) return -kEdgeOfTheWorld;
  return std::min(coordinate, kEdgeOfTheWorld);
}

}  // namespace

btVector3 ToBullet(const Vector3& v) {
  return {v.x, v.y, v.z};
}
btQuaternion ToBullet(const Quaternion& q) {
  return {q.x, q.y, q.z, q.w};
}
btTransform ToBullet(const Pose& pose) {
  const Vector3& at = pose.position;
  return btTransform(ToBullet(pose.rotation), {Inside(at.x), Inside(at.y), Inside(at.z)});
}

Vector3 FromBullet(const btVector3& v) {
  return {v.x(), v.y(), v.z()};
}
Quaternion FromBullet(const btQuaternion& q) {
  return {q.x(), q.y(), q.z(), q.w()};
}
Pose FromBullet(const btTransform& transform) {
  return {FromBullet(transform.getOrigin()), FromBullet(transform.getRotation())};
}

Vector3 Limited(const Vector3& v, float most) {
  constexpr float kMost = 1e12f;
  // Clamped first, since a length is made of squares: those of 1e12 fit into a float, those of
  // 1e20 don't.
  return ClampLength({std::clamp(v.x, -kMost, kMost), std::clamp(v.y, -kMost, kMost),
                      std::clamp(v.z, -kMost, kMost)},
                     most);
}

float AsExtent(float length) {
  constexpr float kThinnest = 0.0005f;
  length = std::abs(length);
  // Zero and what is not a number both become the thinnest.
  return length > kThinnest ? std::min(length, kEdgeOfTheWorld) : kThinnest;
}

}  // namespace engine
