/*
 * Runs the coin managers against a fake backend and checks which coins are visible, what is sent
 * and what the labels say. The fixtures share one pattern: coins are placed under a switched-off
 * holder, the components are wired, and only then is the scene set going. Each test sets the
 * answer for a path, triggers a request and lets a few frames pass before it looks. Coins are
 * hidden at random in some managers, so those tests compare counts rather than particular coins.
 */
#include "commerce/coins/CoinsTypes.h"
#include "commerce/coins/LimitedCoins.h"
#include "commerce/coins/ModvikCoins.h"
#include "commerce/coins/OnboardingCoins.h"
#include "commerce/tests/CommerceTest.h"
#include "engine/animation/Animator.h"
#include "engine/text/Format.h"
#include "player/interaction/InteractiveObject.h"

namespace zevrin::commerce::coins {
namespace {

using engine::Format, engine::SceneObject;
using player::interaction::InteractiveObject;
using testing::ElementsAre;

// The common ground of the fixtures. The holder starts switched off so that components can be
// added and wired before they are enabled, and the pop-up starts hidden so that a test can tell
// when it was shown.
struct Coins : CommerceTest {
  Coins() {
    RegisterCoinsTypes();
    engine::Types::Add<InteractiveObject>();
    popUp.SetActive(false);
    holder.SetActive(false);
  }

  void Place(int count) {
    for (int i = 0; i < count; ++i) {
      auto& object = SceneObject::Make("Coin", &holder.GetTransform());
      object.Add<engine::Animator>();
      auto& coin = object.Add<CoinCollect>();
      coin.valueText = &SceneObject::Make("Value", &object.GetTransform()).Add<engine::Label>();
      coins.emplace_back(&coin);
    }
  }

  // Counts in the fixture's own list, not the manager's, so a coin that a manager has cut from its
  // list still counts.
  int Shown() const {
    return static_cast<int>(
        std::ranges::count_if(coins, [](const auto& coin) { return coin->Owner().IsActive(); }));
  }

  // The data is put into the answer as raw JSON, so a string has to bring its own quotes. The
  // answer must be set before sending, and the frames give it time to arrive.
  void Ask(session::RequestSender& request, const std::string& path, const std::string& data) {
    web.Answer("GET /api/v1/" + path, R"({"data": )" + data + '}');
    request.Send();
    world.Frames(3);
  }

  SceneObject& holder = SceneObject::Make("Coins");
  SceneObject& popUp = SceneObject::Make("Pop-up");
  CoinList coins;
};

struct OnboardingCoins : Coins {
  // The mask is raw JSON too, either a quoted string or null. The behaviour is given neither
  // request, so it has to find both on the holder. Switching the holder on comes last because that
  // sends the first question.
  void Open(int count, const std::string& mask) {
    Place(count);
    web.Answer("GET /api/v1/onboard-coin/", R"({"data": )" + mask + '}');
    web.Answer("POST /api/v1/onboard-coin/set/", R"({"data": 5})");
    holder.Add<CollectableCoinsRequest>();
    holder.Add<CollectableCoinsUpdate>();
    place.placeName = "Harbour";
    place.coinsList = coins;
    holder.SetActive(true);
    world.Frames(3);
  }

  // Returns the bitmask of the last request of all, which means something only if the coin was
  // reported.
  std::string Collect(int coin) {
    coins[coin]->Collect();
    world.Frames(3);
    return web.Requests().back().Form().Get("bitmask");
  }

