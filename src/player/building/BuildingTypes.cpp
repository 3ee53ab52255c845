#include "player/building/BuildingTypes.h"

#include "player/building/PlaceableObjectsManager.h"
#include "player/building/SoundPlayer.h"

namespace zevrin::player::building {

using engine::Types;

void RegisterBuildingTypes() {
  Types::Add<PlaceableObject>();
  Types::Add<AvatarObjectsPlacer>();
  Types::Add<ScriptablePlaceableStorage>();
  Types::Add<PlaceableObjectsManager>();
  Types::Add<SoundPlayer>();
}

}  // namespace zevrin::player::building
