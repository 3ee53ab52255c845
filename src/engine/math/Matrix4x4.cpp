/*
 * Builds, multiplies, inverts and takes apart matrices that act on column vectors. Place() puts
 * the turned, scaled axes into the first three columns and the position into the fourth, and
 * PositionOf(), RotationOf() and ScaleOf() read those columns back. Of the three helpers that take
 * a Vector3, only ProjectPoint() uses the bottom row.
 */
#include "engine/math/Matrix4x4.h"

namespace engine {
namespace {

Vector3 Column(const Matrix4x4& m, int column) {
  return {m(0, column), m(1, column), m(2, column)};
}

}  // namespace

// Each column is where the rotation takes one axis, times that axis's scale. The formula expects a
// rotation of length 1; an all-zero one also works and turns nothing, as its products vanish.
Matrix4x4 Matrix4x4::Place(const Vector3& position, const Quaternion& rotation,
                           const Vector3& scale) {
  const auto& [a, b, c, w] = rotation;
  const Vector3 x =
      Vector3{1 - 2 * (b * b + c * c), 2 * (a * b + w * c), 2 * (a * c - w * b)} * scale.x;
  const Vector3 y =
      Vector3{2 * (a * b - w * c), 1 - 2 * (a * a + c * c), 2 * (b * c + w * a)} * scale.y;
  const Vector3 z =
      Vector3{2 * (a * c + w * b), 2 * (b * c - w * a), 1 - 2 * (a * a + b * b)} * scale.z;
  return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0,  //
           position.x, position.y, position.z, 1}};
}

Matrix4x4 Matrix4x4::Perspective(float degrees, float aspect, float near, float far) {
  // The tangent of half the angle is the height of the top edge one unit ahead: 90 degrees give 1.
  const float top = std::tan(degrees * kDegreesToRadians / 2);
  const float right = top * aspect;
  return Perspective(-right, right, -top, top, near, far);
}

Matrix4x4 Matrix4x4::Perspective(float left, float right, float bottom, float top, float near,
                                 float far) {
  Matrix4x4 m;
  m(0, 0) = 2 / (right - left);
  m(1, 1) = 2 / (top - bottom);
  // These two are zero for a centred view. Otherwise they shift by an amount that grows with
  // distance, which the division by w makes even.
  m(0, 2) = (right + left) / (right - left);
  m(1, 2) = (top + bottom) / (top - bottom);
  // With the -1 below, w becomes the distance ahead. For near 1 and far 3 these are -2 and -3: z =
  // -1 gives -1 / 1 = -1, and z = -3 gives 3 / 3 = 1.
  m(2, 2) = (near + far) / (near - far);
  m(2, 3) = 2 * near * far / (near - far);
  m(3, 2) = -1;
  return m;
}

Matrix4x4 Matrix4x4::Orthographic(float left, float right, float bottom, float top, float near,
                                  float far) {
  Matrix4x4 m;
  // Here w stays 1, so distance doesn't change size. From left 0 to right 10, x = 10 gives 10 *
  // 0.2 - 1 = 1.
  m(0, 0) = 2 / (right - left);
  m(1, 1) = 2 / (top - bottom);
  m(2, 2) = 2 / (near - far);
  m(0, 3) = (left + right) / (left - right);
  m(1, 3) = (bottom + top) / (bottom - top);
  m(2, 3) = (near + far) / (near - far);
  m(3, 3) = 1;
  return m;
}

Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b) {
  Matrix4x4 product;
  for (int column = 0; column < 4; ++column) {
    for (int row = 0; row < 4; ++row) {  // the compiler does these four at once
      product(row, column) = a(row, 0) * b(0, column) + a(row, 1) * b(1, column) +
                             a(row, 2) * b(2, column) + a(row, 3) * b(3, column);
    }
  }
  return product;
}

Vector4 operator*(const Matrix4x4& m, const Vector4& v) {
  const auto row = [&](int i) {
    return m(i, 0) * v.x + m(i, 1) * v.y + m(i, 2) * v.z + m(i, 3) * v.w;
  };
  return {row(0), row(1), row(2), row(3)};
}

Vector3 TransformPoint(const Matrix4x4& m, const Vector3& point) {
  return TransformVector(m, point) + PositionOf(m);
}

Vector3 TransformVector(const Matrix4x4& m, const Vector3& vector) {
  return Column(m, 0) * vector.x + Column(m, 1) * vector.y + Column(m, 2) * vector.z;
}

Vector3 ProjectPoint(const Matrix4x4& m, const Vector3& point) {
  const Vector4 v = m * Vector4{point.x, point.y, point.z, 1};
  return Vector3{v.x, v.y, v.z} / v.w;
}

Matrix4x4 Inverse(const Matrix4x4& matrix) {
  // Gauss and Jordan: what turns `rest` into the identity turns the identity into the inverse.
  std::array<std::array<double, 8>, 4> rows{};
  for (int row = 0; row < 4; ++row) {
    for (int column = 0; column < 4; ++column) rows[row][column] = matrix(row, column);
    rows[row][4 + row] = 1;
  }
  for (int i = 0; i < 4; ++i) {
    // Takes the largest entry left in this column, as dividing by a small one would magnify
    // rounding errors. Rows above i are already settled and must not be swapped again.
    const auto pivot = std::max_element(rows.begin() + i, rows.end(), [i](auto& a, auto& b) {
      return std::abs(a[i]) < std::abs(b[i]);
    });
    // No remaining row can supply this column, so there is no inverse.
    if ((*pivot)[i] == 0) return {};
    std::swap(rows[i], *pivot);
    const double scale = rows[i][i];
    for (double& value : rows[i]) value /= scale;
    for (int row = 0; row < 4; ++row) {
      if (row == i) continue;
      // Kept apart because the loop overwrites this very entry when `column` reaches i.
      const double factor = rows[row][i];
      for (int column = 0; column < 8; ++column) rows[row][column] -= factor * rows[i][column];
    }
  }
  Matrix4x4 inverse;
  for (int row = 0; row < 4; ++row) {
    for (int column = 0; column < 4; ++column) {
      inverse(row, column) = static_cast<float>(rows[row][4 + column]);
    }
  }
  return inverse;
}

Vector3 PositionOf(const Matrix4x4& m) {
  return Column(m, 3);
}

// The columns still carry their scale, which LookRotation() normalises away. Column x isn't read;
// a mirroring shows only in ScaleOf().
Quaternion RotationOf(const Matrix4x4& m) {
  return Quaternion::LookRotation(Column(m, 2), Column(m, 1));
}

Vector3 ScaleOf(const Matrix4x4& m) {
  const Vector3 x = Column(m, 0), y = Column(m, 1), z = Column(m, 2);
  // Lengths lose the sign, so the handedness of the axes tells of mirroring. It goes to x
  // whichever axis was mirrored: a scale of (1, -1, 1) reads back as (-1, 1, 1), and RotationOf()
  // gives the half turn that makes up for it.
  const float mirrored = Dot(Cross(x, y), z) < 0 ? -1 : 1;
  return {mirrored * Length(x), Length(y), Length(z)};
}

}  // namespace engine
