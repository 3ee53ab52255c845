/*
 * Drives CartPaymentHandler, the purchase requests and NftPurchaseStatusCheck against a scripted
 * web and a simulated clock. A test sets the answers first, then acts, then lets frames or seconds
 * pass so that answers arrive and due checks run. What happened is read back from the recorded
 * requests and from Take(), which hands over the events and toasts gathered so far. The cart tests
 * share one scene whose events are wired to an "Ear", so their expectations also fix the order in
 * which things are told.
 */
#include "commerce/CartPaymentHandler.h"
#include "commerce/tests/CommerceTest.h"

namespace zevrin::commerce {
namespace {

using engine::HttpRequest;
using engine::HttpResponse;
using testing::ElementsAre;
using testing::IsEmpty;

using PaymentTest = CommerceTest;

TEST_F(PaymentTest, TheDriverFollowsWhatIsKnownOfThePerson) {
  auto& handler = world.Add<CartPaymentHandler>();
  // Lists the driver for each payment type in the order of the enum, so a single string shows
  // which types a privilege changes. Here just the first of the four differs.
  const auto drivers = [&] {
    std::string all;
    for (const auto& [name, type] : engine::EnumNames<PaymentType>()) {
      all += engine::ToText(handler.GetPaymentDriver(static_cast<PaymentType>(type))) + ' ';
    }
    return all;
  };
  EXPECT_EQ(drivers(), "Nearpay Transak Oton Zvn ");
  handler.SetPaymentType(PaymentType::BankCard);
  web.Answer("POST /api/v1/privileges/check", R"({"data": true})");
  handler.UpdatePrivilegeUserInfo();
  // The answer is still on its way, so the driver must not have changed yet. Two frames later it
  // has.
  EXPECT_EQ(handler.paymentDriver, PaymentDriver::Nearpay);
  world.Frames(2);
  EXPECT_EQ(handler.paymentDriver, PaymentDriver::Odb);
  EXPECT_EQ(drivers(), "Odb Transak Oton Zvn ");
  EXPECT_EQ(web.Requests()[0].Form().Get("privilege"), "direct_odb_payment");

  // A check that fails takes the privilege back: the driver falls from Odb to Nearpay instead of
  // keeping what was known before.
  web.Answer("POST /api/v1/privileges/check", 500);
  handler.UpdatePrivilegeUserInfo();
  world.Frames(2);
  EXPECT_EQ(handler.paymentDriver, PaymentDriver::Nearpay);
  // A value outside the enum must throw before anything is stored, which is why the type is still
  // BankCard afterwards.
  EXPECT_THROW(handler.SetPaymentType(static_cast<PaymentType>(9)), std::out_of_range);
  EXPECT_EQ(handler.paymentType, PaymentType::BankCard);
}

TEST_F(PaymentTest, ACountryIsAskedForOnceAMinute) {
  web.Answer("GET /json/", R"({"ip": "::1", "country": "RU"})");
  web.Answer("POST /api/v1/privileges/check", R"({"data": false})");
  auto& first = world.Add<CartPaymentHandler>();
  // Lets the answer arrive before counting, so the number returned covers all lookups of this test
  // so far, whichever handler made them.
  const auto ask = [this](CartPaymentHandler& handler) {
    handler.UpdateRuRegionInfo();
    world.Frames(2);
    return Asked("/json/");
  };
  EXPECT_EQ(ask(first), 1);
  EXPECT_EQ(ask(first), 2) << "what the person may do isn't known yet";
  first.UpdatePrivilegeUserInfo();
  world.Frames(2);
  auto& second = world.Add<CartPaymentHandler>();
  // The count stays at 2 although this handler has never asked: the country is remembered across
  // handlers, and IsRuRegion is set from the remembered answer.
  EXPECT_EQ(ask(second), 2);
  EXPECT_TRUE(second.IsRuRegion);
  world.Seconds(60);
  // Country codes are compared with their case, so "ru" doesn't count as "RU" and the flag goes
  // back to false.
  web.Answer("GET /json/", R"({"country": "ru"})");
  EXPECT_EQ(ask(second), 3);
  EXPECT_FALSE(second.IsRuRegion);

  session::Environment::Instance().Current().ipLocationUrl = "";
  world.Seconds(60);
  EXPECT_EQ(ask(second), 3);
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), IsEmpty()) << "it isn't missed";
}

