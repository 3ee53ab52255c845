/*
 * Declares a panel that listens to the map manager and shows the name, text, brand, owner and
 * picture of a point.
 */
#pragma once
#include "engine/ui/Label.h"
#include "map/ZevMapManager.h"
#include "ui/BasePanelUI.h"
#include "ui/media/RawImageDownloader.h"

namespace zevrin::map::places {

/// Tells of the point of interest that somebody has tapped.
class MapPOIPopUpUI : public ui::BasePanelUI {
 public:
  static constexpr int kBatteryPoint = 24;  // opens the battery program instead

  // Must be set before the panel is enabled, as WhenEnabled() uses it unchecked.
  engine::Ref<ZevMapManager> zevMapManager;
  engine::Ref<engine::Label> mapPointTitleText, mapPointDescriptionText, mapPointBrandOwnerText;
  // May be left out; then no picture is loaded.
  engine::Ref<ui::media::RawImageDownloader> rawImageDownloader;
  engine::Event<std::string> OnPointName;
  // {0} is the brand and {1} the owner; the default puts nothing between them.
  std::string brandOwnerStringTemplate = "{0}{1}";

  void OnShowPOIDescriptionListener(const MagicPoint& point);
  void UpdatePOIDescription(const MagicPoint& point);
  void OnSpecialPoiCheck(const MagicPoint& point);

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
};
// Fields and methods have to be listed here to be found by name.
BOOST_DESCRIBE_STRUCT(MapPOIPopUpUI, (ui::BasePanelUI),
                      (zevMapManager, mapPointTitleText, mapPointDescriptionText,
                       mapPointBrandOwnerText, rawImageDownloader, OnPointName,
                       brandOwnerStringTemplate, OnShowPOIDescriptionListener, UpdatePOIDescription,
                       OnSpecialPoiCheck))

}  // namespace zevrin::map::places
