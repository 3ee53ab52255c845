/*
 * Plays a person who chooses plots on a map while a small backend, kept in inCart, holds his cart.
 * Choosing or letting go on the map sends a request, the answer carries the whole cart, and the
 * cart handler then makes the map agree with it. Flags let the backend be down or lose one answer,
 * which shows how both sides find together again. Further tests cover the sum in tokens, signing
 * in and out, and paying, where the cart is read once more before an order is made.
 */
#include "commerce/CartPaymentHandler.h"
#include "commerce/CartSummary.h"
#include "commerce/tests/CommerceTest.h"
#include "engine/platform/Application.h"

namespace zevrin::commerce {
namespace {

using engine::HttpRequest;
using engine::HttpResponse;
using map::Parcel;
using testing::ElementsAre;
using testing::IsEmpty;

/// A map beside a cart that the backend keeps.
struct CartTest : CommerceTest {
  // Static because it runs as the initializer of a member, before the constructor's body. The
  // types it names are registered by the base class by then.
  static CartHandler& Open() {
    Build(R"({"objects": [
      {"name": "Ear", "components": [{"type": "Heard"}]},
      {"name": "Map", "components": [
        {"type": "BuildingModeBehaviour"}, {"type": "AuthPopUpCall"},
        {"type": "CartListGetApiRequest"}, {"type": "CartAddParcelApiRequest"},
        {"type": "CartDeleteParcelApiRequest"},
        {"type": "CartSummary", "OnCount": [{"to": "Ear", "call": "Hear"}]},
        {"type": "CartHandler", "buildingModeBehaviour": ".", "authPopUpCaller": ".",
         "listGetRequest": ".", "addParcelRequest": ".", "deleteParcelRequest": ".",
         "OnCartListRecieved": [{"to": "Map", "call": "Show"}]}]}
    ]})");
    return Find<CartHandler>("Map");
  }

  CartTest() {
    web.Answer("/api/v1/user/cart", [this](const HttpRequest& request) {
      // While the backend is down the cart stays untouched. This is checked before anything is
      // added or erased.
      if (isDown) return HttpResponse::HangUp();
      if (request.method == "POST") inCart.push_back(std::stoi(request.Form().Get("parcel_id")));
      if (request.method == "DELETE") {
        std::erase(inCart, std::stoi(request.Query().Get("parcel_id")));
      }
      // A lost answer comes after the change has been made, so the backend has the plot though the
      // client was told nothing. The exchange clears the flag, so just one answer is lost.
      return std::exchange(isAnswerLost, false) ? HttpResponse::HangUp() : Cart();
    });
  }
  HttpResponse Cart() const {
    engine::Json parcels = engine::Json::List();
    for (const int id : inCart) parcels.Add(engine::ToJson(PlotOf(id)));
    return R"({"data": [{"parcels": )" + WriteJson(parcels) + "}]}";
  }

  // Each number gets a place of its own, 1 at x 15 and 2 at x 25, so the map can tell plots apart.
  // Status 1 keeps them on sale.
  static Parcel PlotOf(int id) { return {.id = id, .x = id * 10 + 5, .y = 5, .status_id = 1}; }
  bool IsChosen(int id) const { return building.IsParcelSelected(PlotOf(id)); }
  // With true the cart hears of the choice, as when a person makes it. With false only the map
  // changes.
  void Choose(int id) { building.SelectParcel(PlotOf(id), true); }
  void LetGo(int id) { building.DeselectParcel(PlotOf(id), true); }

  std::vector<int> inCart;
  bool isDown = false, isAnswerLost = false;
  // Must stay above building, which is taken out of it. Members are made in the order they are
  // declared.
  CartHandler& cart = Open();
  map::BuildingModeBehaviour& building = *cart.buildingModeBehaviour;
};

