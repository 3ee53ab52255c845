/*
 * Registers the components of this module in two groups, split by the object `rest`. The types
 * added before it are for maps, those after it for spaces as well.
 */
#include "map/places/PlacesTypes.h"

#include "engine/scene/ForSpaces.h"
#include "map/places/ColliderPoint.h"
#include "map/places/FloatingPoints.h"
#include "map/places/MapPOIPopUpUI.h"
#include "map/places/ParticleSea.h"
#include "map/places/Portals.h"

namespace zevrin::map::places {

using engine::Types;

void RegisterPlacesTypes() {
  Types::Add<MapPOIPopUpUI>();
  Types::Add<RoomPortal>();
  Types::Add<RoomPortalsCollection>();
  Types::Add<PortalsCreator>();
  Types::Add<SplinePathFolower>();

  // A space's water can have buoys and a sea, too.
  const engine::ForSpaces rest;
  // Order matters from here on: `rest` lasts until the function ends, so a type moved above it
  // would leave the second group.
  Types::Add<ColliderPoint>();
  Types::Add<ColliderPointsInput>();
  Types::Add<FloatingPointsHandler>();
  Types::Add<FloatingPointsUI>();
  Types::Add<WaterPointHelper>();
  Types::Add<ParticleSea>();
  Types::Add<ZevParticleSea>();
}

}  // namespace zevrin::map::places
