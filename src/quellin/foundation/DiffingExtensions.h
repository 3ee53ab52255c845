/*
 * Compares two values with a tolerance that the caller may choose. The vector and quaternion
 * overloads pass the epsilon unchanged to the float overload and stop at the first component that
 * differs. Text and byte vectors take no tolerance and are compared exactly.
 */
#pragma once
#include <cmath>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/math/Quaternion.h"
#include "engine/math/Vector.h"

namespace quellin {

inline constexpr double EpsilonDouble = 0.001;
inline constexpr float EpsilonFloat = 0.001f;

// Whether two values lie further apart than the tolerance, in any of their numbers. NaN never does;
// a rotation has two spellings, which differ.

inline bool DiffersFrom(float a, float b, float epsilon = EpsilonFloat) {
  // An epsilon of 0 makes even the smallest difference count. Equal infinities subtract to NaN and
  // so count as the same.
  return std::abs(a - b) > epsilon;
}
inline bool DiffersFrom(double a, double b, double epsilon = EpsilonDouble) {
  return std::abs(a - b) > epsilon;
}
inline bool DiffersFrom(const engine::Vector2& a, const engine::Vector2& b,
                        float epsilon = EpsilonFloat) {
  // The tolerance holds per axis, not for the distance: by default a move of 0.0009 on both axes
  // passes as unchanged, though its length is about 0.0013.
  return DiffersFrom(a.x, b.x, epsilon) || DiffersFrom(a.y, b.y, epsilon);
}
inline bool DiffersFrom(const engine::Vector3& a, const engine::Vector3& b,
                        float epsilon = EpsilonFloat) {
  return DiffersFrom(a.x, b.x, epsilon) || DiffersFrom(a.y, b.y, epsilon) ||
         DiffersFrom(a.z, b.z, epsilon);
}
inline bool DiffersFrom(const engine::Vector4& a, const engine::Vector4& b,
                        float epsilon = EpsilonFloat) {
  return DiffersFrom(a.x, b.x, epsilon) || DiffersFrom(a.y, b.y, epsilon) ||
         DiffersFrom(a.z, b.z, epsilon) || DiffersFrom(a.w, b.w, epsilon);
}
inline bool DiffersFrom(const engine::Quaternion& a, const engine::Quaternion& b,
                        float epsilon = EpsilonFloat) {
  return DiffersFrom(a.x, b.x, epsilon) || DiffersFrom(a.y, b.y, epsilon) ||
         DiffersFrom(a.z, b.z, epsilon) || DiffersFrom(a.w, b.w, epsilon);
}

inline bool DiffersFrom(const std::string& a, const std::string& b) {
  return a != b;
}
inline bool DiffersFrom(const std::vector<std::uint8_t>& a, const std::vector<std::uint8_t>& b) {
  return a != b;
}

}  // namespace quellin
