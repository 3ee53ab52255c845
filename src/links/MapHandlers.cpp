/*
 * Turns links into flights of the map's camera. The handlers parse their parameters and store a
 * target before they call ActIfOnMap, and the map callback uses it up, so a link may come before
 * the map is there. PoiHandler also has to wait for the manager and its points.
 * DeepLinkCoordinatesOpener stands apart: it gets its coordinates from the scene and watches for
 * the map's loading itself.
 */
#include "links/MapHandlers.h"

#include "engine/core/Console.h"
#include "engine/scene/FindInScenes.h"
#include "engine/text/Format.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "links/MapEntry.h"
#include "map/ZevMapCamera.h"
#include "map/ZevMapManager.h"

namespace zevrin::links {

using engine::Format;
using engine::LogInfo;
using engine::Scenes;
using map::ZevMapCamera;
using map::ZevMapManager;

namespace {

constexpr float kFlight = 1;  // seconds that the camera takes

// Empty markers are skipped, and the first with the id wins.
std::optional<map::MagicPoint> FindPoint(int id) {
  for (const auto& marker : ZevMapManager::mapPointsList()) {
    if (marker && marker->pointData.id == id) return marker->pointData;
  }
  return std::nullopt;
}

}  // namespace

void MapPlaceHandler::LookAt(float x, float y) const {
  const auto place = engine::Ref(ZevMapManager::instance())->ConvertCoordinates(x, y);
  if (isSetZoomLevel) ZevMapCamera::Instance->SetZoomLevelValue(zoomLevelValue);
  ZevMapCamera::Instance->MoveToCoords(place.x, place.y, kFlight);
}

void PoiHandler::HandleDeepLink(const std::string& parameters) {
  const auto id = engine::ParseNumber<int>(parameters);
  // What isn't a number leaves an earlier id that still waits to be shown.
  if (!id) return;
  poiId_ = *id;
  LogInfo(Format("DeepLink - PoiHandler HandleDeepLink parsed poi id:{0}", poiId_), this);
  ActIfOnMap();
}

void PoiHandler::OnZevMapSceneCallback() {
  // A wait from an earlier callback stops here, so that only one routine seeks the point.
  StopRoutines();
  if (poiId_ >= 0) StartRoutine(WaitForPoints());
}

engine::Routine PoiHandler::WaitForPoints() {
  while (!ZevMapManager::instance()) co_await engine::NextFrame();
  auto& manager = *ZevMapManager::instance();
  // The points may have come before anybody here listened, and then the event can't be relied on.
  if (manager.IsMapPointsRecieved) co_return ShowPoint();
  manager.OnMapPointsRecieved.Add(this, &PoiHandler::OnPointsReceived);
}

void PoiHandler::OnPointsReceived(bool areThere) {
  if (areThere) ShowPoint();
}

void PoiHandler::ShowPoint() {
  // The event may come again after the point was shown; the id is -1 by then, and the camera stays
  // where the person has moved it.
  if (poiId_ < 0) return;
  const auto point = FindPoint(poiId_);
  LogInfo(
      Format("DeepLink - PoiHandler OnZevMapSceneCallback isFound:{0} forceHideStarterPopUps:{1}",
             point.has_value(), forceHideStarterPopUps->Get()),
      this);
  if (!point) return;
  poiId_ = -1;
  forceHideStarterPopUps->Set(true);
  LookAt(point->x, point->y);
  ZevMapManager::instance()->ShowPOIDescription(*point);
}

void CoordinatesHandler::HandleDeepLink(const std::string& parameters) {
  if (parameters.empty()) return;
  const auto pieces = engine::Split(parameters, ",");
  if (pieces.size() != 2) {
    engine::LogError("DeepLink - Coordinates in link must be lenght of 2", this);
  }
  if (pieces.size() < 2) return;
  // A piece that can't be read counts as 0, so "12,x" leads to 12, 0.
  const auto read = [](const std::string& piece) {
    return static_cast<float>(engine::ParseNumber<int>(piece).value_or(0));
  };
  SetCoords({read(pieces[0]), read(pieces[1])});
  ActIfOnMap();
  LogInfo("DeepLink - CoordinatesHandler - HandleDeepLink parameters:" + parameters, this);
}

void CoordinatesHandler::OnZevMapSceneCallback() {
  // Taken out before use, so the next visit to the map doesn't fly there again.
  const auto coords = std::exchange(coords_, std::nullopt);
  if (!coords) return;
  LookAt(coords->x, coords->y);
  // The check waits the 1 second of the flight, so a pop-up doesn't cover the way there.
  CallLater(&CoordinatesHandler::CheckReward, kFlight);
  LogInfo("CoordinatesHandler - MoveToCoords", this);
}

void CoordinatesHandler::CheckReward() {
  if (auto* opener = engine::FindInScenes<RegisterRewardOpener>()) opener->ForceCheck();
}

void DeepLinkCoordinatesOpener::WhenEnabled() {
  Scenes::OnLoaded().Add(this, &DeepLinkCoordinatesOpener::OnSceneLoaded);
}

void DeepLinkCoordinatesOpener::WhenDisabled() {
  Scenes::OnLoaded().Remove(this, &DeepLinkCoordinatesOpener::OnSceneLoaded);
}

void DeepLinkCoordinatesOpener::OnCoordinatesDeepLinkListener(engine::Vector2 coords) {
  coords_ = coords;
  // If the map is already the active scene, no load may follow that would move the camera.
  MoveIn(Scenes::Active());
  LogInfo(Format("OnCoordinatesDeepLinkListener x:{0},y:{1}", coords.x, coords.y), this);
}

void DeepLinkCoordinatesOpener::MoveIn(engine::Scene scene) {
  // The load of another scene leaves the coordinates stored for the map.
  if (!coords_ || scene.Name() != mapSceneName) return;
  // These are places of the world already, so they skip the conversion that LookAt makes.
  engine::Ref(engine::FindInScenes<ZevMapCamera>())->MoveToCoords(coords_->x, coords_->y, kFlight);
  coords_.reset();
}

}  // namespace zevrin::links
