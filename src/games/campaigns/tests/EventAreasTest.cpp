/*
 * Plays event areas through from scenes written as text: gifts offered for a time, texts on arcs,
 * a timed gate, a ticket, a lift and a portal with a password. Each web test puts the answer in
 * place first, then calls the component and lets frames pass, since the answer takes effect only
 * while the world runs. The checks look at what a visitor would notice (objects seen, label texts,
 * a place) and at the requests that went out. Gifts and ClosedSpace build their scene in the
 * constructor; the other tests build their own.
 */
#include "content/AddressableSceneLoader.h"
#include "engine/loop/Clock.h"
#include "engine/text/Culture.h"
#include "games/campaigns/Gifts.h"
#include "games/campaigns/ModvikArea.h"
#include "games/campaigns/PortalPassword.h"
#include "games/campaigns/tests/CampaignTest.h"

namespace zevrin::games::campaigns {
namespace {

using namespace engine;
using world::media::Count;

// One gift scheduler of level 2 and its two ways to claim. The clock stands at midnight UTC on 7
// May 2026, which is 09:00 in Tokyo, so a mix-up of local time and UTC shifts results by nine
// hours. The counter's answer is set before the scene is built, so it is there whenever the
// scheduler asks.
struct Gifts : CampaignTest {
  Gifts() {
    Culture::SetCurrent("en-US");
    SetLocalTimeZone("Asia/Tokyo");
    FrameClock::SetUtc(std::chrono::sys_days(std::chrono::year(2026) / 5 / 7));
    web.Answer("GET /api/v1/nft/pruvellaCounter",
               R"({ "data": {"17": {"sold": 40, "own": 1}, "18": {"sold": 2}}})");
    Build(Labels({"Name", "Max", "Left", "From", "To", "Who"}) + R"(
      {"name": "Button", "active": false}, {"name": "Ok", "active": false},
      {"name": "16"}, {"name": "17", "position": [5, 0, 0]},
      {"name": "Gifts", "components": [
        {"type": "NemraSheduler", "Level": 2, "NemraGetCounter": ".", "NemraGetPresent": ".",
         "GetNFTButton": "Button", "NFTButtonTextName": "Name", "NFTButtonTextLimitMax": "Max",
         "NFTButtonTextLimitLeft": "Left", "NFTButtonTextDateStart": "From",
         "NFTButtonTextDateEnd": "To", "buttonPoints": ["16", "17"]},
        {"type": "NemraGetCounter", "NemraSheduler": "."},
        {"type": "NemraGetPresent", "CanvasOk": "Ok"},
        {"type": "MarrotGetNft", "CanvasOk": "Ok", "MarrotID": 5, "email": "Who"}]})");
  }

