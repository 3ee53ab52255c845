/*
 * Replaces the copy it spawned last with one of the chosen template, or keeps it if that place is
 * empty.
 */
#include "avatar/PrefabVariantSelector.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

void PrefabVariantSelector::ApplyVariant(int n) {
  const auto index = static_cast<std::size_t>(n);
  if (index >= prefabsList.size() || !prefabsList[index]) return;
  auto& copy = Copy(*prefabsList[index], &GetTransform());
  Destroy(spawned_.Get());
  spawned_ = &copy;
}

}  // namespace zevrin::avatar
