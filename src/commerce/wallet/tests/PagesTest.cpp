#include "commerce/wallet/ExchangeRates.h"
#include "commerce/wallet/ProfileBalanceUI.h"
#include "commerce/wallet/ProfileButtons.h"
#include "commerce/wallet/ProfileUI.h"
#include "commerce/wallet/ReadableTexts.h"
#include "commerce/wallet/StackingScreens.h"
#include "commerce/wallet/tests/WalletTest.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Files.h"
#include "engine/platform/PicturePicker.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/tests/UiTest.h"
#include "session/account/ZevLocalization.h"

namespace zevrin::commerce::wallet {
namespace {

using testing::ElementsAre;

TEST(SumText, WritesTheSumsOfBackendAndProgramAsThePersonDoes) {
  const std::array<const char*, 3> cases[] = {
      {"en", "1500.25000000", "1 500.25 $"},
      {"de", "1500.25000000", "1 500,25 $"},
      {"de", "≈ 12,5", "≈ 12,50 $"},
      {"en", "≈ 12,5", "≈ 12.50 $"},
      {"de", "1,500.00", "1 500 $"},
      {"en", "<b>1200</b> USDT", "<b>1 200</b> $"},
      {"en", "<color=#f86132><s>1500</s></color>  1200 USDT",
       "<color=#f86132><s>1 500</s></color>  1 200 $"}};
  for (const auto& [language, sum, read] : cases) {
    engine::Culture::SetCurrent(language);
    EXPECT_EQ(SumText::Read(sum, "$"), read) << language;
  }
}

TEST_F(WalletTest, ATopUpIsFreeWithinItsLimitsWhenItIsConfirmed) {
  web.Answer("POST /index/rates/zvn/usd", R"({"data": {"rate": 0.5}})");
  web.Answer("POST /index/rates/usdt/rub", R"({"data": {"rate": 90}})");
  Open("TopUpPage");
  Find<BasePaymentHandler>("TopUpPage").IsRuRegion = true;
  Find<ZevRubUsd>("TopUpPage").SetMaxAmount();
  Type("TopUpAmount", "31");
  EXPECT_EQ(TextOf("Worth"), "15.5");
  Type("TopUpAmount", "99999998");
  EXPECT_EQ(TextOf("Worth"), "49999999");
  EXPECT_FALSE(IsFree("PayTopUp"));
  Find<engine::Toggle>("AcceptTerms").SetIsOn(true);
  for (const int amount : {29, 30, 2223, 2222}) {
    Type("TopUpAmount", std::to_string(amount));
    EXPECT_EQ(IsSeen("TooLittle"), amount == 29);
    EXPECT_EQ(IsSeen("TooMuch"), amount == 2223);
    EXPECT_EQ(IsFree("PayTopUp"), amount == 30 || amount == 2222);
  }
  Type("TopUpAmount", "1 000");
  EXPECT_EQ(TextOf("Worth"), "500");
  EXPECT_TRUE(IsFree("PayTopUp"));
  Type("TopUpAmount", "2222x");
  EXPECT_FALSE(IsFree("PayTopUp"));

  engine::Culture::SetCurrent("de");  // the rate was written before
  Find<ZevRubUsd>("TopUpPage").SetMinValue();
  EXPECT_EQ(Find<InputZVNHandler>("TopUpPage")._warningAmount, 30);
  Type("TopUpAmount", "31");
  EXPECT_EQ(TextOf("Worth"), "15,5");

  Find<engine::Label>("Rate").text = "0";
  Find<ZevRubUsd>("TopUpPage").SetMinValue();
  EXPECT_EQ(Find<InputZVNHandler>("TopUpPage")._warningAmount, 30);
}

TEST_F(WalletTest, NothingIsReckonedWithARateThatNobodyKnows) {
  for (const std::string page : {"TopUpPage", "WithdrawalPage"}) {
    web.Answer("POST /index/rates/zvn/usd", 503);
    Open(page);
    EXPECT_FALSE(IsSeen("RateLine") || IsSeen("WorthLine"));
    web.Answer("POST /index/rates/zvn/usd", R"({"data": {"rate": 0.04}})");
    world.Seconds(6);
    EXPECT_EQ(TextOf("RateLine"), "1 ZVN|0.04|$");
    engine::DestroyNow(engine::Scenes::FindObject(page));
  }
  RatioRequest::serviceAddress = "";
  const auto before = web.Requests().size();
  Open("TopUpPage");
  EXPECT_FALSE(IsSeen("RateLine"));
  Type("TopUpAmount", "1");
  Find<engine::Toggle>("AcceptTerms").SetIsOn(true);
  EXPECT_TRUE(IsFree("PayTopUp"));
  for (std::size_t i = before; i < web.Requests().size(); ++i) {
    EXPECT_FALSE(web.Requests()[i].address.starts_with("/index"));
  }
}

TEST_F(WalletTest, ALockedButtonSaysWhy) {
  Open("TopUpPage");
  EXPECT_EQ(TextOf("WhyNot"), "Type how many tokens");
  Type("TopUpAmount", "1.5");
  EXPECT_EQ(TextOf("WhyNot"), "Only whole tokens, please");
  Type("TopUpAmount", "50");
  EXPECT_EQ(TextOf("WhyNot"), "Tick the box below to go on");
  Find<engine::Toggle>("AcceptTerms").SetIsOn(true);
  EXPECT_TRUE(IsFree("PayTopUp"));
  EXPECT_FALSE(IsSeen("WhyNot"));
  Type("TopUpAmount", "0");
  EXPECT_TRUE(IsSeen("TooLittle"));
  EXPECT_FALSE(IsSeen("WhyNot"));
}

struct WithdrawalTest : WalletTest {
  WithdrawalTest() {
    web.Answer("GET /api/v1/user/bsc", R"({"data": {"bsc_address": "0xada"}})");
    web.Answer("POST /api/v1/2fa/check", R"({"data": true})");
    web.Answer("GET /api/v1/user/balance", R"({"data": {"balance": {"balance": "100.999999"}}})");
    web.Answer("POST /api/v1/user/balance/withdrawal", R"({"data": {"success": true}})");
  }
  void Prepare(const std::string& amount) {
    world.Seconds(1);  // or it would be a double-click
    Type("WithdrawalAmount", amount);
    Find<engine::Toggle>("AcceptAddress").SetIsOn(true);
    Press("Withdraw");
  }
  void Withdraw(const std::string& amount) {
    Prepare(amount);
    Type("WithdrawalCode", "123456");
    Find<engine::Button>("ConfirmWithdrawal").OnSubmit();  // somebody who clicks twice
    Press("ConfirmWithdrawal");
  }
};

TEST_F(WithdrawalTest, GoesOutOnceAndOnlyWhenTheBalanceCoversIt) {
  Open("WithdrawalPage");
  Withdraw("101");
  EXPECT_THAT(Take(), ElementsAre("toast insufficientbalance"));
  Withdraw("100");
  EXPECT_THAT(Take(), ElementsAre("toast successwithdrowal"));
  EXPECT_EQ(Asked("/withdrawal"), 1);
  EXPECT_EQ(web.Requests().back().body, "amount=100&destination=0xada&code=123456");

  web.Answer("POST /api/v1/user/balance/withdrawal", R"({"data": {"success": false}})");
  Withdraw("100");
  EXPECT_THAT(Take(), ElementsAre("toast error"));
}

TEST_F(WithdrawalTest, NeedsAnAddressAndTheSecondFactor) {
  web.Answer("GET /api/v1/user/bsc", R"({"data": {}})");
  web.Answer("POST /api/v1/2fa/check", R"({"data": false})");
  web.Answer("POST /api/v1/2fa/init", R"({"data": {"secret": "s"}})");
  Open("WithdrawalPage");
  Prepare("50");
  EXPECT_TRUE(IsSeen("NoAddress"));
  EXPECT_FALSE(IsFree("Withdraw"));

  web.Answer("POST /api/v1/user/bsc", R"({"data": {"result": "ok"}})");
  web.Answer("GET /api/v1/user/bsc", R"({"data": {"bsc_address": "0xada"}})");
  Press("EditAddress");
  Type("NewAddress", std::string(45, 'a'));
  EXPECT_EQ(TextOf("AddressLength"), "42/42");
  Press("SaveAddress");
  Prepare("50");
  EXPECT_TRUE(IsSeen("SecondFactor"));
  EXPECT_FALSE(IsSeen("Confirmation"));
}

TEST_F(WithdrawalTest, GoesToTheAddressThatCanBeRead) {
  const std::string other(42, 'b');
  const auto isPossible = [] { return IsSeen("Withdraw") || IsSeen("Confirmation"); };
  Open("WithdrawalPage");
  Prepare("100");
  EXPECT_EQ(TextOf("Destination"), "0xada");
  Press("EditAddress");
  EXPECT_FALSE(isPossible());
  Press("KeepAddress");
  EXPECT_FALSE(IsFree("Withdraw")) << "he has to check it anew";

  web.Answer("GET /api/v1/user/bsc", 500);
  for (const auto& [answer, isKept] : {std::pair<engine::HttpResponse, bool>(500, false),
                                       {R"({"data": {"result": "error"}})", false},
                                       {R"({"data": {"result": "ok"}})", true}}) {
    web.Answer("POST /api/v1/user/bsc", answer);
    if (IsSeen("EditAddress")) Press("EditAddress");
    Type("NewAddress", other);
    Press("SaveAddress");
    EXPECT_EQ(isPossible(), isKept);
  }
  Take();
  Withdraw("100");
  EXPECT_EQ(TextOf("KeptAddress"), other);
  EXPECT_EQ(web.Requests().back().body, "amount=100&destination=" + other + "&code=123456");
}

TEST_F(WithdrawalTest, TheAddressCanBeChangedOnANarrowScreen) {
  Open("WithdrawalPage");
  auto& page = Find<engine::RectTransform>("WithdrawalPage");
  page.SetWidth(330);
  Press("EditAddress");
  engine::RebuildLayout(page);
  const auto rightOf = [](const engine::RectTransform& part) { return part.WorldCorners()[2].x; };
  for (const char* each : {"SaveAddress", "PasteAddress", "KeepAddress", "AddressLength"}) {
    EXPECT_LE(rightOf(Find<engine::RectTransform>(each)), rightOf(page) + 1) << each;
  }
}

TEST_F(WithdrawalTest, CostsTwoPercentRoundedUp) {
  Open("WithdrawalPage");
  for (const auto& [amount, fee] : {std::pair(1, 1), {50, 1}, {51, 2}, {350, 7}}) {
    Type("WithdrawalAmount", std::to_string(amount));
    EXPECT_EQ(TextOf("Fee"), std::to_string(fee) + " ZVN (2 %)");
  }
  Type("WithdrawalAmount", "");
  EXPECT_FALSE(IsSeen("Fee"));
}

TEST_F(WalletTest, TransactionsComeByThePageAndAFilterStartsOver) {
  engine::SetLocalTimeZone("Europe/Moscow");
  web.Answer("GET /api/v1/user/balance", R"({"data": {"balance": {"balance": "1250.5"},
    "income": [{"name": "Solar ENERGY", "amount": "3"}]}})");
  web.Answer("GET /api/v1/user/transactions", R"({"meta": {"total": 2}, "data": [{"id": 7,
    "amount": "1,234.5", "done_at": "05 Mar 2024, 14:30",
    "description": "12345678901234567890123456789"}]})");
  Open("BalancePage");
  EXPECT_EQ(TextOf("Tokens"), "<b>1 250</b>.50 ZVN");
  EXPECT_EQ(TextOf("Statistics"), "Income|Energy units|<b>3</b>|⚡|Expenses");
  EXPECT_EQ(TextOf("Transactions"),
            "#7|123456789012345678901234567|05 Mar 2024, 17:30|<b>1 234</b>.50 ZVN|More");

  Find<engine::Button>("More").OnSubmit();
  Press("OnlyIncome");  // while the second page of all is under way
  EXPECT_EQ(Asked("?page=1&type=income"), 1);
  EXPECT_EQ(Count<TransactionLabelUI>("Transactions"), 1u);
  EXPECT_FALSE(IsFree("OnlyIncome"));
  Press("More");
  EXPECT_EQ(Asked("?page=2&type=income"), 1);
  EXPECT_FALSE(IsSeen("More"));
}

