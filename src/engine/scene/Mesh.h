#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/scene/Asset.h"

namespace engine {

/// A surface of triangles, to be seen and to be touched.
class Mesh : public Asset {
 public:
  std::vector<Vector3> vertices;
  /// Three vertices each, by their places in the list. Seen from its front, a triangle goes
  /// clockwise.
  std::vector<int> triangles;
};
BOOST_DESCRIBE_STRUCT(Mesh, (), (vertices, triangles))

}  // namespace engine
