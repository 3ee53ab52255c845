#pragma once
#include <optional>
#include <vector>

#include "engine/json/MathForms.h"
#include "engine/scene/Component.h"

namespace engine {

/// A point that a path goes through, in the space of the path's object.
struct SplineKnot {
  Vector3 position;
  std::optional<Vector3> tangent;  // from here to the curve's next handle; none: a smooth bend
  Vector3 up = Vector3::up;

  friend bool operator==(const SplineKnot&, const SplineKnot&) = default;
};
BOOST_DESCRIBE_STRUCT(SplineKnot, (), (position, tangent, up))

/// A place on a path, in the world.
struct SplinePoint {
  Vector3 position;
  Vector3 tangent;  // of length 1; zero where the path has no direction
  Vector3 up;

  Quaternion Rotation() const { return Quaternion::LookRotation(tangent, up); }
};

/// A smooth path through knots, which goes where its object goes.
class SplineContainer : public Component {
 public:
  std::vector<SplineKnot> knots;
  bool closed = false;  // from the last knot back to the first

  float Length() const;  // metres in the world
  /// At a share of its length, from 0 to 1. Beyond that: the nearer end.
  SplinePoint Evaluate(float share) const;
  /// So many metres from its start: round and round if it is closed, else up to its ends.
  SplinePoint AtDistance(float distance) const;

 private:
  std::size_t Curves() const;
  Vector3 TangentAt(std::size_t knot) const;
  /// In its own space. 1.5 is the middle of the second curve.
  SplinePoint OnCurves(float place) const;
  /// How far it is to each of many places on the curves.
  const std::vector<float>& Distances() const;

  mutable std::vector<float> distances_;
  // What these were measured for.
  mutable std::vector<SplineKnot> measuredKnots_;
  mutable bool measuredClosed_ = false;
  mutable Vector3 measuredScale_;
};
BOOST_DESCRIBE_STRUCT(SplineContainer, (), (knots, closed))

/// Carries its object, such as a camera, along a path.
class DollyCart : public Component {
 public:
  Ref<SplineContainer> path;
  float pathPosition = 0;  // metres
  float speed = 0;         // metres a second

  /// Goes there at once.
  void SetPathPosition(float position);

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(DollyCart, (), (path, pathPosition, speed))

}  // namespace engine
