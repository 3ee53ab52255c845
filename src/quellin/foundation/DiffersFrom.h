/*
 * Compares two values of one type, numbers by a fixed tolerance, text and bytes exactly. Vectors
 * and quaternions hand their components one by one to the float overload and stop at the first
 * that differs, so small moves on several axes do not add up.
 */
#pragma once
#include <cmath>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/math/Quaternion.h"
#include "engine/math/Vector.h"

namespace quellin {

// Whether a replicated value has changed enough to be sent. Numbers may differ by 0.001; what is no
// number never differs.

inline bool DiffersFrom(float a, float b) {
  // With this bound 1.0 against 1.0005 counts as unchanged and 1.0 against 1.002 as changed.
  return std::abs(a - b) > 0.001f;
}
inline bool DiffersFrom(double a, double b) {
  return std::abs(a - b) > 0.001;
}
inline bool DiffersFrom(const engine::Vector2& a, const engine::Vector2& b) {
  return DiffersFrom(a.x, b.x) || DiffersFrom(a.y, b.y);
}
inline bool DiffersFrom(const engine::Vector3& a, const engine::Vector3& b) {
  return DiffersFrom(a.x, b.x) || DiffersFrom(a.y, b.y) || DiffersFrom(a.z, b.z);
}
inline bool DiffersFrom(const engine::Vector4& a, const engine::Vector4& b) {
  return DiffersFrom(a.x, b.x) || DiffersFrom(a.y, b.y) || DiffersFrom(a.z, b.z) ||
         DiffersFrom(a.w, b.w);
}
// q and -q are the same rotation but count as different, because signs are compared as they stand.
inline bool DiffersFrom(const engine::Quaternion& a, const engine::Quaternion& b) {
  return DiffersFrom(a.x, b.x) || DiffersFrom(a.y, b.y) || DiffersFrom(a.z, b.z) ||
         DiffersFrom(a.w, b.w);
}

inline bool DiffersFrom(const std::string& a, const std::string& b) {
  return a != b;
}
inline bool DiffersFrom(const std::vector<std::uint8_t>& a, const std::vector<std::uint8_t>& b) {
  return a != b;
}

}  // namespace quellin