TEST_F(WalletTest, OrdersAreListedAndOpenTheirDetails) {
  engine::SetLocalTimeZone("Europe/Sofia");
  web.Answer("GET /api/v1/user/orders", R"({"data": [
    {"id": 1, "type": "nft", "status_id": 4, "amount": 2.5, "created_at": "2024-03-01 23:30:00",
     "items": [{"name": "1234567890123456789012345", "amount": 3}]},
    {"id": 2, "type": "nft"},
    {"id": 3, "type": "top-up", "status_id": 2, "amount": 20000000, "zvn_amount": 40}]})");
  Open("OrdersPage");
  EXPECT_EQ(TextOf("Orders"),
            "#1|1 1234567890123456789|02 Mar 2024, 01:30|2.50 $|Paid in vain|"
            "#3|40 ZVN||20 000 000 $|Cancelled");
  const auto labels = engine::Scenes::FindObject("Orders")->GetAllDownwards<engine::Label>();
  EXPECT_NE(labels.front()->color, engine::Color::white);
  EXPECT_EQ(labels.back()->color, engine::Color::white);

  engine::Scenes::FindObject("Orders")->GetDownwards<engine::Button>()->OnSubmit();
  EXPECT_EQ(TextOf("Status"), "Paid in vain");
  EXPECT_TRUE(IsSeen("Expired"));
  EXPECT_EQ(TextOf("Items"), "1234567890123456789012345|3|pcs");
  EXPECT_FALSE(IsSeen("PayOrder") || IsSeen("NoOrders"));
}

