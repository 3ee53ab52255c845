/*
 * Shows the card at a plot and reports that plot to the host page. SetPillPosition() stores the
 * plot that ShowInfo() and AddFavorite() send later, so it has to come first.
 */
#include "map/PillUIController.h"

#include "engine/core/Console.h"
#include "map/BuildingModeBehaviour.h"
#include "map/HostTexts.h"
#include "map/ZevMapManager.h"

namespace zevrin::map {

void PillUIController::WhenStarted() {
  instance = this;
  Owner().SetActive(false);
}

void PillUIController::SetPillPosition(const engine::Vector3& position) {
  // This only stops further moves; a card that is already shown stays until HidePill().
  if (!active) return;
  pillRootTransform->SetPosition(position);
  pillRootTransform->Owner().SetActive(true);
  if (!BuildingModeBehaviour::instance) return;
  parcelData = BuildingModeBehaviour::instance->TargetedParcelData();
  // A user ID of 0 makes this false even for a free plot.
  OnEnableAndStatusIsFree.Raise(ZevMapManager::UserID() != 0 &&
                                ZevMapManager::IsFree(parcelData.status_id));
}

void PillUIController::HidePill() {
  pillRootTransform->Owner().SetActive(false);
}

void PillUIController::ShowInfo() {
  engine::LogInfo("Pill ShowInfo id" + std::to_string(parcelData.id), this);
  TellHost("OnPillInfo", parcelData);
}

void PillUIController::AddFavorite() {
  engine::LogInfo("Pill AddFavorite id" + std::to_string(parcelData.id), this);
  TellHost("OnPillFavorite", parcelData);
}

}  // namespace zevrin::map
