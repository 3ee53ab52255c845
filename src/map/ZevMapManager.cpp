/*
 * Asks the map's services for points, tags and statuses, keeps the answers in statics that outlive
 * a single map, and tells listeners and the host page what has changed. SetBaseURL() starts three
 * independent loads and then refreshes the districts; each load repeats itself after a passing
 * failure and hands its answer to one Take method. Tags and districts may come in either order, so
 * both ends check whether the plots are known. Filters and colour modes are shared by the run, and
 * listeners learn of them through onFiltersChangedEvent.
 */
#include "map/ZevMapManager.h"

#include <cmath>

#include "engine/core/Console.h"
#include "engine/physics/Physics.h"
#include "engine/scene/FindInScenes.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "map/DistrictBehaviour.h"
#include "map/MapRequest.h"
#include "session/Environment.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::map {

using engine::LogError, engine::LogInfo, engine::LogWarning;
using engine::Routine;
using session::ZevWebGLBrige;

std::string ZevMapManager::MapUrl(std::string_view path) {
  // Put together at each call, so a new base or version counts from the next request on, even for
  // a retry. With the default version, "tags" ends in "/api/v1/maps/tags".
  return BASE_URL + "/api/" + API_VERSION + "/maps/" + std::string(path);
}

ZevMapManager* ZevMapManager::instance() {
  // The scenes are searched only while the kept reference is empty.
  if (!instance_) instance_ = engine::FindInScenes<ZevMapManager>();
  if (!instance_) LogError("ZevMapManager not found");
  return instance_.Get();
}

std::optional<int> ZevMapManager::GetStatusID(const std::string& status) {
  // Before the statuses have arrived nothing is found, and IsFree() is then false for any id.
  const auto found = statusesID.find(status);
  return found == statusesID.end() ? std::nullopt : std::optional(found->second);
}

std::optional<std::string> ZevMapManager::GetStatusNameByID(int id) {
  for (const auto& [name, itsId] : statusesID) {
    if (itsId == id) return name;
  }
  return {};
}

float ZevMapManager::MAP_SCALE() const {
  // Only the x scale counts: a map scaled to 20 has 2 units of the world between neighbouring
  // numbers of the grid.
  return GetTransform().Scale().x / PARCEL_SIZE;
}

engine::Vector2 ZevMapManager::ConvertCoordinates(float x, float y) const {
  // Scales only, without adding the map's own position: at a map scale of 20, (3, -4) becomes (6,
  // -8).
  return engine::Vector2{x, y} * MAP_SCALE();
}

// Loading

void ZevMapManager::WhenCreated() {
  ZevWebGLBrige::DispatchEngineCustomEvent("OnMapAwake", "");
  LogInfo("[ZevMapManager] OnMapAwake go:" + Owner().name, this);
  SetBaseURL(session::Environment::Instance().Current().apiRequestBaseUrl);
}

void ZevMapManager::WhenEnabled() {
  if (updateOnEnable) InitRoutines();
}

void ZevMapManager::WhenStarted() {
  ZevWebGLBrige::DispatchEngineCustomEvent("OnMapStart", "");
  LogInfo("OnMapStart", this);
}

void ZevMapManager::WhenFocusChanged(bool focused) {
  if (!focused) return;
  // Only TakeStatuses() sets isInitialized, so each return of the focus starts the loads afresh
  // until the statuses are there. Later it refreshes just the districts.
  if (!isInitialized && !BASE_URL.empty()) InitRoutines();
  UpdateMapDistricts();
}

void ZevMapManager::SetBaseURL(const std::string& address) {
  // MapUrl() puts its own slash after the base, so one at the end is cut off here. An empty
  // address loads no lists, but the districts are still asked to update.
  BASE_URL = address.ends_with('/') ? address.substr(0, address.size() - 1) : address;
  LogInfo("Set BASE_URL " + BASE_URL, this);
  InitRoutines();
  UpdateMapDistricts();
}

