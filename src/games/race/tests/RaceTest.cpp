/*
 * Plays a small race course in a simulated world and checks what the race components send to the
 * web, display and pass on. The fixture builds the course from JSON, whose events wire it
 * together: the lines drive the clock, the clock calls the office, and the office's results end up
 * as lines in Notes. Tests script the web's answers, move a runner along x or call components
 * directly, and then look at requests, notes and logs. Frames have to pass between an action and
 * its check, because answers arrive later.
 */
#include "content/LoadAllCatalogs.h"
#include "engine/loop/Clock.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/physics/Rigidbody.h"
#include "engine/platform/Application.h"
#include "engine/platform/Folders.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTypes.h"
#include "games/race/BonusPickupTrigger.h"
#include "games/race/BuyTicketRequest.h"
#include "games/race/Checkpoint.h"
#include "games/race/CompetitionRecord.h"
#include "games/race/CompetitionRecordSet.h"
#include "games/race/CompetitionTimeTracker.h"
#include "games/race/RaceTime.h"
#include "games/race/RaceTypes.h"
#include "games/race/ReActivateTimer.h"
#include "games/race/UseTicketRequest.h"
#include "games/race/Win.h"
#include "session/ZevConfig.h"
#include "session/tests/SessionTest.h"

namespace zevrin::games::race {
namespace {

using engine::SceneObject, engine::Scenes, engine::Vector3;
using session::Heard, session::ZevConfig;
using testing::Contains, testing::ElementsAre, testing::IsEmpty, testing::SizeIs;

// A GET to this bare path reads the records; the POSTs append "/buy-tiket", "/start-race" or
// "/set" to it.
constexpr char kRecords[] = "/api/v1/skyrush/records/user-record";

/// Lines and checkpoints at x = 10, 20, 30 and 40, and a race office.
constexpr char kCourse[] = R"({"objects": [
  {"name": "Notes", "components": [{"type": "Heard"}]},
  {"name": "Office", "components": [
    {"type": "BuyTicketRequest", "room_uid": "Track",
     "onSuccess": [{"to": "Notes", "call": "Hear", "with": "has a ticket"}]},
    {"type": "UseTicketRequest", "room_uid": "Track",
     "onSuccess": [{"to": "Notes", "call": "Hear", "with": "may race"}]},
    {"type": "CompetitionRecordSet", "room_uid": "Track"},
    {"type": "CompetitionRecord", "updateOnEnable": false,
     "onBestRecordUpdate": [{"to": "Notes", "call": "Hear"}],
     "onLastRecordUpdate": [{"to": "Notes", "call": "Hear"}]}]},
  {"name": "Clock", "components": [{
    "type": "CompetitionTimeTracker", "startingLine": "Start", "finishingLine": "Finish",
    "onStart": [{"to": "Office", "on": "UseTicketRequest", "call": "UseTicket"}],
    "onTimeUpdate": [{"to": "Display", "call": "Show"}],
    "onFinish": [{"to": "Office", "call": "SetRecord"},
                 {"to": "Office", "call": "GetRecordDelayed", "with": 0.5}]}]},
  {"name": "Display", "components": [{"type": "Label"}, {"type": "RaceTimeDisplay"}]},
  {"name": "Respawn"},
  {"name": "Again", "position": [1, 0, 0], "rotation": [0, 90, 0]},
  {"name": "Start", "position": [10, 0, 0], "components": [
    {"type": "BoxCollider", "isTrigger": true}, {"type": "FinishLineTrigger"}]},
  {"name": "Checkpoint", "position": [20, 0, 0], "rotation": [0, 45, 0], "components": [
    {"type": "BoxCollider", "isTrigger": true},
    {"type": "Checkpoint", "spawnPointToMove": "Respawn",
     "onReached": [{"to": "Notes", "call": "Hear", "with": "checkpoint"}]}]},
  {"name": "Finish", "position": [30, 0, 0], "components": [
    {"type": "BoxCollider", "isTrigger": true}, {"type": "FinishLineTrigger"}]},
  {"name": "End", "position": [40, 0, 0], "components": [
    {"type": "BoxCollider", "isTrigger": true},
    {"type": "Win", "spawnPointToMove": "Respawn", "restartSpawnPoint": "Again",
     "OnTriggered": [{"to": "Notes", "call": "Hear", "with": "end"}]}]}
]})";

