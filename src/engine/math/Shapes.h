#pragma once
#include <optional>

#include "engine/math/Vector.h"

namespace engine {

/// An upright rectangle; y grows upwards.
struct Rect {
  float x = 0;  // the lower left corner
  float y = 0;
  float width = 0;
  float height = 0;

  Vector2 Min() const { return {x, y}; }
  Vector2 Max() const { return {x + width, y + height}; }
  Vector2 Size() const { return {width, height}; }
  Vector2 Center() const { return {x + width / 2, y + height / 2}; }
  /// The left and lower edges belong to it, the others do not.
  bool Contains(Vector2 point) const {
    return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
  }
  bool Overlaps(const Rect& other) const {
    return other.x < x + width && x < other.x + other.width && other.y < y + height &&
           y < other.y + other.height;
  }

  friend bool operator==(const Rect&, const Rect&) = default;
};

struct Ray {
  Vector3 origin;
  Vector3 direction;

  Vector3 At(float distance) const { return origin + direction * distance; }
};

struct Ray2D {
  Vector2 origin;
  Vector2 direction;

  Vector2 At(float distance) const { return origin + direction * distance; }
};

/// An upright box.
struct Bounds {
  Vector3 center;
  Vector3 extents;  // half its size

  static Bounds Between(const Vector3& min, const Vector3& max) {
    return {(min + max) / 2, (max - min) / 2};
  }

  Vector3 Min() const { return center - extents; }
  Vector3 Max() const { return center + extents; }
  Vector3 Size() const { return extents * 2; }
  bool Contains(const Vector3& point) const;
  bool Intersects(const Bounds& other) const;
  Vector3 ClosestPoint(const Vector3& point) const;
  /// How far along the ray it is entered, 0 from inside; none when it is missed.
  std::optional<float> Hit(const Ray& ray) const;

  /// Grows to hold more.
  void Encapsulate(const Vector3& point);
  void Encapsulate(const Bounds& other);

  friend bool operator==(const Bounds&, const Bounds&) = default;
};

/// All points whose product with the normal is -distance.
struct Plane {
  Vector3 normal;
  float distance = 0;

  static Plane Through(const Vector3& point, const Vector3& normal);

  /// Positive on the side that the normal points to.
  float DistanceTo(const Vector3& point) const { return Dot(normal, point) + distance; }
  /// How far along the ray it is met, negative when that lies behind; none when they are parallel.
  std::optional<float> Hit(const Ray& ray) const;
};

}  // namespace engine
