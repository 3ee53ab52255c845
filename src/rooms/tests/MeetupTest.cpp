/*
 * Private meetups are followed from the wish to the end: looking them up at the backend, opening
 * and closing on time, the rights of those who take part and the password. The fixture sets the
 * clock and answers requests from a table; a test wires events to Notes, starts a check, lets
 * frames or seconds go by and reads what was noted. Answers come only after frames have run, which
 * lets tests change things while a request is under way. The current meetup, the rights and
 * IsValidId are static, so they are shared by the objects of a test.
 */
#include "engine/loop/Clock.h"
#include "engine/text/Passwords.h"
#include "rooms/MeetupRightsCheck.h"
#include "rooms/PrivateMeetupUI.h"
#include "rooms/RoomsTypes.h"
#include "rooms/ZevMeetupPassword.h"
#include "rooms/ZevParticipantsCheck.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "rooms/ZevPrivateMeetupProvider.h"
#include "rooms/ZevRoomLauncher.h"
#include "session/ZevConfig.h"
#include "session/tests/SessionTest.h"

namespace zevrin::rooms {
namespace {

using testing::ElementsAre, testing::IsEmpty;

/// Writes down what events say.
struct Notes : session::Heard {
  // An event without a value leaves an empty line, so it can still be counted and put in order
  // with others.
  void HearNothing() { Hear(""); }
  void HearRight(MeetupRights right) { Hear(engine::ToText(right)); }
};

/// It is half past nine on 18 December 2026, and the backend is a table.
struct MeetupTest : session::SessionTest {
  MeetupTest() {
    RegisterRoomsTypes();
    engine::FrameClock::SetUtc(std::chrono::sys_days(std::chrono::year(2026) / 12 / 18) +
                               std::chrono::minutes(9 * 60 + 30));
    session::ZevConfig::ZevAuthorizationToken = "token";
  }

  // Start and end are times of day, as in "09:31:00", on the day to which the clock is set. A
  // later answer for the same name takes the place of this one, which tests use to move the end of
  // a meetup that is running.
  void AnswerMeetup(const std::string& name, const std::string& start, const std::string& end) {
    web.Answer("GET /api/v1/events/byname/" + name,
               engine::HttpResponse(R"({"data": {"id": 7, "name": ")" + name +
                                    R"(", "event_start": "2026-12-18 )" + start +
                                    R"(", "event_end": "2026-12-18 )" + end + R"("}})"));
  }

  PrivateMeetupStatusCheck& AddStatusCheck() {
    auto& check = world.Add<PrivateMeetupStatusCheck>();
    // Inactive until the provider has its date check, so that nothing starts half wired.
    check.Owner().SetActive(false);
    auto& provider = check.Owner().Add<ZevPrivateMeetupProvider>();
    provider.meetupDateCheck = &check.Owner().Add<ZevMeetupDateCheck>();
    check.Owner().SetActive(true);
    return check;
  }

  Notes& notes = world.Add<Notes>();
};

TEST_F(MeetupTest, APrivateRoomOpensAtItsTimeAndEnds) {
  AnswerMeetup("hall_ab12", "09:31:00", "09:32:00");
  auto& launcher = world.Add<QuellinRoomLauncher>();
  // Switched off at first, so that its being enabled shows when the door has opened.
  launcher.SetEnabled(false);
  auto& door = AddStatusCheck();
  door.OnFinished.Add(&notes, &Notes::Hear);
  ZevPrivateMeetupConfig::Want("hall_ab12");  // from a link

  auto& object = engine::SceneObject::Make("Entry");
  // Inactive until the listener is added, so that nothing it says on waking is missed.
  object.SetActive(false);
  auto& entry = object.Add<ZevRoomLauncher>();
  entry.OnPrivateMeetupAvailable.Add(&notes, &Notes::Hear);
  object.SetActive(true);
  // Hiding the object may neither open the room early nor lose the countdown, nor announce the
  // meetup a second time.
  const auto hideForAMoment = [&] {
    door.Owner().SetActive(false);
    door.Owner().SetActive(true);
  };
  // 09:30:59, one second before the start; the two seconds further down lead to 09:31:01.
  world.Seconds(59);
  hideForAMoment();
  EXPECT_FALSE(launcher.IsEnabled());
  EXPECT_THAT(notes.lines, IsEmpty());
  world.Seconds(2);
  EXPECT_TRUE(launcher.IsEnabled());
  // The link was in small letters, but the room and the scene bear the name with a capital.
  EXPECT_THAT(notes.lines, ElementsAre("Hall_meetup_ab12"));
  EXPECT_EQ(session::ZevConfig::nextSceneName, "Hall");
  hideForAMoment();
  world.Seconds(60);
  // It is 09:32:01 and the meetup has ended: one note for the opening and one for the end.
  EXPECT_EQ(notes.lines.size(), 2);
  EXPECT_FALSE(ZevPrivateMeetupConfig::IsPrivateMeetupAvailable()) << "the next visit is public";

  ZevPrivateMeetupConfig::Want("hall_ab12");
  // Switching the entry off gives up the wish, so it can't affect whoever comes next.
  entry.SetEnabled(false);
  EXPECT_FALSE(ZevPrivateMeetupConfig::IsPrivateMeetupAvailable());
}