  // Hands the scheduler a list with the single gift 17 and tells whether the button shows after
  // three frames. The dates go in as they are, so that a test can also pass one that can't be
  // read. The level is put in without quotes, as a number.
  bool Offers(const std::string& start, const std::string& end, const std::string& level = "2") {
    Find<NemraSheduler>("Gifts").PrintJson(
        R"({"nft": [{"id": 17, "name": "Hat", "limit": 100, "level": )" + level +
        R"(, "startDate": ")" + start + R"(", "endDate": ")" + end + "\"}]}");
    world.Frames(3);
    return IsSeen("Button");
  }
};

TEST_F(Gifts, TheOneThatIsOnIsOfferedAtItsPlaceAndCanBeClaimed) {
  // The end is the very moment at which the clock stands, and still counts. Read as Tokyo midnight
  // it would be nine hours past, and the gift would not be offered.
  ASSERT_TRUE(Offers("2026-05-01 10:00", "2026-05-07 00:00"));
  // The button has moved to the point named after the gift's id: "17" stands at x = 5.
  EXPECT_EQ(Find<Transform>("Button").Position().x, 5);
  // What is left is the limit less the number sold: 100 - 40 = 60.
  EXPECT_THAT((std::array{Text("Name"), Text("Max"), Text("Left"), Text("From"), Text("To")}),
              testing::ElementsAre("Hat", "100", "60", "May 1", "May 7"));

  // The refusal comes first. The check at the top of the second round then proves that a 400
  // doesn't bring up the Ok canvas.
  for (const int status : {400, 200}) {
    EXPECT_FALSE(IsSeen("Ok"));
    web.Answer("POST /api/v1/nft/pruvella", status);
    // Two calls in a row stand for a double-click; the second must not claim again.
    Find<NemraGetPresent>("Gifts").GetPresent();
    Find<NemraGetPresent>("Gifts").GetPresent();
    world.Seconds(1);  // or the next one would be a double-click
  }
  EXPECT_TRUE(IsSeen("Ok"));
  // One request for the counter and one claim in each round, though GetPresent was called four
  // times.
  EXPECT_EQ(web.Requests().size(), 3u);
  EXPECT_EQ(web.Requests().back().body, R"({"id":17})");
}

// Each offer fails for one reason: a level other than 2, a start that is still to come, an end
// that is past, a start that is no date, and an end before the start. Only the last of these, and
// the broken JSON after it, are also checked for their line in the log.
TEST_F(Gifts, NoneIsOfferedOutsideItsTimeOrLevel) {
  EXPECT_FALSE(Offers("2026-05-01", "2026-05-09", "1"));
  EXPECT_FALSE(Offers("2026-05-08", "2026-05-09"));
  // 01:00 at +02:00 is 23:00 UTC on 6 May, an hour before the clock's time. If the offset were
  // ignored, the gift would still be on.
  EXPECT_FALSE(Offers("2026-05-01", "2026-05-07T01:00:00+02:00"));
  EXPECT_FALSE(Offers("soon", "2026-05-09"));
  EXPECT_FALSE(Offers("2026-05-09", "2026-05-01"));
  EXPECT_TRUE(WasLogged("endDateTime is less than startDateTime"));
  Find<NemraSheduler>("Gifts").PrintJson("{");
  EXPECT_TRUE(WasLogged("Failed to parse JSON or JSON file is empty."));
}

// This claim needs no list from the scheduler: the id in the body is the component's own MarrotID.
// The bearer token and the address shown come from the profile that CampaignTest signs in.
TEST_F(Gifts, TheFixedOneSaysWhoHasGotIt) {
  web.Answer("POST /api/v1/nft/addPruvella", "{}");
  Find<MarrotGetNft>("Gifts").PostDate();
  world.Frames(3);
  EXPECT_EQ(web.Requests().at(0).body, R"({"id":5})");
  EXPECT_EQ(web.Requests()[0].headers.Get("Authorization"), "Bearer token");
  EXPECT_TRUE(IsSeen("Ok"));
  EXPECT_EQ(Text("Who"), "a+b@home.test");
}

using Modvik = CampaignTest;

// The keys of the answer are matched with the fields of the component. arc31 leads to the object
// "Last", whose arc writes into label B. arc0 is missing from the answer, so A keeps its "?", and
// arc40 has no arc here and changes nothing. The second ModvikGetText has no key and sends no
// request, hence the single one.
TEST_F(Modvik, ArcsShowWhatIsConfiguredForThem) {
  web.Answer("GET /api/v1/configurations", R"({"data": {"arc31": "Last", "arc40": "Other"}})");
  Build(Labels({"A", "B"}) + R"(
    {"name": "First", "components": [{"type": "ModvikArc", "TextOnArc": "A"}]},
    {"name": "Last", "components": [{"type": "ModvikArc", "TextOnArc": "B"}]},
    {"name": "Texts", "components": [{"type": "ModvikGetText", "key": "arcs", "arc0": "First", "arc31": "Last"},
                                     {"type": "ModvikGetText"}]})");
  world.Frames(4);
  ASSERT_EQ(web.Requests().size(), 1u);
  EXPECT_EQ(web.Requests()[0].Query().Get("key"), "arcs");
  EXPECT_EQ(Text("A"), "?");
  EXPECT_EQ(Text("B"), "Last");
}

TEST_F(Modvik, TheCountdownOpensTheGates) {
  Build(Labels({"Time"}) + R"({"name": "Bar"},
    {"name": "Left", "rotation": [0, 90, 0]}, {"name": "Right", "rotation": [0, -90, 0]},
    {"name": "Gate", "components": [
      {"type": "GatesModvik", "Lgate": "Left", "Rgate": "Right", "Blocker": "Bar"},
      {"type": "ModvikTimerGate", "timerText": "Time", "EndTimer": [{"to": ".", "call": "OpenGate"}]}]})");
  auto& timer = Find<ModvikTimerGate>("Gate");
  for (const auto& [left, text] :
       {std::pair{125.5f, "2:05"}, {60, "1:00"}, {59.9f, "0:59"}, {0.1f, "0:00"}}) {
    // The frame that follows takes the quarter second off again, so the text is checked for
    // exactly the time in the table. Parts of a second are dropped: 59.9 reads 0:59, and 0.1
    // already reads 0:00 while the gate is still shut.
    timer.seconds = left + 0.25f;
    world.Frames(1, 0.25);
    EXPECT_EQ(Text("Time"), text);
  }
  EXPECT_TRUE(IsSeen("Bar"));
  // From 0.1 left, this frame passes zero and raises EndTimer, which calls OpenGate. The timer is
  // then switched off to show that the wings turn on without it.
  world.Frames(1, 0.25);
  timer.SetEnabled(false);
  EXPECT_FALSE(IsSeen("Bar"));
  world.Seconds(3.1);
  // The wings began at 90 and -90 degrees. Both look along z once they have turned back to 0.
  EXPECT_NEAR(Find<Transform>("Left").Forward().z, 1, 1e-4);
  EXPECT_NEAR(Find<Transform>("Right").Forward().z, 1, 1e-4);
}

// Each visit adds a new component with objects of its own, so the second can know of the ticket
// only from what the first one stored. The frame inside visit lets the component set its objects
// before they are checked.
TEST_F(Modvik, TheTicketIsRemembered) {
  const auto visit = [&]() -> ticketsModvik& {
    auto& ticket = world.Add<ticketsModvik>();
    ticket.ticket1 = &SceneObject::Make("Ticket");
    ticket.ticket1UI = &SceneObject::Make("Owned");
    world.Frames();
    return ticket;
  };
  auto& first = visit();
  EXPECT_TRUE(first.ticket1->IsActive() && !first.ticket1UI->IsActive());
  first.GetTicket1();
  for (const auto* ticket : {&first, &visit()}) {
    EXPECT_TRUE(!ticket->ticket1->IsActive() && ticket->ticket1UI->IsActive());
  }
}

TEST_F(Modvik, ThePlatformTravelsAndIsBackAtOnce) {
  Build(R"({"name": "Goal", "position": [1, 10, 0]},
    {"name": "Lift", "position": [1, 0, 0], "children": [{"name": "Floor"}, {"name": "Rail", "active": false}],
     "components": [{"type": "ModvikTravelPlatform", "Point": "Goal", "Collider": "Lift/Rail", "Speed": 2}]})");
  auto& lift = Find<ModvikTravelPlatform>("Lift");
  world.Frames();
  lift.MovePlatform();
  // At 2 units a second the lift would be at 3.8 by now, yet it is almost at 10: Speed is not a
  // plain rate. The rail is up for as long as the lift travels.
  world.Seconds(1.9);
  EXPECT_NEAR(lift.GetTransform().Position().y, 10, 0.2);
  EXPECT_TRUE(lift.Collider->IsActive());
  // After 2.1 seconds in all it stands at its start again, without a ride down. The rail is hidden
  // once more, while the floor, its other child, has stayed.
  world.Seconds(0.2);
  EXPECT_EQ(lift.GetTransform().Position(), (Vector3{1, 0, 0}));
  EXPECT_FALSE(lift.Collider->IsActive());
  EXPECT_TRUE(lift.GetTransform().Children()[0]->Owner().IsActive());
}

// A portal to the room "Club" with the password already typed in. The text is set after Build,
// because the field has to exist first.
struct ClosedSpace : CampaignTest {
  ClosedSpace() {
    Build(
        R"({"name": "Enter"}, {"name": "Wrong"}, {"name": "Field", "components": [{"type": "InputField"}]},
      {"name": "Portal", "components": [{"type": "PortalPassword", "RoomName": "Club", "PassKey": "club",
        "BtnEnter": "Enter", "PassIncorrect": "Wrong", "PasswordInput": "Field", "url": "https://club.test/list"}]})");
    portal = &Find<PortalPassword>("Portal");
    portal->PasswordInput->SetText("sesame");
  }

