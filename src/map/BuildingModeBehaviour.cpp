/*
 * Lets the user choose plots on the map by mouse, by finger or by coordinates given as text. Aim
 * casts a ray to the ground and keeps the middle of the plot it hits in targetedGridPoint_, which
 * hovering, taps and long touches then use. SubregionClickAt decides what a chosen point means: a
 * refusal, a wholesale subregion, or a single plot to toggle. selectedParcels_ holds the chosen
 * plots with their boxes; SelectParcel and DeselectParcel change it and tell the host. While a
 * house is being placed, taps choose nothing and EachFrame calls MoveHouse instead of
 * FollowTouches.
 */
#include "map/BuildingModeBehaviour.h"

#include <cmath>

#include "engine/core/Console.h"
#include "engine/input/Touchscreen.h"
#include "engine/loop/Clock.h"
#include "engine/physics/Physics.h"
#include "engine/text/Format.h"
#include "engine/ui/Camera.h"
#include "map/DistrictBehaviour.h"
#include "map/DistrictSubregionBehaviour.h"
#include "map/HostTexts.h"
#include "map/MapPointer.h"
#include "map/PillUIController.h"
#include "map/ZevMapManager.h"
#include "session/Toast.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::map {

using engine::Format, engine::LogInfo, engine::LogWarning;
using engine::TouchList;
using engine::Vector2, engine::Vector3;

namespace {

constexpr float kSteepest = 10;    // degrees: what is steeper is no ground
constexpr float kDragPixels = 50;  // a finger that goes so far moves the map, and chooses nothing

engine::Vector2Int PlaceOf(const Parcel& parcel) {
  return {parcel.x, parcel.y};
}

Vector3 OnGround(engine::Vector2Int place) {
  return static_cast<Vector3>(engine::Vector3Int{place.x, 0, place.y});
}

/// The middle of the plot that a place lies on.
Vector3 SnapToPlot(const Vector3& place) {
  const float size = BuildingModeBehaviour::GridScale();
  // Rounds down, not towards zero, so that the plots on either side of zero stay apart: with size
  // 10, 23 becomes 25, 3 becomes 5 and -3 becomes -5.
  const auto middle = [size](float value) { return (std::floor(value / size) + 0.5f) * size; };
  return {middle(place.x), place.y, middle(place.z)};
}

void Show(const engine::Ref<BuildingBoxBehaviour>& box, bool shown) {
  if (box) box->Owner().SetActive(shown);
}

}  // namespace

float BuildingModeBehaviour::GridScale() {
  return engine::Ref(ZevMapManager::instance())->MAP_SCALE() * ZevMapManager::PARCEL_SIZE;
}

DistrictBehaviour* BuildingModeBehaviour::GetDistrictBehaviour(int id) {
  for (const auto& district : engine::Ref(ZevMapManager::instance())->districts()) {
    if (district && district->regionN == id) return district.Get();
  }
  return nullptr;
}

void BuildingModeBehaviour::WhenCreated() {
  if (instance) engine::LogError("Multiple BuildingBehaviours not allowed!", this);
  instance = this;
  SubregionPicker::instance = this;
  TouchList::SwitchOn();
  if (placeHousesApiRequest) {
    placeHousesApiRequest->onSuccess.Add(this, &BuildingModeBehaviour::ConfirmHouse);
    placeHousesApiRequest->onError.Add(this, &BuildingModeBehaviour::TakeHouseBack);
  }
}

void BuildingModeBehaviour::WhenEnabled() {
  Show(selectionBox, true);
}

void BuildingModeBehaviour::WhenDisabled() {
  Show(selectionBox, false);
}

