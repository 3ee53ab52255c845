#include "engine/scene/Mesh.h"

namespace engine {

const Bounds& Mesh::GetBounds() const {
  if (std::exchange(boundsAt_, changes_) != changes_) {
    bounds_ = vertices.empty() ? Bounds{} : Bounds{vertices.front(), {}};
    for (const Vector3& vertex : vertices) bounds_.Encapsulate(vertex);
  }
  return bounds_;
}

}  // namespace engine
