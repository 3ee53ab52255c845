/*
 * Plays the choosing of plots and the placing of houses on the small city, with a building mode, a
 * pill and some house models added to it. Input comes through the simulated devices or, as from
 * the host page, through calls by name with text. Results are read back in three ways: which plots
 * are chosen, which marks and models hang below the building mode, and which flags its events
 * raised. Marks and the state of the house are brought up to date over frames, so a test lets some
 * pass between a change and its check.
 */
#include "engine/platform/Device.h"
#include "map/BuildingModeBehaviour.h"
#include "map/DistrictBehaviour.h"
#include "map/DistrictSubregionBehaviour.h"
#include "map/PillUIController.h"
#include "map/ZevMapManager.h"
#include "map/tests/CityTest.h"

namespace zevrin::map {
namespace {

using engine::Vector3;
using session::Heard;
using testing::Contains, testing::ElementsAre, testing::UnorderedElementsAre;

// The house covers its own plot and the one to its right.
constexpr char kBuilding[] = R"(
  {"name": "Building", "components": [
    {"type": "PlaceHousesApiRequest", "Id": 6},
    {"type": "HousesNFTHolder", "_houseTemplates": ["Old/Hut", "New/Hut"]},
    {"type": "BuildingModeBehaviour", "buildingBoxTemplate": "Box", "selectionBox": "Box",
     "targetedSelectionBox": "Target", "occupiedBoxTemplate": "Own", "HouseTemplate": "House",
     "placeHousesApiRequest": "."}]},
  {"name": "Box", "components": [{"type": "BuildingBoxBehaviour"}, {"type": "MeshRenderer"}]},
  {"name": "Target", "active": false, "components": [{"type": "BuildingBoxBehaviour"}]},
  {"name": "Pill", "components": [{"type": "PillUIController", "pillRootTransform": "."}]},
  {"name": "Own", "children": [
    {"name": "Calm"}, {"name": "Lit", "active": false, "components": [{"type": "MeshRenderer"}]}]},
  {"name": "Old", "children": [{"name": "Hut"}]},
  {"name": "New", "children": [{"name": "Hut", "position": [0, 3, 0]}]},
  {"name": "House", "scale": [0.4, 0.4, 0.4], "components": [{"type": "BuildingBoxBehaviour"}],
   "children": [{"name": "Villa", "components": [{"type": "MeshRenderer"}], "children": [
     {"name": "A", "components": [{"type": "BuildingBoxBehaviour"}]},
     {"name": "B", "position": [50, 0, 0], "components": [{"type": "BuildingBoxBehaviour"}]}]}]})";

// Opens the scene before each test, so a test that needs other answers from the backend at loading
// time can't use this fixture.
struct BuildingModeTest : CityTest {
  void SetUp() override {
    Open(kBuilding);
    // Exists only once the scene is built, so it is fetched after `Open`.
    building = BuildingModeBehaviour::instance.Get();
  }

  // The id has to be one of the district's plots, as the result of the search is dereferenced.
  static Parcel Plot(int id) { return *Find<DistrictBehaviour>("District").FindParcel(id); }
  // One character for each of the four plots, its number or a dot: `12..` means that 1 and 2 are
  // chosen.
  std::string Chosen() const {
    std::string ids;
    for (const int id : {1, 2, 3, 4}) ids += building->IsSelected(Plot(id)) ? char('0' + id) : '.';
    return ids;
  }
  // Gives the user these plots in place of those of an earlier call. The frame lets the old marks
  // vanish and the house be judged anew.
  void Own(const std::vector<int>& ids) {
    UserParcelData group;
    for (const int id : ids) group.parcels.push_back(Plot(id));
    building->AddAllOccupations({{}, {group}});
    world.Frames();
  }
  /// Where the marks and houses are.
  std::vector<Vector3> Drawn() const {
    std::vector<Vector3> places;
    for (auto* child : building->GetTransform().Children()) places.push_back(child->Position());
    return places;
  }