  CollectableCoinsBehaviour& place = holder.Add<CollectableCoinsBehaviour>();
};

// Mask 5 is binary 101, so the coins at 0 and 2 are hidden and two of four remain. Adding the coin
// at 1 gives 5 + 2 = 7, and the one at 3 gives 7 + 8 = 15. Collecting that one twice sends no
// third report.
TEST_F(OnboardingCoins, WhatWasCollectedEarlierIsHiddenAndStaysCollected) {
  Open(4, R"("5")");
  EXPECT_EQ(Asked("/?place=Harbour"), 1);
  EXPECT_EQ(Shown(), 2);
  EXPECT_TRUE(coins[1]->Owner().IsActive());

  EXPECT_EQ(Collect(1), "7");
  EXPECT_EQ(coins[1]->valueText->text, "+5");
  EXPECT_EQ(Collect(3), "15");
  Collect(3);
  EXPECT_EQ(Asked("/set/"), 2);
}

TEST_F(OnboardingCoins, ACoinWhoseReportFailedGoesWithTheNext) {
  // One coin more than there are bits: the last is cut from the behaviour's list but stays
  // visible, hence 31 in the list and 32 shown. The unreadable "5x" hides nothing.
  Open(32, "null");
  EXPECT_EQ(place.coinsList.size(), 31);
  place.EnableCoinsByMask("5x");
  EXPECT_EQ(Shown(), 32);

  web.Answer("POST /api/v1/onboard-coin/set/", 500);
  // The highest bit is 1 << 30 = 1073741824. Its report fails, so no reward is shown, but the bit
  // is still in the next one, which adds 1 for the first coin.
  EXPECT_EQ(Collect(30), "1073741824");
  EXPECT_EQ(coins[30]->valueText->text, "");
  EXPECT_EQ(Collect(0), "1073741825");
}

TEST_F(OnboardingCoins, NothingIsReportedBeforeTheEarlierOnesAreKnown) {
  Open(4, R"("what?")");
  web.Answer("GET /api/v1/onboard-coin/", 502);
  // With an unreadable mask and then failing requests, the three coins can only wait.
  for (const int coin : {0, 1, 3}) Collect(coin);
  EXPECT_EQ(Asked("/set/"), 0);

  web.Answer("GET /api/v1/onboard-coin/", R"({"data": "5"})");
  // Longer than the pause of 5 seconds before the mask is asked for again. The one report carries
  // 5 | 1 | 2 | 8 = 15, and the reward of 5 is split into 2 and 3 between the two coins that are
  // new.
  world.Seconds(6);
  EXPECT_EQ(Asked("/set/"), 1);
  EXPECT_EQ(web.Requests().back().Form().Get("bitmask"), "15");
  EXPECT_EQ(coins[0]->valueText->text, "") << "he had it already";
  EXPECT_EQ(coins[1]->valueText->text, "+2");
  EXPECT_EQ(coins[3]->valueText->text, "+3");
}

// Seven coins, an odd number, so that the half is rounded down to 3. The manager's references are
// set before the holder is switched on.
struct TokenCoins : Coins {
  TokenCoins() {
    Place(7);
    manager._limitPopUp = &popUp;
    manager._collectableCoins = &holder.Add<BaseCollectableCoins>();
    manager._getZvnCoinsLimitApiRequest = &holder.Add<GetZVNCoinsLimitApiRequest>();
    manager._postZvnCoinsLimitApiRequest = &holder.Add<PostZvnCoinsApiRequest>();
    manager._postZvnCoinsLimitApiRequest->room_uid = "Harbour";
    holder.SetActive(true);
  }

  int ShownWith(int total, int user, int room) {
    Ask(*manager._getZvnCoinsLimitApiRequest, "zvn-coins/limits",
        Format(R"({{"total_limit": {0}, "user_limit": {1}, "room_limit": {2}}})", total, user,
               room));
    return Shown();
  }

