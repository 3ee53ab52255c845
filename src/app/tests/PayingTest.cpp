/*
 * Runs a table of payments and similar requests against a web that the test controls, and checks
 * that each goes out once and that its outcome is told to the person who made it. A Way says how
 * to open the screen, how to confirm, what must be sent and how success shows. PayingTest prepares
 * the screen, holds the answer back, does something in the meantime and then lets it through. What
 * the person is told arrives in the static lists of Witness. Prepare must come before a round's
 * first click, as it sets the answer and empties those lists.
 */
#include "app/AllTypes.h"
#include "booking/ToggleButton.h"
#include "commerce/coins/CoinCollect.h"
#include "commerce/collectables/Cards.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneFile.h"
#include "engine/text/DateTime.h"
#include "engine/text/Texts.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "session/ZevConfig.h"
#include "session/tests/SessionTest.h"
#include "ui/Notification.h"

// Takes each way to pay, book, withdraw or collect through all that can happen to its request.

namespace zevrin::app::paying {
namespace {

using engine::HttpResponse, engine::SceneObject, engine::Scenes;
using session::ZevConfig;
using testing::Contains, testing::ElementsAre, testing::IsEmpty, testing::Not;

/// Writes down the toasts, "+paymentsuccess" or "-error", and what events say.
struct Witness : engine::Component {
  // Static, because there are several witnesses: the one on the Notifier sees the toasts, and one
  // on each Counter notes events. The lists also outlive a Counter that goes with its scene.
  inline static std::vector<std::string> toasts, events;

