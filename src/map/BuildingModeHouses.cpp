/*
 * Marks the person's empty plots, moves a preview house over them and turns it into a standing
 * one. FitsAt compares the footprint with the marks in occupiedPositions_, so whatever changes
 * these marks also changes where a house fits. BuildHouse puts up a copy and takes its plots away
 * at once; unconfirmed_ holds both until ConfirmHouse forgets them or TakeHouseBack restores the
 * plots. Houses from the backend come through SetupHouses, and both ways end in KeepHouse, which
 * holds one house for each set of plots.
 */
#include <algorithm>

#include "engine/platform/Screen.h"
#include "map/BuildingModeBehaviour.h"
#include "map/DistrictBehaviour.h"
#include "map/DistrictSubregionBehaviour.h"
#include "map/HostTexts.h"
#include "map/HousesNFTHolder.h"
#include "map/ZevMapCamera.h"

namespace zevrin::map {

using engine::SceneObject;
using engine::Vector2Int, engine::Vector3;

namespace {

constexpr float kFootprintScale = 5;  // units of the house's space for one of the grid

// Rounding comes before the remainder, so 359.7 becomes 360 and then 0.
int YawOf(const BuildingBoxBehaviour& house) {
  return engine::RoundToInt(house.GetTransform().Angles().y) % 360;
}

/// From the house's own plot to the one under a box of its footprint.
Vector2Int OffsetOf(const BuildingBoxBehaviour& box, int yaw) {
  // Only quarter turns map the grid onto itself. At other angles each box counts as lying on the
  // house's own plot.
  if (yaw % 90 != 0) return {};
  // A box at x = 50 gives 50 / 5 = 10 on the grid at yaw 0, and -10 at yaw 180. The position is
  // relative to the box's parent, so a model has to sit unturned at the origin of the house.
  const Vector3 turned = engine::Quaternion::Euler(0, static_cast<float>(yaw), 0) *
                         box.GetTransform().LocalPosition() / kFootprintScale;
  return {engine::RoundToInt(turned.x), engine::RoundToInt(turned.z)};
}

/// Those of the models that are switched on, also while the whole is hidden.
std::vector<BuildingBoxBehaviour*> FootprintOf(const engine::Transform& house) {
  std::vector<BuildingBoxBehaviour*> boxes;
  for (const auto* child : house.Children()) {
    // A switched-off child is skipped with all that is below it, so kinds of house that aren't
    // chosen add no boxes.
    if (!child->Owner().IsActive()) continue;
    if (auto* box = child->Owner().Get<BuildingBoxBehaviour>()) boxes.push_back(box);
    const auto below = FootprintOf(*child);
    boxes.insert(boxes.end(), below.begin(), below.end());
  }
  return boxes;
}

/// The nearest of some plots goes to the middle of the screen, where the house stands.
void ShowOneOf(const PlotMarks& plots) {
  const auto& map = ZevMapCamera::Instance;
  if (!map || plots.begin() == plots.end()) return;
  const auto place = [](const auto& plot) { return plot.second->GetTransform().Position(); };
  const auto distance = [&](const auto& plot) { return Distance(place(plot), map->Pivot()); };
  const Vector3 nearest = place(*std::ranges::min_element(plots, {}, distance));
  map->MoveToCoords(nearest.x, nearest.z, 1);
  map->SetZoomLevelValue(1);
}

}  // namespace

// The person's own plots

void BuildingModeBehaviour::AddAllOccupations(const UserParcelsResponse& response) {
  // Asked before the old plots go: the map jumps to the land only when there was none before, not
  // at each reload.
  const bool hadLand = !occupiedParcels_.empty();
  RemoveOccupationAtAll();
  for (const auto& group : response.data) {
    for (const auto& parcel : group.parcels) AddOccupation(parcel);
  }
  if (isPlacingMode_ && !hadLand) ShowOneOf(occupiedPositions_);
}

void BuildingModeBehaviour::AddOccupation(const Parcel& parcel) {
  const Vector2Int place{parcel.x, parcel.y};
  ownPlots_.insert(place);
  if (occupiedParcels_.emplace(place, parcel).second) MarkOccupation(place);
}

void BuildingModeBehaviour::AddOccupationAt(const std::string& place) {
  if (const auto parsed = ParsePlace(place)) MarkOccupation(*parsed);
}

void BuildingModeBehaviour::MarkOccupation(Vector2Int place) {
  auto* mark = occupiedPositions_.Add(place, occupiedBoxTemplate->Owner(), GetTransform());
  if (mark && isPlacingMode_) ShowMode(*mark);
}

void BuildingModeBehaviour::RemoveOccupationAt(const std::string& place) {
  if (const auto parsed = ParsePlace(place)) occupiedPositions_.Remove(*parsed);
}

void BuildingModeBehaviour::RemoveOccupationBy(const Parcel& parcel) {
  // Copied first, because parcel may be a reference into occupiedParcels_, and erase ends its
  // life.
  const Vector2Int place{parcel.x, parcel.y};
  occupiedParcels_.erase(place);
  occupiedPositions_.Remove(place);
}

void BuildingModeBehaviour::RemoveOccupationById(int id) {
  for (const auto& [place, parcel] : occupiedParcels_) {
    // The removal erases the entry that the loop stands on, so it has to return at once.
    if (parcel.id == id) return RemoveOccupationBy(parcel);
  }
}

void BuildingModeBehaviour::RemoveOccupationAtAll() {
  while (!occupiedParcels_.empty()) RemoveOccupationBy(occupiedParcels_.begin()->second);
  // Needs ownPlots_ to find these marks, so it comes before the clearing. RemoveOccupationBy
  // leaves ownPlots_ alone, which is how a plot with a house is still known as own.
  for (const auto place : ownPlots_) {
    if (unseenHouses_.Has(place)) unseenHouses_.Remove(place);
  }
  ownPlots_.clear();
}

// Placing

void BuildingModeBehaviour::SetPlacingMode(bool placing) {
  // The new value is stored before the loop because ShowMode reads it.
  if (std::exchange(isPlacingMode_, placing) == placing) return;
  for (const auto& [place, mark] : occupiedPositions_) ShowMode(*mark);
  if (placing) ShowOneOf(occupiedPositions_);
}

void BuildingModeBehaviour::ShowMode(SceneObject& mark) const {
  const auto& children = mark.GetTransform().Children();
  children.at(0)->Owner().SetActive(!isPlacingMode_);
  auto& whilePlacing = children.at(1)->Owner();
  whilePlacing.SetActive(isPlacingMode_);
  engine::Ref(whilePlacing.Get<engine::Renderer>())->OwnMaterial().colors["_EmissionColor"] =
      isPlacingMode_ ? houseBuildingAllowedColor : buildingAllowedColor;
}

void BuildingModeBehaviour::MoveHouse() {
  const auto& map = ZevMapCamera::Instance;
  const Vector2Int middle{engine::Screen::Width() / 2, engine::Screen::Height() / 2};
  const auto* eye = map ? map->Eye() : engine::Camera::Main();
  const bool isOnLand = Aim(static_cast<engine::Vector2>(middle), eye);
  // Off the land the house stands at the pivot of the map. It has no anchor then, so it is painted
  // as restricted and the event says false.
  if (!isOnLand && map) targetedGridPoint_ = map->Pivot();
  if (!selectedSubregion_) return;
  HouseTemplate->GetTransform().SetPosition(targetedGridPoint_);
  HouseTemplate->Owner().SetActive(true);
  const Parcel* anchor = isOnLand ? TakeTargetedParcel() : nullptr;
  const bool fits = anchor && FitsAt(*anchor);
  OnBuildAvailable.Raise(fits);
  HouseTemplate->Paint("_Color", fits ? engine::Color::white : buildingRestrictedColor);
}

bool BuildingModeBehaviour::FitsAt(const Parcel& anchor) const {
  const Vector2Int place{anchor.x, anchor.y};
  const auto& house = HouseTemplate->GetTransform();
  const int yaw = YawOf(*HouseTemplate);
  const auto isChosen = [](const auto* model) { return model->Owner().IsActive(); };
  const auto isOnOwnPlot = [&](const auto* box) {
    return occupiedPositions_.Has(place + OffsetOf(*box, yaw));
  };
  // all_of is true for an empty footprint, so without the second test a house with no model
  // switched on would fit on any marked plot. With an anchor at (20, 30), yaw 0 and boxes at x = 0
  // and x = 50, marks are needed at (20, 30) and (30, 30).
  return occupiedPositions_.Has(place) && std::ranges::any_of(house.Children(), isChosen) &&
         std::ranges::all_of(FootprintOf(house), isOnOwnPlot);
}

std::vector<int> BuildingModeBehaviour::GetHouseTemplateParcelsList() const {
  if (!PointedDistrict()) return {};
  std::vector<int> ids;
  for (const auto* box : FootprintOf(HouseTemplate->GetTransform())) {
    // Goes by where the boxes stand in the world, not by grid offsets as FitsAt does. A box over
    // no plot is left out, so the list can be shorter than the footprint.
    const auto* parcel = ParcelAt(box->GetTransform().Position());
    if (parcel) ids.push_back(parcel->id);
  }
  return ids;
}

std::string BuildingModeBehaviour::GetHouseTemplateParcels() {
  const auto ids = WriteJson(engine::ToJson(GetHouseTemplateParcelsList()));
  TellHost("GetHouseTemplateParcels", ids);
  return ids;
}

int BuildingModeBehaviour::GetHouseAngle() {
  const int yaw = YawOf(*HouseTemplate);
  TellHost("GetHouseAngle", std::to_string(yaw));
  return yaw;
}

void BuildingModeBehaviour::OnBuildButtonPressed() {
  TellHost("BuildButtonPressed", "true");
}

void BuildingModeBehaviour::BuildHouse() {
  auto& request = *placeHousesApiRequest;
  if (!isPlacingMode_ || request.IsBusy()) return;
  const auto ids = GetHouseTemplateParcelsList();
  request.Parcels = ids;
  request.Angle = GetHouseAngle();
  request.Send();
  // If the request isn't busy now, nothing is put up and placing mode goes on.
  if (!request.IsBusy()) return;

  unconfirmed_ = {InstatiateHouseTemplate(), {}};
  KeepHouse(ids, *unconfirmed_.house);
  SetPlacingMode(false);
  // Copies are gathered first and removed in a second loop, because RemoveOccupationBy erases from
  // the map that is walked through here.
  for (const auto& [place, parcel] : occupiedParcels_) {
    if (std::ranges::count(ids, parcel.id) > 0) unconfirmed_.parcels.push_back(parcel);
  }
  for (const auto& parcel : unconfirmed_.parcels) RemoveOccupationBy(parcel);
}

SceneObject* BuildingModeBehaviour::InstatiateHouseTemplate() {
  const auto& place = HouseTemplate->GetTransform();
  return &Copy(place.Owner(), place.Position(), place.Rotation(), place.Parent());
}

void BuildingModeBehaviour::TakeHouseBack() {
  // AddOccupation can mark these plots again because BuildHouse has erased them from
  // occupiedParcels_.
  const auto refused = std::exchange(unconfirmed_, {});
  Destroy(refused.house.Get());
  for (const auto& parcel : refused.parcels) AddOccupation(parcel);
}

// Houses that stand

void BuildingModeBehaviour::SetupHouses(const HousesResponse& response) {
  for (const auto& kind : response.data) {
    const auto* model = HousesNFTHolder::Instance->GetHouseModel(kind.name);
    for (const auto& placement : kind.placement) {
      // Plots are taken even when there is no model. Drawing needs at least one plot, as DrawHouse
      // divides by their number.
      for (const auto& parcel : placement.parcels) TakeForHouse(parcel, model);
      if (model && !placement.parcels.empty()) DrawHouse(*model, placement);
    }
  }
}

void BuildingModeBehaviour::TakeForHouse(int parcelId, bool isHouseSeen) {
  for (const auto& [place, parcel] : occupiedParcels_) {
    if (parcel.id == parcelId) return TakeForHouse(parcel, isHouseSeen);
  }
}

void BuildingModeBehaviour::TakeForHouse(const Parcel& parcel, bool isHouseSeen) {
  const Vector2Int place{parcel.x, parcel.y};
  if (occupiedPositions_.Has(place)) RemoveOccupationBy(parcel);
  // An own plot whose house has no model moves from one set of marks to the other: it stays
  // marked, but FitsAt no longer accepts it.
  if (isHouseSeen || !ownPlots_.contains(place) || unseenHouses_.Has(place)) return;
  unseenHouses_.Add(place, occupiedBoxTemplate->Owner(), GetTransform());
}

void BuildingModeBehaviour::DrawHouse(const SceneObject& model, const HousePlacement& placement) {
  engine::Vector2 sum;
  std::vector<int> ids;
  for (const auto& parcel : placement.parcels) {
    sum += static_cast<engine::Vector2>(Vector2Int{parcel.x, parcel.y});
    ids.push_back(parcel.id);
  }
  // The mean of the plots, then scaled: (10, 20) and (20, 20) give (15, 20) before scaling.
  const auto middle = sum * kHouseScale / static_cast<float>(ids.size());
  Vector3 angles = model.GetTransform().Angles();
  angles.y = static_cast<float>(placement.angle);
  auto& house = Copy(model, {middle.x, model.GetTransform().Position().y, middle.y},
                     engine::Quaternion::Euler(angles));
  house.GetTransform().SetParent(&GetTransform());
  KeepHouse(std::move(ids), house);
}

/// In place of what stood on the same plots, so that lists can come again.
void BuildingModeBehaviour::KeepHouse(std::vector<int> parcelIds, SceneObject& house) {
  // Sorting makes {18, 17} and {17, 18} the same key. Only a house on exactly these plots is
  // replaced, not one that shares some of them.
  std::ranges::sort(parcelIds);
  Destroy(std::exchange(houses_[parcelIds], &house).Get());
}

}  // namespace zevrin::map
