/*
 * Registers the input components and a loader that builds an InputAsset from the JSON of its file.
 */
#include "engine/input/InputTypes.h"

#include "engine/input/InputAsset.h"
#include "engine/input/OnScreenControl.h"
#include "engine/input/PlayerInput.h"
#include "engine/scene/ForSpaces.h"

namespace engine {

void RegisterInputTypes() {
  Types::Add<OnScreenControl>();

  // Lives until the function returns, so it covers the loader and PlayerInput, but not
  // OnScreenControl above.
  const ForSpaces rest;
  Assets::AddLoader(".actions.json", [](const std::filesystem::path& file) -> Asset* {
    return &InputAsset::Make(Assets::ReadJson(file));
  });
  Types::Add<PlayerInput>();
}

}  // namespace engine