TEST_F(CartTest, SaysWhatIsTakenFromTheBalanceOnceItsRateIsKnown) {
  Build(R"({"objects": [{"name": "Sum", "components": [{"type": "CartSummary",
    "OnTokens": [{"to": "Tokens", "call": "text"}],
    "OnTokensKnown": [{"to": "Tokens", "call": "SetActive"}]}]},
    {"name": "Tokens", "components": [{"type": "Label"}]}]})");
  auto& sum = Find<CartSummary>("Sum");
  // An object that is switched off isn't found, so hidden tokens read as empty text.
  const auto seen = [] {
    auto* tokens = engine::Scenes::FindObject("Tokens");
    return tokens ? tokens->Get<engine::Label>()->text : "";
  };
  CartListResponse cart;
  cart.data = {{.total_sale = 500}, {.total_sale = 100}};
  sum.Show(cart);
  EXPECT_EQ(seen(), "");
  // The cart comes to 600. With 12000 tokens worth 3,000.00 each unit is 4 tokens, so 600 * 4 =
  // 2400 is shown. Without a worth, or with one of a cent or nothing, there is no rate to rely on
  // and the line is hidden, also when an earlier answer had shown it.
  for (const auto& [balance, worth, tokens] : {std::tuple{"12000", "3,000.00", "≈ 2 400 ZVN"},
                                               {"1", "1", "≈ 600 ZVN"},
                                               {"9", "", ""},
                                               {"0.02", "0.01", ""},
                                               {"0", "0.00", ""}}) {
    BalanceResponse answer;
    answer.data.balance = {.balance = balance, .balance_usd = worth};
    sum.TakeBalance(answer);
    EXPECT_EQ(seen(), tokens) << balance;
  }
}

TEST_F(CartTest, HoldsWhatIsChosenOnTheMap) {
  Choose(1);
  // The map is locked from the request until its answer, so that no second choice crosses the
  // first.
  EXPECT_FALSE(building.IsSelectAvailable);
  world.Frames(2);
  EXPECT_TRUE(building.IsSelectAvailable);
  EXPECT_THAT(Take(), ElementsAre("1"));
  Choose(2);
  world.Frames(2);
  LetGo(1);
  world.Frames(2);
  EXPECT_THAT(inCart, ElementsAre(2));
  cart.DeleteParcel(PlotOf(2));
  world.Frames(2);
  EXPECT_THAT(inCart, IsEmpty());
  // Two plots added and two removed make four requests. The cart isn't read separately, as each
  // answer brings it along.
  EXPECT_EQ(web.Requests().size(), 4u);
}

TEST_F(CartTest, WhatIsInItIsChosenOnTheMapWithoutBeingAddedAgain) {
  // Chosen on the map alone, plot 1 isn't in the cart, so reading the cart at sign-in drops it and
  // chooses 2 and 3 instead.
  building.SelectParcel(PlotOf(1), false);
  inCart = {2, 3};
  cart.OnUserLogIn();
  world.Frames(3);
  EXPECT_TRUE(!IsChosen(1) && IsChosen(2) && IsChosen(3));
  building.DeselectAll();
  Choose(2);
  building.SelectParcel(PlotOf(1), false);
  LetGo(1);
  world.Frames(3);
  // The one request is the reading at sign-in. Choosing 2 adds nothing because the cart has it,
  // and letting go of 1 removes nothing because the cart never had it.
  EXPECT_EQ(web.Requests().size(), 1u) << "it is in the cart, or isn't, as it should be";

  Take();
  cart.OnUserLogOut();
  EXPECT_FALSE(IsChosen(2));
  EXPECT_THAT(Take(), ElementsAre("0"));
}

TEST_F(CartTest, AgreesWithTheMapAgainAfterALostAnswer) {
  // The backend has added the plot but the client can't know. After the toast the cart is read
  // again, which brings the count of 1.
  isAnswerLost = true;
  Choose(1);
  world.Frames(5);
  EXPECT_THAT(Take(), ElementsAre("toast noanswer", "1"));
  EXPECT_TRUE(building.IsSelectAvailable);

  // Now the second reading fails as well. The map is unlocked even so, or the person could choose
  // nothing more.
  isDown = true;
  Choose(2);
  world.Frames(5);
  EXPECT_TRUE(building.IsSelectAvailable);
  isDown = false;
  // Coming back to the window reads the cart again. Plot 2 never reached the backend, so it is let
  // go, and plot 1 stays.
  engine::Application::SetFocus(false);
  engine::Application::SetFocus(true);
  world.Frames(5);
  EXPECT_TRUE(IsChosen(1));
  EXPECT_FALSE(IsChosen(2));
}

TEST_F(CartTest, OnlyWaitsForRequestsThatAreUnderWay) {
  // A request component that is switched off never starts, so there would be no answer to unlock
  // the map.
  cart.addParcelRequest->SetEnabled(false);
  Choose(1);
  EXPECT_TRUE(building.IsSelectAvailable);
  cart.RefreshCart();
  EXPECT_FALSE(building.IsSelectAvailable);
  // Switching the cart off in the middle of a reading gives up the wait, and the map is free at
  // once.
  cart.SetEnabled(false);
  EXPECT_TRUE(building.IsSelectAvailable);
}

