#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "engine/math/Color.h"
#include "engine/physics/LayerMask.h"
#include "engine/scene/Types.h"
#include "map/MapPointBehaviour.h"
#include "map/MapRecords.h"
#include "map/PlotView.h"

namespace zevrin::map {

class DistrictBehaviour;
class MapRequest;

/// What plots of one status or price zone look like.
struct parcelStatusColor {
  std::string name;
  engine::Color color;
};
BOOST_DESCRIBE_STRUCT(parcelStatusColor, (), (name, color))

/// The map of the city: knows what plots can be, how they are coloured and which of them are to be
/// seen, and has its districts loaded. What people chose belongs to the run, so that they find it
/// again on their next visit. Host pages and scenes call the operations by name.
class ZevMapManager : public engine::Component {
 public:
  static constexpr float PARCEL_SIZE = 10;

  inline static std::string BASE_URL;  // of the map's services, without a slash at its end
  inline static std::string API_VERSION = "v1";
  /// An address of theirs: MapUrl("tags").
  static std::string MapUrl(std::string_view path);

  /// The first of the open scenes; none, with an error line, if there is none.
  static ZevMapManager* instance();

  // What plots can be, by name. Known since the first answer, which districts wait for.
  inline static engine::OrderedMap<std::string, int> tagsID;
  inline static engine::OrderedMap<std::string, int> statusesID;
  inline static bool isInitialized = false;
  static std::optional<int> GetStatusID(const std::string& status);
  static std::optional<std::string> GetStatusNameByID(int id);
  static bool IsFree(int statusId) { return GetStatusID("free") == statusId; }

  // What is to be seen.
  inline static engine::Event<> onFiltersChangedEvent;
  inline static std::vector<std::string> tagsFilter;  // plots must have all of them
  inline static std::string priceFilter;              // the zone they must be in, if any
  static bool hideOccupiedParcels() { return saleOnlyFilter_; }
  static bool showPrices() { return showPrices_; }
  static bool showGenerators() { return showGenerators_; }
  /// All of these.
  static PlotView View();
  static void SetView(const PlotView& view);

  static int UserID() { return userID_; }

  engine::Event<bool> OnMapPointsRecieved;
  bool IsMapPointsRecieved = false;
  engine::Event<> OnPlotsKnown;                  // all that could be loaded, and their tags
  std::vector<parcelStatusColor> parcelsColors;  // of statuses and price zones
  std::vector<engine::Color> parcelGeneratorsColors =
      DefaultGeneratorsColors();  // from empty to full
  engine::Ref<MapPointBehaviour> mapPointTemplate;
  bool updateOnEnable = false;
  engine::LayerMask raycastLayerMask = engine::LayerMask::Of(0);  // of the ground under the points
  engine::Event<MagicPoint> OnShowPOIDescription;

  /// How far it is in the world from one number of the grid to the next.
  float MAP_SCALE() const;
  /// From the grid to the world's x and z.
  engine::Vector2 ConvertCoordinates(float x, float y) const;

  /// All that were there when somebody first asked, hidden ones too.
  const std::vector<engine::Ref<DistrictBehaviour>>& districts();
  void ActivateRegion(int number);
  void UpdateMapDistricts();
  void UpdateMapDistrictsDelayed() { CallLater(&ZevMapManager::UpdateMapDistricts, 3); }
  static void OnDistrictUpdated(DistrictBehaviour& district);

  void SetBaseURL(const std::string& address);  // loads everything from there
  void SetAPIVersion(const std::string& version);
  void SetUserID(int id);
  void InitRoutines();

  /// A district that is in both lists is no longer hidden.
  void SetMapDistrictsResponse(const MapDistrictsResponse& response);
  void SetMapDistrictsHiddenResponse(const MapDistrictsResponse& response);

  void HideOccupiedParcels() { Switch(saleOnlyFilter_, true); }
  void ShowOccupiedParcels() { Switch(saleOnlyFilter_, false); }
  void ShowPrices();
  void HidePrices() { Switch(showPrices_, false); }
  void ShowGenerators();
  void HideGenerators() { Switch(showGenerators_, false); }
  void ClearFilters() { SetView({}); }
  void FilterByPriceRegion(const std::string& zone);
  void FilterByTags(const std::string& tags);  // "beach,centre"

  void UpdateMapColor(const std::string& indexAndColor);  // "2,#ff0000"
  static std::vector<engine::Color> DefaultGeneratorsColors();
  void ResetGeneratorsColors() { parcelGeneratorsColors = DefaultGeneratorsColors(); }
  void ConvertParcelColorsToLinear();
  void ConvertParcelColorsToGamma();

  static const std::vector<engine::Ref<MapPointBehaviour>>& mapPointsList() {
    return mapPointsList_;
  }
  void ShowMapPoints(int shown);  // 0 hides them
  void ShowPOIDescription(const MagicPoint& point) { OnShowPOIDescription.Raise(point); }

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenStarted() override;
  void WhenFocusChanged(bool focused) override;

 private:
  inline static engine::Ref<ZevMapManager> instance_;
  inline static int userID_ = 0;
  inline static bool saleOnlyFilter_ = false;
  inline static bool showPrices_ = false;
  inline static bool showGenerators_ = false;
  inline static std::vector<engine::Ref<MapPointBehaviour>> mapPointsList_;

  static void Switch(bool& flag, bool value);
  template <class Response>
  engine::Routine Load(std::string path, void (ZevMapManager::*take)(const Response&));
  void TakePoints(const MagicPointsResponse& points);
  void TakeTags(const ListTagsID& tags);
  void TakeStatuses(const ListStatusesID& statuses);
  void PlaceMarker(const MagicPoint& point);
  void CatchHTTPError(const MapRequest& request) const;
  void OnResponseSet();
  bool IsAnyDistrictUpdating();

  std::optional<std::vector<engine::Ref<DistrictBehaviour>>> districts_;
  std::optional<MapDistrictsResponse> mapDistrictsResponse_, mapDistrictsHiddenResponse_;
};
BOOST_DESCRIBE_STRUCT(
    ZevMapManager, (),
    (OnMapPointsRecieved, IsMapPointsRecieved, OnPlotsKnown, parcelsColors, parcelGeneratorsColors,
     mapPointTemplate, updateOnEnable, raycastLayerMask, OnShowPOIDescription, ActivateRegion,
     UpdateMapDistricts, UpdateMapDistrictsDelayed, SetBaseURL, SetAPIVersion, SetUserID,
     InitRoutines, SetMapDistrictsResponse, SetMapDistrictsHiddenResponse, HideOccupiedParcels,
     ShowOccupiedParcels, ShowPrices, HidePrices, ShowGenerators, HideGenerators, ClearFilters,
     FilterByPriceRegion, FilterByTags, UpdateMapColor, ResetGeneratorsColors,
     ConvertParcelColorsToLinear, ConvertParcelColorsToGamma, ShowMapPoints, ShowPOIDescription))

}  // namespace zevrin::map
