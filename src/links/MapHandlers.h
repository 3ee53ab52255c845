#pragma once
#include <optional>

#include "engine/math/Vector.h"
#include "engine/scene/SharedVariable.h"
#include "links/DeepLinkHandler.h"

// Links to places on the city map. None of them opens the map.

namespace zevrin::links {

/// Brings the map's camera to a place of the grid.
class MapPlaceHandler : public BaseWaitForZevMapDeepLinkHandler {
 public:
  bool isSetZoomLevel = true;
  int zoomLevelValue = 2;

 protected:
  void LookAt(float x, float y) const;
};
BOOST_DESCRIBE_STRUCT(MapPlaceHandler, (BaseWaitForZevMapDeepLinkHandler),
                      (isSetZoomLevel, zoomLevelValue))

/// Shows a point of interest, by its id. One that the map doesn't know is sought again on the next
/// visit.
class PoiHandler : public MapPlaceHandler {
 public:
  engine::Ref<engine::SharedFlag> forceHideStarterPopUps;  // set when it is shown

  void HandleDeepLink(const std::string& parameters) override;

 protected:
  void OnZevMapSceneCallback() override;

 private:
  engine::Routine WaitForPoints();
  void OnPointsReceived(bool areThere);
  void ShowPoint();

  int poiId_ = -1;  // below 0: none
};
BOOST_DESCRIBE_STRUCT(PoiHandler, (MapPlaceHandler), (forceHideStarterPopUps))

/// Shows a plot: "12,40".
class CoordinatesHandler : public MapPlaceHandler {
 public:
  void HandleDeepLink(const std::string& parameters) override;
  /// For when the map opens next.
  void SetCoords(engine::Vector2 coords) { coords_ = coords; }

 protected:
  void OnZevMapSceneCallback() override;

 private:
  void CheckReward();

  std::optional<engine::Vector2> coords_;
};
BOOST_DESCRIBE_STRUCT(CoordinatesHandler, (MapPlaceHandler), (SetCoords))

/// Brings the camera to a place of the world that the scene names, as soon as the map is open.
class DeepLinkCoordinatesOpener : public engine::Component {
 public:
  std::string mapSceneName;

  void OnCoordinatesDeepLinkListener(engine::Vector2 coords);

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnSceneLoaded(engine::Scene scene, engine::LoadMode) { MoveIn(scene); }
  void MoveIn(engine::Scene scene);

  std::optional<engine::Vector2> coords_;
};
BOOST_DESCRIBE_STRUCT(DeepLinkCoordinatesOpener, (), (mapSceneName, OnCoordinatesDeepLinkListener))

}  // namespace zevrin::links