TEST_F(WalletTest, AnOrderThatWaitsForItsPaymentCanBePaidLater) {
  web.Answer("GET /api/v1/user/orders", R"({"data": [
    {"id": 8, "type": "top-up", "status_id": 1, "amount": 20, "zvn_amount": 40}]})");
  web.Answer("GET /api/v1/user/orders/8",
             R"({"data": {"id": 8, "status_id": 1, "payment_url": "https://pay.test/8"}})");
  Open("OrdersPage");
  engine::Scenes::FindObject("Orders")->GetDownwards<engine::Button>()->OnSubmit();
  Press("PayOrder");
  EXPECT_THAT(world.platform.pages.opened, ElementsAre("https://pay.test/8"));
  web.Answer("GET /api/v1/user/orders/8", R"({"data": {"id": 8, "status_id": 3}})");
  web.Answer("GET /api/v1/user/orders", R"({"data": [
    {"id": 8, "type": "top-up", "status_id": 3, "amount": 20, "zvn_amount": 40}]})");
  world.Seconds(6);
  EXPECT_THAT(Take(), ElementsAre("toast paymentsuccess"));
  EXPECT_EQ(TextOf("Status"), "Paid");
  EXPECT_FALSE(IsSeen("PayOrder"));
}

TEST_F(WalletTest, AHarvestTellsARefusalFromABrokenServer) {
  web.Answer("GET /api/v1/user/balance/stacking", R"({"data": {"profit_accumulated": "1,250.5"}})");
  web.Answer("GET /api/v1/user/parcels/generators",
             R"({"data": [{"generators": [{"fullness": "45 %"}, {}, {}, {}, {}, {}, {}]}]})");
  Open("StackingPage");
  const auto bars = engine::Scenes::FindObject("Plots")->GetAllDownwards<GeneratorWithFillUI>();
  ASSERT_EQ(bars.size(), 5u);
  EXPECT_FLOAT_EQ(bars[0]->fillImage->FillAmount(), 0.45f);
  for (const int status : {400, 502}) {
    web.Answer("POST /api/v1/user/balance/stacking/collect", status);
    world.Seconds(1);  // or it would be a double-click
    Press("Collect");
  }
  EXPECT_THAT(Take(), ElementsAre("toast harvesterror", "toast perhapsdone"));

  web.Answer("GET /api/v1/user/balance/stacking", R"({"data": {"profit_accumulated": "0.004"}})");
  engine::DestroyNow(engine::Scenes::FindObject("StackingPage"));
  Open("StackingPage");
  EXPECT_FALSE(IsFree("Collect")) << "he would get the 0 ZVN that he reads";
}

