#pragma once
#include <boost/describe/class.hpp>
#include <optional>

#include "engine/math/Matrix4x4.h"
#include "engine/math/Shapes.h"
#include "engine/scene/Listed.h"

namespace engine {

/// While one is enabled, what lies flat on the screen hangs in the world where its object is: a
/// headset shows it there, and hands press it there.
class ScreenBoard : public Listed<ScreenBoard> {
 public:
  float width = 2;  // in its object's units
  /// The body of whoever it hangs before, which alone hides it: his hands reach it. May be none.
  Ref<Transform> body;

  /// None: nobody needs one.
  static const ScreenBoard* Current() { return All().empty() ? nullptr : All().back(); }

  /// From the screen's pixels into the world.
  Matrix4x4 FromScreen() const;
  /// The pixel that a ray meets, from the front or from behind; none if it misses the board.
  std::optional<Vector2> WhereMet(const Ray& ray) const;
};
BOOST_DESCRIBE_STRUCT(ScreenBoard, (), (width, body))

}  // namespace engine
