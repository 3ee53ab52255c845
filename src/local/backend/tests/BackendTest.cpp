/*
 * Runs a backend on a file and asks it over HTTP what a client or a browser would ask, then checks
 * the answers, the status codes and at times the stored file. The requests go through the
 * fixture's helpers, which use its current address, token and language, so a test changes person
 * or backend by assigning to those. What no request can bring about, such as time that has passed,
 * is written into the data with Change. Steps within a test build on the state that earlier ones
 * left, so their order matters. ShopTest and RentTest start with Ada registered and add helpers
 * for plots and for rented hours.
 */
#include "local/backend/tests/BackendTest.h"

#include "engine/platform/Files.h"
#include "engine/platform/Locales.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Encoding.h"
#include "engine/text/Passwords.h"
#include "local/backend/Paths.h"

namespace zevrin::local {
namespace {

using engine::Json;
using engine::WebForm;
using testing::HasSubstr;
using testing::Not;

TEST_F(BackendTest, RemembersWhatItWasTold) {
  Register("ada@home.test");
  Data("PATCH", "/profile", {{"name", "Ada"}});
  Data("POST", "/profile/language", {{"language", "de"}});
  // Neither the password that Register uses nor the token may be readable in the file. Ada still
  // signs in after the restart below, so the file must hold enough to check her token without
  // holding the token itself.
  EXPECT_THAT(engine::ReadFile(file), Not(HasSubstr("secret")));
  EXPECT_THAT(engine::ReadFile(file), Not(HasSubstr(token)));

  // The new backend starts from the same file, so the name and the language can only come from
  // there. The address has to be fetched again, or the requests would go on to the one that is
  // gone.
  backend.reset();
  backend.emplace(file);
  address = backend->Address();
  EXPECT_EQ(Data("GET", "/profile")["name"], Json("Ada"));
  EXPECT_EQ(Data("GET", "/profile/language"), Json("de"));
}

TEST_F(BackendTest, SpeaksTheLanguageOfWhoeverAsks) {
  Register("ada@home.test");
  Data("POST", "/nft/inventoryZvn", {{"id", "2"}});
  // Collects four texts in one language: the only expense (the thing just bought), the last
  // transaction, the first magic point and the first house. ElementsAre also fixes their number,
  // so a second expense would fail here.
  const auto texts = [this](const std::string& spoken) {
    language = spoken;
    std::vector<std::string> all;
    const auto balance = Data("GET", "/user/balance");
    for (const auto& expense : balance["expenses"].Items()) {
      all.push_back(expense["name"].Text());
    }
    const auto transactions =
        engine::ParseJson(Ask("GET", "/user/transactions").Body())["data"].Items();
    all.push_back(transactions.back()["description"].Text());
    all.push_back(Data("GET", "/maps/magic-points").Items().front()["name"].Text());
    all.push_back(Data("GET", "/houses/list").Items().front()["name"].Text());
    return all;
  };
  using testing::ElementsAre;
  const auto english = ElementsAre("Above the city", "Welcome gift", "Lighthouse", "Cottage");
  EXPECT_THAT(texts("en"), english);
  EXPECT_THAT(texts("de"),
              ElementsAre("Über der Stadt", "Willkommensgeschenk", "Leuchtturm", "Cottage"))
      << "the last is the name of a model";
  EXPECT_THAT(texts("ru"), ElementsAre("Над городом", "Приветственный подарок", "Маяк", "Cottage"));
  // A language that the program doesn't know is no error but falls back to English.
  EXPECT_THAT(texts("xx"), english);

  // The program learns another language.
  const_cast<std::vector<engine::Locale>&>(engine::Locales::All()).push_back({"fr", "French"});
  // French is now known but has no words, so the texts stay English. That the profile takes "fr"
  // shows that the list of languages is looked up when asked.
  EXPECT_THAT(texts("fr"), english) << "until somebody has translated it";
  Data("POST", "/profile/language", {{"language", "fr"}});
  EXPECT_EQ(Data("GET", "/profile/language"), Json("fr"));
}

TEST_F(BackendTest, PagesSpeakTheLanguageOfTheirAddressElseOfTheBrowser) {
  Register("ada@home.test");
  // Takes a path or a whole address, because the payment_url of an order is already complete. No
  // token is sent, so these pages must open without signing in. The default browser asks for
  // French, which has no words here, and so gets English.
  const auto page = [this](const std::string& path, const char* browser = "fr-FR,fr;q=0.9") {
    engine::WebRequest request("GET", path.starts_with("http") ? path : address + path);
    request.SetHeader("Accept-Language", browser);
    request.Send();
    request.Await();
    return request.Body();
  };
  EXPECT_THAT(page("/terms?lang=de"), HasSubstr("Verkaufsbedingungen"));
  // The lang parameter wins over the browser's language.
  EXPECT_THAT(page("/privacy?lang=es", "de"), HasSubstr("Política de privacidad"));
  EXPECT_THAT(page("/batteries", "ru-RU,ru;q=0.9"), HasSubstr("Батарея"));
  // The "en" within the path doesn't choose the language: without a lang parameter, the German
  // browser decides.
  EXPECT_THAT(page("/en/try-demo?room=Rooftop_ab12", "de"), HasSubstr("„Treffen“"));
  EXPECT_THAT(page("/terms"), HasSubstr("Terms of sale"));

  const WebForm form{{"amount", "200"}, {"driver", "card"}};
  const auto order = Data("POST", "/user/balance/top-up", form)["payment_url"].Text();
  EXPECT_THAT(page(order + "?lang=tr"), testing::AllOf(HasSubstr("200 ZVN"), HasSubstr("Öde")));
}

TEST_F(BackendTest, TheMarketGivesNothingTwiceOrOnCredit) {
  Register("ada@home.test");
  // Gives the message of the answer. A purchase that goes through has none, which reads as an
  // empty text, so "" stands for success below.
  const auto refusal = [this](const std::string& path, const WebForm& form) {
    return Data("POST", path, form)["message"].Text();
  };
  EXPECT_EQ(refusal("/nft/inventoryZvn", {{"id", "1"}}), "");
  EXPECT_EQ(refusal("/nft/inventoryZvn", {{"id", "1"}}), "already owned");
  EXPECT_EQ(refusal("/lootbox/buy/1", {{"amount", "2"}}), "");
  // Two billion still fits into a 32-bit int, but its product with a price might not. The refusal
  // has to name the stock, not the balance.
  EXPECT_EQ(refusal("/lootbox/buy/1", {{"amount", "2000000000"}}), "not enough lootboxes to buy");
  EXPECT_THAT(Ask("POST", "/lootbox/buy/1", {{"amount", "-1"}}).Error(), HasSubstr("422"));
  // Opening the same box again gives the same id and must not add another thing, which the size of
  // the inventory confirms.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Data("POST", "/lootbox/open/2")["id"], Json(1));
  const auto things = Data("GET", "/nft/inventory").Items();
  ASSERT_EQ(things.size(), 2u);
  EXPECT_EQ(things[1]["catalog_nft"]["name"], Json("Flower #1"));

  // Starts from zero so that the balance shows just what collecting brings: 25 tries leave 20, so
  // it stops paying at some point. Those 20 are then too little for a box, which makes the next
  // refusals about money and not about stock.
  backend->Change([](BackendData& data) { data.people.back().balance = 0; });
  for (int i = 0; i < 25; ++i) Ask("POST", "/zvn-coins/collect");
  EXPECT_EQ(Data("GET", "/user/balance")["balance"]["balance"], Json("20.000000"));
  EXPECT_EQ(refusal("/lootbox/buy/1", {{"amount", "1"}}), "not enough ZVN to buy");
  EXPECT_EQ(Ask("POST", "/nft/inventoryZvn", {{"id", "2"}}).Status(), 400);

  Register("bob@home.test");
  // The box is Ada's. For Bob it doesn't exist, hence 404.
  EXPECT_THAT(Ask("POST", "/lootbox/open/1").Error(), HasSubstr("404"));
}

TEST_F(BackendTest, PaysEachCoinOnceThatIsFoundOnce) {
  Register("ada@home.test");
  // Reports the coins found at a place, one bit for each, and gets back how many of them are new.
  const auto tell = [&](const char* place, const char* mask) {
    return Data("POST", "/onboard-coin/set/", {{"place", place}, {"bitmask", mask}});
  };
  const auto found = [&] { return Data("GET", "/onboard-coin/?place=Hall"); };
  EXPECT_EQ(found(), Json(""));
  // 5 is 101 in binary, two coins. 7 is 111 and adds only the middle one, so it pays 1. 4 is 100,
  // known already, and pays 0. Reports are joined and not replaced, so the place ends at 7
  // although 4 came last. Park counts its own bits, so its first coin pays although Hall has the
  // same bit.
  EXPECT_EQ(tell("Hall", "5"), Json(2));
  EXPECT_EQ(tell("Hall", "7"), Json(1));
  EXPECT_EQ(tell("Hall", "4"), Json(0)) << "an older report";
  EXPECT_EQ(tell("Park", "1"), Json(1));
  EXPECT_EQ(found(), Json("7"));
}

TEST_F(BackendTest, SharesItsFileWithOthers) {
  // A second backend on the same file, while the first one still runs. Each has to notice what the
  // other has written instead of trusting what it read before.
  const Backend other(file);
  const auto own = backend->Address();
  Register("ada@home.test");
  address = other.Address();
  EXPECT_EQ(Data("GET", "/profile")["email"], Json("ada@home.test"));
  Register("bob@home.test");
  address = own;
  EXPECT_EQ(Data("GET", "/profile")["email"], Json("bob@home.test"));
  // Bob was added by the other backend. Had it written from an old copy of the data, Ada would be
  // lost now.
  EXPECT_EQ(Data("POST", "/auth/exists", {{"email", "ada@home.test"}, {"driver", "password"}}),
            Json(true));
}

TEST_F(BackendTest, RefusesWrongInput) {
  Register("ada@home.test");
  const struct {
    const char* path;
    WebForm form;
    int status;
  } cases[] = {
      {"/auth/login", {}, 422},
      {"/auth/login", {{"driver", "pigeon"}}, 422},
      {"/auth/login", {{"driver", "password"}, {"email", "ada@home.test"}}, 422},
      {"/auth/login", {{"driver", "password"}, {"email", "bob@home.test"}, {"password", "x"}}, 401},
      {"/auth/login", {{"driver", "google_2fa"}, {"token", token}, {"code", "1"}}, 401},
      {"/auth/register", {{"email", "ADA@home.test"}, {"password", "x"}}, 400},
      {"/auth/register", {{"email", "nobody"}, {"password", "x"}}, 422},
      {"/profile/language", {{"language", "fr"}}, 422},
      {"/referral/register", {{"ref", "1"}}, 404},
      {"/vr/get-token/", {{"verification_code", "123"}}, 401},
  };
  for (const auto& [path, form, status] : cases) {
    EXPECT_EQ(Ask("POST", path, form).Status(), status) << path << ' ' << form.Encode().body;
  }
  // Comes last, since it gives up Ada's token, which the cases above are sent with.
  token = "somebody else's";
  EXPECT_EQ(Ask("GET", "/profile").Status(), 401);
}

TEST_F(BackendTest, KeepsAPictureOfEachPerson) {
  Register("ada@home.test");
  // 100,004 octets, nearly all of them 0xFF, which never occurs in UTF-8. Any step that treated
  // the upload as text would damage it.
  const std::string picture = "\x89PNG" + std::string(100'000, '\xFF');
  const auto send = [&](const std::string& octets) {
    WebForm form;
    // The name and the type are the same for whatever is sent, so only the octets themselves can
    // tell the backend that the script below is no picture.
    form.AddFile("avatar", octets, "avatar.png", "application/octet-stream");
    return Ask("POST", "/profile/avatar", form).Status();
  };
  const auto fetch = [&](const Json& place) {
    engine::WebRequest request("GET", place.Text());
    request.Send();
    request.Await();
    return request.Body();
  };
  EXPECT_EQ(send(picture), 200);
  const Json first = Data("GET", "/profile")["avatar"];
  EXPECT_EQ(fetch(first), picture);
  EXPECT_EQ(send("#!/bin/sh"), 422);
  EXPECT_EQ(send(std::string(9 << 20, 'x')), 422);
  // A refused upload leaves the earlier picture in place.
  EXPECT_EQ(Data("GET", "/profile")["avatar"], first);
  EXPECT_EQ(send(picture + "2"), 200);
  EXPECT_EQ(fetch(Data("GET", "/profile")["avatar"]), picture + "2");
  // A new picture must not be hidden behind the old one: the earlier address no longer gives the
  // earlier octets.
  EXPECT_NE(fetch(first), picture);
  // An empty avatar removes the picture.
  EXPECT_EQ(Ask("POST", "/profile/avatar", {{"avatar", ""}}).Status(), 200);
  EXPECT_EQ(Data("GET", "/profile")["avatar"], Json(""));
}

TEST_F(BackendTest, KeepsAvatarsAsTheyWereSent) {
  Register("ada@home.test");
  EXPECT_TRUE(Data("GET", "/avatar/state/get")["data_state"].IsNull());
  // 7 is valid JSON but no object, and %7B is a lone "{", which is no JSON at all. Both are
  // refused. The next one decodes to {"Body":1} and comes back as an object, not as a text that
  // holds one.
  EXPECT_EQ(Ask("POST", "/avatar/state/set?data_state=7").Status(), 422);
  EXPECT_EQ(Ask("POST", "/avatar/state/set?data_state=%7B").Status(), 422);
  Ask("POST", "/avatar/state/set?data_state=%7B%22Body%22%3A1%7D");
  EXPECT_EQ(Data("GET", "/avatar/state/get")["data_state"]["Body"], Json(1));
  EXPECT_EQ(Data("GET", "/backpack-common?email=ada%40home.test")[0]["catalog_id"],
            Data("GET", "/catalog")[0]["id"]);
}

TEST_F(BackendTest, KeepsWhatSomebodyWears) {
  Register("ada@home.test");
  // An empty array is valid JSON too, but a look has to be an object.
  EXPECT_EQ(Ask("POST", "/avatar/look", {{"look", "[]"}}).Status(), 422);
  Ask("POST", "/avatar/look", {{"look", R"({"Hat": 2})"}});
  EXPECT_EQ(Data("GET", "/avatar/look")["look"]["Hat"], Json(2));
}

TEST_F(BackendTest, ShowsPlotsOfAllDistricts) {
  // Asked before anybody has registered, hence 401.
  EXPECT_EQ(Ask("GET", "/maps/districts").Status(), 401);
  Register("ada@home.test");
  const auto districts = Data("GET", "/maps/districts");
  EXPECT_GT(districts.Items().size(), Data("GET", "/maps/districts/hidden").Items().size());
  for (const auto& district : districts.Items()) {
    const auto plots = Data("GET", "/maps/districts/" + district["uid"].Text() + "/parcels");
    // The count in the list of districts has to agree with the plots that are really handed out.
    EXPECT_EQ(Json(plots.Items().size()), district["lands_count"]);
  }
  EXPECT_EQ(Ask("GET", "/maps/districts/REGION-99/parcels").Status(), 404);
}

TEST_F(BackendTest, AHeadsetSignsInOnceWithACode) {
  Register("ada@home.test");
  const auto code = Data("POST", "/vr/generate-code")["verification_code"].Text();
  // From here on the token is the headset's, so the profile below proves that the code led to
  // Ada's account. Having worked once, the code is used up and gives 401.
  token = Data("POST", "/vr/get-token/", {{"verification_code", code}})["token"].Text();
  EXPECT_EQ(Data("GET", "/profile")["email"], Json("ada@home.test"));
  EXPECT_EQ(Ask("POST", "/vr/get-token/", {{"verification_code", code}}).Status(), 401);
}

TEST_F(BackendTest, KnowsWhoMeetsWhen) {
  Register("ada@home.test");
  // Puts the meetup straight into the data, which allows a known name, end and password. The
  // password is stored as a hash, as the backend compares it that way.
  backend->Change([](BackendData& data) {
    data.meetups = {{.id = 7,
                     .name = "Rooftop_ab12",
                     .event_end = "2030-01-01 10:00:00",
                     .password = engine::HashPassword("tea"),
                     .participants = {{data.people[0].profile.user_id, "event administrator"}}}};
  });
  EXPECT_EQ(Data("GET", "/events/byname/Rooftop_ab12")["event_end"], Json("2030-01-01 10:00:00"));
  // The same space with another ending is another meetup: the whole name has to match.
  EXPECT_EQ(Ask("GET", "/events/byname/Rooftop_x").Status(), 404);
  EXPECT_EQ(Data("POST", "/events/Rooftop_ab12/password", {{"password", "tea"}}), Json(true));
  EXPECT_EQ(Data("POST", "/events/Rooftop_ab12/password", {{"password", "milk"}}), Json(false));
  const auto rights = [&] {
    return Data("POST", "/events/checkParticipant", {{"name", "Rooftop_ab12"}})["rights"];
  };
  EXPECT_EQ(rights(), Json("event administrator"));
  Register("bob@home.test");
  // Bob takes no part, so his rights are an empty text and not an error.
  EXPECT_EQ(rights(), Json(""));
}

TEST_F(BackendTest, MakesMeetupsOnTheSpotThatTakeNobodysSpace) {
  // Nobody has registered yet, so a meetup on the spot needs no account. It has no password
  // either: the request without one below is answered with true.
  const auto name =
      Data("POST", "/events/createTimedEvent", {{"prefix", "Rooftop"}})["name"].Text();
  EXPECT_THAT(name, testing::StartsWith("Rooftop_"));
  // The underscore parts the space from the rest of the name, so a prefix may not contain one.
  EXPECT_EQ(Ask("POST", "/events/createTimedEvent", {{"prefix", "Roof_top"}}).Status(), 422);
  Register("ada@home.test");
  EXPECT_EQ(Data("POST", "/events/" + name + "/password"), Json(true));
  EXPECT_EQ(Data("GET", "/events/mine").Items().size(), 0);
  // Adding the meetup a second time must not list it twice. Whoever adds it becomes its
  // administrator, as nobody had been when it was made.
  for (const auto* form : {"first", "again"}) {
    SCOPED_TRACE(form);
    Data("POST", "/events/mine", {{"name", name}});
    EXPECT_EQ(Data("GET", "/events/mine").Items().size(), 1);
  }
  EXPECT_EQ(Data("POST", "/events/checkParticipant", {{"name", name}})["rights"],
            Json("event administrator"));
  backend->OfferSpaces([] {
    return engine::ParseJson(R"([{"engine_name": "Rooftop", "room_rental_price": 120}])");
  });
  // Looks at the raw answer: no entry of the calendar may be taken, although a meetup in this
  // space is going on.
  EXPECT_THAT(Ask("GET", "/events/calendar?prefix=Rooftop").Body(),
              Not(HasSubstr(R"("is_free":false)")));

  // Its end is moved into the past. Once another meetup has been made, the old one can no longer
  // be found.
  backend->Change([](BackendData& data) { data.meetups[0].event_end = "2020-01-01 10:00:00"; });
  Data("POST", "/events/createTimedEvent", {{"prefix", "Track"}});
  EXPECT_EQ(Ask("GET", "/events/byname/" + name).Status(), 404);
}

// Has Ada signed in and knows the ids of the plots in REGION-1 that were free at the start. That
// list isn't updated when plots are sold, so tests ask StatusOf, which fetches the plots anew and
// gives 0 for an id that isn't among them.
struct ShopTest : BackendTest {
  ShopTest() {
    Register("ada@home.test");
    const auto plots = Data("GET", "/maps/districts/REGION-1/parcels");
    for (const auto& plot : plots.Items()) {
      if (plot["status_id"].Text() == "1") free.push_back(plot["id"].Text());
    }
  }
  void Choose(const std::string& plot) { Data("POST", "/user/cart", {{"parcel_id", plot}}); }
  Json Buy(const std::string& driver) {
    return Data("POST", "/user/cart/buy", {{"driver", driver}});
  }
  int StatusOf(const std::string& id) {
    const auto plots = Data("GET", "/maps/districts/REGION-1/parcels");
    for (const auto& plot : plots.Items()) {
      if (plot["id"].Text() == id) return std::stoi(plot["status_id"].Text());
    }
    return 0;
  }
  std::string Balance() { return Data("GET", "/user/balance")["balance"]["balance"].Text(); }

  std::vector<std::string> free;
};

TEST_F(ShopTest, SellsWhatLiesInTheCartOnce) {
  Choose(free[0]);
  // Choosing a plot twice puts it into the cart once: after free[1] has been taken out, a single
  // plot is left.
  Choose(free[0]);
  Choose(free[1]);
  const auto cart = Data("DELETE", "/user/cart?parcel_id=" + free[1]);
  ASSERT_EQ(cart[0]["parcels"].Items().size(), 1u);
  EXPECT_EQ(Ask("POST", "/user/cart", {{"parcel_id", "5"}}).Status(), 409);

  const auto order = Buy("balance");
  EXPECT_EQ(order["amount"], cart[0]["total_sale"]);
  // The first purchase has emptied the cart, so there is nothing to buy a second time.
  EXPECT_EQ(Buy("balance")["result"], Json("error"));
  EXPECT_EQ(StatusOf(free[0]), City::kBooked);
  // The price is taken from the 5000 at once: an amount of 1200 would leave "3800.000000". The
  // plot is only booked so far. It counts as paid, and the order gets status 3, when the order's
  // time of payment is set to now.
  EXPECT_EQ(Balance(), std::to_string(5000 - std::stoi(order["amount"].Text())) + ".000000");
  backend->Change([](BackendData& data) { data.orders[0].paid = Now(); });
  EXPECT_EQ(Data("GET", "/user/orders/1")["status_id"], Json(3));
  EXPECT_EQ(StatusOf(free[0]), City::kPaid);

  Register("bob@home.test");
  // Somebody else's order is answered like one that doesn't exist.
  EXPECT_EQ(Ask("GET", "/user/orders/1").Status(), 404);
}

TEST_F(ShopTest, SellsAPlotToTheFirstWhoPays) {
  Choose(free[0]);
  Choose(free[1]);
  const auto ada = token;
  Register("bob@home.test");
  // The plot is in Ada's cart too, since a cart reserves nothing. Only an order does.
  Choose(free[0]);
  // With 5 ZVN the purchase fails and must take nothing. The same cart can then still be bought by
  // another way of payment, which books the plot before any money has come.
  backend->Change([](BackendData& data) { data.people[1].balance = 5; });
  EXPECT_EQ(Ask("POST", "/user/cart/buy", {{"driver", "balance"}}).Status(), 400);
  EXPECT_EQ(Balance(), "5.000000");
  const auto order = Buy("nearpay");

  token = ada;
  EXPECT_EQ(Ask("POST", "/user/cart/buy", {{"driver", "balance"}}).Status(), 409);
  // The plot that Bob has booked drops out of Ada's cart, while the other stays, so she can go on
  // with what is left.
  EXPECT_EQ(Data("GET", "/user/cart")[0]["parcels"].Items().size(), 1u);
  // Makes Bob's order very old. An order that isn't paid in time gives its plot back, and paying
  // afterwards must not take it again.
  backend->Change([](BackendData& data) { data.orders[0].created = 0; });
  EXPECT_EQ(StatusOf(free[0]), City::kFree);
  engine::WebRequest payment("POST", order["payment_url"].Text());
  payment.Send();
  payment.Await();
  EXPECT_THAT(payment.Body(), HasSubstr("expired"));
  EXPECT_EQ(StatusOf(free[0]), City::kFree);
}

TEST_F(ShopTest, FillsUpTheBalanceOnlyWhenAsked) {
  // Opening the page with GET shows the offer of 1000 ZVN but leaves the balance at 5000. Only
  // POST adds them. The order matters, as the second balance builds on the first.
  for (const auto& [method, balance] : {std::pair("GET", "5000.000000"), {"POST", "6000.000000"}}) {
    engine::WebRequest visit(method, address + "/profile/balance/buy");
    visit.Send();
    visit.Await();
    EXPECT_THAT(visit.Body(), HasSubstr("1000 ZVN"));
    EXPECT_EQ(Balance(), balance);
  }
}

TEST_F(BackendTest, KnowsHowFastSomebodyIs) {
  Register("ada@home.test");
  const std::string office = "/skyrush/records/user-record";
  const WebForm track = {{"room_uid", "Track"}};
  // The best and the last result of the first record in the list, or "0 0" before any race.
  const auto results = [&] {
    const auto record = Data("GET", office)[0];
    return record["best_result"].Text() + ' ' + record["last_result"].Text();
  };
  EXPECT_EQ(results(), "0 0");
  EXPECT_EQ(Data("POST", office + "/start-race", track)["result"], Json("error"));
  EXPECT_EQ(Data("POST", office + "/buy-tiket", track)["is_have_tiket"], Json(1));
  EXPECT_EQ(Data("POST", office + "/buy-tiket", track)["message"], Json("Already have a tiket"));
  // A start uses up the ticket, so the next one fails until another is bought.
  EXPECT_EQ(Data("POST", office + "/start-race", track)["result"], Json("success"));
  EXPECT_EQ(Data("POST", office + "/start-race", track)["result"], Json("error"));
  for (const auto* result : {"2000", "1000", "3000"}) {
    Ask("POST", office + "/set", {{"room_uid", "Track"}, {"result", result}});
  }
  // Less is better: of 2000, 1000 and 3000 the best is 1000, and the last is 3000.
  EXPECT_EQ(results(), "1000 3000");
  Ask("POST", office + "/set", {{"room_uid", "Hill"}, {"result", "4000"}});
  // Each track has its own record. Hill's is now first in the list, and Track's 1000 doesn't count
  // for it.
  EXPECT_EQ(results(), "4000 4000");
  EXPECT_EQ(Ask("POST", office + "/set", {{"room_uid", "Hill"}, {"result", "-1"}}).Status(), 422);
}

TEST_F(BackendTest, TheFastestOfAPeriodGetItsFund) {
  const std::string history = "/skyrush/records/history";
  const auto run = [&](const char* result) {
    Ask("POST", "/skyrush/records/user-record/set", {{"room_uid", "Track"}, {"result", result}});
  };
  // Looks up the current period each time, so after one has ended this asks for the winners of the
  // next.
  const auto winners = [&] {
    const auto period = Data("GET", history + "/current?room_uid=Track")["id"].Text();
    return Data("GET", history + "/winners/" + period + "?limit=10");
  };
  Register("ada@home.test");
  EXPECT_EQ(WriteJson(winners()), "[]");
  run("3000");
  Register("ben@home.test");
  run("2000");
  // A slower run doesn't spoil Ben's 2000, which stays ahead of Ada's 3000.
  run("4000");
  EXPECT_EQ(winners()[0]["best_result"].Text(), "2000");
  EXPECT_EQ(winners()[1]["best_result"].Text(), "3000");

  // Ends the period. Two requests follow, so a fund paid out again by the second would show in
  // Ben's balance, which has to be 5500 for a single payment. The new period has no results yet.
  backend->Change([](BackendData& data) { data.racePeriods.at(0).end = 0; });
  for (int i = 0; i < 2; ++i) {
    Ask("POST", "/skyrush/records/user-record/buy-tiket", {{"room_uid", "Track"}});
  }
  EXPECT_EQ(WriteJson(winners()), "[]");
  backend->Change([](BackendData& data) { EXPECT_EQ(data.people.back().balance, 5500) << "once"; });
}

TEST_F(BackendTest, SellsBoostersAndCountsTheirUses) {
  Register("ada@home.test");
  const std::string boosters = "/skyrush/boosters";
  const auto buy = [&](const char* amount) {
    return Ask("POST", boosters + "/set", {{"booster_id", "1"}, {"amount", amount}}).Status();
  };
  // 25 ZVN pay for two boosters but not for a third, so the last purchase is refused.
  backend->Change([](BackendData& data) { data.people.back().balance = 25; });
  EXPECT_EQ(Ask("POST", boosters + "/use", {{"type_id", "1"}}).Status(), 400);
  EXPECT_EQ(buy("-1"), 422);
  EXPECT_EQ(buy("2"), 200);
  EXPECT_EQ(buy("1"), 400);
  // One use leaves 9, so the two bought were good for 10. Asking by type afterwards uses up
  // nothing.
  EXPECT_EQ(Data("POST", boosters + "/use", {{"type_id", "1"}}).Text(), "9");
  EXPECT_EQ(Data("GET", boosters + "/by-type?type_id=1").Text(), "9");
}

// Offers three spaces, of which Gallery has no price and so can't be rented. Times are given in
// minutes from a full hour that is fixed when the test begins, so they keep their meaning even if
// the clock passes that hour.
struct RentTest : BackendTest {
  RentTest() {
    backend->OfferSpaces([] {
      return engine::ParseJson(R"([{"id": 1, "engine_name": "Gallery"},
                                   {"id": 2, "engine_name": "Rooftop", "room_rental_price": 120},
                                   {"id": 3, "engine_name": "Track", "room_rental_price": 80}])");
    });
    Register("ada@home.test");
  }
  /// In minutes from the next full hour on.
  std::string At(int minutes, const char* form = "yyyy-MM-dd HH:mm") const {
    return FormatDate(next + std::chrono::minutes(minutes), form);
  }
  // Sends JSON by a request of its own, as the dates are a list. The hours are paid from the
  // balance, and the result is the status.
  int Book(const std::vector<std::string>& dates, const char* space = "Rooftop") {
    engine::WebRequest request("POST", address + "/api/v1/events/book");
    request.SetHeader("Authorization", "Bearer " + token);
    Json body;
    body.Set("dates", engine::ToJson(dates));
    body.Set("prefix", space);
    body.Set("payment_method", "balance");
    request.SetBody(WriteJson(body), "application/json");
    request.Send();
    request.Await();
    return static_cast<int>(request.Status());
  }
  /// What is taken, in minutes from the next full hour on; own times with a star.
  std::string Taken() {
    std::string all;
    const auto calendar = Data("GET", "/events/calendar?prefix=Rooftop");
    for (const auto& entry : calendar.Items()) {
      if (entry["is_free"] == Json(true)) continue;
      // A booking shows up by its start and by its last minute: an hour from 90 on reads "90* 149*
      // ". The end itself, 150, stays free for the next one.
      const auto time = *engine::ParseDate(entry["time"].Text(), kForm);
      all += std::to_string((time - next) / std::chrono::minutes(1));
      all += entry["is_mine"] == Json(true) ? "* " : " ";
    }
    return all;
  }

  static constexpr auto kForm = "yyyy-MM-dd HH:mm:ss";
  // Must be declared before next, which is computed from it. At 14:25 next is 15:00, and at 23:10
  // it is 24 hours after the day's beginning, that is midnight.
  const engine::DateTime now{std::chrono::system_clock::now()};
  const engine::DateTime next = now.Date() + std::chrono::hours(now.Split().hour + 1);
};

TEST_F(RentTest, RentsFreeHoursForTheBalance) {
  backend->Change([](BackendData& data) { data.people[0].balance = 250; });
  // Rooftop comes first although Gallery was offered before it: a space without a price isn't
  // listed.
  EXPECT_EQ(Data("GET", "/spaces")[0]["room_rental_price"], Json(120));
  EXPECT_EQ(Data("GET", "/events/calendar?prefix=Rooftop")[0]["time"], Json(At(0, kForm)));
  // Three hours cost 360, more than the 250 there are. The two after them would cost 240, which is
  // enough, but they overlap, hence 409 and not 400.
  EXPECT_EQ(Book({At(0), At(60), At(120)}), 400);
  EXPECT_EQ(Book({At(0), At(30)}), 409);
  EXPECT_EQ(Taken(), "") << "all or nothing";
  EXPECT_EQ(Book({At(90)}), 200);
  EXPECT_EQ(Taken(), "90* 149* ");
  // 250 less one hour at 120. The refused bookings have cost nothing.
  backend->Change([](BackendData& data) { EXPECT_EQ(data.people[0].balance, 130); });

  Register("bob@home.test");
  EXPECT_EQ(Taken(), "90 149 ");
  // Ada has the space from 90 to 150, so an hour from 120 on would run into hers. The same hour in
  // Track is no conflict.
  EXPECT_EQ(Book({At(120)}), 409);
  EXPECT_EQ(Book({At(120)}, "Gallery"), 404);
  EXPECT_EQ(Book({At(120)}, "Track"), 200);
  EXPECT_EQ(Book({At(-120)}), 422);
  EXPECT_EQ(Book({"soon"}), 422);
  EXPECT_EQ(Book({At(0)}, "Moon"), 404);

  // Replaces the meetups with one that lasts three hours. It is listed at each hour that it covers
  // and at its last minute.
  backend->Change([&](BackendData& data) {
    data.meetups = {
        {.name = "Rooftop_ab12", .event_start = At(60, kForm), .event_end = At(240, kForm)}};
  });
  EXPECT_EQ(Taken(), "60 120 180 239 ") << "a long one";
}

TEST_F(RentTest, HoursInARowAreOneMeetupForWhoeverHasRentedThem) {
  const auto rented = [this] { return Data("GET", "/events/mine").Items(); };
  const auto lasts = [&](const Json& meetup, int from, int to) {
    return meetup["event_start"] == Json(At(from, kForm)) &&
           meetup["event_end"] == Json(At(to, kForm));
  };
  // The hours are sent out of order. The first two join into 0 to 120, while the one at 180 stays
  // apart.
  EXPECT_EQ(Book({At(60), At(0), At(180)}), 200);
  ASSERT_EQ(rented().size(), 2u);
  EXPECT_TRUE(lasts(rented()[0], 0, 120));
  EXPECT_TRUE(lasts(rented()[1], 180, 240));

  // Both names are kept before the hour between them joins the two meetups, because afterwards
  // each name still has to lead to the whole, which bears the first one.
  const auto first = rented()[0]["name"], last = rented()[1]["name"];
  EXPECT_EQ(Book({At(120)}), 200) << "the hour between them";
  ASSERT_EQ(rented().size(), 1u);
  for (const Json& sent : {first, last}) {
    const auto meetup = Data("GET", "/events/byname/" + sent.Text());
    EXPECT_EQ(meetup["name"], first) << "where people may be already";
    EXPECT_TRUE(lasts(meetup, 0, 240));
  }
  EXPECT_EQ(Taken(), "0* 60* 120* 180* 239* ");

  EXPECT_EQ(Book({At(0)}, "Track"), 200);
  EXPECT_EQ(rented().size(), 2u) << "elsewhere";
  Register("bob@home.test");
  // Bob's hour begins just when Ada's meetup ends. It is free, and as it belongs to somebody else
  // it isn't joined to hers.
  EXPECT_EQ(Book({At(240)}), 200);
  ASSERT_EQ(rented().size(), 1u);
  EXPECT_TRUE(lasts(rented()[0], 240, 300)) << "his own";
}

TEST_F(BackendTest, NoRequestSpoilsItsFile) {
  Register("ada@home.test");
  // 499 nested arrays, which the object around them makes 500 levels. Like the broken UTF-8 and
  // the overlong texts below, this has to be refused before it is stored.
  const std::string deep = std::string(499, '[') + std::string(499, ']');
  const std::pair<std::string, WebForm> requests[] = {
      {"/auth/register", {{"email", "\xff@x"}, {"password", "a"}}},
      {"/auth/register", {{"email", std::string(9'000, 'a') + "@x"}, {"password", "a"}}},
      {"/auth/register", {{"email", "a@x"}, {"password", std::string(1 << 20, 'a')}}},
      {"/avatar/state/set?data_state=" + engine::PercentEncode(R"({"a":)" + deep + "}"), {}}};
  for (const auto& [path, form] : requests) {
    EXPECT_EQ(Ask("POST", path, form).Status(), 422) << path.substr(0, 20);
  }
  // The data can still be read, and Ada is in it.
  EXPECT_EQ(Data("GET", "/profile")["name"], Json("ada"));
}

TEST_F(BackendTest, NobodyLosesHisAccountByASlipInItsFile) {
  Register("ada@home.test");
  // The key has no quotes, so this is no JSON. A reader that let it pass would find a list without
  // people and forget Ada. Instead the backend keeps what it knew and puts the faulty text aside,
  // unchanged, in a file of its own.
  const std::string slip = "{people: []}";
  engine::WriteFile(file, slip);
  EXPECT_EQ(Data("GET", "/profile")["name"], Json("ada"));
  EXPECT_EQ(engine::ReadFile(file + ".broken"), slip);
}

TEST_F(BackendTest, SaysThatItCanSaveNothing) {
  // With a plain file at this place, no directory can have its name, so the path below it can't be
  // written. Registering must then fail instead of seeming to work.
  engine::WriteFile(file, "");
  backend.emplace(file + "/where a file lies");
  address = backend->Address();
  EXPECT_EQ(Ask("POST", "/auth/register", {{"email", "a@x"}, {"password", "a"}}).Status(), 507);
}

TEST_F(BackendTest, CodesLapseAfterAFewWrongTries) {
  Register("ada@home.test");
  // With a second factor set, the password alone gives only a halfway token, to be sent along with
  // the code.
  backend->Change([](BackendData& data) { data.people[0].secondFactor = "123456"; });
  // After four wrong tries the right codes still work, after five they don't.
  for (const auto& [wrongTries, status] : {std::pair{4, 200}, {5, 401}}) {
    const auto code = Data("POST", "/vr/generate-code")["verification_code"].Text();
    const auto halfway =
        Data("POST", "/auth/login",
             {{"driver", "password"}, {"email", "ada@home.test"}, {"password", "secret"}})["token"]
            .Text();
    const auto byHeadset = [&](const std::string& guess) {
      return Ask("POST", "/vr/get-token/", {{"verification_code", guess}}).Status();
    };
    const auto bySecondFactor = [&](const std::string& guess) {
      const WebForm form{{"driver", "google_2fa"}, {"token", halfway}, {"code", guess}};
      return Ask("POST", "/auth/login", form).Status();
    };
    // Spends one try on the headset's code and one on the second factor. Both have to answer 401,
    // which makes 802.
    for (int i = 0; i < wrongTries; ++i) EXPECT_EQ(byHeadset("0") + bySecondFactor("0"), 2 * 401);
    EXPECT_EQ(byHeadset(code), status);
    EXPECT_EQ(bySecondFactor("123456"), status);
  }
  const auto turnOff = [&] { return Ask("POST", "/2fa/off", {{"code", "123456"}}).Status(); };
  EXPECT_EQ(turnOff(), 422) << "the tries are the person's, not the sign-in's";
  // Moves the last wrong try into the past, after which the right code counts again.
  backend->Change([](BackendData& data) { data.people[0].lastWrongCode -= 1000; });
  EXPECT_EQ(turnOff(), 200);
}

TEST_F(BackendTest, AVisitorWhoComesAgainLeavesNothingMoreBehind) {
  // The same visitor's address registers three times, where an ordinary one would be refused as
  // taken.
  for (int i = 0; i < 3; ++i) Register("Ann" + std::string(kVisitorsHome));
  EXPECT_EQ(Data("GET", "/profile")["name"], Json("Ann"));
  // One person and one token: coming again also replaces the earlier token.
  backend->Change(
      [](BackendData& data) { EXPECT_EQ(data.people.size() + data.tokens.size(), 2u); });
}

}  // namespace
}  // namespace zevrin::local