TEST_F(WalletTest, TheSecondFactorIsToldAsItIsWhateverGetsLost) {
  bool isOn = false;
  web.Answer("GET /api/v1/profile/language", R"({"data": "en"})");
  web.Answer("POST /api/v1/2fa/check", [&](const engine::HttpRequest&) {
    return engine::HttpResponse(isOn ? R"({"data": true})" : R"({"data": false})");
  });
  web.Answer("POST /api/v1/2fa/init", 503);
  Open("ProfilePage");
  Press("SetUp");
  EXPECT_THAT(Take(), ElementsAre("toast servererror"));
  EXPECT_FALSE(IsSeen("SecondFactor")) << "there is no key to show";
  web.Answer("POST /api/v1/2fa/init", R"({"data": {"secret": "s"}})");
  Press("SetUp");

  const auto submit = [&](const char* code, engine::HttpResponse answer) {
    web.Answer("POST /api/v1/2fa/on", answer);
    web.Answer("POST /api/v1/2fa/off", answer);
    Type(code, "123456");
    Find<engine::InputField>(code).OnSubmit.Raise("123456");  // by Enter
    Settle();
    return Take();
  };
  EXPECT_THAT(submit("FirstCode", 422), ElementsAre("toast invalidkey"));
  EXPECT_THAT(submit("FirstCode", engine::HttpResponse::HangUp()), ElementsAre("toast noanswer"));
  isOn = true;  // only the answer was lost
  EXPECT_THAT(submit("FirstCode", 409), ElementsAre("toast doubleauthon"));
  EXPECT_FALSE(IsSeen("SecondFactor"));
  EXPECT_THAT(submit("LastCode", 422), ElementsAre("toast invalidkey"));
  isOn = false;
  EXPECT_THAT(submit("LastCode", 422), ElementsAre("toast doubleauthoff"));
  EXPECT_TRUE(IsSeen("SetUp"));
}

