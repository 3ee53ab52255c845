#pragma once
#include "engine/physics/Pose.h"

class btQuaternion;
class btTransform;
class btVector3;

// Between our numbers and those of the collision library. Inside this module only.

namespace engine {

/// Nothing lies farther out than this on any axis, in metres.
inline constexpr float kEdgeOfTheWorld = 1e6f;

btVector3 ToBullet(const Vector3& v);
btQuaternion ToBullet(const Quaternion& q);
/// Brought inside the edge of the world.
btTransform ToBullet(const Pose& pose);

Vector3 FromBullet(const btVector3& v);
Quaternion FromBullet(const btQuaternion& q);
Pose FromBullet(const btTransform& transform);

/// The same direction, no longer than `most`: also for vectors whose length is beyond all numbers.
Vector3 Limited(const Vector3& v, float most = 1e12f);

/// A length that a shape can have, whatever was asked for.
float AsExtent(float length);

}  // namespace engine
