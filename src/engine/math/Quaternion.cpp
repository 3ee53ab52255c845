/*
 * Makes, blends, compares and reads out rotations. A quaternion and its negative are the same
 * turn, so comparisons ignore the sign and blends flip one side to go the short way. An all-zero
 * one counts as not set: Normalized() makes it the identity, and blends that start from it give
 * the target. Much of the work runs in double and is narrowed to float at the end.
 */
#include "engine/math/Quaternion.h"

#include <numbers>

namespace engine {
namespace {

constexpr double kTinyLength = 1e-20;

Quaternion Scaled(const Quaternion& q, double factor) {
  return {static_cast<float>(q.x * factor), static_cast<float>(q.y * factor),
          static_cast<float>(q.z * factor), static_cast<float>(q.w * factor)};
}

double LengthOf(const Quaternion& q) {
  return std::sqrt(double{q.x} * q.x + double{q.y} * q.y + double{q.z} * q.z + double{q.w} * q.w);
}

Quaternion Mixed(const Quaternion& a, double ofA, const Quaternion& b, double ofB) {
  return {static_cast<float>(a.x * ofA + b.x * ofB), static_cast<float>(a.y * ofA + b.y * ofB),
          static_cast<float>(a.z * ofA + b.z * ofB), static_cast<float>(a.w * ofA + b.w * ofB)};
}

/// Into [0, 360), quarter turns without the noise of the way there.
float ReadBack(double radians) {
  double degrees = radians * 180 / std::numbers::pi;
  const double quarter = std::nearbyint(degrees / 90) * 90;
  // The full turn is removed after this: -90 becomes -90 + 360 = 270.
  if (std::abs(degrees - quarter) < 1e-3) degrees = quarter;
  const auto angle = static_cast<float>(degrees - std::floor(degrees / 360) * 360);
  return angle < 360 ? angle : 0;
}

}  // namespace

Quaternion Quaternion::Euler(float x, float y, float z) {
  return AngleAxis(y, Vector3::up) * AngleAxis(x, Vector3::right) * AngleAxis(z, Vector3::forward);
}

Quaternion Quaternion::AngleAxis(float degrees, const Vector3& axis) {
  const double length = Length(axis);
  // An axis this short has no usable direction. Longer ones need not have length 1, as `part`
  // divides by the length.
  if (length < 1e-5) return identity;
  // Quaternions hold half the angle, hence 360: a half turn about y gives (0, 1, 0, 0).
  const double half = degrees * std::numbers::pi / 360;
  const double part = std::sin(half) / length;
  return {static_cast<float>(axis.x * part), static_cast<float>(axis.y * part),
          static_cast<float>(axis.z * part), static_cast<float>(std::cos(half))};
}

Quaternion Quaternion::LookRotation(const Vector3& forward, const Vector3& up) {
  const Vector3 z = Normalized(forward);
  if (z == Vector3::zero) return identity;
  const Vector3 x = Normalized(Cross(up, z));
  // `up` is zero or runs along `forward`, so it can't fix the roll; the shortest turn to z does.
  if (x == Vector3::zero) return FromTo(Vector3::forward, z);
  const Vector3 y = Cross(z, x);

  // The quaternion of the matrix (x y z), built around its largest part.
  if (x.x + y.y + z.z > 0) {
    return Normalized({y.z - z.y, z.x - x.z, x.y - y.x, 1 + x.x + y.y + z.z});
  }
  if (x.x >= y.y && x.x >= z.z) {
    return Normalized({1 + x.x - y.y - z.z, y.x + x.y, z.x + x.z, y.z - z.y});
  }
  if (y.y >= z.z) return Normalized({y.x + x.y, 1 + y.y - x.x - z.z, z.y + y.z, z.x - x.z});
  return Normalized({z.x + x.z, z.y + y.z, 1 + z.z - x.x - y.y, x.y - y.x});
}

Quaternion Quaternion::FromTo(const Vector3& from, const Vector3& to) {
  const Vector3 a = Normalized(from), b = Normalized(to);
  if (a == Vector3::zero || b == Vector3::zero) return identity;
  const float dot = Dot(a, b);
  // The cross product and 1 + dot are the half-angle sine and cosine times a common factor, so
  // normalising is enough. For opposite directions all four parts vanish, which needs the other
  // way below.
  if (dot > -0.999999f) {
    const Vector3 axis = Cross(a, b);
    return Normalized({axis.x, axis.y, axis.z, 1 + dot});
  }
  // Any axis at right angles to `a` will do for a half turn. Up serves unless `a` nearly runs
  // along it, where the cross product would vanish.
  const Vector3 side = Cross(a, std::abs(a.y) < 0.9f ? Vector3::up : Vector3::right);
  return AngleAxis(180, side);
}

Quaternion Normalized(const Quaternion& q) {
  const double length = LengthOf(q);
  return length < kTinyLength ? Quaternion::identity : Scaled(q, 1 / length);
}

// Expects both of length 1, since the dot product grows with length.
bool Same(const Quaternion& a, const Quaternion& b) {
  return std::abs(Dot(a, b)) > 0.999999f;
}

Vector3 EulerAngles(const Quaternion& q) {
  const Quaternion r = Normalized(q);
  // Half angles of a turn about z, x, y appear in the sums and differences of its parts.
  const double minusX = double{r.y} - r.z, minusY = double{r.w} + r.x;
  const double plusX = double{r.y} + r.z, plusY = double{r.w} - r.x;
  const double up = std::hypot(minusX, minusY), down = std::hypot(plusX, plusY);
  double halfDifference = std::atan2(minusX, minusY);
  double halfSum = std::atan2(plusX, plusY);
  // Straight up and down only one of them counts: all turn is y then.
  if (down < 1e-5) halfSum = halfDifference;
  if (up < 1e-5) halfDifference = halfSum;
  // For the identity `up` and `down` are both 1, so x is 2 * 45 - 90 = 0 degrees.
  return {ReadBack(2 * std::atan2(up, down) - std::numbers::pi / 2),
          ReadBack(halfSum + halfDifference), ReadBack(halfSum - halfDifference)};
}

AngleAndAxis ToAngleAxis(const Quaternion& q) {
  const double sine = std::sqrt(double{q.x} * q.x + double{q.y} * q.y + double{q.z} * q.z);
  if (sine < kTinyLength) return {0, Vector3::right};
  const Quaternion axis = Scaled(q, 1 / sine);
  // Using both sine and w keeps small angles precise and needs no length of 1. A negative w gives
  // more than 180 degrees.
  return {static_cast<float>(std::atan2(sine, q.w) * 360 / std::numbers::pi),
          {axis.x, axis.y, axis.z}};
}

float Angle(const Quaternion& a, const Quaternion& b) {
  // The turn that leads from a to b. Opposite signs can make it 350 degrees, which folds to 10.
  const float degrees = ToAngleAxis(Inverse(a) * b).degrees;
  return degrees > 180 ? 360 - degrees : degrees;
}

Quaternion Lerp(const Quaternion& a, const Quaternion& b, float t) {
  // There is nothing to blend from, so the target comes back whole, even at t = 0.
  if (LengthOf(a) < kTinyLength) return Normalized(b);
  t = Clamp01(t);
  return Normalized(Mixed(a, 1.0 - t, b, Dot(a, b) < 0 ? -t : t));
}

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t) {
  return SlerpUnclamped(a, b, Clamp01(t));
}

