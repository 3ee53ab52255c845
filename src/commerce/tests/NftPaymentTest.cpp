/*
 * Sells catalogue items through a panel wired as in a scene and follows each sale from the press
 * to the end of its order. Paying by card makes an order and opens its payment page, after which
 * the order's status is asked for until it is paid or expires. Paying from the balance is settled
 * by a single answer. Show picks an item and names the group of the panel that can be used, which
 * is how the tests see the state kept for each item. Opened pages are caught and not shown.
 */
#include "commerce/NftPaymentHandler.h"
#include "commerce/tests/CommerceTest.h"
#include "engine/scene/PersonsAct.h"

namespace zevrin::commerce {
namespace {

using engine::HttpRequest;
using testing::ElementsAre;
using testing::IsEmpty;

/// The panel that sells things from the catalogue, wired as a scene does it.
struct NftPaymentTest : CommerceTest {
  static NftPaymentHandler& Open() {
    // The status check reports back to the handler only through the events wired here. Balance
    // buys as soon as it is tapped, whereas Card has no IsBuyOnAction and just chooses the way to
    // pay.
    Build(R"({"objects": [
      {"name": "Ear", "components": [{"type": "Heard"}]},
      {"name": "Counter", "components": [
        {"type": "NFTBuyApiRequest"}, {"type": "NFTZvnBuyApiRequest"},
        {"type": "PurchaseOrderApiRequest"},
        {"type": "NftPurchaseStatusCheck", "purchaseRequest": ".",
         "onPaymentExpired": [{"to": "Counter", "call": "OnPurchaseStatusCheckExpired"}],
         "onPaymentSuccess": [{"to": "Counter", "call": "OnPurchaseStatusCheckPaid"}],
         "onPurchaseOrderResponse": [
           {"to": "Counter", "call": "OnSuccessPurchaseOrderResponse"}]},
        {"type": "NftPaymentHandler", "nftBuyRequest": ".", "nftZvnBuyRequest": ".",
         "purchaseStatusCheck": ".", "nftPaymentUI": "Panel",
         "onPaymentError": [{"to": "Ear", "call": "Hear", "with": "failed"}],
         "onBuyResponseError": [{"to": "Ear", "call": "Hear"}],
         "onBuyAlreadyOwned": [{"to": "Ear", "call": "Hear"}],
         "onBuyViaZvnSuccess": [{"to": "Ear", "call": "Hear", "with": "bought"}]},
        {"type": "WebViewHandler"},
        {"type": "ZevPaymentUI", "paymentHandler": ".", "webViewHandler": ".",
         "paymentButtons": ["Card", "Balance"]},
        {"type": "ZevPaymentButtonGroup", "paymentHandler": ".",
         "paymentButtons": ["Card", "Balance"]}]},
      {"name": "Card", "components": [{"type": "Button"},
        {"type": "ZevPaymentButton", "actionButton": ".", "activeObjectsHolder": "CardMark"}],
       "children": [{"name": "CardMark"}]},
      {"name": "Balance", "components": [{"type": "Button"},
        {"type": "ZevPaymentButton", "actionButton": ".", "activeObjectsHolder": "BalanceMark",
         "PaymentType": "ZVN", "IsBuyOnAction": true}],
       "children": [{"name": "BalanceMark"}]},
      {"name": "Panel", "components": [
        {"type": "NftPaymentUI", "choosePaymentGroup": "Choose", "merchantLinkGroup": "Link",
         "alreadyOwnedGroup": "Owned", "congratsGroup": "Congratulations",
         "showErrorGroup": "Error", "imageFrameHolder": "Picture", "descriptionHolder": "Picture",
         "linkButton": "Link", "errorText": "Error", "zevPaymentUI": "Counter"}]},
      {"name": "Picture"},
      {"name": "Choose", "components": [{"type": "CanvasGroup"}]},
      {"name": "Link", "components": [{"type": "CanvasGroup"}, {"type": "Button"}]},
      {"name": "Owned", "components": [{"type": "CanvasGroup"}]},
      {"name": "Congratulations", "components": [{"type": "CanvasGroup"}]},
      {"name": "Error", "components": [{"type": "CanvasGroup"}, {"type": "Label"}]}
    ]})");
    return Find<NftPaymentHandler>("Counter");
  }

  NftPaymentTest() {
    web.Answer("POST /api/v1/nft/inventory", [](const HttpRequest& request) {
      const auto id = request.Form().Get("id");
      // The order's number is the item's with a 1 before it, so item 7 gets order 17. The two
      // can't be mixed up unnoticed.
      return R"({"data": {"id": 1)" + id + R"(, "payment_url": "https://pay.test/)" + id + R"("}})";
    });
    // Status 1 is an order that still waits for its money. Further down 2 is one that has expired
    // and 3 one that is paid.
    SetStatus(1);
  }

  void SetStatus(int status) {
    web.Answer("GET /api/v1/user/orders/*", [status](const HttpRequest& order) {
      // The number is taken from the address that was asked, so one rule answers for every order.
      // Its payment address differs from the first one to show which of them is used later.
      return R"({"data": {"id": )" + order.wildcards[0] + R"(, "status_id": )" +
             std::to_string(status) + R"(, "payment_url": "https://pay.test/again"}})";
    });
  }
  /// Shows a thing and tells which group of the panel is seen.
  std::string Show(int id) {
    handler.SetId(id);
    std::string seen;
    for (const char* group : {"Choose", "Link", "Owned", "Congratulations", "Error"}) {
      // The names are joined, so two groups open at once would give a text that matches no single
      // name.
      if (Find<engine::CanvasGroup>(group).interactable) seen += group;
    }
    return seen;
  }
  static void Tap(const char* button) {
    // Lives until the tap is over, so what the button sets off counts as done by a person.
    const engine::PersonsAct act;
    Find<engine::Button>(button).OnSubmit();
  }
  std::vector<std::string> TakePages() { return std::exchange(pages.opened, {}); }

