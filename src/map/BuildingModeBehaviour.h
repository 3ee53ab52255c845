#pragma once
#include <map>

#include "engine/physics/LayerMask.h"
#include "engine/scene/Types.h"
#include "map/Parcel.h"
#include "map/SubregionPicker.h"

namespace zevrin::map {

/// Lets people choose free plots by tapping on the map, and marks those that are chosen. The cart
/// listens to that, and chooses plots itself when it knows of others.
class BuildingModeBehaviour : public engine::Component, public SubregionPicker {
 public:
  engine::Event<Parcel> OnParcelSelected;
  engine::Event<Parcel> OnParcelDiselected;
  engine::Ref<engine::SceneObject> buildingBoxTemplate;  // the mark, in units of the map's object
  engine::LayerMask groundLayerMask = engine::LayerMask::Of(0);
  bool IsSelectAvailable = true;  // whether taps choose anything

  /// A warning says when that is so already.
  void SelectParcel(const Parcel& parcel, bool sendEvent);
  void DeselectParcel(const Parcel& parcel, bool sendEvent);
  void DeselectAll();  // without events
  /// Whether the very same is: one whose price has changed meanwhile isn't.
  bool IsParcelSelected(const Parcel& parcel) const;

  void OnPointerEnterSubregion(DistrictSubregionBehaviour&) override {}
  void OnPointerMoveSubregion(DistrictSubregionBehaviour&) override {}
  void OnPointerExitSubregion(DistrictSubregionBehaviour&) override {}
  void OnPointerClickSubregion(const engine::Vector3& position,
                               DistrictSubregionBehaviour& subregion) override;

 protected:
  void WhenCreated() override { SubregionPicker::instance = this; }

 private:
  struct Chosen {
    Parcel parcel;
    engine::Ref<engine::SceneObject> box;
  };

  void ToggleParcel(const Parcel& parcel);
  engine::SceneObject* MakeBox(const Parcel& parcel);

  std::map<engine::Vector2Int, Chosen> selectedParcels_;  // by their place on the grid
};
BOOST_DESCRIBE_STRUCT(BuildingModeBehaviour, (),
                      (OnParcelSelected, OnParcelDiselected, buildingBoxTemplate, groundLayerMask,
                       IsSelectAvailable, SelectParcel, DeselectParcel, DeselectAll))

}  // namespace zevrin::map
