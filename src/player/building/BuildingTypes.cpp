/*
 * Registers the building module's types in one call, with PlaceableObjectsManager alone marked as
 * OnlyLent().
 */
#include "player/building/BuildingTypes.h"

#include "engine/scene/ForSpaces.h"
#include "player/building/PlaceableObjectsManager.h"
#include "player/building/SoundPlayer.h"

namespace zevrin::player::building {

using engine::Types;

void RegisterBuildingTypes() {
  // A local that lives to the end of the function, so it spans all the additions below.
  const engine::ForSpaces all;
  Types::Add<PlaceableObject>();
  Types::Add<AvatarObjectsPlacer>();
  Types::Add<ScriptablePlaceableStorage>();
  Types::Add<ThingsToBuild>();
  Types::Add<PlaceableObjectsManager>().OnlyLent();
  Types::Add<SoundPlayer>();
}

}  // namespace zevrin::player::building
