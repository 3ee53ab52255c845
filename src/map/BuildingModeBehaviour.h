#pragma once
#include <map>
#include <optional>
#include <set>

#include "engine/physics/LayerMask.h"
#include "engine/scene/Types.h"
#include "engine/ui/Camera.h"
#include "map/BuildingBoxBehaviour.h"
#include "map/HouseRequests.h"
#include "map/Parcel.h"
#include "map/PlotMarks.h"
#include "map/SubregionPicker.h"

namespace zevrin::map {

class DistrictBehaviour;

/// Lets people choose free plots by tapping on the map, and marks those that are chosen. The cart
/// listens to that, and chooses plots itself when it knows of others.
///
/// In placing mode nothing is chosen: a house stays in the middle of the screen instead, until the
/// person builds it on plots of his own. That half is in BuildingModeHouses.cpp.
class BuildingModeBehaviour : public engine::Component, public SubregionPicker {
 public:
  inline static engine::Ref<BuildingModeBehaviour> instance;

  engine::LayerMask groundLayerMask = engine::LayerMask::Of(0);
  float maxRaycastHeight = 500;   // how far below this object ground may be
  bool IsSelectAvailable = true;  // whether taps choose anything
  float longTouchTime = 0.5f;     // seconds after which a finger that stays counts as a tap
  engine::Color buildingAllowedColor{0, 1, 0, 1};
  engine::Color houseBuildingAllowedColor{0, 1, 0, 1};
  engine::Color buildingRestrictedColor{1, 0, 0, 1};

  /// The width of a plot in the world.
  static float GridScale();
  static DistrictBehaviour* GetDistrictBehaviour(int id);
  /// The middle of the plot that was last aimed at; the plot under the mouse or the house.
  const engine::Vector3& TargetedGridPoint() const { return targetedGridPoint_; }
  const Parcel& TargetedParcelData() const { return highlightedParcelData_; }

  void DeactivateBuildingInput() { deactivated_ = true; }
  void ActivateBuildingInput() { deactivated_ = false; }

  // Choosing

  engine::Event<Parcel> OnParcelSelected;
  engine::Event<Parcel> OnParcelDiselected;
  engine::Ref<BuildingBoxBehaviour> buildingBoxTemplate;  // the mark, in units of the map's object

  /// A warning says when that is so already.
  void SelectParcel(const Parcel& parcel, bool sendEvent);
  void DeselectParcel(const Parcel& parcel, bool sendEvent);
  void ToggleParcel(const Parcel& parcel);
  void DeselectAll();  // without events
  /// Whether the very same is: one whose price has changed meanwhile isn't.
  bool IsParcelSelected(const Parcel& parcel) const;
  bool IsSelected(const Parcel& parcel) const { return IsParcelSelected(parcel); }
  void AddSelectionAt(const std::string& place);     // "x,z" in the world
  void RemoveSelectionAt(const std::string& place);  // "x,y" on the grid

  /// What a tap does at a place in the subregion that was last pointed at.
  void SubregionClickAt(const engine::Vector3& position);
  void OnPointerEnterSubregion(DistrictSubregionBehaviour& subregion) override;
  void OnPointerMoveSubregion(DistrictSubregionBehaviour&) override {}
  void OnPointerExitSubregion(DistrictSubregionBehaviour& subregion) override;
  void OnPointerClickSubregion(const engine::Vector3& position,
                               DistrictSubregionBehaviour& subregion) override;

  // Pointing

  engine::Ref<BuildingBoxBehaviour> selectionBox;
  bool followsMouse = false;  // the selection box does, and tells by its colour what is free
  /// Comes, and with it the pill, where the mouse rests for `hoverTime` seconds.
  engine::Ref<BuildingBoxBehaviour> targetedSelectionBox;
  float hoverTime = 2;

  /// Shows a box for a while: "x,z" or "x,z,seconds", the middle of a plot in the world.
  void HighlightGridPosition(const std::string& placeAndTime);
  void DisableTargetedSelectionBox();

  // The person's own plots that have no house yet

  /// Their mark, in units of the grid. Its second child takes the place of the first while a house
  /// is placed.
  engine::Ref<engine::Transform> occupiedBoxTemplate;

  void AddAllOccupations(const UserParcelsResponse& response);  // in place of earlier ones
  void AddOccupationAt(const std::string& place);               // "x,y" on the grid
  void RemoveOccupationAt(const std::string& place);
  void RemoveOccupationBy(const Parcel& parcel);
  void RemoveOccupationById(int id);
  void RemoveOccupationAtAll();

  // Houses

  /// Has a child for each kind of house, and below that a box on each plot that it covers. From
  /// one plot to the next is 50 in its space.
  engine::Ref<BuildingBoxBehaviour> HouseTemplate;
  engine::Ref<PlaceHousesApiRequest> placeHousesApiRequest;
  engine::Event<bool> OnBuildAvailable;  // in each frame of placing mode