// Gives each test the loaded course, a token and the helpers that send a runner through it.
struct RaceTest : session::SessionTest {
  RaceTest() {
    // The types must be registered before the scene is parsed, since the JSON names components and
    // methods by strings such as "Label" and "Hear".
    engine::RegisterPhysicsTypes();
    engine::RegisterUiTypes();
    RegisterRaceTypes();
    engine::Types::Add<Heard>().Method<&Heard::Hear>("Hear");
    // Without a token the records aren't even asked for, as AsksNothingInVain checks.
    ZevConfig::ZevAuthorizationToken = "token";
    Scenes::Load("Course", [] { BuildObjects(engine::ParseJson(kCourse), "Course"); });
    world.Frames(2);
    notes = Scenes::FindObject("Notes")->Get<Heard>();
  }

  // Makes a player who counts as the local one if "Local Input" below "Controls" is active;
  // nothing else differs between the two kinds. The body is kinematic because Run places it by
  // position and no force should move it.
  static SceneObject& Runner(bool isLocal) {
    auto& runner = SceneObject::Make("Runner");
    runner.tag = "Player";
    runner.Add<engine::BoxCollider>();
    runner.Add<engine::Rigidbody>().isKinematic = true;
    auto& controls = SceneObject::Make("Controls", &runner.GetTransform());
    SceneObject::Make("Local Input", &controls.GetTransform()).SetActive(isLocal);
    return runner;
  }
  // Moves the runner 0.25 units a frame, with both ends included: from 5 to 35 that is 121 frames,
  // or about two seconds. Quarters are exact in a float, so x lands precisely on the last
  // position. Another call puts the runner back at its own start, so a line can be entered again.
  void Run(SceneObject& runner, float from, float to) {
    for (float x = from; x <= to; x += 0.25f) {
      runner.GetTransform().SetPosition({x, 0, 0});
      world.Frames();
    }
  }
  // The object must exist and carry a T, as neither pointer is checked.
  template <class T>
  static T& In(const char* object) {
    return *Scenes::FindObject(object)->Get<T>();
  }
  static Vector3 RespawnPoint() { return Scenes::FindObject("Respawn")->GetTransform().Position(); }

  engine::Ref<Heard> notes;
};

