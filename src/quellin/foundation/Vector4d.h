#pragma once
#include <cmath>

namespace quellin {

/// Four doubles, for smoothing rotations.
struct Vector4d {
  static const Vector4d zero;

  double x = 0, y = 0, z = 0, w = 0;

  friend Vector4d operator-(const Vector4d& a, const Vector4d& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w};
  }
  friend Vector4d operator*(const Vector4d& v, double f) {
    return {v.x * f, v.y * f, v.z * f, v.w * f};
  }
  friend Vector4d operator*(double f, const Vector4d& v) { return v * f; }
  friend Vector4d operator/(const Vector4d& v, double f) {
    return {v.x / f, v.y / f, v.z / f, v.w / f};
  }

  static double Dot(const Vector4d& a, const Vector4d& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
  }
  /// The part of `a` that points along `b`.
  static Vector4d Project(const Vector4d& a, const Vector4d& b) {
    return b * (Dot(a, b) / Dot(b, b));
  }

  double Magnitude() const { return std::sqrt(Dot(*this, *this)); }

  /// Of length 1; zero when it is hardly any.
  Vector4d Normalized() const {
    const double length = Magnitude();
    return length > 1e-5f ? *this / length : Vector4d{};
  }
};

inline constexpr Vector4d Vector4d::zero{};

}  // namespace quellin
