/*
 * Plays a person at the city map: the tests open the scene ZevMap, press and tap, and read the
 * outcome from the scene's objects, the district texture, the toasts and the data of a backend
 * that runs with the test. That backend can be paused, given other answers or changed behind the
 * program's back. Results arrive some frames later, so the tests wait with Until before they
 * compare. Small readers such as PlotsSeen and InCart yield 0 or an empty text while their object
 * is missing, which lets them be polled during loading. PurchaseTest adds a registered person, a
 * balance and one free plot that its tests share.
 */
#include <ctime>

#include "app/tests/ProgramTest.h"
#include "commerce/wallet/ReadableTexts.h"
#include "engine/platform/Application.h"
#include "engine/platform/Screen.h"
#include "engine/text/Format.h"
#include "engine/ui/AreasOnScreen.h"
#include "engine/ui/Button.h"
#include "engine/ui/Camera.h"
#include "engine/web/WebRequest.h"
#include "local/backend/City.h"
#include "map/BasePoint.h"
#include "map/DistrictBehaviour.h"
#include "map/ZevMapCamera.h"
#include "map/ZevMapManager.h"
#include "map/houses/HouseProductPinner.h"
#include "session/account/ZevLocalization.h"

namespace zevrin::app {
namespace {

// Counts the pixels of Harbour's texture that aren't fully transparent. A plot is one pixel: a
// district answered with two plots is expected to give 2. Without the district or its texture the
// count is 0, so waiting for more than 0 also waits for the scene.
int PlotsSeen() {
  const auto* harbour = engine::Scenes::FindObject("Harbour");
  const auto* texture =
      harbour ? harbour->Get<map::DistrictBehaviour>()->districtTexture() : nullptr;
  return texture ? std::ranges::count_if(texture->Uploaded(),
                                         [](engine::Color32 pixel) { return pixel.a > 0; })
                 : 0;
}

// Needs the map to be open already, since the object is used without a look at whether it was
// found; the other readers can be polled earlier.
const std::string& Legend() {
  return engine::Scenes::FindObject("Legend")->Need<engine::Label>().text;
}

/// The choice that bears a ring.
std::string ChosenFilter() {
  // The ring hangs below the button it marks, so the parent's name is the name of the filter. No
  // ring gives an empty name, which equals none of the filters.
  const auto* ring = engine::Scenes::FindObject("Ring");
  return ring ? ring->GetTransform().Parent()->Owner().name : "";
}

TEST_F(ProgramTest, ButtonsOfTheCityMapChooseWhichPlotsAreSeen) {
  // An ASSERT in a lambda leaves just the lambda. The callers wrap it in ASSERT_NO_FATAL_FAILURE
  // so that the test stops too.
  const auto open = [this] {
    engine::OpenScene("scenes/ZevMap");
    world.Frames(2);  // or it would be the one before
    ASSERT_TRUE(Until([] { return PlotsSeen() > 0; }));
  };
  // The button to press and a word that the legend must then contain. Three filters share the
  // legend about free plots.
  const std::pair<const char*, const char*> filters[] = {{"Free", "free"},
                                                         {"Waterfront", "free"},
                                                         {"Centre", "free"},
                                                         {"Prices", "prices"},
                                                         {"Generators", "generators"}};
  Start();
  engine::Scenes::FindObject("SignIn")->SetActive(false);
  ASSERT_NO_FATAL_FAILURE(open());
  // The measure for all that follows: what is seen before a filter is pressed, and what "All" has
  // to bring back at the end.
  const int all = PlotsSeen();
  for (const auto& [filter, legend] : filters) {
    Press(filter);
    const int seen = PlotsSeen();
    // Both sides are compared as truths: "Prices" must not hide a plot, while the other four must
    // hide at least one.
    EXPECT_EQ(seen < all, std::string(filter) != "Prices") << filter;
    // Goes over to each filter and back, so that nothing of the one before is left in the texture.
    // The list includes the filter itself, and pressing it twice must not switch it off.
    for (const auto& [other, itsLegend] : filters) {
      Press(other);
      Press(filter);
      EXPECT_EQ(PlotsSeen(), seen) << filter << " after " << other;
    }
    // The choice has to outlive the scene. open() is content with the first visible plot, hence
    // the wait for the exact number after it.
    ASSERT_NO_FATAL_FAILURE(open());
    EXPECT_TRUE(Until([&] { return PlotsSeen() == seen; })) << filter << " when it opens again";
    EXPECT_EQ(ChosenFilter(), filter);
    EXPECT_THAT(Legend(), testing::HasSubstr(legend));
  }
  Press("All");
  EXPECT_EQ(PlotsSeen(), all);
  EXPECT_THAT(Legend(), testing::HasSubstr("free"));
  EXPECT_THAT(world.lines.Texts(), testing::Not(testing::Contains(testing::HasSubstr("Colors"))));
}

TEST_F(ProgramTest, TheCityMapOffersNothingThatThisWorldsLandHasnt) {
  Start();
  local->GetBackend().Answer("GET /api/v1/maps/tags", [](auto&, auto&) {
    return engine::ParseJson(R"([{"id": 1, "name": "sea view"}])");
  });
  // The star lets all districts get the same two plots; the counts below stay at 2 and 1 because
  // PlotsSeen looks at Harbour alone.
  local->GetBackend().Answer("GET /api/v1/maps/districts/*/parcels", [](auto&, auto&) {
    return engine::ParseJson(R"([
      {"id": 1, "x": -155, "y": 5, "status_id": 1, "price_zone": "premium", "tags_id": [1],
       "generators_fullness": -1},
      {"id": 2, "x": -145, "y": 5, "status_id": 4, "price_zone": "standard",
       "generators_fullness": -1}])");
  });
  engine::Scenes::FindObject("SignIn")->SetActive(false);
  // Holds the answers back, so that a filter can be chosen while the map can't know yet that the
  // land has nothing for it.
  local->GetBackend().SetPaused(true);
  engine::OpenScene("scenes/ZevMap");
  world.Frames(2);
  Press("Waterfront");  // before anything is known
  local->GetBackend().SetPaused(false);
  // Both must hold in the same frame: the two plots are drawn and the chosen button is gone. The
  // choice then has to fall back to "All", or the map would be filtered by something nobody can
  // see or undo.
  EXPECT_TRUE(Until([] { return PlotsSeen() == 2 && !IsSeen("Waterfront"); }));
  EXPECT_EQ(ChosenFilter(), "All");
  for (const char* missing : {"Centre", "Prices", "Generators"}) EXPECT_FALSE(IsSeen(missing));
  Press("Free");
  // The two plots differ in their status, and one of them counts as free.
  EXPECT_EQ(PlotsSeen(), 1);
}

TEST_F(ProgramTest, LinksShowPlacesOnTheCityMap) {
  // Compares the point the camera looks at with a place given in map coordinates, whose converted
  // y is the world's z. The camera gets 1.5 seconds to arrive. Being 12 off in x and 16 off in z
  // makes a distance of exactly 20 and fails.
  const auto looksAt = [this](float x, float y) {
    const auto place = map::ZevMapManager::instance()->ConvertCoordinates(x, y);
    world.Seconds(1.5);
    const auto pivot = map::ZevMapCamera::Instance->Pivot();
    return std::hypot(pivot.x - place.x, pivot.z - place.y) < 20;  // a plot
  };
  Start();
  // Raised before the map exists, so the link has to be kept until the scene opens and shows the
  // card.
  engine::Application::LinkOpened().Raise("zevrin://poi?1");
  engine::OpenScene("scenes/ZevMap");
  ASSERT_TRUE(Until([] { return IsSeen("PlaceCard"); }));
  EXPECT_TRUE(looksAt(-300, 98));

  // The first link moves the camera. The next two, one with a single number and one with a place
  // the map is not expected to know, must leave it there, which is why the check comes after all
  // three.
  for (const char* link : {"zevrin://coord?120,40,9", "zevrin://coord?7", "zevrin://poi?99"}) {
    engine::Application::LinkOpened().Raise(link);
  }
  EXPECT_TRUE(looksAt(120, 40));
}

TEST_F(ProgramTest, PlacesOnTheCityMapAreNamedAnewInAnotherLanguage) {
  Start();
  Register();
  EXPECT_TRUE(Until([] { return !IsSeen("LoadingSheet"); }));
  engine::OpenScene("scenes/ZevMap");
  // Compares the sign's label and the pin's offer together, and is false while either object is
  // missing. It can thus be polled both during loading and after the change of language.
  const auto areNamed = [](const std::string& place, const std::string& house) {
    const auto* sign = engine::Scenes::FindObject("POI_1");
    const auto* pin = engine::Scenes::FindObject("HousePin");
    return sign && sign->GetDownwards<engine::Label>()->text == place && pin &&
           pin->Need<map::houses::HousePin>().offer.name == house;
  };
  ASSERT_TRUE(Until([&] { return areNamed("Lighthouse", "Pilot's house"); }));
  session::account::ZevLocalization::Instance->ChangeLang(1);
  EXPECT_TRUE(Until([&] { return areNamed("Leuchtturm", "Lotsenhaus"); }));
}

/// Where the parts of a sign on the map are on the screen.
std::vector<engine::Rect> PlacesOf(const map::BasePoint& sign) {
  const auto& camera = *engine::Camera::Main();
  std::vector<engine::Rect> places;
  // Makes a rectangle of two opposite corners in the world. Its size is positive only if low comes
  // out at the smaller x and y on the screen, and the overlap checks rely on that.
  const auto add = [&](const engine::Vector3& low, const engine::Vector3& high) {
    const auto from = camera.WorldToScreen(low), to = camera.WorldToScreen(high);
    places.push_back({from.x, from.y, to.x - from.x, to.y - from.y});
  };
  for (const char* part : {"Sign/Board", "Sign/Plate", "Sign/Head"}) {
    const auto* found = sign.GetTransform().Find(part);
    // A part that a sign lacks is null, the cast leaves it null, and neither branch adds anything.
    // So signs with different parts can share this list.
    if (const auto* plate = dynamic_cast<const engine::RectTransform*>(found)) {
      add(plate->WorldCorners()[0], plate->WorldCorners()[2]);
    } else if (found) {
      // Other parts are taken as a square of side 1 around their own origin, which their transform
      // brings to its real size and place.
      add(found->ToWorldPoint({-0.5f, -0.5f, 0}), found->ToWorldPoint({0.5f, 0.5f, 0}));
    }
  }
  return places;
}

/// The middles of a district's plots on the screen.
std::vector<engine::Vector2> PlotsOf(const char* name) {
  const auto& district = *engine::Scenes::FindObject(name)->Get<map::DistrictBehaviour>();
  std::vector<engine::Vector2> plots;
  // Tries a grid of 32 by 26 points around the district's middle, 20 apart like the plots: x runs
  // from -310 to 310, z from -250 to 250. Points without a plot are skipped, so the outline of the
  // district doesn't matter.
  for (float x = -310; x < 320; x += 20) {
    for (float z = -250; z < 260; z += 20) {
      const auto place = district.GetTransform().Position() + engine::Vector3{x, 0, z};
      if (!district.TryGetParcel(place)) continue;
      plots.push_back(static_cast<engine::Vector2>(engine::Camera::Main()->WorldToScreen(place)));
    }
  }
  return plots;
}

TEST_F(ProgramTest, AllThatStandsOnTheCityMapIsInSightAndHidesNothing) {
  Start();
  Register();
  EXPECT_TRUE(Until([] { return !IsSeen("LoadingSheet"); }));
  engine::OpenScene("scenes/ZevMap");
  // Places, house pins and portals don't have to appear together, so one or two of each kind are
  // awaited before the signs are gathered.
  ASSERT_TRUE(Until([] {
    return IsSeen("POI_24") && IsSeen("HousePin") && IsSeen("[PORTAL] Wardrobe") &&
           IsSeen("[PORTAL] Track");
  }));
  world.Frames(3);
  std::vector<const map::BasePoint*> signs;
  for (const auto* root : engine::Scenes::Active().Roots()) {
    for (const auto* sign : root->GetAllDownwards<map::BasePoint>()) signs.push_back(sign);
  }
  // Without enough signs the loops below would pass with nothing to check. The minimum number of
  // plots further down has the same purpose.
  ASSERT_GE(signs.size(), 10u);
  const engine::Rect window{0, 0, static_cast<float>(engine::Screen::Width()),
                            static_cast<float>(engine::Screen::Height())};
  for (const auto* sign : signs) {
    for (const auto& place : PlacesOf(*sign)) {
      EXPECT_TRUE(window.Contains(place.Center())) << sign->Owner().name << " is out of sight";
    }
  }
  for (const char* district : {"Harbour", "Old Town", "Gardens"}) {
    const auto plots = PlotsOf(district);
    EXPECT_GT(plots.size(), 200u);
    for (const auto* sign : signs) {
      if (sign->Owner().name == "HousePin") continue;  // stands on the plot that is sold with it
      for (const auto& place : PlacesOf(*sign)) {
        EXPECT_TRUE(std::ranges::none_of(plots, [&](auto& plot) { return place.Contains(plot); }))
            << sign->Owner().name << " hides plots of " << district;
      }
    }
  }
  for (std::size_t i = 0; i < signs.size(); ++i) {
    // With j below i each pair is compared once and no sign with itself, whose own parts may well
    // overlap. Ten signs make 45 pairs.
    for (std::size_t j = 0; j < i; ++j) {
      for (const auto& place : PlacesOf(*signs[i])) {
        for (const auto& other : PlacesOf(*signs[j])) {
          EXPECT_FALSE(place.Overlaps(other))
              << signs[i]->Owner().name << " and " << signs[j]->Owner().name;
        }
      }
    }
  }
  // Wide and tall windows, because the panels and the zoom of the map depend on the shape. PlotsOf
  // projects through the current camera, so it has to be asked again for each size.
  for (const auto& [width, height] : {std::pair{420, 720}, {720, 420}, {800, 600}, {1280, 720}}) {
    SCOPED_TRACE(engine::Format("{0} x {1}", width, height));
    engine::Screen::Set(width, height);
    world.Seconds(2);  // it zooms smoothly
    for (const char* district : {"Harbour", "Old Town", "Gardens"}) {
      for (const char* panel : {"Top", "Cart"}) {
        const auto area =
            engine::AreaOnScreen(engine::Scenes::FindObject(panel)->Need<engine::RectTransform>());
        EXPECT_TRUE(std::ranges::none_of(PlotsOf(district),
                                         [&](auto& plot) { return area.Contains(plot); }))
            << panel << " covers plots of " << district;
      }
    }
  }
}

/// What stands behind a name in the cart's panel.
std::string InCart(const char* line) {
  // Takes the last label below the object, as a line may begin with a caption. A missing object or
  // one without labels gives an empty text. It works for any named object, not just for those in
  // the cart.
  const auto* object = engine::Scenes::FindObject(line);
  const auto labels =
      object ? object->GetAllDownwards<engine::Label>() : std::vector<engine::Label*>();
  return labels.empty() ? "" : labels.back()->text;
}

/// The first plot of a district that can be bought.
const map::Parcel* FreePlot(const map::DistrictBehaviour& district) {
  const auto middle = district.GetTransform().Position();
  // Looks along a single row of 15 plots, from 10 to 290 beside the middle, and returns null if
  // none of them is free.
  for (float x = 10; x < 300; x += 20) {
    const auto* plot = district.TryGetParcel(middle + engine::Vector3{x, 0, 30});
    if (plot && map::ZevMapManager::IsFree(plot->status_id)) return plot;
  }
  return nullptr;
}

// The tests call OpenMap first: it fills plot, on which Place, TapPlot and IsPlot depend.
struct PurchaseTest : ProgramTest {
  void OpenMap() {
    Start();
    Register();
    EXPECT_TRUE(Until([] { return !IsSeen("LoadingSheet"); }));
    engine::OpenScene("scenes/ZevMap");
    // Begins with an empty cart and 5000 on the balance; the sums that the tests expect later are
    // reckoned from these.
    ASSERT_TRUE(Until([] { return PlotsSeen() > 0 && InCart("Count") == "0"; }));
    EXPECT_TRUE(Until([] { return InCart("Balance") == "5 000 ZVN"; }));
    // A copy, which keeps the price and status from the beginning. IsPlot asks the district anew
    // for the present state.
    plot = *FreePlot(Harbour());
  }
  // Looked up on each call and not kept, because OpenDetails opens the scene again and the
  // district is then another object.
  static map::DistrictBehaviour& Harbour() {
    return *engine::Scenes::FindObject("Harbour")->Get<map::DistrictBehaviour>();
  }
  engine::Vector3 Place() const {
    const auto place = map::ZevMapManager::instance()->ConvertCoordinates(plot.x, plot.y);
    return {place.x, 0, place.y};
  }
  // Projects through the camera as it stands now. After a change of the window's size the zoom
  // must have come to rest, or the tap lands beside the plot.
  void TapPlot() {
    Tap(static_cast<engine::Vector2>(engine::Camera::Main()->WorldToScreen(Place())));
  }
  /// Of a cart with so many free plots. Those that cost less stand in a group of their own.
  void OpenDetails(std::size_t count, bool mayCostLess = true) {
    // Collects the ids of the first free plots of the first district. With mayCostLess false,
    // those with a sale percentage are passed over, which leaves one group in the cart.
    std::vector<int> free;
    for (const auto& each : local::City::PlotsOf(local::City::Districts().front())) {
      const bool fits = mayCostLess || each.sale_percent == 0;
      if (fits && each.status_id == local::City::kFree && free.size() < count) {
        free.push_back(each.id);
      }
    }
    // Fills the carts in the backend's data directly, which spares many taps on the map. The
    // program learns of it because the scene is opened again.
    local->GetBackend().Change([&](local::BackendData& data) {
      for (auto& person : data.people) person.cart = free;
    });
    engine::OpenScene("scenes/ZevMap");
    world.Frames(2);
    // Also fails if the district had fewer suitable plots than were asked for.
    ASSERT_TRUE(Until([&] { return PlotsSeen() > 0 && InCart("Count") == std::to_string(count); }));
    Until([] { return false; }, 60);  // it may have come to where he pressed last
    Press("CartDetails");
    ASSERT_TRUE(Until([] { return IsSeen("TakeOut"); }));
  }
  // False if the district has no plot at that place, for example while it is still loading.
  bool IsPlot(map::ParcelStatus status) const {
    const auto* now = Harbour().TryGetParcel(Place());
    return now && now->status_id == static_cast<int>(status);
  }