void ZevMapManager::SetAPIVersion(const std::string& version) {
  API_VERSION = version;
  LogInfo("API_VERSION set to " + version, this);
}

void ZevMapManager::SetUserID(int id) {
  userID_ = id;
  LogInfo("SetUserID " + std::to_string(id), this);
}

void ZevMapManager::InitRoutines() {
  if (BASE_URL.empty()) {
    return LogWarning("BASE_URL is not set! Call 'SetBaseURL' before 'InitRoutines'!", this);
  }
  StopRoutines();  // they may still ask elsewhere
  // These run side by side and may finish in any order, so no Take method may count on another
  // having run.
  StartRoutine(Load("magic-points", &ZevMapManager::TakePoints));
  StartRoutine(Load("tags", &ZevMapManager::TakeTags));
  StartRoutine(Load("statuses/parcels", &ZevMapManager::TakeStatuses));
}

/// One failed answer must not cost the whole visit its plots.
template <class Response>
Routine ZevMapManager::Load(std::string path, void (ZevMapManager::*take)(const Response&)) {
  // The path is a copy because the routine outlives the call that started it. Each round makes a
  // new request, and the first usable answer ends the loop.
  for (bool isToBeAsked = true; isToBeAsked;) {
    MapRequest request(MapUrl(path));
    co_await request.Completion();
    if (const auto answer = request.Answer<Response>()) co_return (this->*take)(*answer);
    CatchHTTPError(request);
    isToBeAsked = request.MayWorkLater();
    co_await engine::Delay(MapRequest::kPauseAfterFailure);
  }
}

void ZevMapManager::TakePoints(const MagicPointsResponse& points) {
  // The list is static and may still name markers that are gone, hence the test before each is
  // destroyed.
  for (const auto& marker : mapPointsList_) {
    if (marker) Destroy(&marker->Owner());
  }
  mapPointsList_.clear();
  for (const auto& point : points.data) {
    if (mapPointTemplate) PlaceMarker(point);
    LogInfo(
        engine::Format("{0} poi: {1} coords:{2},{3}", "ZevMapManager", point.id, point.x, point.y),
        this);
  }
  // Set before the event, so that listeners find it true and latecomers can read it instead of
  // waiting.
  IsMapPointsRecieved = true;
  OnMapPointsRecieved.Raise(true);
}

/// On the ground, or at the map's own height where there is none.
void ZevMapManager::PlaceMarker(const MagicPoint& point) {
  // The ray starts above the map and ends at the map's own height. With the map at height 2 and a
  // MAP_SCALE() of 1, it runs from 502 down to 2; lower ground is not found, and the map's height
  // serves instead.
  const float height = GetTransform().Position().y, above = 500 * MAP_SCALE();
  const auto [x, z] = ConvertCoordinates(point.x, point.y);
  const auto ground = engine::Physics::Raycast({x, height + above, z}, -engine::Vector3::up, above,
                                               raycastLayerMask);
  const engine::Vector3 base = ground ? ground->point : engine::Vector3{x, height, z};
  const auto& original = mapPointTemplate->Owner();
  auto* marker =
      Copy(original, base + engine::Vector3::up * height, original.GetTransform().Rotation())
          .Get<MapPointBehaviour>();
  mapPointsList_.push_back(marker);
  marker->SetPointData(point);
}

void ZevMapManager::TakeTags(const ListTagsID& tags) {
  tagsID.clear();
  for (const auto& [id, name] : tags.data) {
    LogInfo(std::to_string(id) + " = " + name, this);
    tagsID.emplace(name, id);
  }
  // A filter may have been applied while the ids were missing or older, so listeners must go
  // through the plots again.
  if (!tagsFilter.empty()) onFiltersChangedEvent.Raise();
  // If the districts were ready first, this is the call that tells of the plots together with
  // their tags. OnPlotsKnown can therefore be raised more than once.
  if (!IsAnyDistrictUpdating()) OnPlotsKnown.Raise();
}