TEST_F(RaceTest, ARunnerGivesHisTicketAndLeavesHisTime) {
  // One answer serves all three POSTs. It has no "result" field, yet the start of the race accepts
  // it, and "may race" is heard below.
  web.Answer(std::string("POST ") + kRecords + "/*", R"({"data": {"is_have_tiket": 1}})");
  // The answer is put together when the GET comes in. By then request 2 is the sent record, after
  // the purchase and the start, so its result can be returned as the last one.
  web.Answer(std::string("GET ") + kRecords, [this](const engine::HttpRequest&) {
    const std::string result = web.Requests()[2].Form().Get("result");
    return R"({"data": [{"user_id": 7, "best_result": 3723450, "last_result": )" + result + "}]}";
  });
  // 86'390 seconds after midnight is 23:59:50, and the record leaves within the next two seconds,
  // so the date and minute expected in its body are still those of that day.
  engine::FrameClock::SetUtc(std::chrono::sys_days(std::chrono::year(2026) / 12 / 18) +
                             std::chrono::seconds(86'390));
  In<BuyTicketRequest>("Office").BuyTicket();
  Run(Runner(true), 5, 35);
  // The clock's onFinish asks for the records half a second late, so that request needs this time
  // to go out and be answered.
  world.Seconds(1);

  const auto& clock = In<CompetitionTimeTracker>("Clock");
  // The lines are 20 units apart, which takes 80 frames of 0.25 units, or 1.33 seconds at 60
  // frames a second. The tolerance is a little under two frames.
  EXPECT_NEAR(clock.competitionTime, 20 / 0.25 / 60, 0.03);
  const std::string time = RaceTimeText(ToMilliseconds(clock.competitionTime));
  EXPECT_EQ(In<engine::Label>("Display").text, time);
  // The best result of 3,723,450 ms is 1 h 2 min 3.45 s and is shown without its hour as 02:03:45.
  // The last result is the one just sent, so its text equals the clock's.
  EXPECT_THAT(notes->lines,
              ElementsAre("has a ticket", "may race", "checkpoint", "02:03:45", time));

  const auto& requests = web.Requests();
  // The requests are read by index from here on, so a wrong number has to stop the test.
  ASSERT_THAT(requests, SizeIs(4));
  EXPECT_THAT(requests[0].address, testing::EndsWith("/buy-tiket"));
  EXPECT_THAT(requests[1].address, testing::EndsWith("/start-race"));
  EXPECT_EQ(requests[1].body, "room_uid=Track");
  EXPECT_THAT(requests[2].address, testing::EndsWith("/set"));
  EXPECT_EQ(requests[2].body,
            "result=" + std::to_string(ToMilliseconds(clock.competitionTime)) +
                "&date=2026-12-18%2023%3A59&room_uid=Track&checkpoint=1&is_finish=1");
  for (const auto& request : requests) {
    EXPECT_EQ(request.headers.Get("Authorization"), "Bearer token");
  }
}

// Loading another scene takes the office away while its request is under way. The success line
// must still be logged, so sending can't depend on the component that began it.
TEST_F(RaceTest, ARecordArrivesThoughTheRunnerLeavesAtOnce) {
  web.Answer(std::string("POST ") + kRecords + "/set", "saved");
  In<CompetitionRecordSet>("Office").SetRecord(5);
  Scenes::Load("Elsewhere", [] {});
  world.Frames(3);
  EXPECT_THAT(world.lines.Texts(), Contains("[CompetitionRecordSet] SetRecord success: \nsaved"));
}

TEST_F(RaceTest, ARecordIsSentUntilItIsKept) {
  // Collects the bodies of all requests so far, so that their number and their equality can be
  // checked together.
  const auto sent = [this] {
    std::vector<std::string> bodies;
    for (const auto& request : web.Requests()) bodies.push_back(request.body);
    return bodies;
  };
  In<CompetitionRecordSet>("Office").SetRecord(5);
  // A server error, a refused token and a broken connection all leave the record waiting for
  // another attempt.
  for (const auto& answer : {engine::HttpResponse(503), {401}, engine::HttpResponse::HangUp()}) {
    web.Answer(std::string("POST ") + kRecords + "/set", answer);
    world.Seconds(5);
  }
  web.Answer(std::string("POST ") + kRecords + "/set", "saved");
  world.Seconds(20);
  // Four requests in all: three that failed and the one that was saved, after which no more
  // follow. Equal bodies mean that a repeat sends the record as it was first written.
  EXPECT_THAT(sent(), testing::AllOf(SizeIs(4), testing::Each(sent().front())));

  // A 422 is an answer about the record itself, so 20 further seconds bring only this one request
  // and no repeat.
  web.Answer(std::string("POST ") + kRecords + "/set", 422);
  In<CompetitionRecordSet>("Office").SetRecord(5);
  world.Seconds(20);
  EXPECT_THAT(sent(), SizeIs(5)) << "it was refused";
}

TEST_F(RaceTest, ARecordWaitsUntilItsRunnerHasSignedInAnew) {
  auto& session = world.Add<ZevConfig>("Session");
  // The session has to outlive the change of scene below, because signIn goes on using it
  // afterwards.
  session.Owner().KeepAcrossScenes();
  // Replaces both the token and the profile, as a record belongs to a person and not to the token
  // it was first sent with.
  const auto signIn = [&](int person) {
    session.ResetToken();
    ZevConfig::ZevAuthorizationToken = "token of " + std::to_string(person);
    ZevConfig::SetProfile({.user_id = person});
  };
  signIn(7);
  web.Answer(std::string("POST ") + kRecords + "/set", 401);
  In<CompetitionRecordSet>("Office").SetRecord(5);
  world.Seconds(1);
  Scenes::Load("Elsewhere", [] {});
  signIn(8);
  web.Answer(std::string("POST ") + kRecords + "/set", "saved");
  world.Seconds(20);
  // Person 8 has a valid token and the web would accept the record, but it was run by person 7 and
  // has to wait.
  EXPECT_THAT(web.Requests(), SizeIs(1)) << "it would be somebody else's";
  signIn(7);
  world.Seconds(20);
  ASSERT_THAT(web.Requests(), SizeIs(2));
  // The repeat carries the new token of person 7 while its body is unchanged.
  EXPECT_EQ(web.Requests()[1].headers.Get("Authorization"), "Bearer token of 7");
  EXPECT_EQ(web.Requests()[1].body, web.Requests()[0].body);
}

TEST_F(RaceTest, ARecordThatIsUnsentAtTheEndGoesOutWhenItsRunnerIsThereInTheNextRun) {
  // Acts out one start of the program: a fresh scene with its own LapKeeper, then a profile, then
  // ten seconds in which a kept record could go out.
  const auto begin = [&](const std::string& email) {
    Scenes::SetActive(Scenes::Make("Run"));
    world.Add<LapKeeper>();
    world.Frames();
    ZevConfig::SetProfile({.user_id = 7, .email = email});
    world.Seconds(10);
  };
  begin("ada");
  world.Add<CompetitionRecordSet>().SetRecord(5);
  world.Seconds(1);
  // Ends the first run while its record is still unsaved.
  engine::Application::End();
  ASSERT_THAT(web.Requests(), SizeIs(1));
  web.Answer(std::string("POST ") + kRecords + "/set", "saved");
  // Bob has the same user id 7 as Ada, so the id alone can't tell whose record it is; the email
  // differs and holds it back.
  begin("bob");
  EXPECT_THAT(web.Requests(), SizeIs(1)) << "the world has begun anew, and he is another one";
  // The first of these runs sends the record, and the second shows that it isn't sent again.
  for (int i = 0; i < 2; ++i) begin("ada");
  ASSERT_THAT(web.Requests(), SizeIs(2));
  EXPECT_EQ(web.Requests()[1].body, web.Requests()[0].body);
}

TEST_F(RaceTest, ARecordThatACrashHasLeftUnsentIsSentOnceByTheNextProgram) {
  namespace fs = std::filesystem;
  world.Add<LapKeeper>();
  world.Frames();
  ZevConfig::SetProfile({.user_id = 7, .email = "ada"});
  // Requests are still listed while the web is paused, so the first one counts although it gets no
  // answer.
  web.paused = true;
  world.Add<CompetitionRecordSet>().SetRecord(5);
  world.Frames();
  fs::path kept;
  // Keeps the path visited last, which is the record's file as long as a single record lies there.
  for (const auto& each : fs::recursive_directory_iterator(engine::Folders::Persistent() + "/laps"))
    kept = each.path();
  fs::copy(kept, kept.string() + "0");  // nobody holds that one
  // Setting the profile twice must send the copied record only once: together with the original
  // that makes two requests.
  for (int i = 0; i < 2; ++i) ZevConfig::SetProfile({.user_id = 7, .email = "ada"});
  world.Frames();
  ASSERT_THAT(web.Requests(), SizeIs(2));
  EXPECT_EQ(web.Requests()[1].body, web.Requests()[0].body);
}

TEST_F(RaceTest, ASpaceEntersWhatItsVisitorHasRunThereAndNothingElse) {
  // Marks the course as foreign before the runner is made, so the runner himself isn't marked.
  for (const auto* root : Scenes::Active().Roots()) engine::Foreign::Mark(*root);
  web.Answer(std::string("POST ") + kRecords + "/set", "saved");
  auto& runner = Runner(true);
  // Lets a second pass for sending, then counts the records sent since the test began, so the
  // expected numbers add up.
  const auto laps = [&] {
    world.Seconds(1);
    return Asked("/set");
  };
  Run(runner, 5, 35);
  EXPECT_EQ(laps(), 1);
  EXPECT_FALSE(engine::Foreign::Is(*Scenes::FindObject("Lasting requests")))
      << "what is under way would end with the visit";
  {
    // Code acting as a stranger hands in the time of the lap that has already been counted, which
    // adds nothing.
    const engine::Acting theirs(engine::Actor::Stranger);
    In<CompetitionRecordSet>("Office").SetRecord(
        In<CompetitionTimeTracker>("Clock").competitionTime);
  }
  EXPECT_EQ(laps(), 1) << "it counts once";
  // Calls the starting line without anybody crossing it. The runner then passes only the finish at
  // x = 30, so no lap is entered.
  In<FinishLineTrigger>("Start").OnFinishLineTriggered();
  Run(runner, 25, 35);
  EXPECT_EQ(laps(), 1) << "he hasn't set off";
  // The reverse case: he really crosses the start at x = 10, but the finish is merely called.
  Run(runner, 5, 15);
  In<FinishLineTrigger>("Finish").OnFinishLineTriggered();
  EXPECT_EQ(laps(), 1) << "he hasn't arrived";
  Run(runner, 5, 35);
  EXPECT_EQ(laps(), 2);
  // With a catalog of its own, "Track" is a different space from the one he is running in, so even
  // a complete lap isn't entered.
  content::LoadAllCatalogs::sceneCatalogs["Track"] = "http://content.test/Track/catalog.json";
  Run(runner, 5, 35);
  EXPECT_EQ(laps(), 2) << "it is another space's competition";
}

// This clock names no starting or finishing line; the lines' onReached events call it instead. A
// lap between them must count just like one on the course's own clock.
TEST_F(RaceTest, ASpaceMayCallItsClockByTheEventsOfItsLines) {
  BuildObjects(engine::ParseJson(R"({"objects": [
    {"name": "Called clock", "components": [
      {"type": "CompetitionTimeTracker", "onFinish": [{"to": ".", "call": "SetRecord"}]},
      {"type": "CompetitionRecordSet", "room_uid": "Track"}]},
    {"name": "From", "position": [50, 0, 0], "components": [
      {"type": "BoxCollider", "isTrigger": true},
      {"type": "FinishLineTrigger",
       "onReached": [{"to": "Called clock", "call": "OnStartCompetition"}]}]},
    {"name": "To", "position": [60, 0, 0], "components": [
      {"type": "BoxCollider", "isTrigger": true},
      {"type": "FinishLineTrigger",
       "onReached": [{"to": "Called clock", "call": "OnEndCompetition"}]}]}]})"),
               "More");
  for (const auto* root : Scenes::Active().Roots()) engine::Foreign::Mark(*root);
  web.Answer(std::string("POST ") + kRecords + "/set", "saved");
  world.Frames(2);
  // From 45 to 65 he meets only the new lines at 50 and 60 and none of the course's, which end at
  // 40.
  Run(Runner(true), 45, 65);
  world.Seconds(1);
  EXPECT_EQ(Asked("/set"), 1);
}

