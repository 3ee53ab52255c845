/*
 * Runs the race menu's components against a simulated backend: the winners' board, the countdown,
 * boosters, the holder check and the level picker. Each test sets the answers, builds a small
 * scene from JSON and lets frames pass so that requests can finish. Events of that scene call Hear
 * on the object "Notes", and TakeNotes returns what was heard. The fixture registers the types
 * first, since the scenes name their components as text.
 */
#include "content/AddressableSceneLoader.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"
#include "engine/text/Culture.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiTypes.h"
#include "games/race/BoosterShop.h"
#include "games/race/CompetitionRecordsTable.h"
#include "games/race/PrizePeriod.h"
#include "games/race/RaceMenu.h"
#include "games/race/RaceTypes.h"
#include "session/ZevConfig.h"
#include "session/tests/SessionTest.h"
#include "ui/UiTypes.h"

namespace zevrin::games::race {
namespace {

using engine::Label, engine::SceneObject, engine::Scenes;
using session::Heard;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

// Holds the method too, as the history is only read; boosters are both read and posted, so their
// path goes without.
const std::string kHistory = "GET /api/v1/skyrush/records/history";
const std::string kBoosters = "/api/v1/skyrush/boosters";

struct RaceMenuTest : session::SessionTest {
  RaceMenuTest() {
    engine::RegisterSceneTypes();
    engine::RegisterUiTypes();
    ui::RegisterUiTypes();
    RegisterRaceTypes();
    // Lets the events in the JSON scenes call Hear by its name.
    engine::Types::Add<Heard>().Method<&Heard::Hear>("Hear");
    engine::Assets::AddFolder(ASSETS);
    engine::Culture::SetCurrent("en-US");
    web.Answer("GET /api/v1/user/profile/get-skyrush-name", "{}");
    // Default amount for every type of booster, so tests needn't set it themselves.
    web.Answer("GET " + kBoosters + "/by-type", R"({"data": 4})");
  }

  // Takes one or more JSON objects separated by commas, without brackets around them. "Notes" is
  // put before them, so it is there in every scene.
  static void Build(const std::string& objects) {
    engine::Building building;
    BuildObjects(engine::ParseJson(R"({"objects": [
      {"name": "Notes", "components": [{"type": "Heard"}]}, )" +
                                   objects + "]}"),
                 "Menu");
    building.Finish();
  }
  // Dereferences at once: the object must exist and have a T.
  template <class T>
  static T& In(const char* object) {
    return *Scenes::FindObject(object)->Get<T>();
  }
  static std::vector<std::string> TakeNotes() {
    // Leaves the list empty, so each call returns only what was heard since the one before.
    return std::exchange(In<Heard>("Notes").lines, {});
  }

  /// What the Track's table shows; a striped row begins with a star.
  static std::vector<std::string> Rows() {
    std::vector<std::string> rows;
    for (const auto* row : Scenes::FindObject("Table")->GetTransform().Children()) {
      const auto* stripe = row->Owner().Get<engine::Image>();
      // Children without an image and inactive ones aren't rows that a player sees.
      if (!stripe || !row->Owner().IsActive()) continue;
      // The image is there in each row, and whether it is enabled makes the stripe.
      rows.push_back((stripe->IsEnabled() ? "*" : "") + row->Owner().name);
      for (const auto* cell : row->Owner().GetAllDownwards<Label>())
        rows.back() += " " + cell->text;
    }
    return rows;
  }

  void OfferBoosters() {
    // Id 1 comes twice on purpose: the tests expect the first entry, with type 11 and price 10, to
    // count.
    web.Answer("GET " + kBoosters + "/list", R"({"data": [{"id": 1, "type_id": 11, "price": 10},
      {"id": 2, "type_id": 12, "price": 20}, {"id": 1, "type_id": 99}]})");
  }
  // A reader notes the price when it succeeds, and the fixed word "failed" when it doesn't.
  static std::string Reader(int id) {
    return R"({"name": "Reader", "components": [{"type": "GetBoostersRequest", "id": )" +
           std::to_string(id) + R"(, "onSuccessPrice": [{"to": "Notes", "call": "Hear"}],
      "onError": [{"to": "Notes", "call": "Hear", "with": "failed"}]}]})";
  }
};

