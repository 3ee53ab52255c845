/*
 * Runs a marker on the map: takes its data, fetches its icon, and turns pointer events into events
 * for its template. Icon downloads are shared by address between all markers. A click goes to the
 * map manager and to the host page.
 */
#include "map/MapPointBehaviour.h"

#include "engine/core/Console.h"
#include "engine/media/Downloads.h"
#include "map/HostTexts.h"
#include "map/ZevMapManager.h"
#include "session/Environment.h"

namespace zevrin::map {

namespace {

using IconDownload = engine::Task<engine::Ref<engine::Texture>>;

/// One that has failed is tried again.
IconDownload DownloadOf(const std::string& address, const MapPointBehaviour& marker) {
  // Allocated once and never destroyed, so it outlives every marker.
  static auto& downloads = *new std::map<std::string, IconDownload>;
  const auto known = downloads.find(address);
  // A download that is still running or has brought a texture is shared; one that ended without a
  // texture is replaced below.
  if (known != downloads.end() && (!known->second.IsDone() || known->second.Result())) {
    engine::LogInfo("icon was cached", &marker);
    return known->second;
  }
  engine::WebRequest request("GET", address);
  request.Send();
  return downloads.insert_or_assign(address, engine::ReadTexture(request)).first->second;
}

}  // namespace

void MapPointBehaviour::SetPointData(const MagicPoint& point) {
  pointData = point;
  if (popoverText) popoverText->text = point.name;
  Owner().name = "POI_" + std::to_string(point.id);
  onPointDataSet.Raise(point.name);
}

engine::Routine MapPointBehaviour::LoadIcon(std::string address) {
  if (address.empty()) co_return engine::LogError(Describe() + " uri IsNullOrEmpty", this);
  const auto download = DownloadOf(address, *this);
  const engine::Ref<engine::Texture> icon = co_await download;
  if (icon) onTextureDownloaded.Raise(icon);
}

void MapPointBehaviour::TestSetIcons() {
  for (int id = 1; id <= 18; ++id) {
    auto* marker = engine::Scenes::FindObject("POI_" + std::to_string(id));
    if (marker) marker->Send("SetIconURL", {session::ApiUrl("/favicon.png")});
  }
}

void MapPointBehaviour::OnPointerEnter() {
  pointerEntered_ = true;
  onPointerEnter.Raise();
}

void MapPointBehaviour::OnPointerExit() {
  pointerEntered_ = false;
  // The call is not cancelled when the pointer returns; the flag decides when it comes. Left at 0
  // s and back to stay at 2 s, the call at 3 s raises nothing.
  CallLater(&MapPointBehaviour::PointerExitTimeout, timeout);
}

void MapPointBehaviour::PointerExitTimeout() {
  if (!pointerEntered_) onPointerExitTimeout.Raise();
}

void MapPointBehaviour::OnPOIClick() {
  // The host page hears of the click even when there is no map manager.
  if (auto* map = ZevMapManager::instance()) map->ShowPOIDescription(pointData);
  TellHost("OnPOIClick", WriteJson(engine::ToJson(pointData)));
}

}  // namespace zevrin::map