  // Any type but Success gets the "-", so a warning or a plain notice would count as a failure in
  // the checks.
  void SeeToast(const ui::Notification& toast) {
    toasts.push_back((toast.Type == ui::NotificationType::Success ? "+" : "-") + toast.KeyId);
  }
  void Note(const std::string& event) { events.push_back(event); }
};
BOOST_DESCRIBE_STRUCT(Witness, (), (SeeToast, Note))

engine::TestWorld* theWorld = nullptr;

void Wait() {
  theWorld->Frames(8);
}

void Build(const std::string& objects) {
  // The text is the inside of a JSON array: one object, or several with commas between them.
  engine::Building building;
  engine::BuildObjects(engine::ParseJson(R"({"objects": [)" + objects + "]}"), "test");
  building.Finish();
}

SceneObject& Named(const std::string& name) {
  auto* object = Scenes::FindObject(name);
  if (!object) throw std::runtime_error(name + " is not seen");
  return *object;
}

bool IsSeen(const std::string& name) {
  // The ways rely on inactive objects not being found. Thanks, for example, is a child of the
  // Counter from the start, and the gift counts as done once it is seen.
  return Scenes::FindObject(name);
}

void Open(const std::string& key) {
  Copy(*engine::Template(key)).SetActive(true);
  Wait();
}

/// One that has gone or is locked does nothing, as on the screen.
void Click(const std::string& button) {
  // Unlike Press, this runs no frames, so two clicks in a row fall into the same frame. It also
  // bears a missing button, since Pay confirms again when the screen may have changed.
  if (IsSeen(button)) Named(button).Get<engine::Button>()->OnSubmit();
}

void Press(const std::string& button) {
  // Throws if the button isn't there, so a screen that fails to open ends the preparation at the
  // step that needed it.
  Named(button).Get<engine::Button>()->OnSubmit();
  Wait();
}

void Type(const std::string& field, const std::string& text) {
  Named(field).Get<engine::InputField>()->SetText(text);
}

void Tick(const std::string& box) {
  Named(box).Get<engine::Toggle>()->SetIsOn(true);
}

void OpenWallet(const std::string& tab) {
  Open("templates/Wallet");
  Press(tab);
}

void OpenMap() {
  engine::OpenScene("scenes/ZevMap", engine::LoadMode::Additive);
  Wait();
  Wait();
}

/// For what no screen of the program offers. "DONE" and "FAILED" in it stand for listeners.
std::function<void()> Counter(std::string components) {
  // Turns "onSuccess": DONE into "onSuccess": [{"to": ".", "call": "Note", "with": "DONE"}]. Each
  // occurrence of the two words is replaced, so the components' text can't use them for anything
  // else.
  for (const std::string word : {"DONE", "FAILED"}) {
    const auto listener = R"([{"to": ".", "call": "Note", "with": ")" + word + R"("}])";
    components = engine::Replace(components, word, listener);
  }
  // The text is put together at once, while kWays is being filled and no world exists. The object
  // itself is built when a test calls prepare.
  return [components] {
    // One object plays all the parts: "." refers to the Counter itself, so its components find
    // each other there. The way's own components come last, which PressCounter depends on.
    Build(R"({"name": "Counter", "children": [{"name": "Thanks", "active": false}], "components": [
      {"type": "Witness"}, {"type": "CanvasGroup"}, {"type": "Button"}, {"type": "Label"},
      {"type": "PurchaseOrderApiRequest"}, {"type": "NftPurchaseStatusCheck", "purchaseRequest": "."},
      {"type": "NftPaymentUI", "choosePaymentGroup": ".", "merchantLinkGroup": ".",
       "alreadyOwnedGroup": ".", "congratsGroup": ".", "showErrorGroup": ".", "linkButton": ".",
       "imageFrameHolder": ".", "descriptionHolder": "."},)" +
          components + "]}");
  };
}

void PressCounter() {
  // The Counter has a plain Button before the way's own components. The one whose OnClick sends
  // the request was added after it, so it is the last.
  Named("Counter").GetAll<engine::Button>().back()->OnSubmit();
}

bool HasRaisedDone() {
  // Compares the whole list, so a second DONE, or a FAILED beside it, means that it is not done.
  return Witness::events == std::vector<std::string>{"DONE"};
}

// One row of the table. The rest of a Way is data that the tests compare with, and an empty string
// or function switches the check that would use it off, except for sent, where empty means that
// the body must be empty.
struct Way {
  std::string name;
  std::function<void()> prepare;  // all up to the last click
  std::function<void()> confirm;
  // The path may carry a query, as the coin's does; PathOfRequest cuts it off where the web is
  // told what to answer.
  std::string path, sent;           // below /api/v1
  std::string answer;               // when it is done
  std::string screen;               // what can be closed; "": nothing
  std::function<bool()> showsDone;  // none: only by its toast
  std::string toast;                // of a success, at least when he can't see it; "": none
  std::string readAgain;            // after an unknown outcome, where it is shown
  // Set where the Counter wires FAILED. Then a failure must raise it exactly once, unless the
  // scene was left.
  bool raisesFailed = false;
  std::string lost = "-perhapsdone";  // the toast of an unknown outcome
  bool isTouched = false;             // not clicked: a second touch counts if no answer came
};

// Order 9 is the one that the fixture answers for at /user/orders/9, so a payment that goes on to
// ask after its order finds it.
constexpr char kOrder[] = R"({"data": {"id": 9, "payment_url": "https://pay.test/9"}})";
// For ways that place an order, where a lost answer leaves open whether there is one. Compare
// Cart, which pays by balance and keeps the default, with CartInAnotherWay.
constexpr char kOrdered[] = "-perhapsordered";
constexpr char kSuccess[] = R"({"data": {"success": true}})";

// Names become parts of test names, so they must differ from each other and consist of letters and
// digits. The designated fields have to keep the order in which Way declares them.
const Way kWays[] = {
    {.name = "TopUp",
     .prepare =
         [] {
           OpenWallet("TopUpTab");
           Type("TopUpAmount", "200");
           Tick("AcceptTerms");
         },
     .confirm = [] { Click("PayTopUp"); },
     .path = "/user/balance/top-up",
     .sent = "driver=nearpay&amount=200",
     .answer = kOrder,
     .screen = "Wallet",
     .toast = "+paymentsuccess",
     .lost = kOrdered},
    {.name = "TopUpInAnotherWay",
     .prepare =
         [] {
           OpenWallet("TopUpTab");
           // Changes the driver in what is sent from nearpay to oton.
           Press("WithCrypto");
           // Typed with a space between the digits, but sent as amount=1000.
           Type("TopUpAmount", "1 000");
           Tick("AcceptTerms");
         },
     .confirm = [] { Click("PayTopUp"); },
     .path = "/user/balance/top-up",
     .sent = "driver=oton&amount=1000",
     .answer = kOrder,
     .screen = "Wallet",
     .toast = "+paymentsuccess",
     .lost = kOrdered},
    {.name = "Withdrawal",
     .prepare =
         [] {
           OpenWallet("WithdrawalTab");
           Type("WithdrawalAmount", "100");
           Tick("AcceptAddress");
           // This sends no withdrawal yet: it leads to the field for the code, and
           // ConfirmWithdrawal makes the request. The destination 0xada is what the fixture
           // answers at /user/bsc.
           Press("Withdraw");
           Type("WithdrawalCode", "123456");
         },
     .confirm = [] { Click("ConfirmWithdrawal"); },
     .path = "/user/balance/withdrawal",
     .sent = "amount=100&destination=0xada&code=123456",
     .answer = kSuccess,
     .screen = "Wallet",
     .toast = "+successwithdrowal",
     .readAgain = "/user/balance"},
    {.name = "Stacking",
     .prepare = [] { OpenWallet("StackingTab"); },
     .confirm = [] { Click("Collect"); },
     .path = "/user/balance/stacking/collect",
     .answer = kSuccess,
     .screen = "Wallet",
     .showsDone = [] { return IsSeen("Transferred"); },
     .toast = "+harvestsuccessful",
     .readAgain = "/user/balance/stacking"},
    {.name = "Energy",
     .prepare = [] { OpenWallet("BatteriesTab"); },
     .confirm = [] { Click("HarvestEnergy"); },
     .path = "/user/batteries/harvest",
     .answer = kSuccess,
     .screen = "Wallet",
     .toast = "+harvestsuccessful",
     .readAgain = "/user/batteries"},
    {.name = "Cart",
     .prepare = OpenMap,
     .confirm = [] { Click("Buy"); },
     .path = "/user/cart/buy",
     .sent = "email=ada%40home.test&driver=balance",
     .answer = kOrder,
     .toast = "+paymentsuccess",
     .readAgain = "/user/balance"},
    {.name = "CartInAnotherWay",
     .prepare = OpenMap,
     .confirm = [] { Click("ByTransak"); },
     .path = "/user/cart/buy",
     .sent = "email=ada%40home.test&driver=transak",
     .answer = kOrder,
     .toast = "+paymentsuccess",
     .readAgain = "/user/balance",
     .lost = kOrdered},
    {.name = "House",
     .prepare =
         [] {
           OpenMap();
           // The id of this offer comes back as product_id=3 in the body.
           Named("Offer").Send("Setup", {R"({"id": 3, "price": "1500"})"});
         },
     .confirm = [] { Click("BuyHouse"); },
     .path = "/house-and-ground/buy",
     .sent = "product_id=3&account=account-42",
     .answer = R"({"id": 9})",
     .toast = "+paymentsuccess",
     .readAgain = "/user/balance",
     .lost = kOrdered},
    {.name = "Postcard",
     .prepare =
         [] {
           Open("spaces/Market/templates/Stand");
           // Offer is reached through its parent, because Named doesn't find what is inactive.
           Named("Stand").GetTransform().Find("Offer")->Owner().SetActive(true);
           Named("Card").Get<commerce::collectables::NFTImageWithDescription>()->SetNFTItem(
               {4, "Vase", "", "", "", 300}, nullptr);
           Wait();
         },
     .confirm = [] { Click("Buy"); },
     .path = "/nft/inventoryZvn",
     .sent = "id=4",
     .answer = R"({"data": {"catalog_nft_id": 4}})",
     .screen = "Offer",
     .showsDone = [] { return Named("Bought").Get<engine::CanvasGroup>()->alpha == 1; },
     .toast = "+paymentsuccess",
     .readAgain = "/user/balance"},
    {.name = "Lootboxes",
     .prepare = [] { Open("spaces/Market/templates/Shop"); },
     .confirm = [] { Click("BuyBoxes"); },
     .path = "/lootbox/buy/2",
     .sent = "amount=1",
     .answer = R"({"data": {"result": "success"}})",
     .screen = "Shop",
     .toast = "+lootpurchase",
     .readAgain = "/user/balance"},
    {.name = "Prize",
     .prepare =
         [] {
           Open("spaces/Market/templates/Shop");
           // Box 6 is the one that the fixture lists at /lootbox, and the 6 at the end of the path
           // comes from it.
           Press("Lootbox #6");
         },
     .confirm = [] { Click("Open"); },
     .path = "/lootbox/open/6",
     .answer = R"({"data": {"id": 1}})",
     .screen = "Shop",
     .showsDone = [] { return IsSeen("Prize"); },
     .toast = "+done",
     .readAgain = "/lootbox"},
    {.name = "Booking",
     .prepare =
         [] {
           Open("templates/Booking");
           Named("Booking").Send("SendRequest");
           Wait();
           // Prepare sets the clock to 18 December 2026, and the date ticked here is sent as
           // 2026-12-19 00:00. A change of the clock or of the time zone changes the expected
           // body.
           Named("raw2").GetDownwards<booking::ToggleButton>()->SetChecked(true);
         },
     .confirm = [] { Click("Rent"); },
     .path = "/events/book",
     .sent = R"({"dates":["2026-12-19 00:00"],"prefix":"","payment_method":"balance",)"
             R"("is_public":"0"})",
     .answer = R"({"data": true})",
     .screen = "Booking",
     .showsDone = [] { return IsSeen("Rented"); },
     .toast = "+paymentsuccess",
     .readAgain = "/user/balance"},
    {.name = "Boosters",
     .prepare = Counter(R"({"type": "BuyBoostersRequest", "room_uid": "Track", "booster_id": 1,
                            "onSuccess": DONE, "onError": FAILED})"),
     .confirm = [] { Named("Counter").Send("BuyBooster", {2}); },
     .path = "/skyrush/boosters/set",
     .sent = "room_uid=Track&booster_id=1&amount=2",
     .answer = "{}",
     .screen = "Counter",
     .showsDone = HasRaisedDone,
     .toast = "+paymentsuccess",
     .raisesFailed = true},
    {.name = "Ticket",
     .prepare = Counter(R"({"type": "BuyTicketRequest", "room_uid": "Track",
                            "onSuccess": DONE, "onError": FAILED})"),
     .confirm = [] { Named("Counter").Send("BuyTicket"); },
     .path = "/skyrush/records/user-record/buy-tiket",
     .sent = "room_uid=Track",
     .answer = R"({"data": {"is_have_tiket": 1}})",
     .screen = "Counter",
     .showsDone = HasRaisedDone,
     .raisesFailed = true,
     .lost = "-noanswer",
     .isTouched = true},
    {.name = "Start",
     .prepare = Counter(R"({"type": "UseTicketRequest", "room_uid": "Track",
                            "onSuccess": DONE, "onError": FAILED})"),
     .confirm = [] { Named("Counter").Send("UseTicket"); },
     .path = "/skyrush/records/user-record/start-race",
     .sent = "room_uid=Track",
     .answer = R"({"data": {"result": "success"}})",
     .screen = "Counter",
     .showsDone = HasRaisedDone,
     .raisesFailed = true,
     .lost = "-noanswer"},
    {.name = "HouseOnOwnLand",
     .prepare = Counter(R"({"type": "PlaceHousesApiRequest", "Id": 3, "Angle": 90,
                            "onSuccess": DONE, "onError": FAILED},
       {"type": "Button", "OnClick": [{"to": ".", "on": "PlaceHousesApiRequest", "call": "Send"}]})"),
     .confirm = PressCounter,
     .path = "/houses/place",
     .sent = "id=3&angle=90",
     .answer = R"({"id": 9})",
     .screen = "Counter",
     .showsDone = HasRaisedDone,
     .raisesFailed = true,
     .lost = "-perhapsplaced"},
    {.name = "Battery",
     .prepare = Counter(R"({"type": "BatteryActivatePostRequest", "BatteryId": 5,
                            "onSuccess": DONE, "onError": FAILED},
       {"type": "Button", "OnClick": [
         {"to": ".", "on": "BatteryActivatePostRequest", "call": "Send"}]})"),
     .confirm = PressCounter,
     .path = "/user/batteries/5/activate",
     .answer = kSuccess,
     .screen = "Counter",
     .showsDone = HasRaisedDone,
     .toast = "+done",
     .raisesFailed = true},
    {.name = "AllBatteries",
     .prepare = Counter(R"({"type": "BatteriesActivateAllPostRequest",
                            "onSuccess": DONE, "onError": FAILED},
       {"type": "Button", "OnClick": [
         {"to": ".", "on": "BatteriesActivateAllPostRequest", "call": "Send"}]})"),
     .confirm = PressCounter,
     .path = "/user/batteries/activate",
     .answer = kSuccess,
     .screen = "Counter",
     .showsDone = HasRaisedDone,
     .toast = "+done",
     .raisesFailed = true},
    {.name = "BoostersByForm",
     .prepare = Counter(R"({"type": "PostBoostersApiRequest", "booster_id": 1, "amount": "2",
                            "room_uid": "Track", "onSuccess": DONE, "onError": FAILED},
       {"type": "Button", "OnClick": [{"to": ".", "on": "PostBoostersApiRequest", "call": "Send"}]})"),
     .confirm = PressCounter,
     .path = "/skyrush/boosters/set",
     .sent = "booster_id=1&amount=2&room_uid=Track",
     .answer = R"({"data": {"amount": "2"}})",
     .screen = "Counter",
     .showsDone = HasRaisedDone,
     .toast = "+paymentsuccess",
     .raisesFailed = true},
    {.name = "Gift",
     .prepare = Counter(R"({"type": "NemraGetPresent", "IdNftGift": 5, "CanvasOk": "Thanks"})"),
     .confirm = [] { Named("Counter").Send("GetPresent"); },
     .path = "/nft/pruvella",
     .sent = R"({"id":5})",
     .answer = "{}",
     .screen = "Counter",
     .showsDone = [] { return IsSeen("Thanks"); },
     .toast = "+done"},
    {.name = "Coin",
     .prepare = Counter(R"({"type": "CoinCollect"}, {"type": "BaseCollectableCoins"},
       {"type": "PostZvnCoinsApiRequest", "room_uid": "Market"},
       {"type": "ZevZvnCoinsManager", "_collectableCoins": ".", "_postZvnCoinsLimitApiRequest": "."},
       {"type": "Button", "OnClick": [
         {"to": ".", "call": "SendPostAndCollectCoin", "withObject": "."}]})"),
     .confirm = PressCounter,
     .path = "/zvn-coins/collect?room_uid=Market",
     .answer = kSuccess,
     .showsDone =
         [] { return Named("Counter").Get<commerce::coins::CoinCollect>()->wasCollected(); },
     .lost = "-noanswer",
     .isTouched = true},
    {.name = "AmountOnTheMap",
     .prepare = Counter(R"({"type": "NFTBuyApiRequest", "Id": 7, "Source": "map"},
       {"type": "MapNftPaymentHandler", "nftBuyApiRequest": ".", "PurchaseStatusCheck": ".",
        "Amount": "3", "onPaymentUrlReceived": DONE, "onPaymentError": FAILED})"),
     .confirm = [] { Named("Counter").Send("RequestPayment"); },
     .path = "/nft/inventory",
     .sent = "id=7&driver=oton&amount=3&source=map",
     .answer = kOrder,
     .screen = "Counter",
     .showsDone = HasRaisedDone,
     .toast = "+paymentsuccess",
     .raisesFailed = true,
     .lost = kOrdered},
    {.name = "Product",
     .prepare = Counter(R"({"type": "NFTBuyApiRequest", "productsAmount": 2},
       {"type": "ProductPaymentHandler", "nftBuyRequest": ".", "purchaseStatusCheck": ".",
        "nftPaymentUI": ".", "onPaymentUrlReceived": DONE, "onPaymentError": FAILED,
        "onBuyResponseError": FAILED})"),
     .confirm =
         [] {
           // The product has to be chosen before the payment is asked for. Pay confirms several
           // times, so this is repeated too and must not let a second request out.
           Named("Counter").Send("SetProductId", {7});
           Named("Counter").Send("RequestPayment");
         },
     .path = "/products/buy",
     .sent = R"({"products":[{"id":7,"amount":2}],"driver":"nearpay","email":"ada@home.test"})",
     .answer = kOrder,
     .screen = "Counter",
     .showsDone = HasRaisedDone,
     .toast = "+paymentsuccess",
     .raisesFailed = true,
     .lost = kOrdered},
    {.name = "ProductWithoutAHandler",
     .prepare = Counter(R"({"type": "ProductBuyApiRequest", "Id": 7,
                            "onSuccess": DONE, "onError": FAILED},
       {"type": "Button", "OnClick": [{"to": ".", "on": "ProductBuyApiRequest", "call": "Send"}]})"),
     .confirm = PressCounter,
     .path = "/products/buy",
     .sent = "id=7&amount=1&driver=oton",
     .answer = kOrder,
     .screen = "Counter",
     .showsDone = HasRaisedDone,
     .raisesFailed = true,
     .lost = kOrdered},
    {.name = "WithoutAHandler",
     .prepare = Counter(R"({"type": "ZevBuyNFTRequest", "OnSuccess": DONE, "OnError": FAILED})"),
     .confirm = [] { Named("Counter").Send("Buy", {7}); },
     .path = "/nft/inventory",
     .sent = "id=7",
     .answer = R"({"data": {"catalog_nft_id": 7}})",
     .screen = "Counter",
     .showsDone = HasRaisedDone,
     .toast = "+paymentsuccess",
     .raisesFailed = true},
};