  // Stands before the handler, so pages are caught from before the panel is built until after the
  // test is done with it.
  engine::CaughtPages pages;
  NftPaymentHandler& handler = Open();
};

TEST_F(NftPaymentTest, AnOrderWaitsForWhoComesBackToIt) {
  EXPECT_EQ(Show(7), "Choose");
  Tap("Card");
  // Tapping Card has only chosen it. The order needs RequestPayment.
  EXPECT_THAT(web.Requests(), IsEmpty());
  handler.RequestPayment();
  EXPECT_EQ(Show(8), "Choose");  // before the answer has come
  // Item 8 is shown now, but the order for 7 is still unanswered, so this press orders nothing.
  // Only the page for 7 opens.
  handler.RequestPayment();
  world.Frames(2);
  EXPECT_THAT(TakePages(), ElementsAre("https://pay.test/7"));
  EXPECT_EQ(Show(8), "Choose");
  // The order belongs to item 7 and not to the panel, so its link is back as soon as 7 is shown
  // again, while 8 can still be bought.
  EXPECT_EQ(Show(7), "Link");
  world.Frames(2);
  EXPECT_EQ(Show(7), "Link");
  Tap("Link");
  // The link follows the address from the latest status answer and not the one the order came
  // with.
  EXPECT_THAT(TakePages(), ElementsAre("https://pay.test/again"));

  SetStatus(3);
  // Long enough for the status to be asked for again. The payment is noticed without anybody
  // pressing anything.
  world.Seconds(6);
  EXPECT_EQ(Show(7), "Owned");
  EXPECT_EQ(Show(8), "Choose");
}

TEST_F(NftPaymentTest, AnOrderThatExpiresCanBeMadeAnew) {
  Show(7);
  handler.RequestPayment();
  SetStatus(2);
  world.Seconds(1);
  // The expired order no longer holds the item, so the ways to pay are offered instead of the old
  // link.
  EXPECT_EQ(Show(7), "Choose");
}

TEST_F(NftPaymentTest, TheBalancePaysAtOnce) {
  // A refusal gives its own message, and an empty answer counts as a failure too. Being told that
  // the item is already owned is an error in the answer but leads to the same group as a purchase.
  const struct {
    const char* answer;
    const char* heard;
    const char* group;
  } cases[] = {
      {R"({"data": {"result": "error", "message": "sold out"}})", "sold out", "Choose"},
      {"{}", "The answer is not complete", "Choose"},
      {R"({"data": {"catalog_nft_id": 7}})", "bought", "Owned"},
      {R"({"data": {"result": "error", "message": "already owned by you"}})", "Item already owned",
       "Owned"},
  };
  int id = 4;
  for (const auto& [answer, heard, group] : cases) {
    web.Answer("POST /api/v1/nft/inventoryZvn", answer);
    // Each case takes a new item, 5 to 8, because an item that has become owned would stay so in
    // the next case.
    Show(++id);
    world.Seconds(1);  // or it would be a double-click
    Tap("Balance");
    world.Frames(4);
    // Only the last line is compared, as toasts may be heard before it.
    EXPECT_EQ(Take().back(), heard);
    EXPECT_EQ(Show(id), group);
  }
  // The tap has also made Balance the chosen way to pay, so its mark is on and that of Card is
  // off.
  EXPECT_NE(engine::Scenes::FindObject("BalanceMark"), nullptr);
  EXPECT_EQ(engine::Scenes::FindObject("CardMark"), nullptr);
}

TEST_F(NftPaymentTest, WhatIsOwnedIsKnownByItsNumberInTheCatalogue) {
  NFTInventoryItem item;
  // The inventory's own number is 1 and the catalogue's is 7. Only 7 may count as owned, though an
  // item 1 can be shown as well.
  item.id = 1;
  item.catalog_nft_id = 7;
  handler.OnNFTCollectionUpdated({item});
  EXPECT_EQ(Show(7), "Owned");
  EXPECT_EQ(Show(1), "Choose");
}

TEST_F(NftPaymentTest, AThingIsNotPaidInTwoWaysAtOnce) {
  Show(4);
  handler.RequestPayment();
  // The order by card is still under way, so the balance isn't touched and there is one request.
  Tap("Balance");
  EXPECT_THAT(web.Requests(), testing::SizeIs(1));
  world.Frames(2);
  Show(5);
  // The other way round: the balance is asked first, and neither choosing Card nor pressing again
  // adds an order while that is open.
  Tap("Balance");
  Tap("Card");
  handler.RequestPayment();
  EXPECT_EQ(Asked("/inventory"), 1);
  EXPECT_EQ(Asked("/inventoryZvn"), 1);
}

TEST_F(NftPaymentTest, AnAnswerWithoutAnOrderIsAFailure) {
  // The answer comes through as a success but has no order in it. The message is passed on in the
  // toast, the item can be bought again, and no status is asked for an order numbered 0.
  web.Answer("POST /api/v1/nft/inventory", R"({"message": "Sold out"})");
  Show(7);
  handler.RequestPayment();
  world.Frames(3);
  EXPECT_THAT(Take(), ElementsAre("toast orderrefusedbecause", "failed"));
  EXPECT_EQ(Show(7), "Choose");
  EXPECT_EQ(Asked("/orders/0"), 0);
}

}  // namespace
}  // namespace zevrin::commerce
