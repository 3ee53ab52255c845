#pragma once
#include <array>

#include "engine/math/Matrix4x4.h"
#include "engine/math/Shapes.h"

namespace engine {

/// The part of the world that a camera sees: inside of six planes.
class Frustum {
 public:
  /// Of a projection times a view, or of anything else that leads onto [-1, 1].
  explicit Frustum(const Matrix4x4& ontoPicture);

  /// Whether a box may be seen: never wrongly no.
  bool Sees(const Bounds& box) const;

 private:
  std::array<Plane, 6> planes_;
};

}  // namespace engine