/// What the person does while the request is under way.
enum class Meanwhile { Waits, ClosesTheScreen, LeavesTheScene, SignsOut };

// The constructor builds what all ways share: a signed-in person, a Notifier that hears toasts,
// and answers for whatever the screens read. A test then runs many rounds in the same world, so
// each round has to clear up after the one before, which Prepare does.
struct PayingTest : session::SessionTest, testing::WithParamInterface<Way> {
  PayingTest() {
    // The functions in kWays take no arguments, so they reach the world through this pointer. It
    // is set anew for each test, before anything is built.
    theWorld = &world;
    engine::Screen::Set(1280, 720);
    engine::Assets::AddFolder(ASSETS);
    // The booking sends dates, which must not depend on where the test runs.
    engine::SetLocalTimeZone("UTC");
    RegisterAllTypes();
    engine::Types::Add<Witness>();
    Build(R"({"name": "Notifier", "components": [{"type": "Witness"},
      {"type": "MapNotifications", "OnNewNotification": [{"to": ".", "call": "SeeToast"}]},
      {"type": "ZevConfig"}, {"type": "ZevLoginNotify", "notifications": "."}]})");
    // Rounds leave the scene while a request is under way. The Witness and ZevConfig must outlast
    // that, or nobody would hear the outcome.
    Named("Notifier").KeepAcrossScenes();
    SignIn(42, "ada");

    // Whatever has no answer of its own gets an empty object, so that a screen's other requests
    // don't fail and add toasts.
    web.Answer("/**", "{}");
    for (const auto& [pattern, data] : std::initializer_list<std::pair<std::string, std::string>>{
             {"/user/balance", R"({"balance": {"balance": "5000"}})"},
             {"/user/balance/stacking", R"({"profit_accumulated": "12"})"},
             {"/user/batteries",
              R"({"data": {"factory": {"capacity": 9}, "balance": {"energy_produced": 9}}})"},
             {"/user/bsc", R"({"bsc_address": "0xada"})"},
             {"/2fa/check", "true"},
             {"/user/cart", R"([{"total_sale": 9, "parcels": [{"id": 1, "status_id": 1}]}])"},
             {"/user/orders/9", R"({"id": 9, "status_id": 3})"},
             {"/lootbox", R"([{"id": 6}])"},
             {"/lootbox/pool",
              R"([{"id": 2, "cost": 50, "loot_box_round": {"current_amount": 7}}])"},
             {"/spaces", R"([{"name": "", "room_rental_price": 100}])"}}) {
      // The answers are listed without their envelope: "true" for /2fa/check goes out as {"data":
      // true}.
      web.Answer("/api/v1" + pattern, R"({"data": )" + data + '}');
    }
  }

  static void Leave() {
    // Loads a scene in which nothing is built, so the screen of the round before is gone and with
    // it any Counter.
    Scenes::Load("Elsewhere", [] {});
    Wait();
  }
  static void SignIn(int id, const std::string& name) {
    ZevConfig::ZevAuthorizationToken = "token-of-" + name;
    ZevConfig::SetProfile({.user_id = id, .name = name, .email = name + "@home.test"});
  }
  /// That leads out of the scene, too.
  static void SignOut() {
    ZevConfig::Instance->ResetToken();
    Leave();
  }

  // For the coin, "/zvn-coins/collect?room_uid=Market" becomes "/api/v1/zvn-coins/collect".
  // Without a '?', find gives npos and substr keeps the whole path.
  std::string PathOfRequest() const { return "/api/v1" + way.path.substr(0, way.path.find('?')); }
  /// All up to the last click.
  void Prepare(const HttpResponse& answer) {
    Leave();
    // Set again for each round, since rounds let time pass and the booking's expected date is
    // fixed.
    engine::FrameClock::SetUtc(std::chrono::sys_days(std::chrono::December / 18 / 2026));
    // For POST alone, so that reading from the same path keeps the answer from the constructor.
    web.Answer("POST " + PathOfRequest(), answer);
    way.prepare();
    // Comes last, so that toasts from opening the screen don't count as the outcome.
    Witness::toasts = Witness::events = {};
  }

  /// With no answer, the request runs into its time limit.
  void Pay(const std::optional<HttpResponse>& answer, Meanwhile meanwhile) {
    // Without an answer a plain 200 is set all the same, but it is held back until the time limit
    // has passed.
    Prepare(answer.value_or(200));
    // Requests are counted over the whole test, which calls Pay many times, so the number before
    // this round is needed.
    const int before = Asked(way.path);
    const auto isOut = [&] { return Asked(way.path) > before; };

    web.paused = true;
    web.pausedAlone = PathOfRequest();  // what is looked at first may be seen
    way.confirm();
    // The second half of a double-click, in the same frame, before the request can have gone out.
    way.confirm();
    // Some ways ask for something else first, so the payment may take a few frames to go out. It
    // stops as soon as it has, because the next check looks at the latest request.
    for (int i = 0; i < 5 && !isOut(); ++i) world.Frames();
    ASSERT_TRUE(isOut());
    EXPECT_EQ(web.Requests().back().body, way.sent);
    // From here the pause is no longer for that path alone, so readings that follow are held back
    // as well.
    web.pausedAlone.clear();
    // Pressed again while the request is under way, which must not send another.
    way.confirm();
    // Taken after the screen has read its data for opening, so that a higher count later means it
    // was read again because of the outcome.
    readsBefore = Asked(way.readAgain);

    if (meanwhile == Meanwhile::ClosesTheScreen) Named(way.screen).SetActive(false);
    if (meanwhile == Meanwhile::LeavesTheScene) Leave();
    if (meanwhile == Meanwhile::SignsOut) {
      SignOut();
      // Somebody else is signed in before the answer comes, so it arrives under another token than
      // the one it was asked with.
      SignIn(43, "bob");
    }
    // Seven steps of ten seconds make 70 seconds while the web is still paused, enough for the
    // request to give up.
    if (!answer) world.Frames(7, 10);
    web.paused = false;
    world.Frames(3);
    // Left out where no answer came, and for touched ways, because there a further press may
    // rightly count as a new try.
    if (answer && meanwhile == Meanwhile::Waits && !way.isTouched)
      way.confirm();  // the second click of a double-click
    // Forty steps of a quarter second give ten seconds for what follows an answer, such as asking
    // after the order.
    world.Frames(40, 0.25);
    // Up to four presses were made by now, and one request has to be all that came of them.
    EXPECT_EQ(Asked(way.path), before + 1);
    // What isn't about the outcome: he presses again, or something else can't be read.
    for (const char* toast : {"-perhapsdonewait", "-underway", "+countedonce", "-notread"}) {
      std::erase(Witness::toasts, toast);
    }
  }

  std::vector<Meanwhile> AllHeMayDo() const {
    // Cart, CartInAnotherWay, House and Coin name no screen, so there is nothing to close. Signing
    // out is missing here because it has a test of its own.
    if (way.screen.empty()) return {Meanwhile::Waits, Meanwhile::LeavesTheScene};
    return {Meanwhile::Waits, Meanwhile::ClosesTheScreen, Meanwhile::LeavesTheScene};
  }

  /// Answers with the one toast that he has seen.
  std::string Fail(const std::optional<HttpResponse>& answer, Meanwhile meanwhile) {
    SCOPED_TRACE(answer ? std::to_string(answer->status) + ' ' + answer->body : "no answer");
    Pay(answer, meanwhile);
    if (meanwhile == Meanwhile::Waits && way.showsDone) {
      EXPECT_FALSE(way.showsDone());
    }
    // After the scene was left, the Counter with its listeners is gone, and the toast alone must
    // tell the outcome.
    if (meanwhile != Meanwhile::LeavesTheScene && way.raisesFailed) {
      EXPECT_THAT(Witness::events, ElementsAre("FAILED"));
    }
    // Exactly one: silence fails as much as telling it twice.
    EXPECT_THAT(Witness::toasts, ElementsAre(testing::StartsWith("-")));
    // The check above doesn't stop the test when it fails, so an empty list must not be indexed.
    return Witness::toasts.empty() ? "" : Witness::toasts[0];
  }

  const Way& way = GetParam();
  int readsBefore = 0;
};