/// A backend that keeps the first secret that it is sent, and whose answers to that get lost.
struct SecretTest : WithdrawalTest {
  SecretTest() {
    web.Answer("GET /api/v1/profile/language", R"({"data": "en"})");
    web.Answer("POST /api/v1/2fa/check", [this](const engine::HttpRequest&) {
      return isAway
                 ? engine::HttpResponse(503)
                 : engine::HttpResponse(kept.empty() ? R"({"data": false})" : R"({"data": true})");
    });
    web.Answer("POST /api/v1/2fa/init", [this](const engine::HttpRequest&) {
      return engine::HttpResponse(R"({"data": {"secret": ")" + std::to_string(++offered) + "\"}}");
    });
    web.Answer("POST /api/v1/2fa/on", [this](const engine::HttpRequest& request) {
      if (!kept.empty()) return engine::HttpResponse(409);
      kept = request.Form().Get("secret");
      isAway = true;
      return engine::HttpResponse::HangUp();
    });
  }
  void OpenSecretOf(const std::string& page) {
    Open(page);
    if (page == "ProfilePage") return Press("SetUp");
    Prepare("50");
  }
  void TurnOn() {
    Type("FirstCode", "123456");
    Press("TurnOn");
  }

  std::string kept;
  int offered = 0;
  bool isAway = false;
};

