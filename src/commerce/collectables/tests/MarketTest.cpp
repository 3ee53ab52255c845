/*
 * Plays through the market space as a person would: collecting a coin, buying a postcard, buying
 * and opening boxes. Its requests go to a backend that runs inside the test, so balances and
 * stocks really change from step to step. Answers take real time; the tests therefore wait with
 * Until for what should appear, and use fixed times for animations. A new account starts with 5000
 * tokens, from which the expected balances follow.
 */
#include "commerce/coins/CoinCollect.h"
#include "commerce/coins/CoinsTypes.h"
#include "commerce/collectables/StandNFT.h"
#include "commerce/collectables/tests/CollectablesTest.h"
#include "engine/animation/AnimationTypes.h"
#include "engine/scene/SceneTypes.h"
#include "engine/ui/Slider.h"
#include "engine/web/ServedFolder.h"
#include "local/backend/Backend.h"
#include "player/interaction/InteractionTypes.h"
#include "player/interaction/InteractiveObject.h"
#include "ui/utility/UtilityTypes.h"

namespace zevrin::commerce::collectables {
namespace {

using engine::Scenes;
using testing::ElementsAre;

/// The program's own space beside the local backend. The person has no avatar there.
struct Market : CollectablesTest {
  // The order matters: types before the scene that names them, the backend's address before the
  // first request, and the token before the scene opens, because its components send requests with
  // it.
  Market() {
    engine::RegisterSceneTypes();
    engine::RegisterAnimationTypes();
    ui::utility::RegisterUtilityTypes();
    player::interaction::RegisterInteractionTypes();
    coins::RegisterCoinsTypes();
    engine::Assets::AddFolder(ASSETS);

    // With nothing standing in for the carrier, requests really travel to the backend.
    engine::Carrier::StandIn(nullptr);
    backend.AnswerRaw("GET /pictures/*", [pictures = engine::ServedFolder(ASSETS "/pictures")](
                                             auto&, auto& request) { return pictures(request); });
    session::Environment::Instance().Current().apiRequestBaseUrl = backend.Address();
    engine::WebRequest signUp("POST", session::ApiUrl("/api/v1/auth/register"),
                              {{"email", "ada@home.test"}, {"password", "secret"}});
    signUp.Send();
    // Waits for the answer, since the next line reads the token from it.
    signUp.Await();
    session::ZevConfig::ZevAuthorizationToken =
        engine::ParseJson(signUp.Body())["data"]["token"].Text();
    engine::OpenScene("spaces/Market/scenes/Market", engine::LoadMode::Additive);
    // The stand has its item only after the backend was read; tests that use it may begin then.
    Until([] { return IsSeen("Track card") && Find<StandNFT>("Track card").displayedItem; });
  }

  // Interacts without walking there, as the person has no avatar in this space.
  static void Use(const std::string& thing) {
    Scenes::FindObject(thing)->GetDownwards<player::interaction::InteractiveObject>()->Interact();
  }
  bool HasBalance(const std::string& tokens) {
    return Until([&] { return Text("Balance") == tokens + " ZVN"; });
  }

  // A member is made after the base class, whose folder it needs, and before the constructor's
  // body, which asks for its address.
  local::Backend backend{world.platform.folder + "/backend.json"};
};

TEST_F(Market, ACoinIsWorthAToken) {
  const auto shown = [] {
    return Scenes::FindObject("Coins")->GetAllDownwards<coins::CoinCollect>();
  };
  ASSERT_TRUE(Until([&] { return shown().size() == 6; }));
  const auto* coin = shown()[0];
  // Collecting needs no click: it is enough that the person is where the coin is.
  Scenes::FindObject("You")->GetTransform().SetPosition(coin->GetTransform().Position());
  EXPECT_TRUE(Until([coin] { return coin->wasCollected(); }));
  // Time for the coin's body to shrink to nothing.
  world.Seconds(2);
  EXPECT_EQ(coin->GetTransform().Find("Body")->LocalScale(), engine::Vector3::zero);
  Use("Stall");
  // 5000 and the one coin.
  EXPECT_TRUE(HasBalance("5001"));
}

TEST_F(Market, APostcardIsBoughtOnceAndJoinsTheCollection) {
  Use("Rooftop card");
  ASSERT_TRUE(HasBalance("5000"));
  world.Frames();
  Click("Buy");
  // The card costs 300, so 5000 becomes 4700.
  ASSERT_TRUE(HasBalance("4700"));
  EXPECT_EQ(Find<engine::CanvasGroup>("Bought").alpha, 1);
  Click("Close");
  // Using the same card again must lead to the note that it is owned, not to another offer.
  Use("Rooftop card");
  EXPECT_EQ(Find<engine::CanvasGroup>("Owned").alpha, 1);
  Click("Close");

  Use("Stall");
  // The bought card must come from the inventory that the stall reads.
  ASSERT_TRUE(Until([] { return IsSeen("Above the city"); }));
  Click("Above the city");
  EXPECT_EQ(Text("Price"), "300 ZVN");
}

TEST_F(Market, NothingIsOfferedBeforeItsPriceIsKnown) {
  // Holds the answers back, so that the stall is open while the price is still unknown; a click
  // must not get through to the offer then.
  backend.SetPaused(true);
  Use("Stall");
  world.Seconds(1);
  const auto& offer = Find<engine::CanvasGroup>("Pool");
  EXPECT_FALSE(offer.blocksRaycasts);
  backend.SetPaused(false);
  EXPECT_TRUE(Until([&] { return offer.blocksRaycasts; }));
  EXPECT_EQ(Text("Cost"), "50");
}

TEST_F(Market, AStandWithoutAnItemSaysSo) {
  auto& stand = Find<StandNFT>("Track card");
  // No item has this id, so there must be a toast instead of an empty offer.
  stand.collectionItemID = 99;
  stand.UpdateDisplayedImage();
  stand.OpenNFTItemMenu();
  EXPECT_FALSE(IsSeen("Offer"));
  EXPECT_THAT(Take(), ElementsAre("toast notread"));
}

TEST_F(Market, BoxesAreBoughtAndOpened) {
  Use("Stall");
  ASSERT_TRUE(Until([] { return Text("Most") == "30"; }));
  // Of 30 boxes this is 1 + 0.08 * 29 = 3.32, so 3 boxes for 150 tokens. Afterwards 27 are left,
  // and the balance is 4850.
  Find<engine::Scrollbar>("How many").SetValue(0.08f);
  world.Frames(3);
  EXPECT_EQ(Text("Cost"), "150");
  Click("BuyBoxes");
  ASSERT_TRUE(Until([] { return IsSeen("Lootbox #3") && Text("Most") == "27"; }));
  EXPECT_TRUE(HasBalance("4850"));
  EXPECT_THAT(Take(), ElementsAre("toast lootpurchase"));

  Click("Lootbox #2");
  Click("Open");
  // An opened box leaves the list, while its prize stays on show.
  ASSERT_TRUE(Until([] { return IsSeen("Prize") && !IsSeen("Lootbox #2"); }));
  EXPECT_EQ(Text("Prize"), "Flower #1");
  EXPECT_FALSE(IsSeen("Open"));
  // Choosing another box must set the popup back: it can be opened, and the former prize is gone.
  Click("Lootbox #1");
  EXPECT_TRUE(IsSeen("Open"));
  EXPECT_FALSE(IsSeen("Prize"));
}

}  // namespace
}  // namespace zevrin::commerce::collectables
