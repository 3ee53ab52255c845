#pragma once
#include "engine/scene/Mesh.h"
#include "engine/scene/Transform.h"
#include "engine/view/Renderer.h"

namespace engine {

/// Shows a mesh that hangs on bones and moves with them.
class SkinnedMeshRenderer : public Renderer {
 public:
  Ref<Mesh> sharedMesh;
  /// One for each bone that the mesh was made for. What hangs on a missing one stays with this
  /// object.
  std::vector<Ref<Transform>> bones;
  Ref<Transform> rootBone;  // none: its own object

  /// A box around the root that holds the mesh however its bones turn.
  Bounds GetBounds() const override;

 private:
  void Show(SurfaceList& list) const override;
  int AddBones(SurfaceList& list) const;
};
BOOST_DESCRIBE_STRUCT(SkinnedMeshRenderer, (Renderer), (sharedMesh, bones, rootBone))

}  // namespace engine
