#pragma once
#include <vector>

#include "quellin/sync/QuellinSyncConfig.h"

namespace quellin::sync {

/// The configs that a scene's file names: itself, or through a template or another asset that it
/// names, also one that is to be placed later. Empty for a scene without a file.
std::vector<engine::Ref<QuellinSyncConfig>> ConfigsNamedBy(engine::Scene scene);

}  // namespace quellin::sync
