/*
 * Turns pointer events on a subregion into taps for the SubregionPicker, and keeps a flag that
 * says whether all of its plots are free. The flag is worked out anew when the district reports an
 * update and sells wholesale; one of two events then passes the result on. Selecting lays a copy
 * of the district's box on each plot and deselecting destroys the copies, and both tell the host
 * page. A press leaves its place and time behind, from which the release is judged.
 */
#include "map/DistrictSubregionBehaviour.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/input/Touchscreen.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Screen.h"
#include "engine/text/Format.h"
#include "map/DistrictBehaviour.h"
#include "map/SubregionPicker.h"
#include "map/ZevMapManager.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::map {

using engine::PointerEvent;

void DistrictSubregionBehaviour::WhenCreated() {
  // IsTap counts the touches that TouchList reports.
  engine::TouchList::SwitchOn();
  if (const auto district = District()) {
    district->onDistrictMapUpdated.Add(this, &DistrictSubregionBehaviour::OnDistrictMapUpdated);
  }
}

engine::Ref<DistrictBehaviour> DistrictSubregionBehaviour::District() const {
  return Owner().GetUpwards<DistrictBehaviour>(engine::Seen::All);
}

void DistrictSubregionBehaviour::OnDistrictMapUpdated() {
  if (!District()->wholesale) return;
  // Stored before either event is raised, so a listener that calls IsWholesaleAvailable() gets the
  // new answer.
  isWholesaleAvailable_ = CheckSubregionAvailability();
  (isWholesaleAvailable_ ? onSubregionAvailable : onSubregionUnavailable).Raise();
}

bool DistrictSubregionBehaviour::CheckSubregionAvailability() const {
  const auto district = District();
  // Without plots the loop below would find nothing to refuse and the subregion would count as
  // available.
  if (!district || availableParcels.empty()) return false;
  const auto refuse = [this](const std::string& reason) {
    engine::LogInfo(
        engine::Format("{0}-{1} wholesale unavailble due to {2}", Owner().name, id, reason), this);
    return false;
  };
  // Stops at the first plot that is missing or not free, so the log names that one alone.
  for (const auto& position : availableParcels) {
    const auto* parcel = district->TryGetParcel(position);
    if (!parcel) return refuse("no parcel at " + ToText(position));
    if (!ZevMapManager::IsFree(parcel->status_id)) {
      return refuse("parcelData.status = " + std::to_string(parcel->status_id));
    }
  }
  return true;
}

void DistrictSubregionBehaviour::ToggleAvailableParcels() {
  selected_ = !selected_;
  selected_ ? SelectAvailableParcels() : DeselectAvailableParcels();
}

void DistrictSubregionBehaviour::SelectAvailableParcels() {
  TellHost("OnSelectSubregion");
  for (const auto& position : availableParcels) {
    selectedBoxes_.push_back(
        &Copy(*District()->customSelectionBoxTemplate, position, engine::Quaternion::identity));
  }
}

void DistrictSubregionBehaviour::DeselectAvailableParcels() {
  TellHost("OnDeselectSubregion");
  // The list is what this object knows of its boxes, so they are destroyed before it is emptied.
  for (const auto& box : selectedBoxes_) Destroy(box.Get());
  selectedBoxes_.clear();
}

// Sends district and subregion as one text: region 3 and id 7 give "3,7".
void DistrictSubregionBehaviour::TellHost(const char* event) const {
  session::ZevWebGLBrige::DispatchEngineCustomEvent(
      event, std::to_string(District()->regionN) + ',' + std::to_string(id));
}

void DistrictSubregionBehaviour::OnPointerEnter(const PointerEvent&) {
  if (SubregionPicker::instance) SubregionPicker::instance->OnPointerEnterSubregion(*this);
}

void DistrictSubregionBehaviour::OnPointerMove(const PointerEvent&) {
  if (SubregionPicker::instance) SubregionPicker::instance->OnPointerMoveSubregion(*this);
}

void DistrictSubregionBehaviour::OnPointerExit(const PointerEvent&) {
  if (SubregionPicker::instance) SubregionPicker::instance->OnPointerExitSubregion(*this);
}

void DistrictSubregionBehaviour::OnPointerDown(const PointerEvent& event) {
  pointerDown_ = true;
  lastPointerDownPosition_ = event.position;
  pointerDownTime_ = engine::Clock::Now();
}

void DistrictSubregionBehaviour::OnPointerUp(const PointerEvent& event) {
  // The exchange clears the flag whether or not this is a tap, so each press leads to one click at
  // most and a release without a press is dropped.
  if (!std::exchange(pointerDown_, false) || !IsTap(event)) return;
  lastClickTime_ = engine::Clock::Now();
  OnPointerClick(event);
}

bool DistrictSubregionBehaviour::IsTap(const PointerEvent& release) const {
  const double now = engine::Clock::Now();
  // One percent of the width counts only on screens wider than 5000 pixels: 1920 gives 19.2, so 50
  // applies.
  const float wayAllowed = std::max(50.0f, 0.01f * engine::Screen::Width());  // pixels
  const bool isAlone = engine::TouchList::Active().size() <= 1;               // a mouse is no touch
  // Pressed at 10.0 s and released at 10.3 s, 20 pixels away, is a tap; released at 10.6 s it is
  // not. The last tap must also be more than 0.1 s ago, which the starting value of -1 grants to
  // the first one.
  return isAlone && release.button == engine::MouseButton::Left &&
         Distance(release.position, lastPointerDownPosition_) < wayAllowed &&
         now - lastClickTime_ > 0.1 && now - pointerDownTime_ < 0.5;
}

void DistrictSubregionBehaviour::OnPointerClick(const PointerEvent& event) {
  if (!SubregionPicker::instance) return;
  SubregionPicker::instance->OnPointerClickSubregion({event.position.x, event.position.y, 0},
                                                     *this);
}

}  // namespace zevrin::map