  ZevZvnCoinsManager& manager = holder.Add<ZevZvnCoinsManager>();
};

// A limit of 0 in any place leaves all 7 as they are. Otherwise the lowest counts: 4, 9 and 2 show
// 2. Three limits of 10 are held to half of 7, which is 3.
TEST_F(TokenCoins, TheLowestLimitCountsAndHalfOfThemAtMost) {
  EXPECT_EQ(ShownWith(10, 10, 0), 7);
  EXPECT_EQ(ShownWith(0, 10, 10), 7);
  EXPECT_EQ(ShownWith(4, 9, 2), 2);
  EXPECT_EQ(ShownWith(4, 1, 2), 1);
  // After switching off and on the manager must hear its requests again, or the count would stay
  // at 1.
  manager.SetEnabled(false);
  manager.SetEnabled(true);
  EXPECT_EQ(ShownWith(10, 10, 10), 3);

  // Asking for more coins than the 7 there are shows none.
  manager.VisibleRandomCoins(8);
  EXPECT_EQ(Shown(), 0);
}

TEST_F(TokenCoins, ACoinCanBeTouchedAgainIfNoAnswerCame) {
  const int shown = ShownWith(10, 10, 10);
  // Both statuses count as no answer: the coins stay, no pop-up comes, and the same coin may be
  // sent again. An answer with "success": false, further down, is a refusal and hides them all.
  for (const int status : {503, 429}) {
    web.Answer("POST /api/v1/zvn-coins/collect", status);
    manager.SendPostAndCollectCoin(coins[0].Get());
    world.Frames(3);
    EXPECT_EQ(Shown(), shown) << status;
    EXPECT_FALSE(popUp.IsActive());
  }
  web.Answer("POST /api/v1/zvn-coins/collect", R"({"data": {}})");
  manager.SendPostAndCollectCoin(coins[0].Get());
  world.Frames(3);
  EXPECT_TRUE(coins[0]->wasCollected());

  web.Answer("POST /api/v1/zvn-coins/collect", R"({"data": {"success": false}})");
  manager.SendPostAndCollectCoin(coins[1].Get());
  world.Frames(3);
  EXPECT_EQ(Shown(), 0);
  EXPECT_TRUE(popUp.IsActive());
}

// A stranger may book for the place as long as no catalog is listed for it. Once one is listed
// from elsewhere, both kinds of booking throw.
TEST_F(TokenCoins, ASpaceBooksNoneInTheNameOfAnother) {
  auto& onceEach = holder.Add<CollectableCoinsUpdate>();
  const auto book = [&] {
    manager._postZvnCoinsLimitApiRequest->Send();
    onceEach.UpdateCoins("Harbour", 1);
  };
  const engine::Acting space(engine::Actor::Stranger);
  book();
  world.Frames(3);
  content::LoadAllCatalogs::sceneCatalogs["Harbour"] = "http://content.test/Harbour/catalog.json";
  EXPECT_THROW(book(), std::invalid_argument);
  // Tried by itself, because an exception from the first request in book() would keep the second
  // from running. The two requests counted below are those of the first book().
  EXPECT_THROW(onceEach.UpdateCoins("Harbour", 2), std::invalid_argument);
  EXPECT_EQ(Asked("collect?room_uid=Harbour") + Asked("/set/"), 2);
}

TEST_F(TokenCoins, TheCoinThatWasBookedIsCollectedOnce) {
  ShownWith(10, 10, 10);
  web.Answer("POST /api/v1/zvn-coins/collect", R"({"data": {}})");
  manager.SendPostAndCollectCoin(coins[0].Get());
  // Sent while the first booking is still under way, so it is dropped, and the answer collects the
  // first coin alone.
  manager.SendPostAndCollectCoin(coins[1].Get());
  EXPECT_FALSE(coins[0]->wasCollected());
  world.Frames(3);
  EXPECT_EQ(coins[0]->valueText->text, "+1");
  EXPECT_FALSE(coins[1]->wasCollected());

  // Only the first touch sends anything: the second repeats the coin that was sent last, and the
  // coin at 0 is collected already. That makes two bookings in all.
  for (const int touched : {1, 1, 0}) {
    manager.SendPostAndCollectCoin(coins[touched].Get());
    world.Frames(3);
  }
  EXPECT_EQ(Asked("collect?room_uid=Harbour"), 2);

  // Unlike 503 and 429, status 400 is a refusal.
  web.Answer("POST /api/v1/zvn-coins/collect", 400);
  manager.SendPostAndCollectCoin(coins[2].Get());
  world.Frames(3);
  EXPECT_FALSE(coins[2]->wasCollected());
  EXPECT_TRUE(popUp.IsActive());
  EXPECT_EQ(Shown(), 0);
}

TEST_F(Coins, OnlyMembersOfVantoriaCollectItsCoins) {
  Place(8);
  coins[0]->Owner().Add<InteractiveObject>();
  auto& manager = holder.Add<ZevVantoriaCoinsManager>();
  auto& personal = holder.Add<GetVantoriaPersonalLimitApiRequest>();
  auto& total = holder.Add<GetVantoriaLimitApiRequest>();
  manager._collectableCoins = &holder.Add<BaseCollectableCoins>();
  manager._getVantoriaPersonalLimitApiRequest = &personal;
  manager._getVantoriaLimitApiRequest = &total;
  manager._postVantoriaCoinsApiRequest = &holder.Add<PostVantoriaCoinsApiRequest>();
  manager._vantoriaDescriptionPopUp = &popUp;
  holder.SetActive(true);

  // Nothing is left in total and the person is no member, so the touch brings up the description
  // instead of a booking.
  Ask(total, "vantoria/limits", R"({"limit_remainder": 0})");
  Ask(personal, "vantoria/user/limits", R"({"success": false, "limit_remainder": 3})");
  manager.SendPostAndCollectCoin(coins[0].Get());
  EXPECT_TRUE(popUp.IsActive());

  // Now a member, but the total is still 0, so all 8 coins stay and the first keeps its
  // InteractiveObject. Once the total is 5, the personal 3 is the lower limit and below half of 8,
  // and the InteractiveObject goes, as members walk into coins.
  Ask(personal, "vantoria/user/limits", R"({"success": true, "limit_remainder": 3})");
  EXPECT_EQ(Shown(), 8);
  EXPECT_TRUE(coins[0]->Owner().Get<InteractiveObject>());
  Ask(total, "vantoria/limits", R"({"limit_remainder": 5})");
  EXPECT_EQ(Shown(), 3);
  EXPECT_FALSE(coins[0]->Owner().Get<InteractiveObject>());

  web.Answer("POST /api/v1/vantoria/coins/collect", "{}");
  manager.SendPostAndCollectCoin(coins[0].Get());
  world.Frames(3);
  EXPECT_TRUE(coins[0]->wasCollected());
  // One booking in all, so the touch before membership sent nothing.
  EXPECT_EQ(Asked("/collect"), 1);
}

// Builds the manager and its requests from scene JSON, which also checks the names that scenes
// use, such as "transactionType" for the field type. The events are wired to Hear, so Take() can
// list what was raised and in which order.
struct Modvik : Coins {
  Modvik() {
    Place(12);
    Build(R"({"objects": [{"name": "Modvik", "components": [
      {"type": "Heard"}, {"type": "ModvikCollectableCoins"}, {"type": "Label"},
      {"type": "GetModvikPromoCode", "_promoCodeText": "."},
      {"type": "GetModvikBalanceApiRequest",
       "OnModvikBalanceUpdated": [{"to": ".", "call": "Hear"}],
       "OnRequiredNumberOfCoinsReached": [{"to": ".", "call": "Hear", "with": "enough"}],
       "OnDontRequiredNumberOfCoinsReached": [{"to": ".", "call": "Hear", "with": "too few"}]},
      {"type": "PostModvikCoinsTransactionApiRequest", "transactionType": "found", "amount": 1},
      {"type": "ZevModvikCoinsManager", "_getModvikBalanceForCoinsVisibleApiRequest": ".",
       "_postModvikCoinsTransactionApiRequest": ".", "_modvikCollectableCoins": ".",
       "maximumAmountOfCoins": 10}]}]})");
    Manager().CoinsList = coins;
  }

  static ZevModvikCoinsManager& Manager() { return Find<ZevModvikCoinsManager>("Modvik"); }

  int ShownWith(const std::string& balance) {
    Ask(Find<GetModvikBalanceApiRequest>("Modvik"), "modvikcoin/balance",
        R"({"balance": {"balance": ")" + balance + R"("}})");
    return Shown();
  }
};