TEST_F(PaymentTest, EachRequestSaysWhatTheBackendExpects) {
  const struct {
    const char* request;  // with its fields
    const char* asked;
  } cases[] = {
      {R"("NFTBuyApiRequest", "Id": 7, "Driver": "Zvn", "IsRuRegion": true)",
       "/nft/inventory id=7&driver=balance"},
      {R"("NFTBuyApiRequest", "Id": 7, "Driver": "Odb", "IsRuRegion": true, "Amount": 2,
          "Source": "map")",
       "/nft/inventory id=7&driver=odb&amount=2&source=map in RU"},
      {R"("NFTBuyApiRequest", "Id": 7, "Driver": "Zvn", "productsAmount": 2)",
       R"(/products/buy {"products":[{"id":7,"amount":2}],"driver":"zvn","email":"ada@home.test"})"
       " by nobody"},
      {R"("NFTZvnBuyApiRequest", "Id": 7)", "/nft/inventoryZvn id=7"},
      {R"("ProductBuyApiRequest", "Id": 7, "Driver": "Zvn")",
       "/products/buy id=7&amount=1&driver=zvn"},
      {R"("CartBuyApiRequest", "Email": "a", "Driver": "Zvn")",
       "/user/cart/buy email=a&driver=balance"},
      {R"("CartBuyApiRequest", "Email": "a", "Driver": "Nearpay", "IsRuRegion": true)",
       "/user/cart/buy email=a&driver=nearpay"},
      {R"("HouseAndGroundBuyApiRequest", "ProductId": 3)",
       "/house-and-ground/buy product_id=3&account=account-42"},
      {R"("ZVNBuyApiRequest", "Amount": 50, "Driver": "Oton")",
       "/user/balance/top-up driver=oton&amount=50"},
  };
  // Refusing all orders keeps any row from leaving a purchase behind that could influence the next
  // one.
  web.Answer("POST /api/v1/**", 422);
  for (const auto& [request, asked] : cases) {
    Build(R"({"objects": [{"name": "Asker", "components": [{"type": )" + std::string(request) +
          "}]}]}");
    auto* asker = engine::Scenes::FindObject("Asker");
    asker->Get<session::RequestSender>()->Send();
    DestroyNow(asker);
    // Read without letting a frame pass: Send() has to put the request out at once, and it must
    // survive the destruction of its sender.
    const HttpRequest& sent = web.Requests().back();
    // Keeps what follows "/v1" and adds the body, so ".../api/v1/nft/inventory" with its form
    // becomes "/nft/inventory id=7&driver=balance".
    std::string seen = sent.address.substr(sent.address.find("/v1") + 3) + ' ' + sent.body;
    // Of the rows with IsRuRegion set, the one paying by Odb is marked. Those paying by Zvn or
    // Nearpay must go out without the header.
    if (sent.headers.Get("x-price-ru") == "1") seen += " in RU";
    if (sent.headers.Get("Authorization") != "Bearer token-of-ada") seen += " by nobody";
    EXPECT_EQ(seen, asked) << request;
    EXPECT_EQ(sent.method, "POST");
    world.Frames(2);  // or the same would still be under way
  }
}