TEST_F(MeetupTest, WhoeverIsInsideStaysWhenTheNextHourIsRentedToo) {
  AnswerMeetup("Hall_ab12", "09:00:00", "09:32:00");
  auto& door = AddStatusCheck();
  door.OnFinished.Add(&notes, &Notes::Hear);
  ZevPrivateMeetupConfig::Want("Hall_ab12");
  door.CheckMeetup();
  world.Seconds(116);
  AnswerMeetup("Hall_ab12", "09:00:00", "09:34:00");  // four seconds before the end
  // 116 and 24 seconds make 09:32:20. The old end has passed without a word, because the new one
  // was fetched before it.
  world.Seconds(24);
  EXPECT_THAT(notes.lines, IsEmpty());
  ASSERT_TRUE(door.Meetup());
  EXPECT_TRUE(ZevPrivateMeetupConfig::GetPrivateMeetupData().IsAvailableByDate())
      << "he can go away and come back";
  // The backend fails from now on, but the end it named last still counts: at 09:34:01 the meetup
  // is over.
  web.Answer("GET /api/v1/events/byname/Hall_ab12", 500);
  world.Seconds(101);
  EXPECT_EQ(notes.lines.size(), 1u);
  EXPECT_FALSE(ZevPrivateMeetupConfig::IsPrivateMeetupAvailable());
}

TEST_F(MeetupTest, WhoeverWaitsComesToTheOthersWhenAnEarlierHourIsRentedToo) {
  AnswerMeetup("Hall_ab12", "10:00:00", "11:00:00");
  auto& door = AddStatusCheck();
  door.OnStartSoon.Add(&notes, &Notes::Hear);
  ZevPrivateMeetupConfig::Want("Hall_ab12");
  door.CheckMeetup();
  // By now the backend has been asked again and has said the same, which must not lead to a second
  // notice.
  world.Seconds(31);
  EXPECT_EQ(notes.lines.size(), 1u) << "nothing has changed";
  // It has become part of another one, which begins in a moment.
  web.Answer("GET /api/v1/events/byname/Hall_ab12",
             R"({"data": {"id": 6, "name": "Hall_cd34", "event_start": "2026-12-18 09:32:00",
                          "event_end": "2026-12-18 11:00:00"}})");
  // 09:31:02: the new start at 09:32 is still ahead, so there is a second notice but no meetup
  // yet.
  world.Seconds(31);
  EXPECT_FALSE(door.Meetup());
  EXPECT_EQ(notes.lines.size(), 2u);
  world.Seconds(60);
  ASSERT_TRUE(door.Meetup());
  // The room follows the name in the answer, not the one that was wished for; otherwise he would
  // sit alone in ab12.
  EXPECT_EQ(door.Meetup()->RoomName(), "Hall_meetup_cd34");
}

