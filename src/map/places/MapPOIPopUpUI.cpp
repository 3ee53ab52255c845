/*
 * Fills and opens a panel whenever the map manager raises OnShowPOIDescription while this
 * component is enabled. The texts are set first, then the panel opens, and the check for the
 * special point comes last so that it can close the panel again.
 */
#include "map/places/MapPOIPopUpUI.h"

#include "commerce/KeltHandler.h"
#include "engine/text/Format.h"

namespace zevrin::map::places {

void MapPOIPopUpUI::WhenEnabled() {
  zevMapManager->OnShowPOIDescription.Add(this, &MapPOIPopUpUI::OnShowPOIDescriptionListener);
}

void MapPOIPopUpUI::WhenDisabled() {
  // The manager may be gone before this panel when a scene closes.
  if (!zevMapManager) return;
  zevMapManager->OnShowPOIDescription.Remove(this, &MapPOIPopUpUI::OnShowPOIDescriptionListener);
}

void MapPOIPopUpUI::OnShowPOIDescriptionListener(const MagicPoint& point) {
  UpdatePOIDescription(point);
  SetPanel(true);
  OnSpecialPoiCheck(point);
}

void MapPOIPopUpUI::UpdatePOIDescription(const MagicPoint& point) {
  OnPointName.Raise(point.name);
  Owner().SetActive(true);
  mapPointTitleText->text = point.name;
  mapPointDescriptionText->text = point.description;
  mapPointBrandOwnerText->text = engine::Format(brandOwnerStringTemplate, point.brand, point.owner);
  // Also without a picture, so that the last point's doesn't stay.
  if (rawImageDownloader) rawImageDownloader->StartDownloading(point.picture);
}

void MapPOIPopUpUI::OnSpecialPoiCheck(const MagicPoint& point) {
  // Without a KeltHandler this point keeps its ordinary panel.
  if (point.id != kBatteryPoint || !commerce::KeltHandler::Instance) return;
  SetPanel(false);
  commerce::KeltHandler::Instance->OpenKelt();
}

}  // namespace zevrin::map::places