TEST_F(RaceMenuTest, TheBoardOfTheTrackShowsTheWinnersAndTheirPrizes) {
  web.Answer(kHistory + "/reward-fund", R"({"data": 1000.5})");
  // The id 8 leads to the address of the winners below.
  web.Answer(kHistory + "/current", R"({"data": {"id": 8, "date_end": "2030-01-01 00:00:00"}})");
  // Only the first winner has a name and a time. The others show what stands in for them: "user42"
  // and 00:00:00.
  web.Answer(kHistory + "/winners/8", R"({"data": [
    {"user_id": 1, "best_result": 61230, "profile": {"skyrush_name": "Ada"}},
    {"user_id": 42}, {"user_id": 3}, {"user_id": 4}, {"user_id": 5}, {"user_id": 6}]})");
  session::UserProfile profile;
  // The second winner is the player himself, so that row has to be the "Own" one.
  profile.user_id = 42;
  session::ZevConfig::SetProfile(profile);
  Build(R"({"template": "spaces/Track/templates/Winners", "name": "Winners"})");
  // Twice, to see that a second answer replaces the rows and doesn't add to them.
  for (int i = 0; i < 2; ++i) {
    // Only the fund is asked for here; the template's own events lead on to the period and the
    // winners, hence the many frames.
    In<GetRewardFundApiRequest>("Winners").Send();
    world.Frames(12);
  }
  const auto rows = Rows();
  // The fund of 1000.5 is shared as 50, 30, 12, 5 and 3 percent, so the first gets 500.25 and the
  // sixth nothing. The time 61230 ms reads 01:01:23.
  EXPECT_THAT(
      rows, ElementsAre("*Other 1) Ada 01:01:23 500.25 ZVN", "Own 2) user42 00:00:00 300.15 ZVN",
                        "*Other 3) user3 00:00:00 120.06 ZVN", "Other 4) user4 00:00:00 50.025 ZVN",
                        "*Other 5) user5 00:00:00 30.015 ZVN", "Other 6) user6 00:00:00 0 ZVN"));
  EXPECT_EQ(Asked("/current?room_uid=Track"), 2);
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), IsEmpty());

  const auto readAgain = [&](engine::HttpResponse answer) {
    web.Answer(kHistory + "/winners/8", answer);
    In<CompetitionRecordsTable>("Winners").GetRecord();
    world.Frames(4);
    return Rows();
  };
  // A failed or unreadable answer leaves the old rows standing, while a valid one without winners
  // clears them.
  EXPECT_EQ(readAgain(500), rows);
  EXPECT_EQ(readAgain("no JSON"), rows);
  EXPECT_THAT(readAgain("{}"), IsEmpty());
}

TEST_F(RaceMenuTest, TheCountdownKnowsTheLastMinutes) {
  Build(R"({"name": "Period", "components": [{"type": "Label"}]},
    {"name": "Clock", "components": [{"type": "GetDrawingPeriodApiRequest"},
      {"type": "DrawingPeriodManager", "_getDrawingPeriodApiRequest": ".",
       "_timerText": "Period", "_drawingPeriod": "Period",
       "OnBaseGrawingPeriodGet": [{"to": "Notes", "call": "Hear"}],
       "OnLastMinutesGrawingPeriodGet": [{"to": "Notes", "call": "Hear", "with": "soon"},
                                         {"to": "Notes", "call": "Hear"}]}]})");
  // Berlin is an hour ahead of UTC in December, so a date wrongly read as local time would show up
  // in the results.
  engine::SetLocalTimeZone("Europe/Berlin");
  // Midnight UTC, so the time of day in a date is also the time left.
  engine::FrameClock::SetUtc(std::chrono::sys_days(std::chrono::year(2026) / 12 / 18));
  const auto endingAt = [&](const std::string& date) {
    web.Answer(kHistory + "/current", R"({"data": {"date_end": ")" + date + R"("}})");
    In<GetDrawingPeriodApiRequest>("Clock").Send();
    world.Frames(4, 0);
    return TakeNotes();
  };
  // 15 whole minutes are within the limit of 15, and the seconds don't count. The event has two
  // listeners, so the text comes after "soon".
  EXPECT_THAT(endingAt("2026-12-18 00:15:59"), ElementsAre("soon", "00:15:59"));
  // With 16 whole minutes the ordinary event is raised instead. The Z names a zone, which takes
  // the other path through Take.
  EXPECT_THAT(endingAt("2026-12-18T00:16:00Z"), ElementsAre("00:16:00"));
  // A period that ended 30 seconds ago still counts as ending soon.
  EXPECT_THAT(endingAt("2026-12-17 23:59:30"), ElementsAre("soon", "00:00:-30"));
  // 4 days and 4 hours are 100 hours, which aren't split into days.
  EXPECT_THAT(endingAt("2026-12-22 04:00:00"), ElementsAre("100:00:00"));
  // A text that is no date raises neither event and leaves the 100 hours from before in place.
  EXPECT_THAT(endingAt("never"), IsEmpty());

  const Label& text = In<Label>("Period");
  In<DrawingPeriodManager>("Clock").CountdownTimerWithDelay();
  // Three ticks of a second each take the 100 hours down to 99:59:57; the rest of the time lets
  // the routine switch the object off.
  world.Seconds(3.2);
  EXPECT_EQ(text.text, "99:59:57");
  EXPECT_FALSE(text.Owner().IsActive());
}

