/*
 * Loads a district's plots, keeps them by their place on the grid and paints them into a texture.
 * Requests go through UpdateDistrict, which starts Refresh; its answer goes to Take, which
 * replaces the plots, repaints and then tells the listeners. Painting and lookups work on
 * localParcelsMap_ alone, so filters can change the picture without loading. Pointers handed out
 * by the lookups point into that map and end with the next Take.
 */
#include "map/DistrictBehaviour.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "map/DistrictSubregionBehaviour.h"
#include "map/MapRequest.h"
#include "map/ParcelColor.h"

namespace zevrin::map {

using engine::Color32;
using engine::LogInfo, engine::LogWarning;
using engine::Vector3;

namespace {

constexpr double kFreshFor = 60;        // seconds
constexpr double kWaitForStatuses = 5;  // until the next warning

}  // namespace

void DistrictBehaviour::WhenStarted() {
  CheckForUpdate(ZevMapManager::OnDistrictUpdated);
  ZevMapManager::onFiltersChangedEvent.Add(this, &DistrictBehaviour::UpdateDistictMapTexture);
}

void DistrictBehaviour::WhenDestroyed() {
  engine::Destroy(districtTexture_.Get());
}

void DistrictBehaviour::CheckForUpdate(Callback callback) {
  // Plots loaded exactly 60 seconds ago still count as fresh. In that case the callback isn't
  // called.
  if (lastUpdateTime_ && engine::Clock::Now() - *lastUpdateTime_ <= kFreshFor) return;
  UpdateDistrict(std::move(callback));
}

void DistrictBehaviour::UpdateDistrict(Callback callback) {
  // Stays empty if the district is switched off, so that the next check loads instead of taking
  // the old plots for fresh.
  lastUpdateTime_.reset();
  if (!IsActiveAndEnabled()) return;
  // Set before the answer is there, so that checks during the loading don't start it again.
  lastUpdateTime_ = engine::Clock::Now();
  // A load that is still running ends here, and its callback with it.
  StopRoutines();
  StartRoutine(Refresh(std::move(callback)));
}

engine::Routine DistrictBehaviour::Refresh(Callback callback) {
  isUpdating_ = true;
  while (!ZevMapManager::isInitialized) {
    LogWarning("Waiting for ZevMapManager to initialize! Set BaseURL or check your connection",
               this);
    const double again = engine::Clock::Now() + kWaitForStatuses;
    // Looks in each frame, so loading goes on as soon as the manager is ready, while the warning
    // comes only every 5 seconds.
    while (!ZevMapManager::isInitialized && engine::Clock::Now() < again) {
      co_await engine::NextFrame();
    }
  }
  MapRequest request(
      ZevMapManager::MapUrl("districts/REGION-" + std::to_string(regionN) + "/parcels"));
  co_await request.Completion();
  if (const auto answer = request.Answer<DistrictsParcelsResponse>()) {
    Take(answer->data);
  } else {
    engine::LogError(request.Problem(), this);
    request.TellHost();
    // Plots from an earlier load stay after a failure. Only a district that has none yet tries
    // again by itself, and only if the request says that it may work later.
    if (localParcelsMap_.empty() && request.MayWorkLater()) {
      CallLater(&DistrictBehaviour::LoadFirstPlots, MapRequest::kPauseAfterFailure);
    }
  }
  isUpdating_ = false;
  if (callback) {
    callback(*this);
  } else {
    LogWarning("District Update Callback == null", this);
  }
}

void DistrictBehaviour::LoadFirstPlots() {
  // Tested again, because another update may have brought plots, or be on its way, since the pause
  // began.
  if (localParcelsMap_.empty() && !isUpdating_) UpdateDistrict(ZevMapManager::OnDistrictUpdated);
}

void DistrictBehaviour::Take(const std::vector<Parcel>& parcels) {
  LogInfo(engine::Format("District #{0} updated. Parcels count: {1}", regionN, parcels.size()),
          this);
  // Counts freshness from the answer instead of the start of the request.
  lastUpdateTime_ = engine::Clock::Now();
  localParcelsMap_.clear();
  for (const auto& parcel : parcels) {
    localParcelsMap_.emplace(engine::Vector2Int{parcel.x, parcel.y}, parcel);
  }
  // Painted before the event, so that listeners find the new picture.
  UpdateDistictMapTexture();
  onDistrictMapUpdated.Raise();
}

void DistrictBehaviour::InitializeDistrictTexture() {
  if (!districtTexture_) {
    districtTexture_ = &engine::Texture::Make("District " + std::to_string(regionN), DistrictSize,
                                              DistrictSize, engine::TextureFormat::Argb4444);
    districtTexture_->smooth = false;
  }
  constexpr Color32 kNothing{255, 255, 255, 0};
  // Clears the whole picture each time, so plots that are no longer known leave no pixel behind.
  districtTexture_->SetPixels(std::vector(DistrictSize * DistrictSize, kNothing));
}

void DistrictBehaviour::UpdateDistictMapTexture() {
  auto* map = ZevMapManager::instance();
  if (!map) return;
  Paint(map->MAP_SCALE(), [map, view = ZevMapManager::View()](const Parcel& parcel) {
    return SrgbToLinear(ColorOf(parcel, view, *map));
  });
}

void DistrictBehaviour::FilterDistictMapTexture() {
  auto* map = ZevMapManager::instance();
  if (!map) return;
  Paint(1, [map](const Parcel& parcel) { return StatusColorOf(parcel, *map); });
}

void DistrictBehaviour::Paint(float scale,
                              const std::function<engine::Color(const Parcel&)>& colorOf) {
  InitializeDistrictTexture();
  for (const auto& [place, parcel] : localParcelsMap_) {
    const auto [x, y] = static_cast<engine::Vector2>(place) * scale;
    const Vector3 local = GetTransform().ToLocalPoint({x, 0, y});
    // The origin is at pixel 64, so local (-3.5, 10.2) goes to pixel (60, 74). Rounding down
    // matters below zero: -0.5 belongs to pixel 63, while cutting off the fraction would put it on
    // 64 together with 0.5. Local values from -64 to just below 64 lie within the picture.
    districtTexture_->SetPixel(DistrictSize / 2 + engine::FloorToInt(local.x),
                               DistrictSize / 2 + engine::FloorToInt(local.z), colorOf(parcel));
  }
  districtTexture_->Upload();
  if (districtParcelRenderer) {
    districtParcelRenderer->OwnMaterial().textures["_MainTex"] = districtTexture_;
  }
}

bool DistrictBehaviour::IsAnySeen(const PlotView& view) const {
  auto* map = ZevMapManager::instance();
  return map && std::ranges::any_of(localParcelsMap_, [&](const auto& plot) {
           // A plot counts as seen when its colour in this view isn't fully transparent.
           return ColorOf(plot.second, view, *map).a > 0;
         });
}

const Parcel* DistrictBehaviour::TryGetParcel(const Vector3& position) const {
  const auto* map = ZevMapManager::instance();
  if (!map) return nullptr;
  const double scale = map->MAP_SCALE();
  // Rounds to the nearest grid point, so a position finds a plot only within about half a grid
  // unit of it. If the scale were 2, x = 7.2 would give 3.6 and so 4.
  const auto found = localParcelsMap_.find(
      {engine::RoundToInt(position.x / scale), engine::RoundToInt(position.z / scale)});
  return found == localParcelsMap_.end() ? nullptr : &found->second;
}

const Parcel* DistrictBehaviour::FindParcel(int id) const {
  for (const auto& [place, parcel] : localParcelsMap_) {
    if (parcel.id == id) return &parcel;
  }
  return nullptr;
}

bool DistrictBehaviour::CheckParcelAvailability(const Vector3& position) const {
  // Until the manager is initialized no plot counts as free.
  if (!ZevMapManager::isInitialized) return false;
  const auto* parcel = TryGetParcel(position);
  return parcel && ZevMapManager::IsFree(parcel->status_id);
}

void DistrictBehaviour::SetWholesale(int value) {
  wholesale = value > 0;
  LogInfo(Owner().name + " set wholesale " + engine::ToText(wholesale), this);
}

void DistrictBehaviour::Activate() {
  LogInfo(Owner().name + " activated", this);
  SetEnabled(true);
  Owner().SetActive(true);
}

void DistrictBehaviour::Deactivate() {
  LogInfo(Owner().name + " deactivated", this);
  // The object itself stays active, unlike the component. UpdateDistrict loads nothing until
  // Activate.
  SetEnabled(false);
}

void DistrictBehaviour::ShowBanner(bool shown) {
  // Looks through hidden objects too, otherwise a banner that was switched off couldn't be found
  // to show it again. Only the first of that name is changed.
  for (auto* below : Owner().GetAllDownwards<engine::Transform>(engine::Seen::All)) {
    if (below->Owner().name == "Billboard Template") return below->Owner().SetActive(shown);
  }
}

void DistrictBehaviour::ToggleAllSubregions() {
  for (auto* subregion : Owner().GetAllDownwards<DistrictSubregionBehaviour>()) {
    subregion->ToggleAvailableParcels();
  }
}

void DistrictBehaviour::LogAvailableParcels() {
  // Lists each known plot with its status, whether it is free or not.
  for (const auto& [place, parcel] : localParcelsMap_) {
    LogInfo(ToText(static_cast<engine::Vector2>(place)) +
                " status: " + std::to_string(parcel.status_id),
            this);
  }
}

}  // namespace zevrin::map