TEST_F(SecretTest, WhoeverLosesTheAnswerIsShownNoOtherSecret) {
  for (const auto& [page, next] :
       {std::pair("ProfilePage", "TurnOff"), {"WithdrawalPage", "Confirmation"}}) {
    kept.clear();
    offered = 0;
    OpenSecretOf(page);
    TurnOn();
    EXPECT_THAT(Take(), ElementsAre("toast noanswer"));
    auto* object = engine::Scenes::FindObject(page);
    for (const bool isAwayStill : {true, false}) {
      isAway = isAwayStill;
      object->SetActive(false);
      object->SetActive(true);
      Settle();
      EXPECT_EQ(IsSeen("SecondFactor"), isAwayStill);
    }
    EXPECT_THAT(Take(), testing::Contains("toast doubleauthon"));
    EXPECT_TRUE(IsSeen(next));
    EXPECT_EQ(offered, 1);
    engine::DestroyNow(object);
  }
}

TEST_F(SecretTest, AnotherSecretThatCountsIsNoSuccessOfThisOne) {
  OpenSecretOf("ProfilePage");
  kept = "that of another program";
  TurnOn();
  EXPECT_THAT(Take(), ElementsAre("toast otherkeycounts"));
  EXPECT_TRUE(IsSeen("TurnOff"));
  EXPECT_FALSE(IsSeen("SecondFactor"));
}

TEST_F(WalletTest, TheProfileNamesWhoHasNoNameAndFollowsTheChosenLanguages) {
  world.Add<session::account::ZevLocalization>();
  session::ZevConfig::SetProfile({.user_id = 1, .email = "jane.doe@home.test"});
  web.Answer("GET /api/v1/profile/language", R"({"data": "es"})");
  web.Answer("POST /api/v1/profile/language", 500);
  Open("ProfilePage");
  EXPECT_EQ(TextOf("OwnName"), "jane.doe");
  EXPECT_EQ(session::ZevConfig::userProfile()->name, "jane.doe");
  Press("MailTR");
  EXPECT_FALSE(IsFree("MailES")) << "the backend has not taken the other";
  Press("AppDE");
  EXPECT_EQ(TextOf("LanguageTitle"), "Sprache");

  std::vector<std::string> saved;
  web.Answer("POST /api/v1/profile/language", [&](const engine::HttpRequest& request) {
    saved.push_back(request.Form().Get("language"));
    return R"({"data": ")" + saved.back() + "\"}";
  });
  web.paused = true;
  for (const char* choice : {"MailDE", "MailRU", "MailTR"}) Press(choice);
  web.paused = false;
  Settle();
  EXPECT_THAT(saved, ElementsAre("de", "tr")) << "the last choice counts";
  EXPECT_FALSE(IsFree("MailTR"));

  Press("CopyEmail");
  EXPECT_EQ(engine::Clipboard::Get(), "jane.doe@home.test");
  EXPECT_TRUE(IsSeen("CopyEmailDone"));
  world.Seconds(1.5);
  EXPECT_FALSE(IsSeen("CopyEmailDone"));
}

TEST_F(WalletTest, AnAvatarIsUploadedOnlyWhenThePersonChoseItAndItCanBeRead) {
  auto& request = world.Add<AvatarPostApiRequest>();
  request.SetAvatar(world.platform.folder + "/diary.txt");
  engine::WriteFile(request.Avatar, "secrets");
  EXPECT_THROW(request.Send(), std::runtime_error);
  request.SetAvatar(world.platform.folder + "/me.png");
  engine::NotePicked(request.Avatar);
  EXPECT_THROW(request.Send(), std::runtime_error);
  engine::WriteFile(request.Avatar, "octets");
  request.Send();
  Settle();
  ASSERT_EQ(web.Requests().size(), 1u);
  EXPECT_EQ(web.Requests()[0].Form().Get("avatar"), "octets");

  Take();
  web.Answer("POST /api/v1/profile/avatar", {404, R"({"message": "Not Found"})"});
  request.Send();
  Settle();
  EXPECT_THAT(Take(), ElementsAre("toast nopictures"));
}

