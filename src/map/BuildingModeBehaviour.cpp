#include "map/BuildingModeBehaviour.h"

#include <cmath>

#include "engine/core/Console.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/ui/Camera.h"
#include "map/DistrictBehaviour.h"
#include "map/DistrictSubregionBehaviour.h"
#include "map/ZevMapManager.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::map {

using engine::Vector3;

namespace {

engine::Vector2Int PlaceOf(const Parcel& parcel) {
  return {parcel.x, parcel.y};
}

void TellHost(const char* event, const Parcel& parcel) {
  session::ZevWebGLBrige::DispatchEngineCustomEvent(event, WriteJson(engine::ToJson(parcel)));
}

/// The middle of the plot that a place lies on.
Vector3 SnapToPlot(const Vector3& place, const ZevMapManager& map) {
  const float size = map.MAP_SCALE() * ZevMapManager::PARCEL_SIZE;
  const auto middle = [size](float value) { return (std::floor(value / size) + 0.5f) * size; };
  return {middle(place.x), place.y, middle(place.z)};
}

}  // namespace

void BuildingModeBehaviour::OnPointerClickSubregion(const Vector3& position,
                                                    DistrictSubregionBehaviour& subregion) {
  const auto* camera = engine::Camera::Main();
  const auto* map = ZevMapManager::instance();
  if (!IsSelectAvailable || !camera || !map) return;
  const auto ray = camera->ScreenRay({position.x, position.y});
  const auto ground = engine::Physics::Raycast(ray.origin, ray.direction, engine::Physics::kEndless,
                                               groundLayerMask);
  if (!ground) return;
  const auto* parcel = subregion.District()->TryGetParcel(SnapToPlot(ground->point, *map));
  if (parcel && ZevMapManager::IsFree(parcel->status_id)) ToggleParcel(*parcel);
}

void BuildingModeBehaviour::ToggleParcel(const Parcel& parcel) {
  if (selectedParcels_.contains(PlaceOf(parcel))) {
    DeselectParcel(parcel, true);
  } else {
    SelectParcel(parcel, true);
  }
}

void BuildingModeBehaviour::SelectParcel(const Parcel& parcel, bool sendEvent) {
  const auto [chosen, isNew] = selectedParcels_.try_emplace(PlaceOf(parcel));
  if (!isNew) {
    return engine::LogWarning(engine::Format("Parcel {0} was already selected", PlaceOf(parcel)),
                              this);
  }
  chosen->second = {parcel, MakeBox(parcel)};
  TellHost("OnParcelAdded", parcel);
  if (sendEvent) OnParcelSelected.Raise(parcel);
}

void BuildingModeBehaviour::DeselectParcel(const Parcel& parcel, bool sendEvent) {
  const auto chosen = selectedParcels_.find(PlaceOf(parcel));
  if (chosen == selectedParcels_.end()) {
    return engine::LogWarning(engine::Format("Parcel {0} was not selected", PlaceOf(parcel)), this);
  }
  Destroy(chosen->second.box.Get());
  selectedParcels_.erase(chosen);
  TellHost("OnParcelRemoved", parcel);
  if (sendEvent) OnParcelDiselected.Raise(parcel);
}

void BuildingModeBehaviour::DeselectAll() {
  while (!selectedParcels_.empty()) {
    DeselectParcel(Parcel(selectedParcels_.begin()->second.parcel), false);
  }
}

bool BuildingModeBehaviour::IsParcelSelected(const Parcel& parcel) const {
  const auto chosen = selectedParcels_.find(PlaceOf(parcel));
  return chosen != selectedParcels_.end() && chosen->second.parcel == parcel;
}

engine::SceneObject* BuildingModeBehaviour::MakeBox(const Parcel& parcel) {
  const auto* map = ZevMapManager::instance();
  if (!buildingBoxTemplate || !map) return nullptr;
  const auto [x, z] =
      map->ConvertCoordinates(static_cast<float>(parcel.x), static_cast<float>(parcel.y));
  return &Copy(*buildingBoxTemplate, {x, GetTransform().Position().y, z},
               engine::Quaternion::identity, &GetTransform());
}

}  // namespace zevrin::map
