#include "engine/input/TestDevices.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/Camera.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/ViewTypes.h"
#include "map/BuildingModeBehaviour.h"
#include "map/DistrictBehaviour.h"
#include "map/DistrictSubregionBehaviour.h"
#include "map/MapDistrictsRequests.h"
#include "map/MapTypes.h"
#include "map/SubregionPicker.h"
#include "map/ZevMapManager.h"
#include "session/tests/SessionTest.h"

namespace zevrin::map {
namespace {

using engine::SceneObject;
using engine::Scenes;
using engine::Vector2;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

constexpr char kScene[] = R"({"objects": [
  {"name": "Map", "scale": [20, 20, 20], "components": [
   {"type": "BuildingModeBehaviour", "buildingBoxTemplate": "Box"}, {
    "type": "ZevMapManager",
    "mapPointTemplate": "Marker",
    "parcelsColors": [
      {"name": "free", "color": "#00ff00"}, {"name": "booked", "color": "#ff0000"},
      {"name": "A", "color": "#0000ff"}, {"name": "B", "color": "#ffff00"}],
    "parcelGeneratorsColors": ["#00ff00", "#ffff00", "#0000ff", "#ffffff", "#ff0000"]}]},
  {"name": "Marker", "components": [{"type": "MapPointBehaviour"}]},
  {"name": "Ground", "position": [20, 11, 0],
   "components": [{"type": "BoxCollider", "size": [10, 2, 10]}]},
  {"name": "Box", "components": [{"type": "BuildingBoxBehaviour"}]},
  {"name": "First", "scale": [20, 20, 20],
   "components": [{
     "type": "DistrictBehaviour", "regionN": 1, "wholesale": true,
     "customSelectionBoxTemplate": "Box", "districtParcelRenderer": "."},
     {"type": "MeshRenderer"}],
   "children": [
     {"name": "Row", "components": [{
       "type": "DistrictSubregionBehaviour", "id": 12,
       "availableParcels": [[10, 0, 10], [50, 0, 10]],
       "onSubregionAvailable": [{"to": "Row", "call": "name", "with": "Free row"}]}]},
     {"name": "Other", "components": [{
       "type": "DistrictSubregionBehaviour", "id": 13,
       "availableParcels": [[10, 0, 10], [30, 0, 10], [500, 0, 10]]}]}]},
  {"name": "Seventh", "active": false, "scale": [20, 20, 20],
   "components": [{"type": "DistrictBehaviour", "regionN": 7}]}
]})";

// The fifth has the place of the first.
constexpr char kPlots[] = R"({"data": [
  {"x": 5, "y": 5, "status_id": 1, "price_zone": "A", "tags_id": [1, 2], "generators_fullness": 25},
  {"x": 15, "y": 5, "status_id": 3, "price_zone": "B", "tags_id": [1], "generators_fullness": 24.9},
  {"x": 25, "y": 5, "status_id": 1, "price_zone": "B", "tags_id": [2], "generators_fullness": 99.5},
  {"x": 35, "y": 5, "status_id": 9, "price_zone": "C", "generators_fullness": -1},
  {"x": 5, "y": 5, "status_id": 3},
  {"id": 2, "x": 2, "y": -20}, {"id": 4, "x": 4, "y": -20}
]})";

struct MapTest : session::SessionTest {
  MapTest() {
    engine::RegisterPhysicsTypes();
    engine::RegisterUiTypes();
    engine::RegisterViewTypes();
    RegisterMapTypes();
    web.Answer("/api/v1/maps/statuses/parcels",
               R"({"data": [{"id": 1, "status": "free"}, {"id": 7, "status": "free"},
                            {"id": 3, "status": "booked"}]})");
    web.Answer("/api/v1/maps/tags",
               R"({"data": [{"id": 1, "name": "sea"}, {"id": 2, "name": "park"}]})");
    web.Answer("/api/v1/maps/magic-points", R"({"data": []})");
    web.Answer("/api/v1/maps/districts/*/parcels", kPlots);
  }

  void Open() {
    Scenes::Load("Map", [] { BuildObjects(engine::ParseJson(kScene), "map"); });
    world.Seconds(6);  // districts look for the statuses every five seconds
  }

  ZevMapManager& Map() { return *ZevMapManager::instance(); }
  DistrictBehaviour& First() { return *Scenes::FindObject("First")->Get<DistrictBehaviour>(); }
  /// The colours of four plots in a row.
  std::string Seen() {
    std::string seen;
    for (int column = 64; column < 68; ++column) {
      const auto color = First().districtTexture()->GetPixel(column, 64);
      const int bits = (color.r > 0.5f) * 4 + (color.g > 0.5f) * 2 + (color.b > 0.5f);
      seen += color.a < 0.5f ? '.' : "-bg?r?yw"[bits];
    }
    return seen;
  }
};