// With a maximum of 10, "3.75" leaves 7 to show, "many" changes nothing, "20" leaves none and
// "-2.0" counts as 0. The text "many" is heard without a verdict after it, and 20 is just enough.
TEST_F(Modvik, AsManyAreShownAsTheBalanceLacks) {
  EXPECT_EQ(ShownWith("3.75"), 7);
  EXPECT_EQ(ShownWith("many"), 7);
  EXPECT_EQ(ShownWith("20"), 0);
  EXPECT_EQ(ShownWith("-2.0"), 10);
  EXPECT_THAT(Take(), ElementsAre("3", "too few", "many", "20", "enough", "-2", "too few"));

  web.Answer("GET /api/v1/modvikcoin/balance", 500);
  // The coins are all hidden only after the delayed request has failed; before it, 10 were shown.
  Find<GetModvikBalanceApiRequest>("Modvik").UpdateBalanceDelayed(1);
  world.Seconds(1.2);
  EXPECT_EQ(Shown(), 0);
}

TEST_F(Modvik, ACoinIsBookedUntilThatHasWorked) {
  ShownWith("0");
  // The first booking fails and leaves the coin open, the second collects it, and the third touch
  // is dropped because the coin is collected. Hence two requests for three touches.
  for (const auto& answer : {engine::HttpResponse(500), {"{}"}, {"{}"}}) {
    web.Answer("POST /api/v1/modvikcoin/transaction", answer);
    Manager().SendPostAndCollectModvikCoin(coins[0].Get());
    world.Frames(3);
  }
  EXPECT_EQ(Asked("/transaction"), 2);
  EXPECT_EQ(web.Requests().back().body, "type=found&amount=1");
  EXPECT_EQ(coins[0]->valueText->text, "+1");
}

TEST_F(Modvik, TheLabelShowsThePromoCodeOrAnExcuse) {
  auto& promo = Find<GetModvikPromoCode>("Modvik");
  // No answer has been set for this path yet, so the request fails and the label gets the error
  // text. The later success replaces it.
  promo.Send();
  world.Frames(3);
  EXPECT_EQ(promo._promoCodeText->text, "Some error occured, try later");
  Ask(promo, "configurations", R"({"promocode": "SUN-20"})");
  EXPECT_EQ(promo._promoCodeText->text, "SUN-20");
  EXPECT_EQ(Asked("?key=ModvikPromoCode"), 2);
}

}  // namespace
}  // namespace zevrin::commerce::coins
