/*
 * Holds the vector operations that are too long for the header. Templates in the unnamed namespace
 * do the work once for all sizes, and the public overloads forward to them. Turning a vector is
 * left to quaternions, and smoothing to StepSpring().
 */
#include "engine/math/Vector.h"

#include <charconv>
#include <initializer_list>

#include "engine/math/Quaternion.h"
#include "engine/math/Spring.h"

namespace engine {
namespace {

template <class Vector>
float AngleBetween(const Vector& a, const Vector& b) {
  // Multiplied as doubles, since the product of two squared lengths can leave the range of a
  // float.
  const double lengths = std::sqrt(double{Dot(a, a)} * Dot(b, b));
  if (lengths < 1e-15) return 0;
  // Rounding can push the cosine just past 1, where acos would give NaN.
  return static_cast<float>(std::acos(std::clamp(Dot(a, b) / lengths, -1.0, 1.0))) *
         kRadiansToDegrees;
}

template <class Vector>
Vector Limited(const Vector& v, float maxLength) {
  const float length = Length(v);
  // For a limit of 0 or more, the division is reached only with a length above 0.
  return length > maxLength ? v * (maxLength / length) : v;
}

// A negative step leads away from the target, unless current is already there.
template <class Vector>
Vector Moved(const Vector& current, const Vector& target, float maxStep) {
  const Vector way = target - current;
  const float distance = Length(way);
  // An infinite speed over no time is a step of NaN, and arrives too.
  if (distance == 0 || !(distance > maxStep)) return target;
  return current + way * (maxStep / distance);
}

template <class Number>
std::string Listed(std::initializer_list<Number> values) {
  std::string text;
  for (const Number value : values) {
    // Room for the longest float: a sign, 39 digits, the point and 2 decimals make 43.
    char digits[64];
    std::to_chars_result end;
    if constexpr (std::is_integral_v<Number>) {
      end = std::to_chars(std::begin(digits), std::end(digits), value);
    } else {
      end = std::to_chars(std::begin(digits), std::end(digits), value, std::chars_format::fixed, 2);
    }
    text += (text.empty() ? "(" : ", ") + std::string(digits, end.ptr);
  }
  return text + ")";
}

}  // namespace

Vector2 ClampLength(Vector2 v, float maxLength) {
  return Limited(v, maxLength);
}
Vector3 ClampLength(const Vector3& v, float maxLength) {
  return Limited(v, maxLength);
}

Vector3 Project(const Vector3& v, const Vector3& along) {
  const float squared = Dot(along, along);
  // Dividing by the squared length lets along have any length: (1, 2, 3) along (0, 5, 0) is 10 /
  // 25 = 0.4 of it, (0, 2, 0).
  return squared > 0 ? along * (Dot(v, along) / squared) : Vector3::zero;
}

Vector3 ProjectOnPlane(const Vector3& v, const Vector3& normal) {
  return v - Project(v, normal);
}

float Angle(Vector2 a, Vector2 b) {
  return AngleBetween(a, b);
}
float Angle(const Vector3& a, const Vector3& b) {
  return AngleBetween(a, b);
}

float SignedAngle(Vector2 from, Vector2 to) {
  const float angle = Angle(from, to);
  // The sign is that of the 2D cross product; at 0, as for opposite directions, the angle stays
  // positive.
  return from.x * to.y - from.y * to.x < 0 ? -angle : angle;
}

float SignedAngle(const Vector3& from, const Vector3& to, const Vector3& axis) {
  const float angle = Angle(from, to);
  // The axis only picks the sign. The size is the full angle between the two, not the one seen
  // along the axis.
  return Dot(axis, Cross(from, to)) < 0 ? -angle : angle;
}

Vector2 MoveTowards(Vector2 current, Vector2 target, float maxStep) {
  return Moved(current, target, maxStep);
}
Vector3 MoveTowards(const Vector3& current, const Vector3& target, float maxStep) {
  return Moved(current, target, maxStep);
}

Vector3 RotateTowards(const Vector3& current, const Vector3& target, float maxDegrees) {
  // Finds the whole turn, cuts it to maxDegrees starting from no turn, and applies what is left.
  // Only a rotation touches the vector, which is why its length stays.
  const auto turn = Quaternion::FromTo(current, target);
  return RotateTowards(Quaternion::identity, turn, maxDegrees) * current;
}

Vector2 SmoothDamp(Vector2 current, Vector2 target, Vector2& velocity, float smoothTime,
                   float maxSpeed, float deltaTime) {
  return StepSpring(current, target, velocity, smoothTime, maxSpeed, deltaTime);
}
Vector3 SmoothDamp(const Vector3& current, const Vector3& target, Vector3& velocity,
                   float smoothTime, float maxSpeed, float deltaTime) {
  return StepSpring(current, target, velocity, smoothTime, maxSpeed, deltaTime);
}

std::string ToText(Vector2 v) {
  return Listed({v.x, v.y});
}
std::string ToText(const Vector3& v) {
  return Listed({v.x, v.y, v.z});
}
std::string ToText(const Vector4& v) {
  return Listed({v.x, v.y, v.z, v.w});
}
std::string ToText(Vector2Int v) {
  return Listed({v.x, v.y});
}
std::string ToText(Vector3Int v) {
  return Listed({v.x, v.y, v.z});
}

}  // namespace engine