  Ref<PortalPassword> portal;
};

TEST_F(ClosedSpace, OnlyTheBackendsYesLetsIn) {
  auto& loader = portal->Owner().Add<content::AddressableSceneLoader>();
  loader.OnStartLoading.Add(&count, &Count::Add);
  // Both ways to ask are called before a frame passes. Three checks make three requests below, so
  // each pair sends just one.
  const auto check = [&](HttpResponse response) {
    web.Answer("POST /api/v1/passkey/verify", response);
    portal->CheckPass();
    portal->BtnPortalCheck();
    world.Frames(3);
  };
  // The status outweighs the body: a 500 that says true neither lets him in nor calls the password
  // wrong.
  check({500, R"({"data": true})"});
  EXPECT_FALSE(IsSeen("Wrong"));
  check(R"({"data": false})");
  EXPECT_TRUE(IsSeen("Wrong"));
  EXPECT_EQ(InputField::Focused(), portal->PasswordInput.Get()) << "he types on";
  EXPECT_EQ(count.times, 0);
  // The sign is still up from the refusal before, so this also shows that a new try takes it down.
  check(HttpResponse::HangUp());
  EXPECT_FALSE(IsSeen("Wrong")) << "that may have been right";
  ASSERT_EQ(web.Requests().size(), 3u);
  EXPECT_EQ(web.Requests()[0].body, R"({"key":"club","password":"sesame"})");

  check(R"({"data": true})");
  EXPECT_EQ(count.times, 1);
  EXPECT_EQ(loader.loadingSceneName(), "Club");
  EXPECT_FALSE(WasLogged("sesame"));
}

// The button starts out visible and is closed first. Each round begins by checking that the
// answers so far haven't brought it back, so only the last one, with the entry "portalSJ", can
// have done so. OnLoaded comes three times over the four answers, so it doesn't tell by itself
// that the portal was named.
TEST_F(ClosedSpace, AListThatNamesThePortalShowsItsButton) {
  portal->CloseBtnEnter();
  portal->OnLoaded.Add(&count, &Count::Add);
  for (const HttpResponse& response :
       {HttpResponse::HangUp(), HttpResponse(404, "<html>"),
        HttpResponse(R"({"data": [{"name": "x"}]})"),
        HttpResponse(R"({"data": [{"name": "portalSJ", "value": "hidden"}]})")}) {
    EXPECT_FALSE(IsSeen("Enter"));
    web.Answer("https://club.test/list", response);
    portal->GetConfig();
    world.Frames(3);
  }
  EXPECT_TRUE(IsSeen("Enter"));
  EXPECT_EQ(count.times, 3);
  EXPECT_FALSE(WasLogged("hidden"));
}

}  // namespace
}  // namespace zevrin::games::campaigns