void BuildingModeBehaviour::EachFrame() {
  // Ahead of the check for input, so that a lifted finger is forgotten even while no input is
  // taken.
  if (TouchList::Active().empty()) {
    touchCount_ = 0;
    touchTimer_ = 0;
    isAimed_ = false;
  }
  if (!TakesInput()) return;
  if (targetedSelectionBox && targetedSelectionBox->IsActiveAndEnabled()) PublishTargetedBox();
  if (followsMouse) FollowMouse();
  if (isPlacingMode_) {
    MoveHouse();
  } else {
    Show(HouseTemplate, false);
    FollowTouches();
  }
  FollowLongTouch();
  // Cleared last, since FollowTouches still has to see it: after a click it must not aim again in
  // the same frame.
  subregionWasClickedOnThisFrame_ = false;
}

// Aiming

/// Answers whether there is level ground under that point.
bool BuildingModeBehaviour::Aim(Vector2 screenPoint, const engine::Camera* camera) {
  if (!camera) return false;
  const auto ray = camera->ScreenRay(screenPoint);
  // The ray reaches as far as a level plane maxRaycastHeight below this object. One that never
  // meets the plane, such as a ray towards the sky, gets length 0 and so finds no ground.
  const Vector3 lowest = GetTransform().Position() - Vector3::up * maxRaycastHeight;
  const float length = engine::Plane::Through(lowest, Vector3::up).Hit(ray).value_or(0);
  const auto ground = engine::Physics::Raycast(ray.origin, ray.direction, length, groundLayerMask);
  if (!ground || Angle(ground->normal, Vector3::up) > kSteepest) return false;
  // Set only when level ground was hit. After a miss the former point remains, so callers must
  // look at the result first.
  targetedGridPoint_ = SnapToPlot(ground->point);
  // A house may be over another district than the pointer.
  auto* subregion = ground->collider->Owner().GetUpwards<DistrictSubregionBehaviour>();
  if (isPlacingMode_ && subregion) selectedSubregion_ = subregion;
  return true;
}

// selectedSubregion_ is kept when the pointer leaves, so its district may have been switched off
// since; it then counts as none.
DistrictBehaviour* BuildingModeBehaviour::PointedDistrict() const {
  auto* district = selectedSubregion_ ? selectedSubregion_->District().Get() : nullptr;
  return district && district->IsActiveAndEnabled() ? district : nullptr;
}

const Parcel* BuildingModeBehaviour::ParcelAt(const Vector3& position) {
  for (const auto& district : engine::Ref(ZevMapManager::instance())->districts()) {
    if (const auto* parcel = district ? district->TryGetParcel(position) : nullptr) return parcel;
  }
  return nullptr;
}

/// The plot that is aimed at becomes the highlighted one. None if there is none.
const Parcel* BuildingModeBehaviour::TakeTargetedParcel() {
  const auto* district = PointedDistrict();
  const auto* parcel = district ? district->TryGetParcel(targetedGridPoint_) : nullptr;
  // Compared before highlightedParcelData_ is overwritten: the time of rest begins anew when the
  // plot changes or is lost, and runs on while it stays the same.
  if (!parcel || parcel->id != highlightedParcelData_.id) hoverOnParcelTimer_ = 0;
  highlightedParcelData_ = parcel ? *parcel : Parcel();
  return parcel;
}

void BuildingModeBehaviour::FollowTouches() {
  const auto touches = TouchList::Active();
  // A finger counts as new when the number rises: 0 to 1 or 1 to 2, but not 2 to 1. A rise also
  // means that touches[0] exists.
  const bool isAnyNew = std::exchange(touchCount_, touches.size()) < touches.size();
  if (!isAnyNew || subregionWasClickedOnThisFrame_) return;
  LogInfo(" receivedTouches ", this);
  lastClickPosition_ = touches[0].position;
  isAimed_ = Aim(lastClickPosition_);
}