TEST_P(PayingTest, GoesOutOnceAndItsOutcomeIsTold) {
  for (const auto meanwhile : AllHeMayDo()) {
    SCOPED_TRACE("meanwhile " + std::to_string(static_cast<int>(meanwhile)));
    Pay(way.answer, meanwhile);
    // While the person looks on, it is enough that the screen shows it. A toast is demanded where
    // the screen is gone or has no sign of its own.
    if (meanwhile == Meanwhile::Waits && way.showsDone) {
      EXPECT_TRUE(way.showsDone());
    } else if (!way.toast.empty()) {
      EXPECT_THAT(Witness::toasts, ElementsAre(way.toast));
    }
    // Arrives with an ordinary status; that it is a refusal stands in the body alone.
    const HttpResponse refusal = R"({"data": {"result": "error", "message": "no"}})";
    // A refusal has to be told as such, not with the general message for a broken server.
    EXPECT_NE(Fail(refusal, meanwhile), "-servererror");
    // The connection ends without a word, so nobody knows whether the payment was made. The toast
    // has to say that, not that it failed.
    EXPECT_EQ(Fail(HttpResponse::HangUp(), meanwhile), way.lost);
  }

  // Four forms of a clear no: success false inside data, success false beside a message, a 500
  // whose body names an error, and a 422 with no body. The 500 counts as a refusal here, whereas
  // the bare 504 below leaves the outcome open.
  for (const HttpResponse& refusal : {HttpResponse(R"({"data": {"success": false}})"),
                                      HttpResponse(R"({"success": false, "message": "no"})"),
                                      {500, R"({"data": {"result": "error"}})"},
                                      {422}}) {
    EXPECT_NE(Fail(refusal, Meanwhile::Waits), "-servererror");
  }
  for (const auto& lost : std::vector<std::optional<HttpResponse>>{
           504, "<html>Pay for the network first</html>", {}}) {
    EXPECT_EQ(Fail(lost, Meanwhile::Waits), way.lost);
    if (way.readAgain.empty()) continue;
    // After an unknown outcome the way must have read its data again, so that the screen shows
    // what really happened.
    EXPECT_GT(Asked(way.readAgain), readsBefore);
  }
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error),
              Not(Contains(testing::ContainsRegex("[Rr]outine|Missing|HTTP/1.1 4|: no$"))))
      << "a refusal is no error: he was told";
}

