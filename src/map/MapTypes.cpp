#include "map/MapTypes.h"

#include "map/BuildingModeBehaviour.h"
#include "map/DistrictBehaviour.h"
#include "map/DistrictSubregionBehaviour.h"
#include "map/MapDistrictsRequests.h"
#include "map/MapPointBehaviour.h"
#include "map/ZevMapManager.h"

namespace zevrin::map {

using engine::Types;

void RegisterMapTypes() {
  Types::Add<ZevMapManager>();
  Types::Add<BuildingModeBehaviour>();
  Types::Add<DistrictBehaviour>();
  Types::Add<DistrictSubregionBehaviour>();
  Types::Add<MapPointBehaviour>();
  Types::Add<MapDistrictsRequest>();
  Types::Add<MapDistrictsHiddenRequest>();
}

}  // namespace zevrin::map
