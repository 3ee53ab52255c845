#pragma once
#include "engine/scene/Mesh.h"

namespace engine {

/// Meshes as the graphics library has them.
class GpuMeshes {
 public:
  /// Corners of triangles, by their places in the mesh's list.
  struct Range {
    int first, end;
  };
  /// Chooses a mesh to be drawn, and tells which corners one of its parts has.
  static Range Bind(const Mesh& mesh, std::size_t part);

  /// Gives back those whose meshes have gone.
  static void Tidy();
};

}  // namespace engine
