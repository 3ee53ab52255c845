/*
 * Tests the pins of house offers and the panel of houses in a small scene that is written as JSON.
 * SetUp() registers the component types and opens the scene, and the tests then find objects by
 * name and press their buttons. Parcel lookups get prepared web answers, one of them an error.
 * Results are read from the active children of an object, from labels and from the ids that the
 * requests would send.
 */
#include "commerce/CommerceTypes.h"
#include "commerce/HouseAndGroundUI.h"
#include "map/BuildingModeBehaviour.h"
#include "map/houses/HouseProductPinner.h"
#include "map/houses/HousesTypes.h"
#include "map/houses/HousesView.h"
#include "map/tests/CityTest.h"
#include "ui/media/MediaTypes.h"

namespace zevrin::map::houses {
namespace {

using testing::ElementsAre;

// Components refer to objects by name, and a dot means their own object. HousesView gets no
// _objectParent here, so the previews are skipped, and HouseInfo gets no _downloader, which works
// because the houses below have no picture.
constexpr char kHouses[] = R"(
  {"name": "Building", "components": [{"type": "PlaceHousesApiRequest"},
    {"type": "BuildingModeBehaviour", "occupiedBoxTemplate": "Hut", "HouseTemplate": "House"}]},
  {"name": "House", "components": [{"type": "BuildingBoxBehaviour"}], "children": [
    {"name": "Cottage"}, {"name": "Villa", "components": [{"type": "MeshRenderer"}]}]},
  {"name": "Hut"},
  {"name": "Pin", "components": [{"type": "Button"}]},
  {"name": "Offers", "components": [
    {"type": "HouseProductPinner", "_houseTemplates": ["Hut"], "pinTemplate": "Pin",
     "_mapParcelsApiRequests": "."},
    {"type": "MapParcelsApiRequests",
     "onSuccess": [{"to": ".", "call": "AddAllPinsAfterGetCoord"}]},
    {"type": "HouseAndGroundBuyApiRequest"},
    {"type": "HouseAndGroundUI", "_child": "Text", "_nameText": "Text", "_descText": "Text",
     "_parcText": "Size", "_costText": "Text", "_houseAndGroundBuy": "."}]},
  {"name": "Text", "components": [{"type": "Label"}]},
  {"name": "Size", "components": [{"type": "Label"}]},
  {"name": "Frame", "active": false},
  {"name": "List", "components": [
    {"type": "HousesView", "_housesInfo": "Entry", "_houseName": "Text", "_size": "Size",
     "_description": "Text", "_amount": "Text", "_placeHousesApiRequest": "Building"}],
   "children": [{"name": "Entry", "active": false, "components": [
     {"type": "Label"}, {"type": "Button"},
     {"type": "HouseInfo", "_houseName": ".", "_houseCount": ".", "_button": ".",
      "_border": "Frame"}]}]})";

struct HousesTest : CityTest {
  void SetUp() override {
    // The types have to be known before Open() reads a scene that names them.
    ui::media::RegisterMediaTypes();
    commerce::RegisterCommerceTypes();
    RegisterHousesTypes();
    Open(kHouses);
  }
  // Lists active children in order, each as its name and position, such as "Hut(2.00, 4.00,
  // 6.00)".
  static std::vector<std::string> Shown(const std::string& parent) {
    std::vector<std::string> shown;
    for (const auto* child : Find(parent).Children()) {
      if (child->Owner().IsActive())
        shown.push_back(child->Owner().name + ToText(child->Position()));
    }
    return shown;
  }
};

TEST_F(HousesTest, EachPinOpensItsOwnOfferAlsoWhenALookupFails) {
  web.Answer("/api/v1/maps/parcels/7", R"({"data": {"id": 7, "x": 5, "y": 15}})");
  // This id is too large for 32 bits, so the path matches only if the id is kept in a wider type.
  web.Answer("/api/v1/maps/parcels/5000000000", 404);
  web.Answer("/api/v1/maps/parcels/9", R"({"data": {"id": 9, "x": 25, "y": 5}})");
  BuildingModeBehaviour::instance->AddAllOccupations(
      {{}, {{.parcels = {{.id = 4}, {.id = 5, .x = 5, .y = 5}}}}});
  const std::vector<HouseAndGroundData> offers{
      {.id = 1, .plots = "[7, 8]", .house_model = "Castle", .position = "{}", .is_available = 1},
      {.id = 2, .plots = "[5000000000]", .house_model = "Hut", .is_available = 1},
      {.id = 3, .plots = R"({"plot": 9})", .is_available = 1},
      {.id = 4, .plots = "[4]", .house_model = "Hut", .position = R"({"x": 1, "y": 2, "z": 3})"},
      {.id = 5, .plots = "[5]", .house_model = "Castle", .position = "{}"}};
  // The second call comes with no seconds passed after the first, the third two seconds after the
  // second. The lists below still expect one set of objects, so a repeated call must not leave
  // doubles.
  for (const double seconds : {0.0, 2.0, 2.0}) {
    Find<HouseProductPinner>("Offers").AddAllPins({{}, offers});
    world.Seconds(seconds);
  }
  // Offer 4 has a template and a position, and stands at twice that position. Offers 1 and 3
  // become pins at twice their parcel's x and y: 5 and 15 give 10 and 30. Offer 2 gets no pin
  // because its lookup fails.
  EXPECT_THAT(Shown("Offers"), ElementsAre("Hut(2.00, 4.00, 6.00)", "Pin(10.00, 0.00, 30.00)",
                                           "Pin(50.00, 0.00, 10.00)"));
  // Parcel 5 at 5, 5 gives the mark at 10, 10.
  EXPECT_THAT(Shown("Building"), ElementsAre("Hut(10.00, 0.00, 10.00)")) << "his mark";

  // Presses the button of a child and answers which product the buy request would now ask for.
  const auto open = [](int child) {
    Find("Offers").Children().at(child)->Owner().Get<engine::Button>()->OnClick.Raise();
    return Find<commerce::HouseAndGroundBuyApiRequest>("Offers").ProductId;
  };
  // Child 0 is the hut, so children 2 and 1 are the pins of offers 3 and 1. Pressing both shows
  // that a pin keeps its own offer, not the last one added.
  EXPECT_EQ(open(2), 3);
  EXPECT_EQ(open(1), 1);
  EXPECT_EQ(Find<engine::Label>("Size").text, "#7 #8 ");
}

TEST(HouseProductPinner, FindsNoPlotInOtherTexts) {
  // The last two hold a number but no complete list, and must give -1 as well.
  for (const char* plots : {"", "[]", "{}", "[7", "7"}) {
    EXPECT_EQ(HouseProductPinner::GetFirstPlotId(plots), -1) << plots;
  }
}

TEST_F(HousesTest, ThePanelChoosesTheFirstHouseAndThenTheOneThatIsPressed) {
  auto& view = Find<HousesView>("List");
  auto& request = Find<PlaceHousesApiRequest>("Building");
  auto& house = *BuildingModeBehaviour::instance->HouseTemplate;
  // Child 0 of the list is the hidden template, so Cottage becomes child 1 and Villa child 2.
  view.Setup({{}, {{.id = 5, .name = "Cottage"}, {.id = 6, .size = {2, 1}, .name = "Villa"}}});
  EXPECT_EQ(request.Id, 5);
  EXPECT_TRUE(IsSeen("Frame"));
  EXPECT_FALSE(house.GetTransform().Find("Villa")->Owner().IsActive());

  Find("List").Children().at(2)->Owner().Get<engine::Button>()->OnClick.Raise();
  EXPECT_EQ(request.Id, 6);
  EXPECT_EQ(Find<engine::Label>("Size").text, "2x1");
  EXPECT_EQ(house.boxRenderer->Owner().name, "Villa");
  EXPECT_FALSE(house.GetTransform().Find("Cottage")->Owner().IsActive());
  view.ClearCurrentList();
  // The entries are hidden before they are destroyed, so none is listed even though no frame has
  // passed.
  EXPECT_THAT(Shown("List"), ElementsAre());
}

}  // namespace
}  // namespace zevrin::map::houses