TEST_F(CartTest, IsForgottenWithThePersonAlsoWhenItIsStillOnItsWay) {
  Choose(1);
  world.Frames(2);
  // This answer is still on its way when the person signs out. It must not bring his plots back,
  // so the only count heard is 0.
  cart.RefreshCart();
  SignOut();
  Take();
  cart.OnUserLogOut();
  world.Frames(3);
  EXPECT_THAT(Take(), ElementsAre("0"));
  EXPECT_FALSE(IsChosen(1));

  // The same plot is chosen by the next person. Had the cart kept plot 1 from before, it would see
  // nothing to add.
  inCart.clear();
  SignIn();
  Choose(1);
  world.Frames(2);
  EXPECT_THAT(Take(), ElementsAre("1")) << "for the next person it is still to have";
}

/// The backend isn't told what is to be bought, and he may have another machine.
TEST_F(CartTest, IsBoughtOnlyAsItWasSeen) {
  Build(R"({"objects": [{"name": "Counter", "components": [
    {"type": "Heard"}, {"type": "CartBuyApiRequest"}, {"type": "PurchaseOrderApiRequest"},
    {"type": "NftPurchaseStatusCheck", "purchaseRequest": "."},
    {"type": "CartPaymentHandler", "cartBuyRequest": ".", "PurchaseStatusCheck": ".",
     "paymentDriver": "Zvn",
     "onPaymentError": [{"to": ".", "call": "Hear", "with": "read all anew"}]}]}]})");
  auto& counter = Find<CartPaymentHandler>("Counter");
  // The map's scene was built separately, so the cart is handed over here and not by the scene
  // text.
  counter.cart = &cart;
  web.Answer("POST /api/v1/user/cart/buy", R"({"data": {"id": 5, "status_id": 1}})");
  const auto buy = [&] {
    Take();
    counter.RequestPayment();
    world.Frames(5);
    return Take();
  };
  Choose(1);
  world.Frames(2);
  // Another machine has added plot 2. Paying reads the cart first, finds more than was seen, tells
  // the new count and stops before an order.
  inCart = {2, 1};
  EXPECT_THAT(buy(), ElementsAre("2", "toast cartchanged", "read all anew"));
  // If the cart can't be read there is nothing to compare with, so no order is made either.
  isDown = true;
  buy();
  isDown = false;
  EXPECT_EQ(Asked("/buy"), 0);
  cart.RefreshCart();
  world.Frames(3);

  counter.RequestPayment();
  // The panel is closed between the press and the answer. Opening it again doesn't revive the
  // payment, and the person is told that nothing was ordered.
  counter.Owner().SetActive(false);
  counter.Owner().SetActive(true);
  world.Frames(5);
  EXPECT_THAT(Take(), testing::Contains("toast notordered"));
  EXPECT_EQ(Asked("/buy"), 0);

  counter.RequestPayment();
  // The way of paying is fixed at the press, so a change while the cart is being read doesn't
  // count. The buy() below presses a second time during the same payment and adds no order.
  counter.SetPaymentType(PaymentType::Crypto);
  buy();
  EXPECT_EQ(Asked("/buy"), 1);
  EXPECT_EQ(counter.cartBuyRequest->Driver, PaymentDriver::Zvn) << "as he has pressed first";
  counter.RequestPayment();
  world.Frames(5, 0.5);
  EXPECT_EQ(Asked("/buy"), 1) << "it was a double-click";
}

TEST_F(CartTest, WhoHasNotSignedInIsAskedTo) {
  SignOut();
  auto& popUp = engine::SceneObject::Make("PopUp").Add<session::AuthPopUp>();
  popUp.SetPanel(false);
  Choose(1);
  // The plot is marked at first and let go in the next frame. The panel that asks him to sign in
  // opens a frame after that, and the backend is never asked.
  EXPECT_TRUE(IsChosen(1));
  world.Frames();
  EXPECT_FALSE(IsChosen(1));
  EXPECT_FALSE(popUp.Owner().IsActive());
  world.Frames();
  EXPECT_TRUE(popUp.Owner().IsActive());
  EXPECT_THAT(web.Requests(), IsEmpty());
}

}  // namespace
}  // namespace zevrin::commerce