TEST_F(RaceMenuTest, BoostersShareOneCatalogue) {
  OfferBoosters();
  // Two readers want the same booster, so the catalogue could be asked for three times and type 11
  // is needed twice.
  Build(Reader(1) + "," + Reader(2) + "," + Reader(1));
  world.Frames(10);
  // The order isn't checked, as the readers' answers may come in any order.
  EXPECT_THAT(TakeNotes(), testing::UnorderedElementsAre("10 ZVN", "20 ZVN", "10 ZVN"));
  EXPECT_EQ(Asked("/list"), 1);
  EXPECT_EQ(Asked("type_id=11"), 2);
  Build(Reader(7));
  world.Frames(10);
  // One catalogue and three amounts make four requests. Booster 7 isn't in the catalogue, so just
  // a fifth one follows.
  EXPECT_EQ(web.Requests().size(), 5u) << "the catalogue once more, and no amount";
}

TEST_F(RaceMenuTest, NobodyWaitsForACatalogueThatWillNotCome) {
  // No list has been offered yet, so the request for the catalogue fails.
  Build(Reader(1) + "," + Reader(2) + "," + Reader(2));
  // Switches off the first reader, the one for booster 1, which then has to stay silent.
  Scenes::FindObject("Reader")->SetActive(false);
  world.Frames(12);
  EXPECT_THAT(TakeNotes(), ElementsAre("failed", "failed"));
  // The failure mustn't be remembered: a later call asks again and gets its price.
  OfferBoosters();
  In<GetBoostersRequest>("Reader").GetBoostersAmount();
  world.Frames(10);
  EXPECT_THAT(TakeNotes(), ElementsAre("20 ZVN"));
}

TEST_F(RaceMenuTest, BoostersAreBoughtAndUsed) {
  Build(R"({"name": "Shop", "components": [
    {"type": "BuyBoostersRequest", "booster_id": 2, "onSuccess": [{"to": "Notes", "call": "Hear"}],
     "onSuccessOffline": [{"to": "Notes", "call": "Hear"}]},
    {"type": "UseBoosterRequest", "onSuccessRemainsAmount": [{"to": "Notes", "call": "Hear"}]}]})");
  web.Answer("POST " + kBoosters + "/*", R"({"data": 9})");
  auto& shop = In<BuyBoostersRequest>("Shop");
  // Without a room nothing may be sent, so the first request recorded below is the one for two
  // boosters.
  shop.BuyBooster(1);  // for no room
  shop.SetRoomUid("Track");
  shop.BuyBooster(2);
  In<UseBoosterRequest>("Shop").UseBooster(12);
  // A component that is switched off ignores the purchase of three.
  shop.SetEnabled(false);
  shop.BuyBooster(3);
  world.Frames(4);
  EXPECT_THAT(TakeNotes(), ElementsAre("30", "2", "9"));
  EXPECT_EQ(web.Requests().at(0).body, "room_uid=Track&booster_id=2&amount=2");
  EXPECT_EQ(web.Requests().at(1).body, "type_id=12");

  // The request itself succeeds, but its body says no, so the remaining amount mustn't be
  // announced.
  web.Answer("POST " + kBoosters + "/use", R"({"data": {"result": "error", "message": "no"}})");
  In<UseBoosterRequest>("Shop").UseBooster(12);
  world.Frames(4);
  EXPECT_THAT(TakeNotes(), ElementsAre());
}