  bool isPlacingMode() const { return isPlacingMode_; }
  void SetPlacingMode(bool placing);
  void SetPlacingModeTrue() { SetPlacingMode(true); }
  void SetPlacingModeFalse() { SetPlacingMode(false); }
  void RotateHouseLeft() { HouseTemplate->GetTransform().Turn({0, -90, 0}); }
  void RotateHouseRight() { HouseTemplate->GetTransform().Turn({0, 90, 0}); }

  /// The house stands at once, and goes again when the backend refuses it.
  void BuildHouse();
  engine::SceneObject* InstatiateHouseTemplate();
  /// Draws those that stand already.
  void SetupHouses(const HousesResponse& response);
  /// One stands on that plot. Where it can't be seen, an own plot stays marked.
  void TakeForHouse(int parcelId, bool isHouseSeen);

  std::vector<int> GetHouseTemplateParcelsList() const;
  // These tell the host page, too.
  std::string GetHouseTemplateParcels();  // "[17,18]"
  int GetHouseAngle();
  void OnBuildButtonPressed();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;
  void EachFrame() override;

 private:
  struct Chosen {
    Parcel parcel;
    engine::Ref<engine::SceneObject> box;
  };
  /// What the backend has yet to agree to.
  struct Unconfirmed {
    engine::Ref<engine::SceneObject> house;
    std::vector<Parcel> parcels;
  };

  bool TakesInput() const { return IsSelectAvailable && !deactivated_; }
  bool Aim(engine::Vector2 screenPoint) { return Aim(screenPoint, engine::Camera::Main()); }
  bool Aim(engine::Vector2 screenPoint, const engine::Camera* camera);
  DistrictBehaviour* PointedDistrict() const;
  static const Parcel* ParcelAt(const engine::Vector3& position);  // in whichever district
  const Parcel* TakeTargetedParcel();
  void FollowTouches();
  void FollowLongTouch();
  void FollowMouse();
  void PublishTargetedBox() const;
  void ClickWholesale(const Parcel& parcel);
  engine::SceneObject* MakeBox(const Parcel& parcel);

  void AddOccupation(const Parcel& parcel);
  void MarkOccupation(engine::Vector2Int place);
  void ShowMode(engine::SceneObject& mark) const;
  void MoveHouse();
  bool FitsAt(const Parcel& anchor) const;
  void ConfirmHouse() { unconfirmed_ = {}; }
  void TakeHouseBack();
  void TakeForHouse(const Parcel& parcel, bool isHouseSeen);
  void DrawHouse(const engine::SceneObject& model, const HousePlacement& placement);
  void KeepHouse(std::vector<int> parcelIds, engine::SceneObject& house);

  bool deactivated_ = false;
  engine::Ref<DistrictSubregionBehaviour> selectedSubregion_;
  bool isPointerOverSubregion_ = false;
  bool subregionWasClickedOnThisFrame_ = false;
  engine::Vector3 targetedGridPoint_;
  bool isAimed_ = false;               // by the finger that is down now
  engine::Vector2 lastClickPosition_;  // where it came down
  std::size_t touchCount_ = 0;
  float touchTimer_ = 0;
  Parcel highlightedParcelData_;
  float hoverOnParcelTimer_ = 0;

  // By their place on the grid.
  std::map<engine::Vector2Int, Chosen> selectedParcels_;
  std::map<engine::Vector2Int, Parcel> occupiedParcels_;
  std::set<engine::Vector2Int> ownPlots_;  // these and those with a house
  PlotMarks occupiedPositions_;
  PlotMarks unseenHouses_;  // on own plots: only these marks show houses that have no model

  bool isPlacingMode_ = false;
  Unconfirmed unconfirmed_;
  std::map<std::vector<int>, engine::Ref<engine::SceneObject>> houses_;  // by their plots' ids
};
BOOST_DESCRIBE_STRUCT(
    BuildingModeBehaviour, (),
    (groundLayerMask, maxRaycastHeight, IsSelectAvailable, longTouchTime, buildingAllowedColor,
     houseBuildingAllowedColor, buildingRestrictedColor, DeactivateBuildingInput,
     ActivateBuildingInput, OnParcelSelected, OnParcelDiselected, buildingBoxTemplate, SelectParcel,
     DeselectParcel, ToggleParcel, SubregionClickAt, DeselectAll, AddSelectionAt, RemoveSelectionAt,
     selectionBox, followsMouse, targetedSelectionBox, hoverTime, HighlightGridPosition,
     DisableTargetedSelectionBox, occupiedBoxTemplate, AddAllOccupations, AddOccupationAt,
     RemoveOccupationAt, RemoveOccupationBy, RemoveOccupationById, RemoveOccupationAtAll,
     HouseTemplate, placeHousesApiRequest, OnBuildAvailable, SetPlacingMode, SetPlacingModeTrue,
     SetPlacingModeFalse, RotateHouseLeft, RotateHouseRight, BuildHouse, InstatiateHouseTemplate,
     SetupHouses, GetHouseTemplateParcels, GetHouseAngle, OnBuildButtonPressed))

}  // namespace zevrin::map
