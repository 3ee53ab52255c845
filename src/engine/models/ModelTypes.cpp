/*
 * Registers ImportedAssets and ModelLoader, the latter while a ForSpaces object is in scope.
 */
#include "engine/models/ModelTypes.h"

#include "engine/models/ModelImporter.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"

namespace engine {

void RegisterModelTypes() {
  Types::Add<ImportedAssets>();

  const ForSpaces rest;
  Types::Add<ModelLoader>();
}

}  // namespace engine