TEST_F(PaymentTest, WhatIsUnderWayInOneWayIsNotOrderedInAnother) {
  const auto send = [this](const std::string& request) {
    world.Seconds(1);
    Build(R"({"objects": [{"name": "Buyer", "components": [{"type": )" + request + "}]}]}");
    auto* buyer = engine::Scenes::FindObject("Buyer");
    buyer->Get<session::RequestSender>()->Send();
    DestroyNow(buyer);
    return Take();
  };
  // No answer comes while the web is paused, so what has been sent stays under way for the rest of
  // the test.
  web.paused = true;
  for (const std::string kind : {R"("NFTZvnBuyApiRequest")", R"("ProductBuyApiRequest")"}) {
    // The search result becomes 0 or 1: productsAmount is 0 beside NFTZvnBuyApiRequest and 1
    // beside ProductBuyApiRequest. The card request thus orders the same kind of thing as its
    // rival.
    const std::string card = R"("NFTBuyApiRequest", "productsAmount": )" +
                             std::to_string(kind.find("Product") != kind.npos);
    EXPECT_THAT(send(kind + R"(, "Id": 7)"), IsEmpty());
    EXPECT_THAT(send(card + R"(, "Id": 7)"), ElementsAre("toast underway"));
    EXPECT_THAT(send(card + R"(, "Id": 8)"), IsEmpty());
  }
  // Per round, the first request for 7 and the one for 8 go out, and the second for 7 is held
  // back: 2 x 2 = 4. Item 7 of the second round isn't blocked by item 7 of the first, as one is an
  // NFT and the other a product.
  EXPECT_EQ(web.Requests().size(), 4u);
}

/// A counter that sells the cart, and says all that happens.
struct CartPaymentTest : PaymentTest {
  // Builds the scene and returns its handler. Events wired without "with" pass on their own
  // argument, which is how a successful order 5 is heard as "5".
  static CartPaymentHandler& Open() {
    Build(R"({"objects": [
      {"name": "Ear", "components": [{"type": "Heard"}]},
      {"name": "Counter", "components": [
        {"type": "CartBuyApiRequest"}, {"type": "PurchaseOrderApiRequest"},
        {"type": "NftPurchaseStatusCheck", "purchaseRequest": ".",
         "onCheckStarted": [{"to": "Ear", "call": "Hear", "with": "following"}],
         "onCheckStoped": [{"to": "Ear", "call": "Hear", "with": "ended"}],
         "onPaymentExpired": [{"to": "Ear", "call": "Hear", "with": "expired"}],
         "onPaymentSuccess": [{"to": "Ear", "call": "Hear"}],
         "onPurchaseOrderResponse": [{"to": "Ear", "call": "Hear", "with": "order"}]},
        {"type": "CartPaymentHandler", "cartBuyRequest": ".", "PurchaseStatusCheck": ".",
         "paymentType": "ZVN", "paymentDriver": "Zvn",
         "onPaymentRequested": [{"to": "Ear", "call": "Hear", "with": "requested"}],
         "onPaymentError": [{"to": "Ear", "call": "Hear", "with": "failed"}],
         "OnPaymentUnknown": [{"to": "Ear", "call": "Hear", "with": "perhaps"}],
         "onPaymentUrlReceived": [{"to": "Ear", "call": "Hear"}]}]}]})");
    return Find<CartPaymentHandler>("Counter");
  }
  CartPaymentTest() {
    // By default a purchase yields order 5, and that order stays open until a test sets another
    // status.
    Answer(R"({"data": {"id": 5, "status_id": 1}})");
    SetStatus(1);
  }

  void Answer(const HttpResponse& answer) { web.Answer("POST /api/v1/user/cart/buy", answer); }
  void SetStatus(int status) {
    // Replies with the id that was asked for, so one rule serves any order that has no answer of
    // its own.
    web.Answer("GET /api/v1/user/orders/*", [status](const HttpRequest& order) {
      return R"({"data": {"id": )" + order.wildcards[0] + R"(, "status_id": )" +
             std::to_string(status) + "}}";
    });
  }
  std::vector<std::string> Buy() {
    world.Seconds(1);  // or it would be a double-click
    counter.RequestPayment();
    // Enough frames for the purchase, its answer and the first look at the order, whose "order"
    // event the tests expect in the same batch.
    world.Frames(5);
    return Take();
  }

  // Must stay declared before check, which is read from it. Both are set before the constructor's
  // body runs.
  CartPaymentHandler& counter = Open();
  NftPurchaseStatusCheck& check = *counter.PurchaseStatusCheck;
};