TEST_F(RaceMenuTest, AnOrderIsCountedAndSentWhenTheBalancePaysForIt) {
  OfferBoosters();
  Build(Reader(2) + R"(, {"name": "Total", "components": [{"type": "Label"}]},
    {"name": "Badge", "active": false}, {"name": "Count", "components": [{"type": "InputField"}]},
    {"name": "Order", "components": [
      {"type": "BoostersCounter", "_boostersCount": "Count", "_boostersCountTemplate": "Badge",
       "_totalAmountPrice": "Total", "_priseObject": "Total", "_getBoostersRequest": "Reader"},
      {"type": "PostBoostersApiRequest", "booster_id": 2, "amount": "1", "room_uid": "Track",
       "OnAmountResponse": [{"to": "Notes", "call": "Hear"}]},
      {"type": "PostBoostersRequestsManager", "_currentCost": "Total",
       "PostBoostersApiRequestsList": ["."],
       "OnNotEnoughZVN": [{"to": "Notes", "call": "Hear", "with": "too poor"}]}]})");
  auto& counter = In<BoostersCounter>("Order");
  counter.IncreaseNewTotalPrice();  // not known yet
  world.Frames(10);
  // The second round must add nothing, because the badge is already on after the first: one
  // booster for 20.
  for (int i = 0; i < 2; ++i) {
    counter.IncreaseNewTotalPriceAtFirst();
    counter.IncreaseBoostersCountAtFirst(1);
    counter._boostersCountTemplate->SetActive(true);
  }
  EXPECT_EQ(counter._boostersCount->Text() + " for " + In<Label>("Total").text, "1 for 20");

  auto& order = In<PostBoostersRequestsManager>("Order");
  order._zvnAmount = &engine::Assets::Make<engine::SharedFloat>("Balance");
  // The amount is what the backend says in its answer; the order itself stays at one booster for
  // 20.
  const auto send = [&](float balance, const std::string& amount) {
    web.Answer("POST " + kBoosters + "/set", R"({"data": {"amount": ")" + amount + R"("}})");
    order._zvnAmount->Set(balance);
    world.Seconds(1);  // or it would be a double-click
    // Drops earlier notes, so that only those of this order are returned.
    TakeNotes();
    order.SendAllRequests();
    world.Frames(4);
    return TakeNotes();
  };
  // 19.5 is less than the cost of 20, while exactly 20 is enough.
  EXPECT_THAT(send(19.5f, "12"), ElementsAre("too poor"));
  EXPECT_THAT(send(20, "12"), ElementsAre("12"));
  // The order is sent, but "12.0" isn't accepted as a whole number, so no amount is announced.
  EXPECT_THAT(send(20, "12.0"), IsEmpty());
  EXPECT_EQ(web.Requests().back().body, "booster_id=2&amount=1&room_uid=Track");

  auto& slowOne = world.Add<PostBoostersApiRequest>();
  order.AddRequestToList(&slowOne);
  // Holds back the answer, so that this request is still under way when the whole order is sent.
  web.paused = true;
  slowOne.Send();
  // Read after slowOne was sent, so its own request doesn't count as one of the order's.
  const int before = Asked("/set");
  order.SendAllRequests();
  EXPECT_EQ(Asked("/set"), before) << "the others of that order would be bought twice";
  web.paused = false;
  world.Seconds(1);
  order.SendAllRequests();
  // Once the slow one has its answer, both requests in the list go out.
  EXPECT_EQ(Asked("/set"), before + 2);

  // Takes the count from 1 back to 0, and the price with it, so the badge and the price have to
  // disappear.
  counter.IncreaseBoostersCount(-1);
  counter.DecreaseNewTotalPrice();
  EXPECT_FALSE(counter._boostersCountTemplate->IsActive());
  EXPECT_FALSE(counter._priseObject->IsActive());
}

TEST_F(RaceMenuTest, OnlyAHolderIsToldOf) {
  Build(R"({"name": "Check", "components": [{"type": "GetSkyrushNFTApiRequest"},
    {"type": "ZevSkyrushNFTHandler", "_getSkyrushNFTApiRequest": ".",
     "OnSkyrushNFTSet": [{"to": "Notes", "call": "Hear"}]}]})");
  // A failure, a no and a yes in turn; the handler may raise its event for the last one alone.
  for (const engine::HttpResponse& answer :
       {engine::HttpResponse(500), {R"({"data": false})"}, {R"({"data": true})"}}) {
    web.Answer("GET /api/v1/user/is-skyrush-holder", answer);
    In<GetSkyrushNFTApiRequest>("Check").Send();
    world.Frames(4);
  }
  // A single note shows that neither the failure nor the false was passed on as an event.
  EXPECT_THAT(TakeNotes(), ElementsAre("True"));
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("with resultProtocolError and error")));
}

TEST_F(RaceMenuTest, WithoutALevelThePickerAsksForTheDefaultScene) {
  // The loader and the picker have to share one object, since the picker looks for the loader on
  // its own.
  world.Add<content::AddressableSceneLoader>().Owner().Add<SkyrushShopUI>().LoadSelectedLevel();
  EXPECT_THAT(world.lines.Texts(), Contains("Level is not selected"));
  // Both lines are expected, as the error is logged and loading goes on all the same.
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("Load default scene")));
}

}  // namespace
}  // namespace zevrin::games::race
