#pragma once
#include <string>

#include "engine/math/Vector.h"

namespace engine {

/// A rotation. a * b applies b first, in a's frame. A new one is all zero: a value that nobody has
/// set yet, which turns nothing and from which blends go straight to their target.
struct Quaternion {
  float x = 0;
  float y = 0;
  float z = 0;
  float w = 0;

  static const Quaternion identity;

  /// Degrees; turns about z, then x, then y. A positive x looks down, a positive y to the right.
  static Quaternion Euler(float x, float y, float z);
  static Quaternion Euler(const Vector3& degrees) { return Euler(degrees.x, degrees.y, degrees.z); }
  static Quaternion AngleAxis(float degrees, const Vector3& axis);
  /// Turns z to look along `forward` with y as near to `up` as can be. Neither needs length 1;
  /// along zero it is the identity.
  static Quaternion LookRotation(const Vector3& forward, const Vector3& up = Vector3::up);
  /// The shortest turn that takes one direction to another.
  static Quaternion FromTo(const Vector3& from, const Vector3& to);

  friend bool operator==(const Quaternion&, const Quaternion&) = default;
};

inline constexpr Quaternion Quaternion::identity{0, 0, 0, 1};

inline Quaternion operator*(const Quaternion& a, const Quaternion& b) {
  return {
      a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
      a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

/// The vector, turned.
inline Vector3 operator*(const Quaternion& q, const Vector3& v) {
  const Vector3 axis{q.x, q.y, q.z};
  const Vector3 side = 2 * Cross(axis, v);
  return v + q.w * side + Cross(axis, side);
}

/// The opposite turn, of a rotation of length 1.
inline Quaternion Inverse(const Quaternion& q) {
  return {-q.x, -q.y, -q.z, q.w};
}

inline float Dot(const Quaternion& a, const Quaternion& b) {
  return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}

inline bool IsNumber(const Quaternion& q) {
  return IsNumber(Vector3{q.x, q.y, q.z}) && std::isfinite(q.w);
}

/// Length 1; the identity for a rotation of no length.
Quaternion Normalized(const Quaternion& q);

/// The same turn, whatever the signs.
bool Same(const Quaternion& a, const Quaternion& b);

/// Degrees about x, y and z, each in [0, 360); quarter turns read back exactly.
Vector3 EulerAngles(const Quaternion& q);

struct AngleAndAxis {
  float degrees;  // 0 to 360
  Vector3 axis;   // of length 1, also where there is hardly a turn
};
AngleAndAxis ToAngleAxis(const Quaternion& q);

/// Degrees between two rotations, 0 to 180.
float Angle(const Quaternion& a, const Quaternion& b);

/// Normalised linear blend, the short way round.
Quaternion Lerp(const Quaternion& a, const Quaternion& b, float t);
/// Blend at an even speed, the short way round. Unclamped it goes on past the end.
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);
Quaternion SlerpUnclamped(const Quaternion& a, const Quaternion& b, float t);
/// Turns by at most some degrees.
Quaternion RotateTowards(const Quaternion& current, const Quaternion& target, float maxDegrees);

std::string ToText(const Quaternion& q);

}  // namespace engine