TEST_F(MeetupTest, TheClockShowsHoursAndAlarmsInTheLastMinutesOnly) {
  auto& clock = world.Add<PrivateMeetupStatusUI>();
  clock.timerText = &world.Add<engine::Label>();
  clock.timerBackground = &world.Add<engine::Image>();
  clock.minutesAlert = 5;
  clock.AlertColor = engine::Color::red;
  // 3909 seconds are one hour, five minutes and nine seconds. The hour has no leading zero, and
  // there is no alarm, although the minutes alone are few.
  clock.OnTimerUpdate(3600 + 5 * 60 + 9);
  EXPECT_EQ(clock.timerText->text, "1:05:09");
  EXPECT_NE(clock.timerBackground->color, engine::Color::red);
  // 247 seconds are under the five minutes of minutesAlert. Without an hour just minutes and
  // seconds are shown, with two digits each.
  clock.OnTimerUpdate(4 * 60 + 7);
  EXPECT_EQ(clock.timerText->text, "04:07");
  EXPECT_EQ(clock.timerBackground->color, engine::Color::red);
  // The time can grow when a meetup is extended, so the colour has to go back as well.
  clock.OnTimerUpdate(3600);
  EXPECT_NE(clock.timerBackground->color, engine::Color::red) << "it goes on for another hour";
}

TEST_F(MeetupTest, ALinkToAnUnknownMeetupDoesNotLeadIntoTheOneBefore) {
  AnswerMeetup("Rooftop_tea", "09:00:00", "09:31:00");
  web.Answer("GET /api/v1/events/byname/Hall_other", 404);
  auto& door = AddStatusCheck();
  auto& ends = world.Add<Notes>();
  door.OnAvailable.Add(&notes, &Notes::HearNothing);
  door.OnFinished.Add(&notes, &Notes::Hear);
  door.OnAlreadyEnded.Add(&ends, &Notes::Hear);
  // The second link is asked about while the first meetup is open. It replaces the first even
  // though the backend doesn't know it.
  for (const auto* link : {"Rooftop_tea", "Hall_other"}) {
    ZevPrivateMeetupConfig::Want(link);
    door.CheckMeetup();
    world.Frames(3);
  }
  // Past 09:31, when the first meetup would have ended. Had it stayed in place, its end would be
  // noted here.
  world.Seconds(61);
  EXPECT_THAT(notes.lines, ElementsAre("")) << "the first was open, and its end is no news";
  EXPECT_THAT(ends.lines, ElementsAre("")) << "nobody knows when it was";
}

TEST_F(MeetupTest, ABackendThatFailsIsAskedAgainUntilItKnowsTheMeetup) {
  auto& door = AddStatusCheck();
  auto& silences = world.Add<Notes>();
  door.OnUnanswered.Add(&silences, &Notes::HearFlag);
  door.OnAvailable.Add(&notes, &Notes::HearNothing);
  door.OnAlreadyEnded.Add(&notes, &Notes::Hear);
  const std::string request = "GET /api/v1/events/byname/Hall_ab12";
  ZevPrivateMeetupConfig::Want("Hall_ab12");
  web.Answer(request, 503);
  door.CheckMeetup();
  world.Seconds(5);
  // An answer arrives, but not from the backend: a page in place of data counts as silence, like
  // the 503 before, and not as word that the meetup is over.
  web.Answer(request, engine::HttpResponse("<html>Sign in to this network</html>"));
  world.Seconds(5);
  EXPECT_THAT(notes.lines, IsEmpty());
  EXPECT_THAT(silences.lines, testing::Each("True"));
  AnswerMeetup("Hall_ab12", "09:00:00", "10:00:00");
  world.Seconds(20);
  EXPECT_THAT(notes.lines, ElementsAre("")) << "it is open";
  // Once the backend has answered, the silence is called off.
  EXPECT_EQ(silences.lines.back(), "False");
}

TEST_F(MeetupTest, TheBackendsClockCounts) {
  engine::HttpResponse answer(
      R"({"data": {"name": "Hall_ab12", "event_end": "2026-12-18 08:00:00"}})");
  // By this date the end at 08:00 is a minute away, while by the clock of the fixture it passed an
  // hour and a half ago.
  answer.headers.Add("Date", "Fri, 18 Dec 2026 07:59:00 GMT");
  web.Answer("GET /api/v1/events/byname/Hall_ab12", answer);
  world.Add<ZevMeetupDateCheck>().CheckMeetup("Hall_ab12");
  world.Frames(3);
  EXPECT_TRUE(ZevMeetupDateCheck::IsValidId);
}

