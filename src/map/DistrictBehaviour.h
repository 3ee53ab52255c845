#pragma once
#include <functional>
#include <map>
#include <optional>

#include "engine/scene/Types.h"
#include "engine/view/Renderer.h"
#include "map/Parcel.h"
#include "map/PlotView.h"

namespace zevrin::map {

/// A district of the city: loads its plots and paints them on its ground, a pixel for each. A pixel
/// is one unit of the district's own space, whose origin is the middle of the picture.
class DistrictBehaviour : public engine::Component {
 public:
  static constexpr int DistrictSize = 128;  // pixels from edge to edge
  using Callback = std::function<void(DistrictBehaviour&)>;

  engine::Event<> onDistrictMapUpdated;  // the plots are new
  int regionN = 0;
  engine::Ref<engine::SceneObject> customSelectionBoxTemplate;
  bool wholesale = false;  // sells subregions as a whole
  engine::Ref<engine::Renderer> districtParcelRenderer;

  /// When it was last loaded, in seconds of game time; none if it has to be.
  std::optional<double> LastUpdateTime() const { return lastUpdateTime_; }
  bool IsUpdating() const { return isUpdating_; }

  /// Loads the plots anew, the second one only when that is more than a minute ago. The callback
  /// comes at the end, however it went.
  void UpdateDistrict(Callback callback);
  void CheckForUpdate(Callback callback);

  /// Paints what is known.
  void UpdateDistictMapTexture();
  void FilterDistictMapTexture();  // by status alone, for plots as large as a unit of the world
  void InitializeDistrictTexture();
  const engine::Texture* districtTexture() const { return districtTexture_.Get(); }

  bool IsAnySeen(const PlotView& view) const;

  /// The plot at a place in the world, at any height. It stays until the next update.
  const Parcel* TryGetParcel(const engine::Vector3& position) const;
  const Parcel* FindParcel(int id) const;
  bool CheckParcelAvailability(const engine::Vector3& position) const;

  void SetWholesale(int value);
  void Activate();
  void Deactivate();
  void EnableBanner() { ShowBanner(true); }
  void DisableBanner() { ShowBanner(false); }
  void ToggleAllSubregions();
  void LogAvailableParcels();

 protected:
  void WhenStarted() override;
  void WhenDestroyed() override;

 private:
  engine::Routine Refresh(Callback callback);
  void LoadFirstPlots();
  void Take(const std::vector<Parcel>& parcels);
  void Paint(float scale, const std::function<engine::Color(const Parcel&)>& colorOf);
  void ShowBanner(bool shown);

  std::map<engine::Vector2Int, Parcel> localParcelsMap_;  // by their place on the grid
  engine::Ref<engine::Texture> districtTexture_;
  std::optional<double> lastUpdateTime_;
  bool isUpdating_ = false;
};
BOOST_DESCRIBE_STRUCT(DistrictBehaviour, (),
                      (onDistrictMapUpdated, regionN, customSelectionBoxTemplate, wholesale,
                       districtParcelRenderer, IsUpdating, UpdateDistictMapTexture,
                       FilterDistictMapTexture, SetWholesale, Activate, Deactivate, EnableBanner,
                       DisableBanner, ToggleAllSubregions, LogAvailableParcels))

}  // namespace zevrin::map
