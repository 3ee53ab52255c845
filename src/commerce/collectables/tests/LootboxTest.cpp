/*
 * Follows lootboxes from the choice of a pool, through count and price, to the purchase and the
 * opening. The shop reads its pools when it is built and again every 15 seconds, so tests change
 * the answer and let a little more than that pass. Slider, price labels and buying request sit on
 * one object and share the chosen pool and count. Purchases are kept a second apart, since a
 * quicker one is taken for a double-click.
 */
#include "commerce/collectables/Lootboxes.h"
#include "commerce/collectables/tests/CollectablesTest.h"

namespace zevrin::commerce::collectables {
namespace {

using testing::ElementsAre;

struct Lootboxes : CollectablesTest {
  Lootboxes() {
    // The first pool is sold out, so the second, with 7 boxes at 50 each, is the one to be
    // offered; the third shows that the search stops there.
    Data("GET /api/v1/lootbox/pool", R"([
      {"id": 1, "cost": 10, "loot_box_round": {"current_amount": 0}},
      {"id": 2, "cost": 50, "loot_box_round": {"current_amount": 7}},
      {"id": 3, "cost": 90, "loot_box_round": {"current_amount": 3}}])");
    Build(R"({"objects": [{"name": "Shop", "components": [
        {"type": "Heard"}, {"type": "Scrollbar"},
        {"type": "AutoFillAmountSlider", "scrollbar": ".", "text": "Count", "minValue": 1},
        {"type": "LootboxPoolsGetRequest"}, {"type": "LootBoxBuyApiRequest"},
        {"type": "ZevLootboxBuy", "lootBoxBuyApiRequest": "."},
        {"type": "LootBoxZvnPricingInvoker", "_count": "Count", "_amount": "Tokens",
         "_equivalent": "Worth", "_ratio": "Ratio", "lootBoxBuyApiRequest": "."},
        {"type": "ZevLootboxPool", "lootboxPollsGetRequest": ".", "autoFillAmountSlider": ".",
         "invoker": ".", "lootBoxBuyApiRequest": ".", "maxText": "Most",
         "OnPoolsEmpty": [{"to": "Sold out", "call": "SetActive"}]},
        {"type": "GetLootboxRequest", "OnError": [{"to": ".", "call": "Hear"}],
         "OnNullData": [{"to": "None", "call": "SetActive"}]}],
      "children": [{"name": "Sold out"}, {"name": "None"},
        {"name": "Count", "components": [{"type": "Label"}]},
        {"name": "Tokens", "components": [{"type": "Label"}]},
        {"name": "Worth", "components": [{"type": "Label"}]},
        {"name": "Ratio", "components": [{"type": "Label", "text": "0.5"}]},
        {"name": "Most", "components": [{"type": "Label"}]}]}]})");
    // Lets the first read of the pools arrive, so each test begins with the second pool chosen.
    world.Frames(3);
  }
};

TEST_F(Lootboxes, TheFirstPoolThatHasSomeIsOffered) {
  EXPECT_FALSE(IsSeen("Sold out"));
  EXPECT_EQ(Text("Most"), "7");
  // The far end of the slider means all 7 boxes: 7 * 50 = 350 tokens, and at a ratio of 0.5 they
  // are worth 175.
  Find<engine::Scrollbar>("Shop").SetValue(1);
  Find<LootBoxZvnPricingInvoker>("Shop").InvokeCountChanges();
  EXPECT_EQ(Text("Tokens"), "350");
  EXPECT_EQ(Text("Worth"), "175");
  Find<LootBoxBuyApiRequest>("Shop").Send();
  world.Frames(3);
  EXPECT_EQ(Asked("/lootbox/buy/2"), 1);
  EXPECT_EQ(web.Requests().back().body, "amount=7");
  world.Seconds(1);  // or it would be a double-click
  // The id becomes one part of the path. Its slash must be encoded, or the request would go to a
  // different address.
  Find<LootBoxBuyApiRequest>("Shop").SetID("../other");
  Find<LootBoxBuyApiRequest>("Shop").Send();
  world.Frames(3);
  EXPECT_EQ(Asked("/lootbox/buy/..%2Fother"), 1);

  Data("GET /api/v1/lootbox/pool", "[]");
  // Just over the 15 seconds between two reads, so exactly one more has come.
  world.Seconds(15.1);
  EXPECT_TRUE(IsSeen("Sold out"));
  // An empty list reports that all is sold out but leaves the last maximum on its label.
  EXPECT_EQ(Text("Most"), "7");
}

TEST_F(Lootboxes, TheChosenNumberStaysWhenThereAreFewerBoxes) {
  // Between 1 and 7 this is 1 + 0.4 * 6 = 3.4, which is shown as 3.
  Find<engine::Scrollbar>("Shop").SetValue(0.4f);
  EXPECT_EQ(Text("Count"), "3");
  // With 5 left the 3 still fits; with 2 left it is cut to 2; and 9 do not bring the 3 back, since
  // the cut number is now the chosen one.
  for (const auto& [left, count] : {std::pair{"5", "3"}, {"2", "2"}, {"9", "2"}}) {
    Data("GET /api/v1/lootbox/pool",
         R"([{"id": 2, "loot_box_round": {"current_amount": )" + std::string(left) + "}}]");
    world.Seconds(15.1);
    EXPECT_EQ(Text("Count"), count) << left;
  }
}