TEST_F(MeetupTest, OnlyWhatTheBackendKnowsIsOpen) {
  // Ends one second after the time on the clock; the next one ends exactly at it and is already
  // over.
  AnswerMeetup("Open", "08:00:00", "09:30:01");
  AnswerMeetup("Over", "08:00:00", "09:30:00");
  // The end can't be read as a time, so the meetup is known but not open.
  AnswerMeetup("Odd", "08:00:00", "soon");
  web.Answer("GET /api/v1/events/byname/Unknown", engine::HttpResponse("{}"));
  web.Answer("GET /api/v1/events/byname/Broken", engine::HttpResponse("<html>"));
  auto& check = world.Add<ZevMeetupDateCheck>();
  auto& provider = world.Add<ZevPrivateMeetupProvider>();
  provider.meetupDateCheck = &check;
  provider.OnMeetupRequestNotRecieved.Add(&notes, &Notes::HearNothing);
  struct Case {
    std::string name;
    bool isOpen, isKnown;
  };
  // "Not there" and TestRoom have no answer in the table, yet TestRoom is taken as known and open.
  for (const auto& [name, isOpen, isKnown] : {
           Case{"Open", true, true},
           Case{"Over", false, true},
           Case{"Odd", false, true},
           Case{"Unknown", false, false},
           Case{"Broken", false, false},
           Case{"Not there", false, false},
           Case{"TestRoom", true, true},
       }) {
    SCOPED_TRACE(name);
    // Puts another name in place first, so that it shows whether the request has changed the
    // meetup or left it alone.
    ZevPrivateMeetupConfig::EnablePrivateRoom({.SceneName = "Before"});
    provider.RequestMeetup(name);
    world.Frames(3);
    EXPECT_EQ(ZevMeetupDateCheck::IsValidId, isOpen);
    EXPECT_EQ(ZevPrivateMeetupConfig::GetPrivateMeetupData().SceneName == name, isKnown);
    // Exchange also empties the notes for the next case. The event for a missing meetup has to
    // come exactly when the name is not known.
    EXPECT_EQ(std::exchange(notes.lines, {}).empty(), isKnown);
  }
  provider.OnMeetupRequestProvided.Add(&notes, &Notes::HearNothing);
  check.CheckMeetup("Open");
  world.Frames(3);
  EXPECT_THAT(notes.lines, IsEmpty())
      << "nobody has requested it here: he would be led there twice";
}

/// Of the hall, where the user is an administrator, or of another meetup.
void AnswerWithRights(engine::FakeWeb& web, const engine::HttpResponse& elsewhere) {
  // Captures by value, because the handler is called long after this function has returned and the
  // response for elsewhere may be a temporary.
  web.Answer("POST /api/v1/events/checkParticipant", [=](const engine::HttpRequest& request) {
    const bool isHall = request.Form().Get("name") == "Hall";
    return isHall ? engine::HttpResponse(R"({"data": {"isParticipating": true,
      "rights": "event administrator", "streaming_rights": "streaming allowed"}})")
                  : elsewhere;
  });
}

TEST_F(MeetupTest, RightsEndWithTheMeetupTheyWereGivenFor) {
  AnswerWithRights(web, R"({"data": {"isParticipating": false}})");
  auto& rights = world.Add<MeetupRightsCheck>();
  rights.OnRightCommon.Add(&notes, &Notes::HearRight);
  rights.OnIsStreamingAllowed.Add(&notes, &Notes::HearFlag);
  auto& check = world.Add<ZevParticipantsCheck>();
  check.CheckMeetup("Hall");
  world.Frames(3);
  // The lowest rights are announced first, before the answer, and those from the answer follow.
  EXPECT_THAT(notes.lines, ElementsAre("PARTICIPANT", "False", "ADMIN", "True"));
  notes.lines.clear();
  // The same meetup again: the rights are kept while it is asked about, so nobody is a participant
  // for a moment in between.
  check.CheckMeetup("Hall");
  world.Frames(3);
  EXPECT_THAT(notes.lines, ElementsAre("ADMIN", "True"));

  // Another meetup: the rights must be gone at once, which is why they are checked before a frame
  // has passed.
  check.CheckMeetup("Garden");
  EXPECT_EQ(MeetupRightsCheck::currRights, MeetupRights::PARTICIPANT);
  EXPECT_EQ(MeetupRightsCheck::currStreamingRights, MeetupStreamingRights::RESTRICTED);
  world.Frames(3);
  EXPECT_EQ(notes.lines.back(), "False");
}