TEST_F(WalletTest, TheLimitInRoublesHoldsInWhicheverOrderTheRatesCome) {
  web.Answer("POST /index/rates/zvn/usd", R"({"data": {"rate": 0.5}})");
  Open("TopUpPage");
  Find<BasePaymentHandler>("TopUpPage").IsRuRegion = true;
  Find<ZevRubUsd>("TopUpPage").SetMaxAmount();
  Type("TopUpAmount", "2223");
  EXPECT_FALSE(IsSeen("TooMuch")) << "nobody knows what the limit buys";

  web.Answer("POST /index/rates/usdt/rub", R"({"data": {"rate": 90}})");
  Find<GetUSDToRubRatioRequest>("TopUpPage").Send();
  Settle();
  EXPECT_TRUE(IsSeen("TooMuch"));
  Type("TopUpAmount", "100");
  EXPECT_FALSE(IsSeen("TooMuch"));
}

TEST_F(WalletTest, ATopUpIsFollowedWhenItsPageIsClosedAndWhenItIsGone) {
  const auto setStatus = [this](const std::string& status) {
    web.Answer("GET /api/v1/user/orders/9", R"({"data": {"id": 9, "status_id": )" + status + "}}");
    world.Seconds(6);
  };
  web.Answer("POST /api/v1/user/balance/top-up",
             R"({"data": {"id": 9, "payment_url": "https://pay.test/9"}})");
  Open("TopUpPage");
  auto& page = *engine::Scenes::FindObject("TopUpPage");
  Type("TopUpAmount", "200");
  Find<engine::Toggle>("AcceptTerms").SetIsOn(true);
  Find<engine::Button>("PayTopUp").OnSubmit();
  page.SetActive(false);
  setStatus("1");
  EXPECT_THAT(world.platform.pages.opened, ElementsAre("https://pay.test/9"));
  setStatus("3");
  EXPECT_THAT(Take(), ElementsAre("toast ordercreated", "toast paymentsuccess"));

  page.SetActive(true);
  setStatus("1");
  Press("PayTopUp");
  Destroy(&page);
  setStatus("1");
  setStatus("2");
  setStatus("2");
  EXPECT_THAT(Take(), ElementsAre("toast paymenterror"));
}

TEST_F(WithdrawalTest, SendsWhatWasConfirmedWhateverIsDoneMeanwhile) {
  Open("WithdrawalPage");
  Prepare("100");
  Type("WithdrawalCode", "123456");
  Find<engine::Button>("ConfirmWithdrawal").OnSubmit();
  Type("WithdrawalCode", "654321");
  Type("WithdrawalAmount", "10");
  engine::Scenes::FindObject("WithdrawalPage")->SetActive(false);
  Settle();
  EXPECT_EQ(web.Requests().back().body, "amount=100&destination=0xada&code=123456");
  EXPECT_THAT(Take(), ElementsAre("toast successwithdrowal"));
}

TEST_F(WithdrawalTest, IsConfirmedAnewWhenNobodyKnowsHowItWent) {
  Open("WithdrawalPage");
  for (const auto& [status, toast] : {std::pair(422, "invalidkey"), {504, "perhapsdone"}}) {
    web.Answer("POST /api/v1/user/balance/withdrawal", status);
    Withdraw("100");
    EXPECT_THAT(Take(), ElementsAre(std::string("toast ") + toast));
    EXPECT_EQ(IsSeen("Confirmation"), status == 422);
  }
  EXPECT_EQ(Asked("/withdrawal"), 2);
  Press("Withdraw");
  EXPECT_FALSE(IsFree("ConfirmWithdrawal")) << "it needs a new code";
}

}  // namespace
}  // namespace zevrin::commerce::wallet