TEST_F(MapTest, PlotsHaveTheColoursThatPeopleWantToSee) {
  Open();
  EXPECT_EQ(Seen(), "grg.");
  const struct {
    const char* operation;
    const char* with;
    const char* seen;
  } cases[] = {
      {"HideOccupiedParcels", "", "g.g."},  {"ShowPrices", "", "b.y."},
      {"ShowGenerators", "", "y.r."},       {"ShowOccupiedParcels", "", "ygr."},
      {"FilterByTags", "sea", "ygr."},  // only statuses are filtered
      {"HideGenerators", "", "gr.."},       {"FilterByTags", "sea,moon,park", "g..."},
      {"FilterByTags", "", "grg."},         {"FilterByPriceRegion", "B", ".rg."},
      {"UpdateMapColor", "0,#00f", ".rb."}, {"UpdateMapColor", "0", ".rb."},
      {"UpdateMapColor", "9,#0f0", ".rb."}, {"ClearFilters", "", "brb."},
  };
  for (const auto& [operation, with, seen] : cases) {
    engine::Types::Call(Map(), operation, {std::string(with)});
    EXPECT_EQ(Seen(), seen) << operation << ' ' << with;
  }
  EXPECT_THAT(
      world.lines.Texts(engine::LogLevel::Error),
      ElementsAre("moon id not found", "UpdateMapColor args format must be ('index,hexColor')"));

  Map().UpdateMapColor("0,#bcbcbc");
  EXPECT_NEAR(First().districtTexture()->GetPixel(64, 64).g, 0.5, 0.04) << "as light adds up";
}

TEST_F(MapTest, ADistrictKeepsItsPlotsWhenItCannotBeLoaded) {
  Open();
  const struct {
    engine::HttpResponse answer;
    const char* error;
  } cases[] = {
      {404, "ProtocolError: [404] HTTP/1.1 404 Not Found https://"},
      {"<html>", "DataProcessingError: [200] No JSON"},
      {R"({"message": "Too busy"})", "DataProcessingError: [200] No list"},
      {engine::HttpResponse::HangUp(), "ConnectionError: [0]"},
  };
  for (const auto& [answer, error] : cases) {
    web.Answer("/api/v1/maps/districts/*/parcels", answer);
    Map().SetBaseURL("https://maps.test/");
    EXPECT_TRUE(First().IsUpdating());
    world.Frames(3);
    EXPECT_FALSE(First().IsUpdating());
    EXPECT_EQ(Seen(), "grg.");
    EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), Contains(StartsWith(error)));
  }
  EXPECT_EQ(Asked("https://maps.test/api/v1/maps/districts/REGION-1/parcels"), 4);
}

TEST_F(MapTest, OneFailedAnswerDoesNotCostTheVisitItsPlots) {
  ZevMapManager::isInitialized = false;  // it stays for the run
  web.Answer("/api/v1/maps/statuses/parcels", 503);
  Open();
  web.Answer("/api/v1/maps/statuses/parcels", R"({"message": "Too busy"})");
  world.Seconds(5);
  EXPECT_EQ(Asked("REGION-1/parcels"), 0);
  web.Answer("/api/v1/maps/statuses/parcels", R"({"data": [{"id": 1, "status": "free"}]})");
  web.Answer("/api/v1/maps/districts/*/parcels", engine::HttpResponse::HangUp());
  ASSERT_TRUE(world.Until([this] { return Asked("REGION-1/parcels") > 0; }, 6));
  web.Answer("/api/v1/maps/districts/*/parcels", kPlots);
  world.Seconds(6);
  EXPECT_NE(Seen(), "....");
  EXPECT_EQ(Asked("REGION-1/parcels"), 2);
}

TEST_F(MapTest, AHiddenDistrictIsShownToThoseWhoMaySeeIt) {
  Open();
  const auto* seventh = Scenes::FindObject("Seventh");
  EXPECT_EQ(seventh, nullptr);
  const MapDistrictsResponse hidden{{}, {{.uid = "REGION-7"}, {.uid = "REGION"}}};
  Map().SetMapDistrictsHiddenResponse(hidden);
  Map().SetMapDistrictsResponse({{}, {{.uid = "REGION-1"}}});
  EXPECT_EQ(Scenes::FindObject("Seventh"), nullptr);
  Map().SetMapDistrictsResponse(hidden);
  ASSERT_NE(Scenes::FindObject("Seventh"), nullptr);
  world.Frames(3);
  EXPECT_EQ(Asked("REGION-7/parcels"), 1);
  EXPECT_EQ(Asked("REGION-1/parcels"), 1);
}

