#pragma once
#include <string>

#include "engine/math/Vector.h"

namespace quellin {

/// A position that stays exact far from the origin.
struct Vector3d {
  static constexpr double EpsilonSquared = 1e-20;
  static const Vector3d zero, one, forward, back, up, down, left, right;

  double x = 0, y = 0, z = 0;

  double Magnitude() const;
  double SqrMagnitude() const { return x * x + y * y + z * z; }

  /// Of length 1; zero when it is hardly any.
  Vector3d Normalized() const;
  void Normalize() { *this = Normalized(); }

  /// Exact, unlike ==.
  bool Equals(const Vector3d& other) const { return x == other.x && y == other.y && z == other.z; }

  /// Whether every component lies in [-maxRange, maxRange].
  bool IsWithinRange(double maxRange) const;

  /// Throws when a component is too large for a float.
  engine::Vector3 ToCoreVector3() const;

  std::string ToString() const;  // (1.00, 2.00, 3.00)

  friend Vector3d operator+(const Vector3d& a, const Vector3d& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
  }
  friend Vector3d operator-(const Vector3d& a, const Vector3d& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
  }
  friend Vector3d operator-(const Vector3d& v) { return {-v.x, -v.y, -v.z}; }
  friend Vector3d operator*(const Vector3d& v, double f) { return {v.x * f, v.y * f, v.z * f}; }
  friend Vector3d operator*(double f, const Vector3d& v) { return v * f; }
  friend Vector3d operator/(const Vector3d& v, double f) { return {v.x / f, v.y / f, v.z / f}; }

  /// Whether the two lie less than 1e-10 apart.
  friend bool operator==(const Vector3d& a, const Vector3d& b) {
    return (a - b).SqrMagnitude() < EpsilonSquared;
  }
};

inline constexpr Vector3d Vector3d::zero{0, 0, 0};
inline constexpr Vector3d Vector3d::one{1, 1, 1};
inline constexpr Vector3d Vector3d::forward{0, 0, 1};
inline constexpr Vector3d Vector3d::back{0, 0, -1};
inline constexpr Vector3d Vector3d::up{0, 1, 0};
inline constexpr Vector3d Vector3d::down{0, -1, 0};
inline constexpr Vector3d Vector3d::left{-1, 0, 0};
inline constexpr Vector3d Vector3d::right{1, 0, 0};

}  // namespace quellin