TEST_F(CartPaymentTest, AnOrderIsFollowedUntilItHasEnded) {
  EXPECT_THAT(Buy(), ElementsAre("requested", "following", "toast ordercreated", "order"));
  // The order is looked at when following starts and then every 5 seconds: silence at 4.5, a
  // second look by 5.5, a third within the next 5. That makes the 3 requests counted below, and
  // the 20 seconds after the end add none.
  world.Seconds(4.5);
  EXPECT_THAT(Take(), IsEmpty());
  world.Seconds(1);
  EXPECT_THAT(Take(), ElementsAre("order"));
  SetStatus(3);
  world.Seconds(5);
  EXPECT_THAT(Take(), ElementsAre("ended", "5", "toast paymentsuccess", "order"));
  world.Seconds(20);
  EXPECT_EQ(Asked("/orders/5"), 3);

  for (const int status : {2, 4}) {
    SetStatus(status);
    EXPECT_THAT(Buy(), ElementsAre("requested", "following", "ended", "expired",
                                   "toast paymenterror", "order"));
  }
  // An unfamiliar status is reported neither as success nor as failure, and no further "order" is
  // heard for it.
  SetStatus(9);
  EXPECT_THAT(Buy(), ElementsAre("requested", "following", "order"));
  world.Seconds(20);
  EXPECT_THAT(Take(), IsEmpty());
}

TEST_F(CartPaymentTest, OnlyTheLastOrderIsFollowed) {
  check.StartChecking(1);
  check.StartChecking(2);
  world.Frames(3);
  // Both calls announce that following starts, but the answer for order 1 comes after order 2 has
  // replaced it, so one toast and one "order" are heard.
  EXPECT_THAT(Take(), ElementsAre("following", "following", "toast ordercreated", "order"));
  check.ForceStopChecking();
  world.Seconds(20);
  EXPECT_THAT(Take(), IsEmpty());
  EXPECT_EQ(Asked("/orders/2"), 2) << "the call that was due is made, and its answer ignored";
}

TEST_F(CartPaymentTest, TheEndOfAnEarlierOrderIsToldToo) {
  for (const int order : {1, 5, 1, 5}) check.StartChecking(order);
  world.Seconds(1);
  Take();
  const int before = Asked("/orders/5");
  web.Answer("GET /api/v1/user/orders/1", R"({"data": {"id": 1, "status_id": 3}})");
  world.Seconds(5);
  // Order 1 ends while 5 is the one being followed. Its buyer gets the toast, but "ended" and the
  // id are withheld, since those events belong to the followed order. The "order" comes from 5.
  EXPECT_THAT(Take(), testing::UnorderedElementsAre("toast paymentsuccess", "order"));
  EXPECT_EQ(Asked("/orders/5"), before + 1) << "it is still open";
}

TEST_F(CartPaymentTest, TheEndOfAnOrderIsToldWhenItsBuyerIsBack) {
  const auto signIn = [](int person) {
    session::Asker::Leave();
    session::ZevConfig::SetProfile({.user_id = person});
  };
  // The case that destroys the counter must come last, because counter and check refer to that
  // object.
  for (const bool isSceneLeft : {false, true}) {
    SetStatus(1);
    signIn(1);
    Buy();
    if (isSceneLeft) engine::DestroyNow(&check.Owner());
    signIn(2);
    SetStatus(3);
    // Long enough for two rounds of checks, so the silence shows that the end is held back from
    // the other person and not merely late.
    world.Seconds(11);
    EXPECT_THAT(Take(), IsEmpty());
    signIn(1);
    world.Seconds(6);
    EXPECT_THAT(Take(), testing::Contains("toast paymentsuccess"));
  }
}

TEST_F(CartPaymentTest, AnOrderThatNobodyKnowsIsAskedForOnce) {
  web.Answer("GET /api/v1/user/orders/5", 404);
  NftPurchaseStatusCheck::FollowAlone(5, false);
  world.Seconds(20);
  EXPECT_EQ(Asked("/orders/5"), 1);
}