// A runner without active local input passes everything, but neither the clock nor the checkpoint
// reacts; only Win does.
TEST_F(RaceTest, OthersAvatarsOnlyReachTheEnd) {
  Run(Runner(false), 5, 45);
  EXPECT_THAT(notes->lines, ElementsAre("end"));
  EXPECT_EQ(In<CompetitionTimeTracker>("Clock").competitionTime, 0);
}

TEST_F(RaceTest, TheRespawnPointGoesAlongOnceAndBackAtTheEnd) {
  auto& runner = Runner(true);
  Run(runner, 15, 25);
  EXPECT_EQ(RespawnPoint(), Vector3(20, 0, 0));
  // Moves the point away, so that a second reaction of the checkpoint would show.
  Scenes::FindObject("Respawn")->GetTransform().SetPosition({});
  Run(runner, 15, 25);
  EXPECT_EQ(RespawnPoint(), Vector3()) << "reached already";
  // Switching the checkpoint off and on makes it ready to be reached again.
  In<Checkpoint>("Checkpoint").SetEnabled(false);
  In<Checkpoint>("Checkpoint").SetEnabled(true);
  Run(runner, 15, 25);
  EXPECT_EQ(RespawnPoint(), Vector3(20, 0, 0));
  Run(runner, 35, 45);
  // Win moves the point to "Again" at x = 1, not to its own position at 40.
  EXPECT_EQ(RespawnPoint(), Vector3(1, 0, 0));
}