TEST_F(Lootboxes, AFlowerIsShownBesideItsOwnBoxAlone) {
  Build(R"({"objects": [{"name": "Popup", "components": [{"type": "RectTransform"},
      {"type": "LootBoxItemPopup", "thisTransform": ".", "prize": "Prize", "openButton": "Open"}],
    "children": [{"name": "Prize", "active": false, "components": [{"type": "Label"}]},
      {"name": "Open", "components": [{"type": "Button"}, {"type": "OpenLootBoxRequest"}]}]},
    {"name": "Opener", "components": [{"type": "ZevLootbox", "openLootBoxRequest": "Open",
      "lootBoxItemPopup": "Popup"}]}]})");
  Data("POST /api/v1/lootbox/open/*", R"({"id": 8})");
  auto& popup = Find<LootBoxItemPopup>("Popup");
  auto& request = Find<OpenLootBoxRequest>("Open");
  popup.SetLootBoxItem({.id = 1});
  request.Send();
  // Another box is chosen before the answer for the first one is in, so that prize must not appear
  // beside this box.
  popup.SetLootBoxItem({.id = 2});
  world.Frames(3);
  EXPECT_FALSE(IsSeen("Prize"));
  world.Seconds(1);  // or it would be a double-click
  // This time no other box is chosen meanwhile, and the prize is shown.
  request.Send();
  world.Frames(3);
  EXPECT_EQ(Text("Prize"), "Flower #8");
}

TEST_F(Lootboxes, PollingGoesOnOnceAfterTheScreenWasClosed) {
  auto& pool = Find<ZevLootboxPool>("Shop");
  // The polling is stopped in two ways, through the object and through the component, and each
  // time started again.
  pool.Owner().SetActive(false);
  pool.Owner().SetActive(true);
  world.Seconds(1);
  pool.SetEnabled(false);
  pool.SetEnabled(true);
  // The read that comes with enabling should be in before the count is taken.
  world.Seconds(1);
  const int before = Asked("/pool");
  world.Seconds(15);
  // A loop left over from before would add a second read within these 15 seconds.
  EXPECT_EQ(Asked("/pool"), before + 1);
}

TEST_F(Lootboxes, EachOutcomeOfAPurchaseHasItsToast) {
  // When both tokens and boxes are short, the toast is about the boxes. An answer that says
  // nothing, or a server error, leaves open whether the purchase went through, so the toast says
  // "perhaps" and not that it failed.
  const std::pair<engine::HttpResponse, std::string> cases[] = {
      {R"({"data": {"result": "success"}})", "lootpurchase"},
      {R"({"data": {"message": "not enough ZVN to buy, not enough lootboxes to buy"}})",
       "lootover"},
      {R"({"data": {"message": "You have not enough ZVN to buy 3"}})", "lootoverzvn"},
      {R"({"data": {"result": "failure"}})", "error"},
      {R"({"data": {"message": "Not for you"}})", "orderrefusedbecause"},
      {"{}", "perhapsdone"},
      {500, "perhapsdone"}};
  for (const auto& [answer, toast] : cases) {
    web.Answer("POST /api/v1/lootbox/buy/2", answer);
    Find<LootBoxBuyApiRequest>("Shop").Send();
    world.Frames(3);
    // One toast for each purchase: a second one, or one left from the case before, would fail the
    // match.
    EXPECT_THAT(Take(), ElementsAre("toast " + toast));
    world.Seconds(1);  // or the next one would be a double-click
  }
}

TEST_F(Lootboxes, OnlyAFailedReadIsAnError) {
  const auto hasNone = [this](const engine::HttpResponse& answer) {
    web.Answer("GET /api/v1/lootbox", answer);
    Find<GetLootboxRequest>("Shop").SendRequest();
    world.Frames(3);
    return IsSeen("None");
  };
  // One unopened box is enough for the list not to be empty; opened ones don't count.
  EXPECT_FALSE(hasNone(R"({"data": [{"is_opened": 1}, {"is_opened": 0}]})"));
  EXPECT_TRUE(hasNone(R"({"data": [{"is_opened": 1}]})"));
  // What is seen doesn't matter here. The single line heard shows that the two good reads, even
  // the one with no box left, raised no error.
  hasNone(404);
  EXPECT_THAT(Take(), ElementsAre("HTTP/1.1 404 Not Found"));
}

TEST_F(Lootboxes, TheRateIsReadAsTheDeviceWritesIt) {
  engine::Culture::SetCurrent("de-DE");
  // With a comma as the decimal sign this is a quarter: one box for 50 tokens is worth 12.5,
  // written "12,5".
  Text("Ratio") = "0,25";
  Text("Count") = "1";
  Find<LootBoxZvnPricingInvoker>("Shop").InvokeCountChanges();
  EXPECT_EQ(Text("Worth"), "12,5");
}

}  // namespace
}  // namespace zevrin::commerce::collectables
