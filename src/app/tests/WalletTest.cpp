/*
 * Drives the wallet through its own screens, against a backend that the tests can also change
 * directly. The fixture opens the wallet, then each test presses tabs and buttons by object name
 * and waits for labels to show the expected text. What the screens show comes later than the press
 * that causes it, so most checks poll instead of looking once.
 */
#include "app/tests/ProgramTest.h"
#include "engine/platform/Files.h"
#include "engine/web/WebRequest.h"
#include "session/ZevConfig.h"
#include "ui/media/ZevMobileNotifications.h"

namespace zevrin::app {
namespace {

/// A guest who has opened his wallet.
struct WalletTest : ProgramTest {
  WalletTest() {
    Start();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    EXPECT_TRUE(Until([] { return IsSeen("OpenWallet"); }));
    EXPECT_TRUE(Until([] { return Toasts().empty(); }));
    Click("OpenWallet");
  }
  // Polls until the label's text begins as given; an object that isn't there yet counts as not
  // yet. Only the beginning is compared, so "1" would also accept "10".
  bool Reads(const std::string& label, const std::string& beginning) {
    return Until([&] {
      const auto* object = engine::Scenes::FindObject(label);
      return object && object->Get<engine::Label>()->text.starts_with(beginning);
    });
  }
};

TEST_F(WalletTest, IsToppedUpOnAPageAndEmptiedWithTheSecondFactor) {
  ASSERT_TRUE(Reads("Tokens", "<b>5 000</b>"));
  Press("TopUpTab");
  ASSERT_TRUE(Reads("Rate", "1"));
  Type("TopUpAmount", "200");
  Press("AcceptTerms");
  Press("PayTopUp");
  ASSERT_TRUE(Until([this] { return !world.platform.pages.opened.empty(); }));
  EXPECT_THAT(world.platform.pages.opened[0], testing::EndsWith("?lang=en"))
      << "a browser doesn't know what the program speaks";
  // The test plays the browser: it posts to the very address the program opened and waits for the
  // answer, so the payment is made before the orders are looked at.
  engine::WebRequest payment("POST", world.platform.pages.opened[0]);
  payment.Send();
  payment.Await();
  Press("OrdersTab");
  EXPECT_TRUE(Reads("Count", "200 ZVN"));

  Press("WithdrawalTab");
  ASSERT_TRUE(Until([] { return IsSeen("NoKeptAddress"); })) << "it is known";
  Press("EditAddress");
  Type("NewAddress", std::string(40, 'a'));
  Press("SaveAddress");
  ASSERT_TRUE(Reads("KeptAddress", "aaa"));
  Type("WithdrawalAmount", "50");
  Press("AcceptAddress");
  Press("Withdraw");
  // The code stays empty until the label exists and has text, which is what ends the wait. The
  // same text then serves twice, to turn the second factor on and to confirm the withdrawal.
  std::string code;
  ASSERT_TRUE(Until([&] {
    if (const auto* key = engine::Scenes::FindObject("Secret"))
      code = key->Get<engine::Label>()->text;
    return !code.empty();
  }));
  Type("FirstCode", code);
  Press("TurnOn");
  ASSERT_TRUE(Until([] { return IsSeen("Confirmation"); }));
  Type("WithdrawalCode", code);
  Press("ConfirmWithdrawal");
  ASSERT_TRUE(Until([] { return !IsSeen("Confirmation"); }));
  Press("BalanceTab");
  // 5 000 at the start, plus 200 topped up, less 50 withdrawn.
  EXPECT_TRUE(Reads("Tokens", "<b>5 150</b>"));
  EXPECT_TRUE(Reads("What", "Withdrawal"));
}

TEST_F(WalletTest, TheMapSaysTheSameBalance) {
  // This changes the balance behind the open wallet, so the test leaves the balance tab and
  // returns before it reads. The third decimal is there on purpose: wallet and map must both show
  // .18 and not .19.
  local->GetBackend().Change([](auto& data) { data.people[0].balance = 4896.185; });
  Press("TopUpTab");
  Press("BalanceTab");
  EXPECT_TRUE(Reads("Tokens", "<b>4 896</b>.18"));
  EXPECT_TRUE(Reads("Dollars", "≈ 4 896.18 $"));
  Close("Wallet");
  Click("Map");
  EXPECT_TRUE(Until([] {
    const auto* line = engine::Scenes::FindObject("Balance");
    // The last label below the object holds the amount, and here the whole text must match, not
    // just its beginning.
    return line && line->GetAllDownwards<engine::Label>().back()->text == "4 896.18 ZVN";
  }));
}

TEST_F(WalletTest, WhatTheBackendSaysOfHimFollowsHisLanguage) {
  Press("ProfileTab");
  ASSERT_TRUE(Reads("Method", "password"));
  Press("AppDE");
  EXPECT_TRUE(Reads("Method", "Passwort"));

  // A script named kdialog stands in for the file dialog and prints the picture's path. PATH is
  // narrowed to its folder so that this one is found; it still runs because it names its shell by
  // full path and needs only echo.
  const std::string folder = world.platform.folder, dialog = folder + "/kdialog";
  engine::WriteFile(folder + "/me.png", "\x89PNG");
  engine::WriteFile(dialog, "#!/bin/sh\necho '" + folder + "/me.png'\n");
  std::filesystem::permissions(dialog, std::filesystem::perms::owner_all);
  setenv("DISPLAY", ":9", 1);
  setenv("PATH", folder.c_str(), 1);
  Press("ChoosePicture");
  ASSERT_TRUE(Until([] { return !session::ZevConfig::userProfile()->avatar.empty(); }));
  // The label already reads "Passwort", so checking at once would prove nothing. The pause leaves
  // time for a late answer to replace it.
  world.Seconds(1);
  EXPECT_TRUE(Reads("Method", "Passwort")) << "also when he has given it a picture";
}

TEST_F(WalletTest, BatteriesAndLandEarnTokens) {
  Press("BatteriesTab");
  ASSERT_TRUE(Reads("Available", "3"));
  ASSERT_TRUE(Until([] { return IsSeen("IdleBattery"); }));
  Press("IdleBattery");
  ASSERT_TRUE(Reads("Activated", "1"));
  EXPECT_THAT(ui::media::ZevMobileNotifications::Instance->_notificationManager->All(),
              testing::SizeIs(1));
  local->GetBackend().Change([](local::BackendData& data) {
    // Moves the activation back by 259 200 seconds, three days, instead of waiting for a harvest
    // to ripen. The paid order for one plot supplies the 900 that the stacking tab shows further
    // down.
    data.people[0].wallet.batteries[0].activated -= 3 * 24 * 60 * 60;
    data.orders.push_back({.id = 1,
                           .user_id = data.people[0].profile.user_id,
                           .plots = {1},
                           .amount = 900,
                           .paid = 1});
  });
  ASSERT_TRUE(world.Until(
      [] { return Find("HarvestEnergy")->Get<engine::Button>()->IsInteractable(); }, 5));
  Press("HarvestEnergy");
  EXPECT_THAT(NextToast(), testing::EndsWith("The harvest is in your balance"));
  Press("BalanceTab");
  // The harvest adds 50 to the 5 000 at the start.
  EXPECT_TRUE(Reads("Tokens", "<b>5 050</b>"));

  Press("StackingTab");
  ASSERT_TRUE(Reads("My", "<b>900</b>"));
  Press("Collect");
  ASSERT_TRUE(Until([] { return IsSeen("ToBalance"); }));
  Press("ToBalance");
  EXPECT_TRUE(Reads("What", "Stacking"));
}

}  // namespace
}  // namespace zevrin::app