void BuildingModeBehaviour::FollowLongTouch() {
  if (isAimed_ && Distance(MapPointer::Position(), lastClickPosition_) >= kDragPixels) {
    isAimed_ = false;
  }
  // One finger only: a second one, as in a pinch, sets the time back to 0.
  const bool isHeld = TouchList::Active().size() == 1 && isPointerOverSubregion_ && isAimed_;
  touchTimer_ = isHeld ? touchTimer_ + static_cast<float>(engine::Clock::Delta()) : 0;
  if (touchTimer_ <= longTouchTime) return;
  LogInfo(Format("touchTimer {0}", touchTimer_), this);
  // Starting below zero makes a finger that stays down wait longer for the next choice: with a
  // longTouchTime of 0.5 the first comes after 0.5 seconds, the next after 1 more. Without this
  // the plot would be toggled each frame.
  touchTimer_ = -longTouchTime;
  SubregionClickAt(targetedGridPoint_);
}

void BuildingModeBehaviour::FollowMouse() {
  const bool isPointing = !isPlacingMode_ && isPointerOverSubregion_ &&
                          TouchList::Active().empty() && Aim(MapPointer::Position());
  const Parcel* parcel = isPointing ? TakeTargetedParcel() : nullptr;
  Show(selectionBox, parcel != nullptr);
  if (!parcel) return;  // the mouse may be on its way to the pill
  selectionBox->GetTransform().SetPosition(targetedGridPoint_);
  const bool isFree = ZevMapManager::IsFree(parcel->status_id);
  selectionBox->Paint("_EmissionColor", isFree ? buildingAllowedColor : buildingRestrictedColor);

  // Taken before the time is added, so that what follows runs once per rest, in the frame that
  // passes the limit. With hoverTime 0.5 and frames of 0.2 that is the third, at 0.6.
  const bool hasRested = hoverOnParcelTimer_ > hoverTime;
  hoverOnParcelTimer_ += static_cast<float>(engine::Clock::Delta());
  if (hasRested || hoverOnParcelTimer_ <= hoverTime || !targetedSelectionBox) return;
  targetedSelectionBox->GetTransform().SetPosition(targetedGridPoint_);
  Show(targetedSelectionBox, true);
  TellHost("OnParcelTargeted", *parcel);
  if (PillUIController::instance) PillUIController::instance->SetPillPosition(targetedGridPoint_);
}

void BuildingModeBehaviour::DisableTargetedSelectionBox() {
  // When it is hidden already, the host is not told again.
  if (!targetedSelectionBox || !targetedSelectionBox->Owner().IsActive()) return;
  Show(targetedSelectionBox, false);
  TellHost("OnParcelTargetRemoved");
  if (PillUIController::instance) PillUIController::instance->HidePill();
}

void BuildingModeBehaviour::PublishTargetedBox() const {
  const auto* camera = engine::Camera::Main();
  if (!camera) return;
  const auto publish = [](const char* name, const Vector3& point) {
    session::ZevWebGLBrige::SetStringVariable(name, Format("{0}, {1}", point.x, point.y));
  };
  const Vector3 place = targetedSelectionBox->GetTransform().Position();
  publish("PointerPosition", camera->WorldToViewport(place));
  publish("PointerPositionScreenSpace", camera->WorldToScreen(place));
}

void BuildingModeBehaviour::HighlightGridPosition(const std::string& placeAndTime) {
  const auto wanted = ParseTimedPlace(placeAndTime, 5);
  if (!wanted) return LogWarning("Highlight coords must be formatted 'x,y,time' ", this);
  const auto [x, y] = wanted->place;
  const Vector3 place = OnGround(wanted->place);
  // Only the middle of a plot passes: with plots of 10, "25,35" does and "20,35" does not, as 20
  // snaps to 25.
  if (SnapToPlot(place) != place) {
    return LogWarning(Format("Offgrid coordinates: {0},{1}", x, y), this);
  }
  LogInfo(Format("HighlightGridPosition {0},{1}", x, y), this);
  auto& box = Copy(selectionBox->Owner(), place, selectionBox->GetTransform().Rotation());
  box.Need<BuildingBoxBehaviour>().Paint("_EmissionColor", buildingAllowedColor);
  box.SetActive(true);
  Destroy(&box, wanted->seconds);
}

// Taps