  BuildingModeBehaviour* building = nullptr;
};

TEST_F(BuildingModeTest, AFingerChoosesWhereItCameDownAndOneThatStaysDoesSoEachSecond) {
  // The finger comes down on plot 1, which ends at x 20, and goes up over plot 2. The 12 pixels
  // between are still a tap, and the plot of its start counts.
  devices.touchscreen.Begin(1, OnScreen(18, 10));
  world.Frames(2);
  devices.touchscreen.End(1, OnScreen(30, 10));
  world.Frames(2);
  EXPECT_EQ(Chosen(), "1...");

  devices.touchscreen.Begin(1, OnScreen(30, 10));
  // Held on plot 2, the finger chooses it within 0.6 seconds and drops it again between 1.4 and
  // 1.6, a second after the first time.
  world.Seconds(0.6);
  EXPECT_EQ(Chosen(), "12..");
  world.Seconds(0.8);
  EXPECT_EQ(Chosen(), "12..");
  world.Seconds(0.2);
  EXPECT_EQ(Chosen(), "1...");
  // 70 pixels are a drag, which ends the repeated choosing.
  devices.touchscreen.Move(1, OnScreen(100, 10));
  world.Seconds(1);
  EXPECT_EQ(Chosen(), "1...") << "it drags the map";
}

TEST_F(BuildingModeTest, NothingIsChosenWhileThatIsOffOrOnASlope) {
  building->DeactivateBuildingInput();
  Click(10, 10);
  building->ActivateBuildingInput();
  building->SetPlacingModeTrue();
  Click(10, 10);
  building->SetPlacingModeFalse();
  // At 12 degrees the land is too steep for a choice. After the second turn, of -4, the same click
  // chooses plot 1.
  Find("Land").Turn({12, 0, 0});
  Click(10, 10);
  EXPECT_EQ(Chosen(), "....");
  Find("Land").Turn({-4, 0, 0});
  Click(10, 10);
  EXPECT_EQ(Chosen(), "1...");
}

TEST_F(BuildingModeTest, AWholesaleDistrictSellsOnlyWholeSubregions) {
  auto& district = Find<DistrictBehaviour>("District");
  district.wholesale = true;
  district.customSelectionBoxTemplate = &engine::SceneObject::Make("Whole");
  Click(10, 10);
  EXPECT_THAT(world.lines.Texts(), Contains("Region-1 Subregion-0 wholesale unavailable"));
  // The list of free plots takes effect with the event that follows.
  Find<DistrictSubregionBehaviour>("Land").availableParcels = {{10, 0, 10}, {30, 0, 10}};
  district.onDistrictMapUpdated.Raise();
  const auto before = engine::Scenes::Active().Roots().size();
  Click(10, 10);
  // One copy of the custom box for each of the two plots, both put at the root of the scene. The
  // plots don't count as chosen singly.
  EXPECT_EQ(engine::Scenes::Active().Roots().size(), before + 2);
  EXPECT_EQ(Chosen(), "....");
}

TEST_F(BuildingModeTest, TakesCommandsOfTheHostPage) {
  // Each row starts from the choice the row before has left. Adding takes places of the world, so
  // `30,10` is plot 2, while removing takes the backend's coordinates, half as large, so `15,5` is
  // the same plot. Highlights must lie on a plot's middle, such as -10 or 30, and the third number
  // is their duration in seconds.
  const struct {
    const char *command, *with, *chosen, *line;
  } cases[] = {
      {"AddSelectionAt", "30,10", ".2..", "BuildingModeBehaviour - Select Parcel:2"},
      {"AddSelectionAt", "10,10,5", ".2..", "Selection coords must be formatted 'x,y' "},
      {"AddSelectionAt", "90,10", ".2..", "Cannot find parcel at 90,10 to add selection"},
      {"RemoveSelectionAt", "15,5", "....", "BuildingModeBehaviour - Deselect Parcel:2"},
      {"HighlightGridPosition", "1,2", "....", "Offgrid coordinates: 1,2"},
      {"HighlightGridPosition", "-10,30,2", "....", "HighlightGridPosition -10,30"},
  };
  for (const auto& [command, with, chosen, line] : cases) {
    engine::Types::Call(*building, command, {with});
    EXPECT_EQ(Chosen(), chosen) << command << ' ' << with;
    EXPECT_EQ(world.lines.Texts().back(), line);
  }
  // The newest root object is the highlight. The reference turns empty when it is destroyed,
  // between 1.9 and 2.1 seconds.
  const engine::Ref highlight = engine::Scenes::Active().Roots().back();
  world.Seconds(1.9);
  EXPECT_EQ(highlight->GetTransform().Position(), (Vector3{-10, 0, 30}));
  world.Seconds(0.2);
  EXPECT_FALSE(highlight);
}

TEST_F(BuildingModeTest, ThePillComesWhereTheMouseRests) {
  building->followsMouse = true;
  auto& pill = *PillUIController::instance;
  auto& heard = world.Add<Heard>();
  pill.OnEnableAndStatusIsFree.Add(&heard, &Heard::HearFlag);
  const auto rest = [this](float x, double seconds) {
    devices.mouse.MoveTo(OnScreen(x, 10));
    world.Seconds(seconds);
  };
  // Three seconds in all, but 1.5 on each plot: a change of plot starts the wait again. One more
  // second on plot 1 is enough.
  rest(30, 1.5);
  rest(10, 1.5);
  EXPECT_FALSE(IsSeen("Pill"));
  rest(10, 1);
  EXPECT_EQ(pill.parcelData.id, 1);
  ZevMapManager::instance()->SetUserID(7);
  rest(30, 3);
  rest(50, 3);
  // Plot 1 is free, but nobody is signed in yet. Plot 2 is free for user 7, and plot 3 isn't free.
  EXPECT_THAT(heard.lines, ElementsAre("False", "True", "False"));
  EXPECT_NEAR(Find("Pill").Position().x, 50, 0.01);
  EXPECT_EQ(Find<engine::Renderer>("Box").OwnMaterial().colors["_EmissionColor"].r, 1);
  Click(50, 10);
  EXPECT_FALSE(IsSeen("Pill"));
}

TEST_F(BuildingModeTest, OwnPlotsAreMarkedOnceHoweverOftenTheyCome) {
  Own({1, 2});
  building->AddOccupationAt("-5,-5");
  Own({4, 4});
  // The second list has replaced plots 1 and 2, and plot 4 is marked once though it came twice.
  // The mark set by coordinates, -5 doubled to -10, belongs to no list and outlives even the
  // removal below.
  EXPECT_THAT(Drawn(), ElementsAre(Vector3{-10, 0, -10}, Vector3{10, 0, -10}));
  building->SetPlacingModeTrue();
  EXPECT_TRUE(IsSeen("Lit"));
  building->RemoveOccupationAtAll();
  world.Frames();
  EXPECT_THAT(Drawn(), ElementsAre(Vector3{-10, 0, -10}));
}

TEST_F(BuildingModeTest, AHouseFitsWhereAllOfItIsOnOwnPlots) {
  auto& heard = world.Add<Heard>();
  building->OnBuildAvailable.Add(&heard, &Heard::HearFlag);
  building->SetPlacingModeTrue();
  Own({1, 2});
  EXPECT_EQ(heard.lines.back(), "True");
  // The house stands in the middle of the view, so it moves with the eye.
  Find("Eye").SetPosition({400, 300, 10});
  world.Frames(2);
  EXPECT_EQ(heard.lines.back(), "False") << "out at sea";
  Find("Eye").SetPosition({10, 300, 10});
  // The second plot lies east of plot 1 at first and goes round clockwise: plot 2 at 0 degrees, 4
  // at 90, then west and north, where there is none. There the house never fits, whatever is
  // owned. The last two rows are the first two angles again, each with one of the plots not owned.
  const struct {
    std::vector<int> own;
    const char *fits, *plots;
  } turns[] = {{{1, 2}, "True", "[1,2]"}, {{1, 4}, "True", "[1,4]"},  {{1, 2, 4}, "False", "[1]"},
               {{1, 2}, "False", "[1]"},  {{2, 3}, "False", "[1,2]"}, {{1, 2}, "False", "[1,4]"}};
  for (int angle = 0; const auto& [own, fits, plots] : turns) {
    Own(own);
    EXPECT_EQ(heard.lines.back(), fits) << angle;
    EXPECT_EQ(building->GetHouseTemplateParcels(), plots);
    EXPECT_EQ(building->GetHouseAngle(), angle % 360);
    EXPECT_EQ(Find<engine::Renderer>("Villa").OwnMaterial().colors["_Color"].g, *fits == 'T');
    building->RotateHouseRight();
    angle += 90;
  }
}

TEST_F(BuildingModeTest, AHouseThatIsBuiltStaysUnlessTheBackendRefusesIt) {
  Own({1, 4});
  building->RotateHouseRight();
  // Outside the placing mode nothing is sent.
  building->BuildHouse();
  EXPECT_EQ(Asked("houses/place"), 0);
  const auto build = [this](engine::HttpResponse answer) {
    web.Answer("POST /api/v1/houses/place", answer);
    world.Seconds(1);  // or it would be a double-click
    building->SetPlacingModeTrue();
    world.Frames();
    building->BuildHouse();
    world.Frames(4);
  };
  // Both an error status and an error in the body of a good answer count as refusal: the house
  // goes, and both plots keep their marks.
  build(409);
  build(R"({"data": {"result": "error"}})");
  EXPECT_FALSE(IsSeen("House"));
  EXPECT_EQ(Drawn().size(), 2u);
  build("{}");
  EXPECT_TRUE(IsSeen("House"));
  // The built house has used up plots 1 and 4, so their marks are gone.
  EXPECT_THAT(Drawn(), ElementsAre());
  EXPECT_EQ(web.Requests().back().body, "id=6&angle=90&parcels%5B0%5D=1&parcels%5B1%5D=4");

  web.Answer("POST /api/v1/houses/place", 409);
  world.Seconds(1);
  building->placeHousesApiRequest->Send();
  world.Frames(4);
  EXPECT_TRUE(IsSeen("House")) << "that was another request";
  EXPECT_THAT(Drawn(), ElementsAre());
}

TEST_F(BuildingModeTest, AClickChoosesOnADesktopToo) {
  // The scene has been opened already, so the platform has to be noticed while it runs.
  engine::Device::SetProfile(engine::Platform::Desktop);
  Click(10, 10);
  EXPECT_EQ(Chosen(), "1...");
}

TEST_F(CityTest, AHouseNamesItsPlotsInAllDistricts) {
  // Registered before `Open`, as the districts ask while loading. These answers take the place of
  // the general one, so that plots 1 and 2 belong to different districts.
  web.Answer("/api/v1/maps/districts/REGION-1/parcels", R"({"data": [{"id": 1, "x": 5, "y": 5}]})");
  web.Answer("/api/v1/maps/districts/REGION-2/parcels",
             R"({"data": [{"id": 2, "x": 15, "y": 5}]})");
  Open(kBuilding + std::string(R"(,
    {"name": "Next", "components": [{"type": "DistrictBehaviour", "regionN": 2}]})"));
  BuildingModeBehaviour::instance->SetPlacingModeTrue();
  world.Frames();
  EXPECT_EQ(BuildingModeBehaviour::instance->GetHouseTemplateParcels(), "[1,2]");
}

TEST_F(BuildingModeTest, HousesThatStandAreDrawnOnceAndTakeTheirPlots) {
  Own({1, 2, 4});
  // The list comes twice, but the hut has to stand there once. Its first placement names no plots
  // and is passed over.
  for (int i = 0; i < 2; ++i) {
    engine::Types::Call(*building, "SetupHouses", {R"({"data": [
      {"name": "Castle", "placement": [{"parcels": [{"id": 4, "x": 5, "y": -5}]}]},
      {"name": "Hut", "placement": [{}, {"angle": 180, "parcels": [
        {"id": 1, "x": 5, "y": 5}, {"id": 2, "x": 15, "y": 5}]}]}]})"});
  }
  world.Frames();
  // There is no model for the castle, so plot 4 keeps its mark. The hut stands midway between
  // plots 1 and 2, (10 + 30) / 2 = 20, and its height of 3 shows that the later of the two
  // templates named `Hut` was used.
  ASSERT_THAT(Drawn(), ElementsAre(Vector3{10, 0, -10}, Vector3{20, 3, 10}));
  EXPECT_EQ(building->GetTransform().Children()[1]->Angles().y, 180);
}

TEST_F(BuildingModeTest, WhereAHouseWithoutModelStandsThePlotIsMarkedButNotFree) {
  auto& heard = world.Add<Heard>();
  building->OnBuildAvailable.Add(&heard, &Heard::HearFlag);
  const auto list = [this] {
    engine::Types::Call(*building, "SetupHouses", {R"({"data": [{"name": "Castle", "placement": [
      {"parcels": [{"id": 1, "x": 5, "y": 5}]}, {"parcels": [{"id": 4, "x": 5, "y": -5}]}]}]})"});
  };
  for (int i = 0; i < 2; ++i) {
    Own({1, 2});
    list();
    list();
    building->SetPlacingMode(true);
    world.Frames();
    // Both plots are owned, but the castle stands on plot 1.
    EXPECT_EQ(heard.lines.back(), "False");
    // The castle on plot 4 brings no mark, since that plot isn't the user's.
    EXPECT_THAT(Drawn(), UnorderedElementsAre(Vector3{10, 0, 10}, Vector3{30, 0, 10}));
  }
  EXPECT_THAT(Warnings(), testing::Each(testing::HasSubstr("Waiting for ZevMapManager")));
  building->RemoveOccupationAtAll();
  world.Frames();
  EXPECT_THAT(Drawn(), ElementsAre());
}

}  // namespace
}  // namespace zevrin::map