TEST_P(PayingTest, IsNothingToWhoeverSignsInNext) {
  // Done, refused, cut off and, with the empty optional, never answered.
  for (const auto& answer : std::vector<std::optional<HttpResponse>>{
           way.answer, R"({"data": {"result": "error"}})", HttpResponse::HangUp(), {}}) {
    SCOPED_TRACE(answer ? std::to_string(answer->status) + ' ' + answer->body : "no answer");
    Pay(answer, Meanwhile::SignsOut);
    // Pay has signed in bob by now. Neither a toast nor an event about ada's payment may reach
    // him.
    EXPECT_THAT(Witness::toasts, IsEmpty());
    EXPECT_THAT(Witness::events, IsEmpty());
    SignOut();
    SignIn(42, "ada");
    Wait();
    const bool isDone = answer && answer->body == way.answer;
    // Two kinds of way have nothing to tell her on her return: touched ones, and those that were
    // done but have no toast for success.
    if (way.isTouched || (isDone && way.toast.empty())) continue;
    // One toast, whichever it is; the other test checks the words.
    EXPECT_THAT(Witness::toasts, ElementsAre(testing::_)) << "she hears of it when she is back";
  }
  // A request that was left open earlier must not keep her from paying now.
  Pay(way.answer, Meanwhile::Waits);
  EXPECT_TRUE(!way.showsDone || way.showsDone()) << "she can pay again";
}

