#pragma once
#include <cmath>
#include <compare>
#include <string>

#include "engine/math/Scalar.h"

// Vectors: left-handed, x right, y up, z forward; angles in degrees. == compares exactly, Same()
// is what "equal" means for places and directions.

namespace engine {

struct Vector2 {
  float x = 0;
  float y = 0;

  static const Vector2 zero, one, up, right;

  friend bool operator==(const Vector2&, const Vector2&) = default;
};

struct Vector3 {
  float x = 0;
  float y = 0;
  float z = 0;

  static const Vector3 zero, one, right, up, forward;

  explicit operator Vector2() const { return {x, y}; }
  friend bool operator==(const Vector3&, const Vector3&) = default;
};

struct Vector4 {
  float x = 0;
  float y = 0;
  float z = 0;
  float w = 0;

  friend bool operator==(const Vector4&, const Vector4&) = default;
};

struct Vector2Int {
  int x = 0;
  int y = 0;

  explicit operator Vector2() const { return {static_cast<float>(x), static_cast<float>(y)}; }
  friend auto operator<=>(const Vector2Int&, const Vector2Int&) = default;
};

struct Vector3Int {
  int x = 0;
  int y = 0;
  int z = 0;

  explicit operator Vector3() const {
    return {static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)};
  }
  friend auto operator<=>(const Vector3Int&, const Vector3Int&) = default;
};

inline constexpr Vector2 Vector2::zero{0, 0};
inline constexpr Vector2 Vector2::one{1, 1};
inline constexpr Vector2 Vector2::up{0, 1};
inline constexpr Vector2 Vector2::right{1, 0};
inline constexpr Vector3 Vector3::zero{0, 0, 0};
inline constexpr Vector3 Vector3::one{1, 1, 1};
inline constexpr Vector3 Vector3::right{1, 0, 0};
inline constexpr Vector3 Vector3::up{0, 1, 0};
inline constexpr Vector3 Vector3::forward{0, 0, 1};

inline Vector2 operator-(Vector2 v) {
  return {-v.x, -v.y};
}
inline Vector2 operator+(Vector2 a, Vector2 b) {
  return {a.x + b.x, a.y + b.y};
}
inline Vector2 operator-(Vector2 a, Vector2 b) {
  return {a.x - b.x, a.y - b.y};
}
inline Vector2 operator*(Vector2 v, float f) {
  return {v.x * f, v.y * f};
}
inline Vector2 operator*(float f, Vector2 v) {
  return v * f;
}
inline Vector2 operator/(Vector2 v, float f) {
  return {v.x / f, v.y / f};
}
inline Vector2& operator+=(Vector2& a, Vector2 b) {
  return a = a + b;
}
inline Vector2& operator-=(Vector2& a, Vector2 b) {
  return a = a - b;
}
inline Vector2& operator*=(Vector2& v, float f) {
  return v = v * f;
}
inline Vector2& operator/=(Vector2& v, float f) {
  return v = v / f;
}

inline Vector3 operator-(const Vector3& v) {
  return {-v.x, -v.y, -v.z};
}
inline Vector3 operator+(const Vector3& a, const Vector3& b) {
  return {a.x + b.x, a.y + b.y, a.z + b.z};
}
inline Vector3 operator-(const Vector3& a, const Vector3& b) {
  return {a.x - b.x, a.y - b.y, a.z - b.z};
}
inline Vector3 operator*(const Vector3& v, float f) {
  return {v.x * f, v.y * f, v.z * f};
}
inline Vector3 operator*(float f, const Vector3& v) {
  return v * f;
}
inline Vector3 operator/(const Vector3& v, float f) {
  return {v.x / f, v.y / f, v.z / f};
}
inline Vector3& operator+=(Vector3& a, const Vector3& b) {
  return a = a + b;
}
inline Vector3& operator-=(Vector3& a, const Vector3& b) {
  return a = a - b;
}
inline Vector3& operator*=(Vector3& v, float f) {
  return v = v * f;
}
inline Vector3& operator/=(Vector3& v, float f) {
  return v = v / f;
}

inline Vector4 operator+(const Vector4& a, const Vector4& b) {
  return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w};
}
inline Vector4 operator-(const Vector4& a, const Vector4& b) {
  return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w};
}
inline Vector4 operator*(const Vector4& v, float f) {
  return {v.x * f, v.y * f, v.z * f, v.w * f};
}

inline Vector2Int operator+(Vector2Int a, Vector2Int b) {
  return {a.x + b.x, a.y + b.y};
}
inline Vector2Int operator-(Vector2Int a, Vector2Int b) {
  return {a.x - b.x, a.y - b.y};
}
inline Vector3Int operator+(Vector3Int a, Vector3Int b) {
  return {a.x + b.x, a.y + b.y, a.z + b.z};
}
inline Vector3Int operator-(Vector3Int a, Vector3Int b) {
  return {a.x - b.x, a.y - b.y, a.z - b.z};
}

