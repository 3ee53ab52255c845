/*
 * Adds the wardrobe's asset and component types to the registry one after another, the later ones
 * while a ForSpaces object exists.
 */
#include "avatar/wardrobe/WardrobeTypes.h"

#include "avatar/wardrobe/AvatarCards.h"
#include "avatar/wardrobe/ClothesPreview.h"
#include "avatar/wardrobe/WardrobeLaunch.h"
#include "avatar/wardrobe/WardrobeTabs.h"
#include "engine/scene/ForSpaces.h"

namespace zevrin::avatar::wardrobe {

using engine::Types;

void RegisterWardrobeTypes() {
  Types::Add<WardrobeStateSaver>();
  Types::Add<WardrobeCheckLauncher>();

  Types::Add<OutfitCollectionConfig>();
  Types::Add<ScreenImageCreator>();
  Types::Add<AvatarClothesSwitchAndScreen>();

  // It lives until the function ends, so the order counts: types added below are added during its
  // life, those above are not.
  const engine::ForSpaces rest;
  Types::Add<WardrobeButtonsCollectionSetup>();
  Types::Add<WardrobeRandomize>();
  Types::Add<WardrobeIconsReplacer>();
  Types::Add<WardrobeUI>();
  Types::Add<AvatarPortrait>();
  Types::Add<AvatarPrefab>();
  Types::Add<AvatartPrefabsHandler>().Method<&AvatartPrefabsHandler::SetPrefabActive>(
      "SetPrefabActive", {"enabledController"}, {nullptr});
}

}  // namespace zevrin::avatar::wardrobe
