/*
 * Gives the avatar's own renderer the bones and then the mesh of the chosen renderer.
 */
#include "avatar/SkinnedMeshVariantSelector.h"

#include "avatar/BoneTransfer.h"
#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

void SkinnedMeshVariantSelector::ApplyVariant(int n) {
  const auto index = static_cast<std::size_t>(n);
  if (index >= interchangeableRenderers.size() || !interchangeableRenderers[index]) return;
  const auto& variant = *interchangeableRenderers[index];
  // The mesh's weights refer to bones by index, so without a successful transfer the previous mesh
  // stays.
  if (!TransferBones(*renderer, variant, renderer->rootBone.Get())) return;
  renderer->sharedMesh = variant.sharedMesh;
  // A variant without a mesh is logged with an empty name.
  const std::string mesh = variant.sharedMesh ? variant.sharedMesh->name : "";
  engine::LogInfo("Apply mesh " + mesh + " (Mesh) to " + renderer->Owner().name, renderer.Get());
}

}  // namespace zevrin::avatar
