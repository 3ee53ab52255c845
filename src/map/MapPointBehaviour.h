#pragma once
#include "engine/media/Texture.h"
#include "engine/ui/Label.h"
#include "map/BasePoint.h"
#include "map/MapRecords.h"

namespace zevrin::map {

/// Marks a point of interest on the map. Its template tells it what the pointer does.
class MapPointBehaviour : public BasePoint {
 public:
  MapPointBehaviour() { moveToCamera = 0; }

  MagicPoint pointData;
  engine::Event<std::string> onPointDataSet;  // with its name
  engine::Ref<engine::Label> popoverText;     // shows that
  engine::Event<> OnEnableIcon, OnDisableIcon;
  engine::Event<engine::Ref<engine::Texture>> onTextureDownloaded;
  engine::Event<> onPointerEnter;
  engine::Event<> onPointerExitTimeout;  // the pointer has stayed away
  float timeout = 3;                     // for so many seconds

  void SetPointData(const MagicPoint& point);

  /// Each address is fetched once for all markers.
  void SetIconURL(const std::string& address) { StartRoutine(LoadIcon(address)); }
  void EnableIcon() { OnEnableIcon.Raise(); }
  void DisableIcon() { OnDisableIcon.Raise(); }
  /// For trying a template: gives the first markers a picture of the backend's.
  void TestSetIcons();

  void OnPointerEnter();
  void OnPointerExit();
  void OnPOIClick();

 protected:
  void WhenDisabled() override { pointerEntered_ = false; }

 private:
  engine::Routine LoadIcon(std::string address);
  void PointerExitTimeout();

  bool pointerEntered_ = false;
};
BOOST_DESCRIBE_STRUCT(MapPointBehaviour, (BasePoint),
                      (pointData, onPointDataSet, popoverText, OnEnableIcon, OnDisableIcon,
                       onTextureDownloaded, onPointerEnter, onPointerExitTimeout, timeout,
                       SetPointData, SetIconURL, EnableIcon, DisableIcon, TestSetIcons,
                       OnPointerEnter, OnPointerExit, OnPOIClick))

}  // namespace zevrin::map
