#pragma once
#include "engine/view/SkinnedMeshRenderer.h"

namespace zevrin::avatar {

/// Hangs a skin on the bones at and below `rootBone` that have the names of those of a reference,
/// for whose bones its mesh was made. Bones that only the reference has, below one that both have,
/// are copied. Answers false, and changes nothing, when there is no root.
bool TransferBones(engine::SkinnedMeshRenderer& targetSkin,
                   const engine::SkinnedMeshRenderer& skinReference, engine::Transform* rootBone);

}  // namespace zevrin::avatar