void ZevMapManager::TakeStatuses(const ListStatusesID& statuses) {
  statusesID.clear();
  for (const auto& [id, status] : statuses.data) {
    LogInfo(std::to_string(id) + " = " + status, this);
    statusesID.emplace(status, id);
  }
  isInitialized = true;
  ZevWebGLBrige::DispatchEngineCustomEvent("OnMapInitialized", "");
  LogInfo("[ZevMapManager] OnMapInitialized go:" + Owner().name, this);
}

void ZevMapManager::CatchHTTPError(const MapRequest& request) const {
  // Load() comes here after each failed try, so the host page is told of every one, not just of
  // the last.
  LogError("WebRequestResponse: '" + engine::ToText(request.Result()) +
               "' webRequest.downloadHandler.text:" + request.Body(),
           this);
  const bool isConnection = request.Result() == engine::WebResult::ConnectionError;
  LogError((isConnection ? " " : "") + request.Problem(), this);
  request.TellHost();
}

// Districts

const std::vector<engine::Ref<DistrictBehaviour>>& ZevMapManager::districts() {
  // The optional tells "not searched yet" from "none found", so a scene without districts is
  // searched once too. References can become empty later, which is why callers test each one.
  if (!districts_) {
    districts_.emplace();
    for (const auto* root : Owner().GetScene().Roots()) {
      const auto below = root->GetAllDownwards<DistrictBehaviour>(engine::Seen::All);
      districts_->insert(districts_->end(), below.begin(), below.end());
    }
  }
  return *districts_;
}

void ZevMapManager::ActivateRegion(int number) {
  for (const auto& district : districts()) {
    if (district && district->regionN == number) district->Activate();
  }
}

void ZevMapManager::UpdateMapDistricts() {
  for (const auto& district : districts()) {
    if (district) district->UpdateDistrict(OnDistrictUpdated);
  }
}

void ZevMapManager::OnDistrictUpdated(DistrictBehaviour&) {
  auto* map = instance();
  // Every district reports here, but only a report after which none is updating goes on. A
  // district must therefore have stopped counting as updating before it reports, or the last one
  // would hold back the event.
  if (!map || map->IsAnyDistrictUpdating()) return;
  ZevWebGLBrige::DispatchEngineCustomEvent("OnDistrictsReady", "");
  map->OnPlotsKnown.Raise();
}

bool ZevMapManager::IsAnyDistrictUpdating() {
  return std::ranges::any_of(
      districts(), [](const auto& district) { return district && district->IsUpdating(); });
}

void ZevMapManager::SetMapDistrictsResponse(const MapDistrictsResponse& response) {
  mapDistrictsResponse_ = response;
  OnResponseSet();
}

void ZevMapManager::SetMapDistrictsHiddenResponse(const MapDistrictsResponse& response) {
  mapDistrictsHiddenResponse_ = response;
  OnResponseSet();
}

void ZevMapManager::OnResponseSet() {
  // The two lists may come in either order; the work starts with the second, and is done again
  // whenever one is replaced.
  if (!mapDistrictsResponse_ || !mapDistrictsHiddenResponse_) return;
  for (const auto& hidden : mapDistrictsHiddenResponse_->data) {
    if (!std::ranges::count(mapDistrictsResponse_->data, hidden.uid, &MapDistrictData::uid)) {
      continue;
    }
    // The number is the second part of the uid: "a-12" activates each district whose regionN is
    // 12, while "12" alone has no second part and is passed over.
    const auto parts = engine::Split(hidden.uid, "-");
    const auto number =
        parts.size() > 1 ? engine::ParseNumber<int>(parts[1]) : std::optional<int>();
    if (number) ActivateRegion(*number);
  }
}

// What is to be seen

