#include "commerce/wallet/KeltUI.h"
#include "commerce/wallet/tests/WalletTest.h"
#include "engine/ui/ScrollView.h"

namespace zevrin::commerce::wallet {
namespace {

/// Two active batteries, of which one is used up, and 45 others in pages of twenty.
struct KeltTest : WalletTest {
  KeltTest() {
    web.Answer("GET /api/v1/user/batteries", R"({"data": {"data": {
      "active": {"units": 2}, "inactive": {"units": 45}, "factory": {"capacity": 100},
      "balance": {"energy_produced": 95, "energy_per_second": 2}}}})");
    web.Answer("GET /api/v1/user/batteries/statistics", R"({"data": {"data": [
      {"energy_produced": 50, "storage_capacity": 100},
      {"is_harvest_day": true, "energy_produced": 50, "storage_capacity": 100}, {}]}})");
    web.Answer("GET /api/v1/user/batteries/more", [](const engine::HttpRequest& request) {
      BatteriesPageResponse page;
      if (request.Query().Get("is_active") == "False") {
        page.data.data.assign(20, {.id = 9});
      } else if (request.Query().Get("page") == "1") {
        page.data.data = {{.id = 1, .tokens = 10, .tokens_harvested = 4, .fullness = 50}, {}};
      }
      return engine::HttpResponse(WriteJson(engine::ToJson(page)));
    });
  }
};

TEST_F(KeltTest, AGuestAsksForNothing) {
  SignOut();
  Open("BatteriesPage");
  EXPECT_TRUE(IsSeen("ForGuests"));
  EXPECT_THAT(web.Requests(), testing::IsEmpty());
}

TEST_F(KeltTest, ShowsBatteriesAndChartAndFillsTheStorageByItself) {
  Open("BatteriesPage");
  ASSERT_EQ(Count<ActivatedBatteryUI>("Working"), 1u);
  EXPECT_EQ(Count<engine::Image>("WorkingBattery"), 1u + 3) << "half of five pills";
  Press("WorkingBattery");
  EXPECT_EQ(TextOf("BatteryInfo"), "#1|4|6");

  const float day = 384.f / 3;
  const std::vector<engine::Vector2> line{{0, 38}, {day, 38}, {day, 0}, {2 * day, 0}};
  EXPECT_EQ(Find<engine::CanvasLine>("Chart").Points(), line);
  EXPECT_EQ(Count<engine::Label>("Harvests"), 1u);

  EXPECT_FALSE(IsSeen("Full"));
  world.Seconds(3.1);
  EXPECT_EQ(TextOf("Stored"), "<b>100</b> / 100");
  EXPECT_TRUE(IsSeen("Full"));
}

TEST_F(KeltTest, WhatIsStoredReadsLikeAllSumsAndCanBeHarvestedWhileThereIsAny) {
  const auto store = [this](const std::string& energy) {
    web.Answer("GET /api/v1/user/batteries",
               R"({"data": {"data": {"factory": {"capacity": 20000000},
                                     "balance": {"energy_produced": )" +
                   energy + "}}}}");
    Find<KeltUI>("BatteriesPage").OnForceUpdateListener();
    Settle();
  };
  Open("BatteriesPage");
  engine::Culture::SetCurrent("de-DE");
  store("1.59375");
  EXPECT_EQ(TextOf("Stored"), "<b>1,59</b> / 20 000 000");
  web.Answer("POST /api/v1/user/batteries/harvest", R"({"data": {"success": false}})");
  Press("HarvestEnergy");
  EXPECT_THAT(Take(), testing::ElementsAre("toast harvesterror"))
      << "elsewhere he has just done so";
  store("12345678");
  EXPECT_EQ(TextOf("Stored"), "<b>12 345 678</b> / 20 000 000");
  for (const char* less : {"0", "0.001"}) {
    store(less);
    EXPECT_EQ(TextOf("Stored"), "<b>0</b> / 20 000 000");
    EXPECT_FALSE(IsFree("HarvestEnergy")) << less;
  }
  store("0.01");
  EXPECT_TRUE(IsFree("HarvestEnergy"));
}

TEST_F(KeltTest, ARowAtItsEndGrowsUntilAPageIsEmpty) {
  Open("BatteriesPage");
  world.Seconds(1);
  EXPECT_EQ(Asked("is_active=True&page=2"), 1);
  EXPECT_EQ(Asked("is_active=True&page=3"), 0);
  EXPECT_EQ(Count<InactiveBattery>("Idle"), 20u);
  Find<engine::ScrollView>("IdleShelf").SetPosition({1, 0});
  Settle();
  EXPECT_EQ(Asked("is_active=False&page=2"), 1);
  EXPECT_EQ(Count<InactiveBattery>("Idle"), 40u);
}

TEST_F(KeltTest, OneActivationRunsAtATimeAndLoadsAllAnew) {
  web.Answer("POST /api/v1/user/batteries/9/activate", R"({"data": {}})");
  Open("BatteriesPage");
  Find<engine::Button>("IdleBattery").OnSubmit();
  Press("ActivateAll");
  EXPECT_EQ(Asked("/activate"), 1);
  EXPECT_EQ(Asked("/statistics"), 2);

  world.Seconds(1);      // or it would be a double-click
  Press("ActivateAll");  // fails
  Press("IdleBattery");
  EXPECT_EQ(Asked("/9/activate"), 2);
}

TEST_F(KeltTest, WhoActivatesOneAfterTheOtherActivatesEach) {
  web.Answer("POST /api/v1/user/batteries/*/activate", R"({"data": {}})");
  Open("BatteriesPage");
  auto& kelt = *KeltHandler::Instance;
  for (int id = 1; id <= 3; ++id) {
    for (int click = 0; click < 2; ++click) {
      kelt.ActivateOne(id);
      world.Seconds(0.25);
    }
  }
  for (int id = 1; id <= 3; ++id) EXPECT_EQ(Asked(engine::Format("/{0}/activate", id)), 1);
  EXPECT_EQ(std::ranges::count(Take(), "toast countedonce"), 3);

  web.paused = true;
  for (const int id : {4, 5, 6, 5}) kelt.ActivateOne(id);
  kelt.ActivateAll();
  EXPECT_THAT(Take(), testing::ElementsAre("toast underway", "toast underway"));
  web.paused = false;
  web.Answer("POST /api/v1/user/batteries/4/activate", 422);
  world.Seconds(1);
  for (int id = 4; id <= 6; ++id) EXPECT_EQ(Asked(engine::Format("/{0}/activate", id)), 1);
  EXPECT_FALSE(kelt.IsUpdating);
}

TEST_F(KeltTest, APageThatHasFailedIsAskedForAgainAfterAWhile) {
  bool isBroken = true;
  web.Answer("GET /api/v1/user/batteries/more", [&](const engine::HttpRequest& request) {
    BatteriesPageResponse page;
    if (request.Query().Get("is_active") == "False") page.data.data.assign(20, {.id = 9});
    return isBroken ? 502 : engine::HttpResponse(WriteJson(engine::ToJson(page)));
  });
  Open("BatteriesPage");
  for (const std::size_t tiles : {20, 40}) {
    isBroken = true;
    Find<engine::ScrollView>("IdleShelf").SetPosition({tiles == 40 ? 1.f : 0.f, 0});
    const auto before = web.Requests().size();
    world.Seconds(2);
    EXPECT_LE(web.Requests().size(), before + 1);
    isBroken = false;
    world.Seconds(2);
    EXPECT_EQ(Count<InactiveBattery>("Idle"), tiles);
  }
}

}  // namespace
}  // namespace zevrin::commerce::wallet