// A second start begins the time anew, so the first finish gives 2 seconds and not 3. A second
// finish without a new start is measured from the same start and gives 3.
TEST_F(RaceTest, EachPassageOfALineCounts) {
  auto& clock = In<CompetitionTimeTracker>("Clock");
  In<FinishLineTrigger>("Start").OnFinishLineTriggered();
  world.Seconds(1);
  In<FinishLineTrigger>("Start").OnFinishLineTriggered();
  world.Seconds(2);
  In<FinishLineTrigger>("Finish").OnFinishLineTriggered();
  EXPECT_NEAR(clock.competitionTime, 2, 0.02);
  world.Seconds(1);
  In<FinishLineTrigger>("Finish").OnFinishLineTriggered();
  EXPECT_NEAR(clock.competitionTime, 3, 0.04);
  EXPECT_FALSE(clock.isInProgress);
}

TEST_F(RaceTest, TimesAreRoundedToMillisecondsAndShownInHundredths) {
  // Halves go to the even neighbour: 10062.5 becomes 10062 and 10063.5 becomes 10064. A time too
  // long for an int, such as 1e9 seconds, stops at the largest one.
  const std::pair<float, int> cases[] = {
      {83.456f, 83'456}, {10.0625f, 10'062}, {10.0635f, 10'064}, {0.0625f, 62}, {1e9f, 2147483647}};
  for (const auto& [seconds, milliseconds] : cases) {
    EXPECT_EQ(ToMilliseconds(seconds), milliseconds);
  }
  // Hundredths are cut off, not rounded: 83.459 seconds end in 45. Minutes start again after an
  // hour, so 60 of them show as 00.
  EXPECT_EQ(RaceTimeText(83'459), "01:23:45");
  EXPECT_EQ(RaceTimeText(3'600'000), "00:00:00");
}

TEST_F(RaceTest, TellsWhetherOneMayRace) {
  // What counts is whether he can race, not whether the purchase went through: a refusal because
  // he already has a ticket is a "yes".
  const struct {
    const char* path;
    engine::HttpResponse answer;
    const char* heard;
  } cases[] = {
      {"/buy-tiket", R"({"data": {"is_have_tiket": 0, "message": "Already have a tiket"}})", "yes"},
      {"/buy-tiket", R"({"data": {"is_have_tiket": 0, "message": "Sold out"}})", "no"},
      {"/buy-tiket", 500, "no"},
      {"/start-race", R"({"data": {"result": "ok"}})", "yes"},
      {"/start-race", R"({"data": {"result": "error", "message": "No ticket"}})", "no"},
      {"/start-race", "<html>", "no"},
      {"/start-race", 401, "no"},
  };
  // Takes either kind of request with the method that sends it. The events are emptied first, as
  // the same components serve every case and earlier listeners would be heard again.
  const auto ask = [&]<class Request>(Request& request, void (Request::*send)()) {
    request.onSuccess = request.onError = {};
    request.onSuccess.Wired().push_back({notes, "Hear", "yes"});
    request.onError.Wired().push_back({notes, "Hear", "no"});
    (request.*send)();
  };
  for (const auto& [path, answer, heard] : cases) {
    notes->lines.clear();
    world.Seconds(1);  // or it would be a double-click
    web.Answer(std::string("POST ") + kRecords + path, answer);
    if (path == std::string("/buy-tiket")) {
      ask(In<BuyTicketRequest>("Office"), &BuyTicketRequest::BuyTicket);
    } else {
      ask(In<UseTicketRequest>("Office"), &UseTicketRequest::UseTicket);
    }
    world.Frames(3);
    EXPECT_THAT(notes->lines, ElementsAre(heard)) << path << answer.body;
  }
}

TEST_F(RaceTest, ATicketMayBeThereThoughTheAnswerSaysNothing) {
  // Data of an unexpected shape leaves open whether the ticket was bought, while a plain 0 is a
  // refusal.
  for (const auto& [answer, kind] :
       {std::pair{R"({"data": [[7]]})", session::Outcome::Unknown},
        std::pair{R"({"data": {"is_have_tiket": 0}})", session::Outcome::Refused}}) {
    web.Answer(std::string("POST ") + kRecords + "/buy-tiket", answer);
    In<BuyTicketRequest>("Office").BuyTicket();
    world.Seconds(1);
    EXPECT_EQ(In<BuyTicketRequest>("Office").outcome().kind, kind) << answer;
  }
}

TEST_F(RaceTest, WhoSetsOffAgainAtOnceGetsHisTicketToo) {
  web.Answer(std::string("POST ") + kRecords + "/buy-tiket", R"({"data": {"is_have_tiket": 1}})");
  for (int i = 0; i < 2; ++i) {
    In<BuyTicketRequest>("Office").BuyTicket();
    // Three frames are enough for the first answer, so the second purchase is a new one and must
    // reach the web as well.
    world.Frames(3);
  }
  EXPECT_EQ(Asked("/buy-tiket"), 2);
}

// Each of the first three calls lacks one thing: the component is off, the room is blank, or there
// is no token.
TEST_F(RaceTest, AsksNothingInVain) {
  In<CompetitionRecordSet>("Office").SetEnabled(false);
  In<CompetitionRecordSet>("Office").SetRecord(5);
  In<UseTicketRequest>("Office").SetRoomUid("");
  In<UseTicketRequest>("Office").UseTicket();
  ZevConfig::ZevAuthorizationToken.clear();
  In<CompetitionRecord>("Office").GetRecord();
  world.Frames(3);
  EXPECT_THAT(web.Requests(), IsEmpty());

  ZevConfig::ZevAuthorizationToken = "token";
  web.Answer(std::string("GET ") + kRecords, R"({"data": []})");
  In<CompetitionRecord>("Office").GetRecord();
  In<CompetitionRecord>("Office").GetRecord();
  world.Frames(3);
  EXPECT_THAT(notes->lines, IsEmpty());
  const auto errors = world.lines.Texts(engine::LogLevel::Error);
  // Two calls in the same frame leave one error line, and an empty list of records raises no
  // event.
  EXPECT_EQ(std::ranges::count(errors,
                               R"([CompetitionRecord] OnGetRecords result is null: {"data": []})"),
            1);
}

TEST_F(RaceTest, ANewEffectTakesThePlaceOfTheOld) {
  auto& bonus = world.Add<BonusPickupTrigger>("Bonus");
  bonus.Owner().Add<engine::BoxCollider>().SetTrigger(true);
  bonus.bonusEffectTemplate = &SceneObject::Make("Wings");
  auto& runner = Runner(true);
  // Each run from -2 to 2 enters the bonus at the origin once, and each entry gives the runner
  // another effect.
  for (int i = 0; i < 3; ++i) Run(runner, -2, 2);
  std::vector<bool> wings;
  for (const auto* child : runner.GetTransform().Children()) {
    if (child->Owner().name == "Wings") wings.push_back(child->Owner().IsActive());
  }
  // Earlier effects stay as children but are switched off, so just the newest is active.
  EXPECT_THAT(wings, ElementsAre(false, false, true));
}

TEST_F(RaceTest, WhatWasSwitchedOffComesBackAfterAWhile) {
  auto& timer = world.Add<ReActivateTimer>();
  timer.reactivationDelay = 2;
  auto& object = timer.Owner();
  object.SetActive(false);
  // 1.9 seconds are short of the delay of 2, and 0.2 more go past it.
  world.Seconds(1.9);
  EXPECT_FALSE(object.IsActive());
  world.Seconds(0.2);
  EXPECT_TRUE(object.IsActive());
  object.SetActive(false);
  // The object is destroyed while its return is pending; when the time comes, nothing may complain
  // that it is missing.
  Destroy(&object);
  world.Seconds(3);
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error),
              testing::Not(Contains(testing::HasSubstr("missing"))));
}

}  // namespace
}  // namespace zevrin::games::race