inline float Dot(Vector2 a, Vector2 b) {
  return a.x * b.x + a.y * b.y;
}
inline float Dot(const Vector3& a, const Vector3& b) {
  return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline float Dot(const Vector4& a, const Vector4& b) {
  return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}
inline Vector3 Cross(const Vector3& a, const Vector3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

inline float SquaredLength(Vector2 v) {
  return Dot(v, v);
}
inline float SquaredLength(const Vector3& v) {
  return Dot(v, v);
}
inline float Length(Vector2 v) {
  return std::sqrt(Dot(v, v));
}
inline float Length(const Vector3& v) {
  return std::sqrt(Dot(v, v));
}
inline float Distance(Vector2 a, Vector2 b) {
  return Length(a - b);
}
inline float Distance(const Vector3& a, const Vector3& b) {
  return Length(a - b);
}

/// Neither infinite nor NaN.
inline bool IsNumber(const Vector3& v) {
  return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

/// A squared distance below this is none.
inline constexpr float kSameSquared = 1e-5f * 1e-5f;
inline bool Same(Vector2 a, Vector2 b) {
  return SquaredLength(a - b) < kSameSquared;
}
inline bool Same(const Vector3& a, const Vector3& b) {
  return SquaredLength(a - b) < kSameSquared;
}
inline bool Same(const Vector4& a, const Vector4& b) {
  return Dot(a - b, a - b) < kSameSquared;
}

/// Length 1, or zero for a vector up to length 1e-5.
inline Vector2 Normalized(Vector2 v) {
  const float length = Length(v);
  return length > 1e-5f ? v / length : Vector2::zero;
}
inline Vector3 Normalized(const Vector3& v) {
  const float length = Length(v);
  return length > 1e-5f ? v / length : Vector3::zero;
}

/// Component by component.
inline Vector2 Scale(Vector2 a, Vector2 b) {
  return {a.x * b.x, a.y * b.y};
}
inline Vector3 Scale(const Vector3& a, const Vector3& b) {
  return {a.x * b.x, a.y * b.y, a.z * b.z};
}

inline Vector2 LerpUnclamped(Vector2 a, Vector2 b, float t) {
  return a + (b - a) * t;
}
inline Vector3 LerpUnclamped(const Vector3& a, const Vector3& b, float t) {
  return a + (b - a) * t;
}
inline Vector4 LerpUnclamped(const Vector4& a, const Vector4& b, float t) {
  return a + (b - a) * t;
}
inline Vector2 Lerp(Vector2 a, Vector2 b, float t) {
  return LerpUnclamped(a, b, Clamp01(t));
}
inline Vector3 Lerp(const Vector3& a, const Vector3& b, float t) {
  return LerpUnclamped(a, b, Clamp01(t));
}
inline Vector4 Lerp(const Vector4& a, const Vector4& b, float t) {
  return LerpUnclamped(a, b, Clamp01(t));
}

/// The same direction, no longer than `maxLength`.
Vector2 ClampLength(Vector2 v, float maxLength);
Vector3 ClampLength(const Vector3& v, float maxLength);

/// The part of a vector that lies along another; zero when that has no length.
Vector3 Project(const Vector3& v, const Vector3& along);
/// A vector without its part along the normal; unchanged when that has no length.
Vector3 ProjectOnPlane(const Vector3& v, const Vector3& normal);

/// Degrees between two directions, 0 to 180; 0 when one has no length.
float Angle(Vector2 a, Vector2 b);
float Angle(const Vector3& a, const Vector3& b);
/// Counter-clockwise is positive.
float SignedAngle(Vector2 from, Vector2 to);
/// Positive when a turn about the axis leads from one to the other.
float SignedAngle(const Vector3& from, const Vector3& to, const Vector3& axis);

/// One step of at most `maxStep`, which may be infinite. Never passes the target.
Vector2 MoveTowards(Vector2 current, Vector2 target, float maxStep);
Vector3 MoveTowards(const Vector3& current, const Vector3& target, float maxStep);

/// Turns a vector towards another by at most some degrees. It keeps its length.
Vector3 RotateTowards(const Vector3& current, const Vector3& target, float maxDegrees);

/// See SmoothDamp for numbers. The speed limit holds for the whole vector.
Vector2 SmoothDamp(Vector2 current, Vector2 target, Vector2& velocity, float smoothTime,
                   float maxSpeed, float deltaTime);
Vector3 SmoothDamp(const Vector3& current, const Vector3& target, Vector3& velocity,
                   float smoothTime, float maxSpeed, float deltaTime);

/// As log lines show them: "(1.00, 2.00, 3.00)".
std::string ToText(Vector2 v);
std::string ToText(const Vector3& v);
std::string ToText(const Vector4& v);
std::string ToText(Vector2Int v);
std::string ToText(Vector3Int v);

}  // namespace engine
