#pragma once
#include <array>

#include "engine/math/Quaternion.h"

namespace engine {

/// Column after column, as the graphics library takes it. a * b applies b first.
struct Matrix4x4 {
  std::array<float, 16> m{};

  static const Matrix4x4 identity;

  /// Scales, then turns, then moves.
  static Matrix4x4 Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
  /// Projections onto [-1, 1], of a view that looks along -z. The angle is the vertical one.
  static Matrix4x4 Perspective(float degrees, float aspect, float near, float far);
  /// The same for a picture that is so wide and high a metre ahead, and needn't lie in the middle.
  static Matrix4x4 Perspective(float left, float right, float bottom, float top, float near,
                               float far);
  static Matrix4x4 Orthographic(float left, float right, float bottom, float top, float near,
                                float far);

  float& operator()(int row, int column) { return m[column * 4 + row]; }
  float operator()(int row, int column) const { return m[column * 4 + row]; }

  friend bool operator==(const Matrix4x4&, const Matrix4x4&) = default;
};

inline constexpr Matrix4x4 Matrix4x4::identity{{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};

Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b);
Vector4 operator*(const Matrix4x4& m, const Vector4& v);

/// With the translation; without it; with it and the division that a projection needs.
Vector3 TransformPoint(const Matrix4x4& m, const Vector3& point);
Vector3 TransformVector(const Matrix4x4& m, const Vector3& vector);
Vector3 ProjectPoint(const Matrix4x4& m, const Vector3& point);

/// All zero when there is none.
Matrix4x4 Inverse(const Matrix4x4& m);

/// What Place() was given. Of a skewed matrix, the nearest there is. A mirroring one has a negative
/// x scale.
Vector3 PositionOf(const Matrix4x4& m);
Quaternion RotationOf(const Matrix4x4& m);
Vector3 ScaleOf(const Matrix4x4& m);

}  // namespace engine