TEST_F(CartPaymentTest, HoweverManyFollowAnOrderItsEndIsToldOnce) {
  NftPurchaseStatusCheck::FollowAlone(5, false);
  world.Seconds(3);
  check.StartChecking(5);
  world.Seconds(1);
  Take();
  SetStatus(3);
  world.Seconds(11);
  // Two followers share order 5, yet the toast and the success event each come once.
  EXPECT_THAT(Take(), testing::UnorderedElementsAre("ended", "5", "toast paymentsuccess", "order"));
}

TEST_F(CartPaymentTest, AnOrderThatIsLookedAtAgainIsNotAskedForMoreOften) {
  for (int i = 0; i < 4; ++i) {
    check.StartChecking(5);
    world.Seconds(1);
  }
  const int before = Asked("/orders/5");
  world.Seconds(50);
  // 50 seconds at one look per 5 seconds gives 10. Four independent rhythms would have given about
  // 40.
  EXPECT_EQ(Asked("/orders/5") - before, 10);
}

TEST_F(CartPaymentTest, AFailureIsNeverTakenForAPurchase) {
  const struct {
    HttpResponse answer;
    const char* toast;
  } cases[] = {
      {400, "toast insufficientbalance"},
      {{400, R"({"message": "Not sold in your country"})"}, "toast orderrefusedbecause"},
      {409, "toast unavailable"},
      {403, "toast orderrefused"},
      {502, "toast perhapsdone"},
      {HttpResponse::HangUp(), "toast perhapsdone"},
      {"<html>", "toast perhapsdone"},
      {429, "toast busy"},
      {507, "toast diskfull"},
      {409, "toast perhapsbefore"},
      {"{}", "toast perhapsdone"},
      {R"({"data": {"id": 0}})", "toast paymenterror"},
      {R"({"data": {"id": 0, "message": "Sold out"}})", "toast refusedbecause"},
      {R"({"data": {"id": 0}, "message": "Sold out"})", "toast refusedbecause"},
      {R"({"data": {"id": 5, "result": "error", "message": "Sold"}})", "toast refusedbecause"},
  };
  // The rows run on one counter and their order matters: 409 means "unavailable" at first, but
  // "perhapsbefore" once purchases with an open outcome have gone before it.
  for (const auto& [answer, toast] : cases) {
    Answer(answer);
    std::vector<std::string> told{"requested", toast, "failed"};
    // Where the outcome is open, as after 502, a hang-up or an unreadable body, OnPaymentUnknown
    // follows the failure. An answer with id 0 is a plain refusal and doesn't raise it.
    if (told[1] == "toast perhapsdone") told.emplace_back("perhaps");
    EXPECT_EQ(Buy(), told) << answer.body;
  }
  counter.SetPaymentType(PaymentType::Crypto);
  Answer(400);
  // A 400 speaks of the balance just when the balance was to pay. By crypto the same answer gives
  // the general toast.
  EXPECT_THAT(Buy(), ElementsAre("requested", "toast paymenterror", "failed"));
}

TEST_F(CartPaymentTest, WhereToLookForAnOrderByCardIsToldThoughTheBalanceCannotBeRead) {
  web.Answer("/api/v1/user/balance", 404);
  Answer(HttpResponse::HangUp());
  // With the balance unreadable, a lost answer can't be reported as "perhapsdone", as it is in the
  // table above.
  EXPECT_THAT(Buy(), testing::Contains("toast noanswer"));
  counter.SetPaymentType(PaymentType::Crypto);
  EXPECT_THAT(Buy(), testing::Contains("toast perhapsordered"));
}

TEST_F(CartPaymentTest, TwoTapsBuyOnce) {
  counter.RequestPayment();
  // Changing the payment type between two taps must not open a way to a second order, and the
  // request already sent keeps its driver.
  counter.SetPaymentType(PaymentType::Crypto);
  counter.RequestPayment();
  world.Frames(2);
  counter.RequestPayment();
  world.Frames(2);
  EXPECT_EQ(Asked("/buy"), 1) << "though the answer has come";
  EXPECT_EQ(web.Requests()[0].Form().Get("driver"), "balance");
  SignOut();
  counter.RequestPayment();
  EXPECT_EQ(Asked("/buy"), 1);
}

}  // namespace
}  // namespace zevrin::commerce