TEST_F(MapTest, ListsOfDistrictsAreAskedForAgainAsLongAsThatMayHelp) {
  constexpr char kHidden[] = "/api/v1/maps/districts/hidden";
  Open();
  Map().SetMapDistrictsResponse({{}, {{.uid = "REGION-7"}}});
  auto& request = world.Add<MapDistrictsHiddenRequest>();
  request.onSuccess.Add(&Map(), &ZevMapManager::SetMapDistrictsHiddenResponse);
  web.Answer(kHidden, 503);
  request.Send();
  world.Seconds(4);
  EXPECT_EQ(Asked(kHidden), 1);
  web.Answer(kHidden, R"({"data": [{"uid": "REGION-7"}]})");
  world.Seconds(2);
  EXPECT_TRUE(Scenes::FindObject("Seventh"));
  web.Answer(kHidden, 404);
  request.Send();
  world.Seconds(11);
  EXPECT_EQ(Asked(kHidden), 3);
}

TEST_F(MapTest, AnswersForADistrictThatHasGoneDoNoHarm) {
  Open();
  Map().UpdateMapDistricts();
  DestroyNow(&First().Owner());
  world.Frames(3);
  Map().ClearFilters();
  Map().UpdateMapDistricts();
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), ElementsAre());
}

TEST_F(MapTest, FindsThePlotAtAPlace) {
  Open();
  EXPECT_EQ(First().TryGetParcel({5, 99, -40})->id, 2);  // halfway between two numbers
  EXPECT_EQ(First().TryGetParcel({7, 0, -40})->id, 4);
  EXPECT_EQ(First().TryGetParcel({11.1f, 0, -40}), nullptr);
  EXPECT_TRUE(First().CheckParcelAvailability({10, 0, 10}));
  EXPECT_FALSE(First().CheckParcelAvailability({30, 0, 10}));
}

TEST_F(MapTest, PointsStandOnTheGroundOnce) {
  web.Answer("/api/v1/maps/magic-points", R"({"data": [{"id": 3, "name": "Old"}]})");
  Open();
  EXPECT_NE(Scenes::FindObject("POI_3"), nullptr);
  web.Answer("/api/v1/maps/magic-points", R"({"data": [{"id": 4, "x": 10}, {"id": 5, "x": 90}]})");
  auto& place = Map().GetTransform();
  place.SetPosition({0, 10, 0});
  Map().InitRoutines();
  world.Frames(3);
  Map().ShowMapPoints(1);
  EXPECT_EQ(Scenes::FindObject("POI_3"), nullptr);
  EXPECT_NEAR(Scenes::FindObject("POI_4")->GetTransform().Position().y, 12 + 10, 0.01);
  EXPECT_EQ(Scenes::FindObject("POI_5")->GetTransform().Position(), (engine::Vector3{180, 20, 0}));
}

TEST_F(MapTest, ASubregionIsSoldWhenAllOfItIsFree) {
  Open();
  auto* row = Scenes::FindObject("Free row")->Get<DistrictSubregionBehaviour>();
  EXPECT_TRUE(row->IsWholesaleAvailable());
  EXPECT_FALSE(
      Scenes::FindObject("Other")->Get<DistrictSubregionBehaviour>()->IsWholesaleAvailable());
  EXPECT_THAT(world.lines.Texts(),
              Contains("Other-13 wholesale unavailble due to parcelData.status = 3"));

  const auto boxes = [] { return Scenes::Active().Roots().size(); };
  const auto before = boxes();
  row->ToggleAvailableParcels();
  EXPECT_EQ(boxes(), before + 2);
  row->ToggleAvailableParcels();
  world.Frames();
  EXPECT_EQ(boxes(), before);
}

/// Counts what the map says about plots.
class Basket : public engine::Component {
 public:
  std::vector<int> in, out;
  void Add(const Parcel& parcel) { in.push_back(parcel.id); }
  void Remove(const Parcel& parcel) { out.push_back(parcel.id); }
};