void BuildingModeBehaviour::OnPointerEnterSubregion(DistrictSubregionBehaviour& subregion) {
  selectedSubregion_ = &subregion;
  isPointerOverSubregion_ = true;
}

void BuildingModeBehaviour::OnPointerExitSubregion(DistrictSubregionBehaviour& subregion) {
  // On the way from one subregion to the next, the new one may be entered before the old one is
  // left; that late exit must not clear the flag.
  if (selectedSubregion_ == &subregion) isPointerOverSubregion_ = false;
}

// `position` is a point on the screen, unlike that of SubregionClickAt, which lies in the world.
void BuildingModeBehaviour::OnPointerClickSubregion(const Vector3& position,
                                                    DistrictSubregionBehaviour& subregion) {
  LogInfo(Format("OnPointerClickSubregion : {0} clicked at {1}", subregion.id, position), this);
  if (!TakesInput() || isPlacingMode_) return;
  selectedSubregion_ = &subregion;
  subregionWasClickedOnThisFrame_ = true;
  DisableTargetedSelectionBox();
  // A finger means where it came down: it slips as it leaves.
  if (isAimed_ || Aim(static_cast<Vector2>(position))) SubregionClickAt(targetedGridPoint_);
}

void BuildingModeBehaviour::SubregionClickAt(const Vector3& position) {
  if (isPlacingMode_ || !selectedSubregion_) return;
  const auto district = selectedSubregion_->District();
  const auto* parcel = district->TryGetParcel(position);
  if (!parcel) {
    LogInfo(Format("Parcel {0} is not present in district {1}", position, district->Owner().name),
            this);
    return TellHost("OnParcelClick", Parcel());
  }
  // Comes before the check of the status, since in a wholesale district the subregion decides, not
  // the state of the plot that was hit.
  if (district->wholesale) return ClickWholesale(*parcel);
  if (!ZevMapManager::IsFree(parcel->status_id)) {
    LogInfo(Format("Parcel {0} is not available. Status {1} != {2}", position, parcel->status_id,
                   ZevMapManager::GetStatusID("free")),
            this);
    const auto place = PlaceOf(*parcel);
    const bool isEmpty = occupiedPositions_.Has(place),
               isOwn = isEmpty || ownPlots_.contains(place);
    const bool isBooked = parcel->status_id == ZevMapManager::GetStatusID("booked");
    constexpr float kToRead = 5, kBrief = 2;  // seconds
    // The first that fits wins: a place in occupiedPositions_ gives "ownplot", else one in
    // ownPlots_ gives "ownhouse"; for the others the status decides between "bookedplot" and
    // "takenplot". The time depends on the status alone.
    session::ShowToast(isOwn ? ui::NotificationType::Success : ui::NotificationType::Failed,
                       isEmpty    ? "ownplot"
                       : isOwn    ? "ownhouse"
                       : isBooked ? "bookedplot"
                                  : "takenplot",
                       isBooked ? kToRead : kBrief);
    return TellHost("OnParcelClick", *parcel);
  }
  LogInfo(Format("Subregion {0} clicked at {1}", selectedSubregion_->id, position), this);
  ToggleParcel(*parcel);
}

// To be called only with selectedSubregion_ set and its district wholesale; SubregionClickAt has
// checked both.
void BuildingModeBehaviour::ClickWholesale(const Parcel& parcel) {
  auto& subregion = *selectedSubregion_;
  if (!subregion.IsWholesaleAvailable()) {
    LogInfo(Format("Region-{0} Subregion-{1} wholesale unavailable", subregion.District()->regionN,
                   subregion.id),
            this);
    return TellHost("OnParcelClick", parcel);
  }
  LogInfo(Format("Subregion {0} ToggleAvailableParcels", subregion.id), this);
  subregion.ToggleAvailableParcels();
}

// What is chosen