TEST_F(MeetupTest, AnAnswerForTheMeetupBeforeGivesNoRightsInTheNext) {
  AnswerWithRights(web, 500);
  auto& check = world.Add<ZevParticipantsCheck>();
  world.Add<MeetupRightsCheck>();
  check.CheckMeetup("Hall");
  // Both requests are now under way. The answer that makes the user an administrator belongs to
  // the hall and comes too late; that for the garden is an error and gives nothing.
  check.CheckMeetup("Garden");
  world.Frames(3);
  EXPECT_EQ(MeetupRightsCheck::currRights, MeetupRights::PARTICIPANT);
}

TEST_F(MeetupTest, RightsComeHoweverOftenTheBackendFailsBefore) {
  web.Answer("POST /api/v1/events/checkParticipant", 503);
  world.Add<MeetupRightsCheck>();
  world.Add<ZevParticipantsCheck>().CheckMeetup("Hall");
  world.Seconds(3);
  EXPECT_EQ(MeetupRightsCheck::currRights, MeetupRights::PARTICIPANT);
  AnswerWithRights(web, 500);
  // Long enough for the next attempt after the failures, without anybody calling CheckMeetup
  // again.
  world.Seconds(10);
  EXPECT_EQ(MeetupRightsCheck::currRights, MeetupRights::ADMIN);
  const auto asked = web.Requests().size();
  world.Seconds(60);
  EXPECT_EQ(web.Requests().size(), asked) << "it has answered";
}

TEST_F(MeetupTest, PasswordsAreCheckedHereOrAtTheBackend) {
  web.Answer("POST /api/v1/events/Hall/password", [](const engine::HttpRequest& request) {
    const bool isRight = request.Form().Get("password") == "sesame";
    return engine::HttpResponse(isRight ? R"({"data": true})" : R"({"data": false})");
  });
  auto& check = world.Add<ZevMeetupPassword>();
  check.eventName = "Hall";
  check.OnFailed.Add(&notes, &Notes::Hear);
  // First without a local password, so that the backend decides, then with a local hash, which is
  // checked here. Both ways have to give the same results.
  for (const std::string& local : {std::string(), engine::HashPassword("sesame")}) {
    check.localPassword = local;
    notes.lines.clear();
    check.CheckPassword("sesame");
    world.Frames(3);
    EXPECT_THAT(notes.lines, IsEmpty());
    check.CheckPassword("open");
    world.Frames(3);
    EXPECT_THAT(notes.lines, ElementsAre("Wrong Password"));
  }
  // Both requests are from the first round; with a local hash nothing is sent.
  EXPECT_EQ(web.Requests().size(), 2);
}

TEST_F(MeetupTest, APasswordOpensTheMeetupThatWasAskedAboutLast) {
  for (const auto* name : {"Hall", "Garden"}) {
    web.Answer("POST /api/v1/events/" + std::string(name) + "/password", R"({"data": true})");
  }
  auto& check = world.Add<ZevMeetupPassword>();
  check.OnMeetupOpened.Add(&notes, &Notes::Hear);
  // The second question is asked before the first is answered, so the hall must not open any more.
  for (const auto* name : {"Hall", "Garden"}) {
    check.eventName = name;
    check.CheckPassword("sesame");
  }
  check.eventName = "Vault";  // typed before the answer
  world.Frames(3);
  // The name is the one from the time of the question, not the one that stands in eventName when
  // the answer comes.
  EXPECT_THAT(notes.lines, ElementsAre("Garden"));
}

TEST_F(MeetupTest, AMeetupThatIsGivenUpDuringItsLookupStaysSo) {
  AnswerMeetup("Hall_ab12", "09:00:00", "10:00:00");
  auto& door = AddStatusCheck();
  door.OnAvailable.Add(&notes, &Notes::HearNothing);
  door.OnAlreadyEnded.Add(&notes, &Notes::Hear);
  ZevPrivateMeetupConfig::Want("Hall_ab12");
  door.CheckMeetup();
  // Given up after the request was sent and before its answer. The late answer must neither bring
  // the meetup back nor raise an event.
  ZevPrivateMeetupConfig::DisablePrivateRoom();
  world.Frames(3);
  EXPECT_FALSE(ZevPrivateMeetupConfig::IsPrivateMeetupAvailable());
  EXPECT_THAT(notes.lines, IsEmpty());
}

}  // namespace
}  // namespace zevrin::rooms