TEST_P(PayingTest, GoesOutAtTheSecondPressIfAnotherProgramHasLeftOneWithoutAnswer) {
  // For touched ways a second touch counts as a new try anyway, so there is no warning to look
  // for.
  if (way.isTouched) return;
  Prepare(way.answer);
  web.paused = true;
  web.pausedAlone = "/api/v1" + way.path;
  way.confirm();
  world.Frames(5);
  // The request is out and held back, so it has no answer when its keeper is destroyed.
  ASSERT_EQ(Asked(way.path), 1);
  engine::DestroyNow(&Named("Lasting requests"));  // as the end of the program would
  web.paused = false;

  Prepare(way.answer);
  way.confirm();
  world.Frames(5);
  // Still the one from before: the first press sends nothing and warns with "-unheard" that an
  // earlier request was never answered.
  EXPECT_EQ(Asked(way.path), 1);
  EXPECT_THAT(Witness::toasts, ElementsAre("-unheard"));
  world.Seconds(1);  // or it would be a double-click
  way.confirm();
  world.Seconds(2);
  // The second press, a second later, is taken as meant, and now the request goes out.
  EXPECT_EQ(Asked(way.path), 2);
  EXPECT_TRUE(!way.showsDone || way.showsDone());
}

// Found by GoogleTest through the namespace of Way, so it has to stay in the same one.
// PrintToStringParamName makes the test's name from it, "TopUp" for the first row.
void PrintTo(const Way& way, std::ostream* out) {
  *out << way.name;
}

INSTANTIATE_TEST_SUITE_P(Ways, PayingTest, testing::ValuesIn(kWays),
                         testing::PrintToStringParamName());

}  // namespace
}  // namespace zevrin::app::paying