void ZevMapManager::Switch(bool& flag, bool value) {
  // exchange() gives back the old value, so setting what is already set raises nothing.
  if (std::exchange(flag, value) != value) onFiltersChangedEvent.Raise();
}

PlotView ZevMapManager::View() {
  return {tagsFilter, priceFilter, saleOnlyFilter_, showPrices_, showGenerators_};
}

void ZevMapManager::SetView(const PlotView& view) {
  // Everything is set before the one event, so listeners never see half of the old view.
  tagsFilter = view.tags;
  priceFilter = view.priceZone;
  saleOnlyFilter_ = view.isOnlyFree;
  showPrices_ = view.isByPrice;
  showGenerators_ = view.isByGenerators;
  onFiltersChangedEvent.Raise();
}

void ZevMapManager::ShowPrices() {
  // Prices and generators exclude each other. The other mode goes off first, so that listeners to
  // the event find only this one on.
  showGenerators_ = false;
  Switch(showPrices_, true);
}

void ZevMapManager::ShowGenerators() {
  showPrices_ = false;
  Switch(showGenerators_, true);
}

void ZevMapManager::FilterByPriceRegion(const std::string& zone) {
  priceFilter = zone;
  onFiltersChangedEvent.Raise();
}

void ZevMapManager::FilterByTags(const std::string& tags) {
  // Choosing tags ends the price colours, but leaves the generators as they are. Names count only
  // once TakeTags() has run; until then each is logged as not found and left out. An empty text
  // clears the filter.
  showPrices_ = false;
  tagsFilter.clear();
  for (const auto& name : engine::Split(tags, ",")) {
    if (name.empty()) continue;
    if (tagsID.contains(name)) {
      tagsFilter.push_back(name);
    } else {
      LogError(name + " id not found", this);
    }
  }
  onFiltersChangedEvent.Raise();
}

// Colours

void ZevMapManager::UpdateMapColor(const std::string& indexAndColor) {
  const auto parts = engine::Split(indexAndColor, ",");
  if (parts.size() < 2) {
    return LogError("UpdateMapColor args format must be ('index,hexColor')", this);
  }
  const auto index = engine::ParseNumber<std::size_t>(parts[0]);
  const auto color = engine::ParseColor(parts[1]);
  // The index counts from 0. An unreadable number or colour, or an index past the end, changes
  // nothing.
  if (!color || !index || *index >= parcelsColors.size()) return;
  LogInfo(ToText(*color) + " added " + std::to_string(*index), this);
  parcelsColors[*index].color = *color;
  for (const auto& district : districts()) {
    if (district) district->UpdateDistictMapTexture();
  }
}

std::vector<engine::Color> ZevMapManager::DefaultGeneratorsColors() {
  std::vector<engine::Color> colors;
  for (const char* color : {"#54A73F", "#9DAF27", "#DDB611", "#E47710", "#E93B10"}) {
    // Taken without a test, so each text in this list must be one that ParseColor() can read.
    colors.push_back(*engine::ParseColor(color));
  }
  return colors;
}

void ZevMapManager::ConvertParcelColorsToLinear() {
  for (auto& [name, color] : parcelsColors) {
    color = SrgbToLinear(color);
    // Alpha is bent by hand: 0.5 becomes about 0.22, and the exponent 1/2.2 of the way back makes
    // it 0.5 again. Nothing remembers the conversion, so a second call would darken the colours
    // further.
    color.a = std::pow(color.a, 2.2f);
  }
}

void ZevMapManager::ConvertParcelColorsToGamma() {
  for (auto& [name, color] : parcelsColors) {
    color = LinearToSrgb(color);
    color.a = std::pow(color.a, 0.45454544f);
  }
}

void ZevMapManager::ShowMapPoints(int shown) {
  // Reaches only the markers there are now; those placed by a later answer are not affected.
  for (const auto& marker : mapPointsList_) {
    if (marker) marker->Owner().SetActive(shown != 0);
  }
}

}  // namespace zevrin::map