Quaternion SlerpUnclamped(const Quaternion& a, const Quaternion& b, float t) {
  if (LengthOf(a) < kTinyLength) return Normalized(b);
  const double sign = Dot(a, b) < 0 ? -1 : 1;
  // Half the angle between the turns, which is the angle between the quaternions themselves.
  const double angle = Angle(a, b) * std::numbers::pi / 360;
  // So close together the sine nears zero and can't be divided by; a straight blend is as good
  // there.
  if (angle < 1e-6) return Normalized(Mixed(a, 1.0 - t, b, sign * t));
  const double sine = std::sin(angle);
  // For turns 90 degrees apart, halfway, both weights are sin 22.5 / sin 45, about 0.54.
  return Normalized(
      Mixed(a, std::sin((1.0 - t) * angle) / sine, b, sign * std::sin(t * angle) / sine));
}

Quaternion RotateTowards(const Quaternion& current, const Quaternion& target, float maxDegrees) {
  const float angle = Angle(current, target);
  // Returns the target itself, without rounding, and keeps zero out of the division below. An
  // unset `current` has angle 0 and arrives at once; so does a NaN step.
  if (angle == 0 || !(angle > maxDegrees)) return target;
  return SlerpUnclamped(current, target, maxDegrees / angle);
}

std::string ToText(const Quaternion& q) {
  return ToText(Vector4{q.x, q.y, q.z, q.w});
}

}  // namespace engine