TEST_F(MapTest, ATapChoosesAFreePlotAndTheNextOneLetsItGo) {
  web.Answer("/api/v1/maps/districts/*/parcels", R"({"data": [
    {"id": 7, "x": 5, "y": 5, "status_id": 1}, {"id": 8, "x": 15, "y": 5, "status_id": 3}]})");
  Open();
  auto& ground = world.Add<engine::BoxCollider>("Land");
  ground.SetSize({1000, 1, 1000});
  First().wholesale = false;
  auto& eye = world.Add<engine::Camera>("Eye");
  eye.Owner().tag = "MainCamera";
  eye.GetTransform().SetPosition({0, 100, 0});
  eye.GetTransform().SetRotation(engine::Quaternion::Euler(90, 0, 0));
  auto& building = *Map().Owner().Get<BuildingModeBehaviour>();
  auto& basket = world.Add<Basket>();
  building.OnParcelSelected.Add(&basket, &Basket::Add);
  building.OnParcelDiselected.Add(&basket, &Basket::Remove);
  const auto tap = [&](float x, float z) {
    auto& row = *Scenes::FindObject("Other")->Get<DistrictSubregionBehaviour>();
    world.Seconds(0.2);
    const engine::PointerEvent event{.position =
                                         static_cast<Vector2>(eye.WorldToScreen({x, 0, z}))};
    row.OnPointerDown(event);
    row.OnPointerUp(event);
  };
  const auto marks = [&] { return Map().GetTransform().Children().size(); };

  tap(2, 18);  // a corner of the first
  EXPECT_THAT(basket.in, ElementsAre(7));
  ASSERT_EQ(marks(), 1u);
  EXPECT_LT(Distance(Map().GetTransform().Children()[0]->Position(), {10, 0.5f, 10}), 0.01);
  tap(30, 10);   // booked
  tap(-30, 10);  // nothing there
  building.IsSelectAvailable = false;
  tap(10, 10);
  EXPECT_THAT(basket.out, ElementsAre());
  building.IsSelectAvailable = true;
  tap(10, 10);
  EXPECT_THAT(basket.in, ElementsAre(7));
  EXPECT_THAT(basket.out, ElementsAre(7));
  world.Frames();
  EXPECT_EQ(marks(), 0u);

  building.SelectParcel({.id = 7, .x = 5, .y = 5}, false);
  building.SelectParcel({.id = 9, .x = 5, .y = 5}, true);
  EXPECT_TRUE(building.IsParcelSelected({.id = 7, .x = 5, .y = 5}));
  EXPECT_FALSE(building.IsParcelSelected({.id = 9, .x = 5, .y = 5}));
  building.DeselectAll();
  building.DeselectParcel({.id = 7, .x = 5, .y = 5}, true);
  EXPECT_THAT(basket.in, ElementsAre(7)) << "without events, or as it was so already";
  EXPECT_THAT(basket.out, ElementsAre(7));
}

class Picker : public engine::Component, public SubregionPicker {
 public:
  int clicks = 0;
  void OnPointerEnterSubregion(DistrictSubregionBehaviour&) override {}
  void OnPointerMoveSubregion(DistrictSubregionBehaviour&) override {}
  void OnPointerExitSubregion(DistrictSubregionBehaviour&) override {}
  void OnPointerClickSubregion(const engine::Vector3&, DistrictSubregionBehaviour&) override {
    ++clicks;
  }
};

TEST_F(MapTest, AShortTouchOfOneFingerPicksASubregion) {
  Open();
  engine::TestDevices devices;
  auto& picker = world.Add<Picker>();
  SubregionPicker::instance = &picker;
  auto* row = Scenes::FindObject("Free row")->Get<DistrictSubregionBehaviour>();
  const struct {
    double pause, length;  // seconds
    float way;             // pixels
    bool another;          // finger
    int clicks;
  } cases[] = {{1, 0.2, 40, false, 1},
               {0.02, 0.03, 0, false, 0},
               {1, 0.6, 0, false, 0},
               {1, 0.2, 60, false, 0},
               {1, 0.2, 0, true, 0}};
  for (const auto& [pause, length, way, another, clicks] : cases) {
    picker.clicks = 0;
    world.Seconds(pause);
    devices.touchscreen.Begin(1, {});
    if (another) devices.touchscreen.Begin(2, {});
    world.Frames();
    row->OnPointerDown({});
    world.Seconds(length);
    devices.touchscreen.End(1, {way, 0});
    world.Frames();
    row->OnPointerUp({.position = {way, 0}});
    EXPECT_EQ(picker.clicks, clicks) << pause << ' ' << length << ' ' << way << ' ' << another;
    if (another) devices.touchscreen.End(2, {});
  }
}

}  // namespace
}  // namespace zevrin::map
