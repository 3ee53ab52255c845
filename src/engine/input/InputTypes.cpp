#include "engine/input/InputTypes.h"

#include "engine/input/InputAsset.h"
#include "engine/input/OnScreenControl.h"
#include "engine/input/PlayerInput.h"

namespace engine {

void RegisterInputTypes() {
  Assets::AddLoader(".actions.json", [](const std::filesystem::path& file) -> Asset* {
    return &InputAsset::Make(Assets::ReadJson(file));
  });
  Types::Add<PlayerInput>();
  Types::Add<OnScreenControl>();
}

}  // namespace engine
