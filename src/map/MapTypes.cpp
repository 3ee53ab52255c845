/*
 * Adds the map's component classes to the engine's type registry, in one call that leaves the
 * camera's share to a helper. Most are added bare; ZevMapCamera also gets an order and a property,
 * CameraLerpBehaviour two methods.
 */
#include "map/MapTypes.h"

#include "map/BlockCollisionTest.h"
#include "map/BuildingModeBehaviour.h"
#include "map/CameraLerpBehaviour.h"
#include "map/DistrictBehaviour.h"
#include "map/DistrictSubregionBehaviour.h"
#include "map/HousesNFTHolder.h"
#include "map/MapDistrictsRequests.h"
#include "map/MapOverview.h"
#include "map/MapPointBehaviour.h"
#include "map/PillUIController.h"
#include "map/PlotChoices.h"
#include "map/ZevMapCamera.h"
#include "map/ZevMapManager.h"

namespace zevrin::map {

using engine::Types;

namespace {

// The name is overloaded, so its address alone doesn't say which function is meant. The exact
// pointer type decides: kToggle<float> is the overload that takes a float.
template <class Argument>
constexpr void (CameraLerpBehaviour::*kToggle)(Argument) =
    &CameraLerpBehaviour::ToggleCameraMatrixLerp;

void RegisterCameraTypes() {
  // Setting the property goes through ChangeZoomLevel(), so it is clamped and reported like other
  // changes of level.
  Types::Add<ZevMapCamera>()
      .Order(100)  // it looks for the ground, which must be there by then
      .Property<&ZevMapCamera::GetZoomLevel, &ZevMapCamera::ChangeZoomLevel>("zoomLevel");
  Types::Add<MapOverview>();
  Types::Add<MapInputBlocker>();
  Types::Add<ZevCompass>();
  Types::Add<CameraLerpBehaviour>()
      .Method<kToggle<float>>("ToggleCameraMatrixLerp")
      .Method<kToggle<engine::Camera*>>("ToggleCameraMatrixLerp");
}

}  // namespace

// A component that is added to the module needs its own line here.
void RegisterMapTypes() {
  Types::Add<ZevMapManager>();
  Types::Add<BuildingModeBehaviour>();
  Types::Add<BuildingBoxBehaviour>();
  Types::Add<PillUIController>();
  Types::Add<PlotChoices>();
  Types::Add<DistrictBehaviour>();
  Types::Add<DistrictSubregionBehaviour>();
  Types::Add<BasePointBehaviour>();
  Types::Add<MapPointBehaviour>();
  Types::Add<MapDistrictsRequest>();
  Types::Add<MapDistrictsHiddenRequest>();
  Types::Add<HousesNFTHolder>();
  Types::Add<GetHousesApiRequest>();
  Types::Add<GetAvailableHousesRequest>();
  Types::Add<PlaceHousesApiRequest>();
  Types::Add<ZevHouseGroundApiRequest>();
  Types::Add<MapParcelsApiRequests>();
  Types::Add<ZevMapCollider>();
  Types::Add<BlockCollisionTest>();
  RegisterCameraTypes();
}

}  // namespace zevrin::map