  map::Parcel plot;
};

TEST_F(PurchaseTest, APlotThatIsChosenOnTheMapIsBoughtFromTheBalance) {
  OpenMap();
  TapPlot();
  ASSERT_TRUE(Until([] { return InCart("Count") == "1"; }));
  EXPECT_THAT(InCart("Total"), testing::EndsWith(std::to_string(plot.price_sale) + "</b> $"));
  Press("Buy");
  // Paying from the balance may be quick enough that the toast about the placed order is skipped,
  // so that one is optional and the second isn't.
  std::string told = NextToast();
  if (told == "Your order has been placed") told = NextToast();  // else it was paid already
  EXPECT_EQ(told, "Paid. Thank you!");
  EXPECT_EQ(InCart("Count"), "0");
  EXPECT_TRUE(Until([this] { return IsPlot(map::ParcelStatus::Paid); }));
  // The price, shown in dollars, comes off the balance one for one: a plot for 1000 would leave
  // 4000, shown as "4 000 ZVN".
  const auto left = commerce::wallet::SumText::Read(std::to_string(5000 - plot.price_sale), "ZVN");
  EXPECT_TRUE(Until([&] { return InCart("Balance") == left; })) << InCart("Balance");
}

TEST_F(PurchaseTest, APlotIsTakenOutInTheDetailsOfTheCart) {
  OpenMap();
  TapPlot();
  ASSERT_TRUE(Until([] { return IsSeen("CartMark"); }));
  Press("CartDetails");
  Press("TakeOut");
  EXPECT_TRUE(Until([] { return InCart("Count") == "0"; }));
  EXPECT_FALSE(IsSeen("CartPlot"));
}

TEST_F(PurchaseTest, WhoeverEmptiesHisCartByPressingOnOrdersNothing) {
  OpenMap();
  std::size_t orders = 0;
  // Tapped quickly and at leisure, since the list may redraw between two taps in one case and not
  // in the other.
  for (const double rhythm : {0.2, 0.7}) {
    ASSERT_NO_FATAL_FAILURE(OpenDetails(3));
    // Counted anew in each round, and Change serves here for reading.
    local->GetBackend().Change(
        [&](const local::BackendData& data) { orders = data.orders.size(); });
    const auto parts = engine::Scenes::FindObject("CartLines")->GetAllDownwards<engine::Button>();
    // The spot is fixed before the first tap. There are 8 taps for 3 plots, so later ones can hit
    // whatever has moved there, which must not be a button that orders.
    const auto place = ScrollTo(parts.back()->GetTransform());
    for (int i = 0; i < 8; ++i) {
      Tap(place);
      // A condition that never holds merely lets time pass: 12 turns for 0.2 seconds, 42 for 0.7.
      Until([] { return false; }, static_cast<int>(rhythm * 60));
    }
    // Shows that the taps did reach the cart; otherwise an unchanged number of orders would prove
    // nothing.
    EXPECT_TRUE(Until([] { return InCart("Count") != "3"; }));
    local->GetBackend().Change([&](const local::BackendData& data) {
      EXPECT_EQ(data.orders.size(), orders) << "every " << rhythm << " s";
    });
  }
}

TEST_F(PurchaseTest, NothingThatHePressesBringsAPaymentButtonThere) {
  OpenMap();
  // Two frames let the layout follow the last press before the area is measured.
  const auto areaOf = [this](const char* part) {
    world.Frames(2);
    return engine::AreaOnScreen(engine::Scenes::FindObject(part)->Need<engine::RectTransform>());
  };
  for (const auto& [width, height] : {std::pair{1280, 720}, {900, 420}, {420, 900}, {520, 900}}) {
    SCOPED_TRACE(engine::Format("{0} x {1}", width, height));
    engine::Screen::Set(width, height);
    world.Seconds(2);  // the map zooms smoothly
    // Measured with an empty cart. The button has to stay exactly here when a plot is added, when
    // the details open and when the plot is taken out. The last of these also empties the cart for
    // the next size.
    const auto place = areaOf("Pay");
    TapPlot();
    ASSERT_TRUE(Until([] { return InCart("Count") == "1"; }));
    EXPECT_EQ(areaOf("Pay"), place);
    Press("CartDetails");
    ASSERT_TRUE(Until([] { return IsSeen("TakeOut"); }));
    EXPECT_EQ(areaOf("Pay"), place);
    Press("TakeOut");
    ASSERT_TRUE(Until([] { return InCart("Count") == "0"; }));
    EXPECT_EQ(areaOf("Pay"), place);
    Press("CartDetails");
    Press("MyHouses");
    ASSERT_TRUE(Until([] { return IsSeen("Kind"); }));
    EXPECT_FALSE(areaOf("Build").Overlaps(place)) << "it closes the screen before the cart";
    Close("Chooser");
  }
}

TEST_F(PurchaseTest, InScrolledDetailsHeSeesWhatIsLeftAndNoPaymentButton) {
  OpenMap();
  // So low a window can't show twelve plots at once, and the details have to be scrolled.
  engine::Screen::Set(640, 360);
  ASSERT_NO_FATAL_FAILURE(OpenDetails(12));
  const auto parts = engine::Scenes::FindObject("CartLines")->GetAllDownwards<engine::Button>();
  const auto place = ScrollTo(parts.back()->GetTransform());
  // Shortens the cart to two plots without the program knowing. The check for an empty cart
  // matters, as resize would fill it up with two ids of 0.
  local->GetBackend().Change([](local::BackendData& data) {
    for (auto& person : data.people) {
      if (!person.cart.empty()) person.cart.resize(2);
    }
  });
  // The tap is made while the list still shows twelve. The plot it takes out is no longer among
  // the two in the backend, so the answer leaves 2 and not 1.
  local->GetBackend().SetPaused(true);
  Tap(place);
  world.Seconds(2);
  local->GetBackend().SetPaused(false);
  ASSERT_TRUE(Until([] { return InCart("Count") == "2"; }));
  world.Seconds(2);
  const auto areaOf = [](const engine::SceneObject& part) {
    return engine::AreaOnScreen(part.Need<engine::RectTransform>());
  };
  const auto* cart = engine::Scenes::FindObject("Cart");
  // The list is now far shorter than the distance scrolled. A plot that is left must be inside the
  // visible part, and the payment button must not have slid into it.
  const auto seen = areaOf(cart->GetDownwards<engine::ScrollView>()->Owner());
  EXPECT_TRUE(seen.Contains(areaOf(*engine::Scenes::FindObject("TakeOut")).Center()));
  EXPECT_FALSE(seen.Overlaps(areaOf(*engine::Scenes::FindObject("Pay"))));
}

TEST_F(PurchaseTest, OnAPhoneTheCartIsEmptiedInOnePlace) {
  OpenMap();
  engine::Screen::Set(420, 900);
  for (const double rhythm : {0.2, 0.7}) {
    // Without cheaper plots there is one group, so the next plot can move up to where the last was
    // taken out.
    ASSERT_NO_FATAL_FAILURE(OpenDetails(7, false));
    const auto place = ScrollTo(engine::Scenes::FindObject("TakeOut")->GetTransform());
    for (int i = 0; i < 9; ++i) {
      Tap(place);
      Until([] { return false; }, static_cast<int>(rhythm * 60));
    }
    // Nine taps on one spot for seven plots may leave at most one, and the next line makes sure
    // that none of them led to another scene.
    EXPECT_THAT(InCart("Count"), testing::AnyOf("0", "1")) << "every " << rhythm << " s";
    EXPECT_EQ(engine::Scenes::Active().Name(), "ZevMap");
  }
}

TEST_F(PurchaseTest, WhatHeHasSpentInAnotherWindowIsSeenWhenHeComesBack) {
  OpenMap();
  engine::Application::SetFocus(false);
  // Changed while the window has no focus; getting it back must make the map ask for the balance
  // again.
  local->GetBackend().Change([](local::BackendData& data) { data.people[0].balance = 4000; });
  engine::Application::SetFocus(true);
  EXPECT_TRUE(Until([] { return InCart("Balance") == "4 000 ZVN"; }));
}

TEST_F(PurchaseTest, ByCardIsPaidOnAPageOfItsOwn) {
  OpenMap();
  TapPlot();
  ASSERT_TRUE(Until([] { return InCart("Count") == "1"; }));
  Press("Card");
  EXPECT_EQ(NextToast(), "Your order has been placed");
  EXPECT_TRUE(Until([this] { return IsPlot(map::ParcelStatus::Booked); }));
  TapPlot();
  // A booked plot can still be tapped and then tells its buyer where the payment waits.
  EXPECT_THAT(NextToast(), testing::HasSubstr("pay under “Orders”"));
  ASSERT_EQ(world.platform.pages.opened.size(), 1u);
  // Plays the payment page, whose address the program gave to the platform: posting to it pays the
  // order.
  engine::WebRequest payment("POST", world.platform.pages.opened[0]);
  payment.Send();
  payment.Await();
  EXPECT_EQ(NextToast(), "Paid. Thank you!");
  EXPECT_TRUE(Until([this] { return IsPlot(map::ParcelStatus::Paid); }));
  // Paid by card, so the balance must be untouched.
  EXPECT_EQ(InCart("Balance"), "5 000 ZVN");
}

TEST_F(PurchaseTest, WhoseAnswerWasLostIsSeenAllTheSameAndNotMadeTwice) {
  OpenMap();
  TapPlot();
  ASSERT_TRUE(Until([] { return InCart("Count") == "1"; }));
  // Does all that a purchase does and then hangs up, so the program can't tell whether it
  // succeeded. The time of payment lies an hour ahead, which keeps the order unpaid until the test
  // sets it to now.
  local->GetBackend().AnswerRaw("POST /api/v1/user/cart/buy",
                                [](local::BackendData& data, const engine::HttpRequest&) {
                                  const auto now = std::time(nullptr);
                                  auto& buyer = data.people[0];
                                  data.orders.push_back({.id = 1,
                                                         .user_id = buyer.profile.user_id,
                                                         .plots = std::exchange(buyer.cart, {}),
                                                         .created = now,
                                                         .paid = now + 3600});
                                  buyer.balance = 4000;
                                  return engine::HttpResponse::HangUp();
                                });
  // Both presses fall into the time when no answer can come, and together they may make one order.
  local->GetBackend().SetPaused(true);
  Press("Buy");
  Press("Buy");
  local->GetBackend().SetPaused(false);
  EXPECT_THAT(NextToast(), testing::HasSubstr("You have 4 000 ZVN"));
  local->GetBackend().Change(
      [](local::BackendData& data) { data.orders.back().paid = std::time(nullptr); });
  EXPECT_TRUE(Until([] { return std::ranges::count(Toasts(), "Paid. Thank you!") == 1; }))
      << "which takes a while";
  EXPECT_FALSE(IsSeen("Unconfirmed"));
  EXPECT_TRUE(Until([] { return InCart("Count") == "0"; }));
  EXPECT_TRUE(Until([] { return InCart("Balance") == "4 000 ZVN"; }));
  EXPECT_TRUE(Until([this] { return IsPlot(map::ParcelStatus::Paid); }));
  // The replaced answer would add a second order if this press on an empty cart were sent.
  Press("Buy");
  Until([] { return false; }, 100);
  local->GetBackend().Change(
      [](const local::BackendData& data) { EXPECT_EQ(data.orders.size(), 1u); });
  // Old toasts have to be gone, or NextToast could return one of them instead of the answer to the
  // tap.
  EXPECT_TRUE(world.Until([] { return Toasts().empty(); }, 10));
  TapPlot();
  EXPECT_THAT(NextToast(), testing::StartsWith("This plot is yours"));
}

TEST_F(PurchaseTest, AHouseIsPlacedOnLandThatWasBought) {
  OpenMap();
  const auto canBuild = [] {
    return engine::Scenes::FindObject("Build")->Get<engine::Button>()->IsInteractable();
  };
  Press("MyHouses");
  ASSERT_TRUE(Until([] { return IsSeen("House"); }));
  // The house is there but no land to put it on, so it can't be built yet.
  EXPECT_FALSE(canBuild());
  Close("Chooser");

  TapPlot();
  ASSERT_TRUE(Until([] { return InCart("Count") == "1"; }));
  Press("Buy");
  ASSERT_TRUE(Until([] { return IsSeen("OwnPlot"); }));
  Press("MyHouses");
  ASSERT_TRUE(Until(canBuild)) << "the map shows him his land";
  world.Seconds(1);
  // One press is a quarter turn, which the angle of 90 below confirms.
  Press("TurnRight");
  Press("Build");
  ASSERT_TRUE(Until([] { return !IsSeen("House"); })) << "the backend's list replaces it";
  EXPECT_FALSE(IsSeen("OwnPlot"));
  const auto* house = engine::Scenes::FindObject("Building")->GetTransform().Find("Cottage");
  ASSERT_NE(house, nullptr);
  EXPECT_EQ(house->Position(), Place());
  EXPECT_EQ(house->Angles().y, 90);
  Until([] { return Toasts().empty(); });
  TapPlot();
  EXPECT_EQ(NextToast(), "Your house stands here");

  // Offers a house for which the program has no model. The chooser has to say so and keep the
  // button off, although the person may still have land.
  local->GetBackend().AnswerMembers("GET /api/v1/houses/available", [](auto&, auto&, auto&) {
    return engine::ParseJson(R"([{"id": 7, "name": "Loft", "size": [1, 1], "amount": 1}])");
  });
  Press("MyHouses");
  EXPECT_TRUE(Until([] { return InCart("Hint").find("no model") != std::string::npos; }));
  EXPECT_FALSE(canBuild());
}

TEST_F(PurchaseTest, WhatStandsOnTheMapOpensWhenItIsTapped) {
  OpenMap();
  // Aims at one part of a sign, so that its plate and its head are proved to react separately. The
  // portal and the pin go the same way.
  const auto tap = [this](const char* name, const char* part) {
    ASSERT_TRUE(Until([name] { return IsSeen(name); }));
    world.Frames(2);
    const auto place = engine::Scenes::FindObject(name)->GetTransform().Find(part)->Position();
    Tap(static_cast<engine::Vector2>(engine::Camera::Main()->WorldToScreen(place)));
  };
  tap("POI_2", "Sign/Plate");
  ASSERT_TRUE(IsSeen("PlaceCard")) << "by its name, too";
  Close("PlaceCard");
  tap("POI_2", "Sign/Head");
  EXPECT_TRUE(IsSeen("PlaceCard"));
  tap("HousePin", "Sign/Head");
  EXPECT_FALSE(IsSeen("PlaceCard")) << "one at a time";
  ASSERT_TRUE(IsSeen("OfferCard"));
  EXPECT_EQ(InCart("Price"), "1 500 ZVN");
  Press("BuyHouse");
  EXPECT_TRUE(Until([this] { return world.platform.pages.opened.size() == 1; }));
  // The map must still take input after the payment page was opened, as the tap on the portal
  // needs it.
  EXPECT_TRUE(map::ZevMapCamera::Instance->IsEnabled());

  tap("[PORTAL] Track", "Sign/Board");
  EXPECT_TRUE(Until([] { return engine::Scenes::Active().Name().ends_with("Track"); }));
}

TEST_F(PurchaseTest, TheBatteryWorksOpenTheBatteriesInsteadOfACard) {
  OpenMap();
  // Each round uses up one battery, so the second begins with 2. It also shows that the page can
  // be opened again after it was closed.
  for (const char* available : {"3", "2"}) {
    EXPECT_FALSE(IsSeen("BatteriesPage"));
    map::ZevMapManager::instance()->ShowPOIDescription({.id = 24});
    EXPECT_FALSE(IsSeen("PlaceCard"));
    ASSERT_TRUE(Until([=] { return InCart("Available") == available && IsSeen("IdleBattery"); }));
    world.Seconds(1);  // or it would be a double-click
    Press("IdleBattery");
    // Being seen is asked for as well, because InCart gives an empty text for a missing object,
    // and that would differ from the number too.
    ASSERT_TRUE(Until([=] { return IsSeen("Available") && InCart("Available") != available; }));
    Close("Batteries");
  }
}

}  // namespace
}  // namespace zevrin::app
