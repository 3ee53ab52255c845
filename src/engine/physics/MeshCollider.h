#pragma once
#include "engine/physics/Collider.h"
#include "engine/scene/Mesh.h"

namespace engine {

/// The surface of a mesh: casts meet the fronts of its triangles. As part of a body that is pushed
/// around it counts as its hull, without hollows.
class MeshCollider : public Collider {
 public:
  const Ref<Mesh>& GetMesh() const { return mesh_; }
  /// Also to be called after the mesh itself has changed.
  void SetMesh(Ref<Mesh> mesh);

 protected:
  std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale, bool convex) const override;

 private:
  Ref<Mesh> mesh_;
};

}  // namespace engine
