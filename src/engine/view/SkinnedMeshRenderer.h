#pragma once
#include "engine/scene/Mesh.h"
#include "engine/scene/Transform.h"
#include "engine/view/BoneStore.h"
#include "engine/view/Renderer.h"

namespace engine {

/// Shows a mesh that hangs on bones and moves with them.
class SkinnedMeshRenderer : public Renderer {
 public:
  /// From farther away, in metres, small bones stay with bigger ones: fingers with their hand.
  static constexpr float kFar = 10;

  Ref<Mesh> sharedMesh;
  /// One for each bone that the mesh was made for. What hangs on a missing one stays with this
  /// object.
  std::vector<Ref<Transform>> bones;
  Ref<Transform> rootBone;  // none: all of them, or its own object

  /// A box that holds the mesh however its bones turn.
  Bounds GetBounds() const override;

 private:
  void Show(SurfaceList& list) const override;
  void PlaceBones(const Vector3& eye) const;

  mutable BoneStore placed_;                      // in its own space
  mutable ObjectId placedFor_;                    // that mesh
  mutable std::optional<std::int64_t> placedAt_;  // that beat
  mutable std::int64_t placedIn_ = -1;            // that picture
};
BOOST_DESCRIBE_STRUCT(SkinnedMeshRenderer, (Renderer), (sharedMesh, bones, rootBone))

}  // namespace engine