void BuildingModeBehaviour::ToggleParcel(const Parcel& parcel) {
  if (selectedParcels_.contains(PlaceOf(parcel))) {
    DeselectParcel(parcel, true);
  } else {
    SelectParcel(parcel, true);
  }
}

// The host learns of each new choice; `sendEvent` decides only about the listeners of
// OnParcelSelected.
void BuildingModeBehaviour::SelectParcel(const Parcel& parcel, bool sendEvent) {
  // try_emplace changes nothing if the place is there already, so a plot chosen twice keeps its
  // first box and no second one is made.
  const auto [chosen, isNew] = selectedParcels_.try_emplace(PlaceOf(parcel));
  if (!isNew) return LogWarning(Format("Parcel {0} was already selected", PlaceOf(parcel)), this);
  chosen->second = {parcel, MakeBox(parcel)};
  LogInfo(Format("BuildingModeBehaviour - Select Parcel:{0}", parcel.id), this);
  TellHost("OnParcelAdded", parcel);
  if (sendEvent) OnParcelSelected.Raise(parcel);
}

void BuildingModeBehaviour::DeselectParcel(const Parcel& parcel, bool sendEvent) {
  // The extracted node lives until the end of this function, so `parcel` can still be read below;
  // erase would have destroyed it.
  const auto chosen = selectedParcels_.extract(PlaceOf(parcel));  // `parcel` may lie in there
  if (!chosen) return LogWarning(Format("Parcel {0} was not selected", PlaceOf(parcel)), this);
  Destroy(chosen.mapped().box.Get());
  LogInfo(Format("BuildingModeBehaviour - Deselect Parcel:{0}", parcel.id), this);
  TellHost("OnParcelRemoved", parcel);
  if (sendEvent) OnParcelDiselected.Raise(parcel);
}

// Each round takes out the first entry, so the loop ends. Listeners of OnParcelDiselected hear
// nothing of it, though the host is told of each plot.
void BuildingModeBehaviour::DeselectAll() {
  while (!selectedParcels_.empty()) DeselectParcel(selectedParcels_.begin()->second.parcel, false);
}

bool BuildingModeBehaviour::IsParcelSelected(const Parcel& parcel) const {
  const auto chosen = selectedParcels_.find(PlaceOf(parcel));
  return chosen != selectedParcels_.end() && chosen->second.parcel == parcel;
}

void BuildingModeBehaviour::AddSelectionAt(const std::string& place) {
  const auto parsed = ParsePlace(place, "Selection coords");
  if (!parsed) return;
  if (const auto* parcel = ParcelAt(OnGround(*parsed))) return SelectParcel(*parcel, true);
  engine::LogError("Cannot find parcel at " + place + " to add selection", this);
}

void BuildingModeBehaviour::RemoveSelectionAt(const std::string& place) {
  const auto parsed = ParsePlace(place, "Selection coords");
  if (!parsed) return;
  const auto chosen = selectedParcels_.find(*parsed);
  if (chosen == selectedParcels_.end()) {
    return LogWarning("Cannot find parcel in selectedParcels to remove selection", this);
  }
  DeselectParcel(chosen->second.parcel, true);
}

engine::SceneObject* BuildingModeBehaviour::MakeBox(const Parcel& parcel) {
  // Without a template or a map there is no box; SelectParcel then still keeps the plot, with null
  // for its box.
  const auto* map = buildingBoxTemplate ? ZevMapManager::instance() : nullptr;
  if (!map) return nullptr;
  // A plot's own coordinates are not scaled yet: with a MAP_SCALE of 2, the plot at 5,-15 gets its
  // box at 10,-30.
  const Vector3 onGrid = OnGround(PlaceOf(parcel)) + Vector3::up * (targetedGridPoint_.y / 2);
  const auto rotation =
      selectionBox ? selectionBox->GetTransform().Rotation() : engine::Quaternion::identity;
  return &Copy(buildingBoxTemplate->Owner(), onGrid * map->MAP_SCALE(), rotation,
               &map->GetTransform());
}

}  // namespace zevrin::map
