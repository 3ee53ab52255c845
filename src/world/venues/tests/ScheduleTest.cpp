/*
 * Tests the schedule loaders against a set clock and a fake web. Each loader is added to the
 * object of a Stage, which records what its Play is told and, through the loader's events, the
 * periods and the time left; an action without a target therefore reaches the Stage itself. The
 * clock starts at 09:00 UTC in each test, and the expected times left follow from that. NextPoll
 * moves time just far enough for one poll and returns what was played.
 */
#include "world/venues/Schedule.h"

#include <gmock/gmock.h>

#include "content/AddressablesConfig.h"
#include "engine/loop/Clock.h"
#include "engine/scene/Types.h"
#include "engine/testing/TestWorld.h"
#include "engine/text/Format.h"
#include "engine/web/FakeWeb.h"
#include "session/CommonClock.h"

namespace zevrin::world::venues {
namespace {

using namespace engine;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using Texts = std::vector<std::string>;

struct Stage : Component {
  Texts played;
  std::vector<int> periods;
  double left = 0;
  void Play(const std::string& what) { played.push_back(what); }
  // Described below like Play but left out of the receiver's messages, so a schedule must not
  // reach it.
  void Keep(const std::string& what) { played.push_back("private " + what); }
  void Period(int period) { periods.push_back(period); }
  void Left(double seconds) { left = seconds; }
};
BOOST_DESCRIBE_STRUCT(Stage, (), (Play, Keep))

struct ScheduleTest : testing::Test {
  ScheduleTest() {
    Types::Add<Stage>();
    stage.Owner().Add<ScheduleReceiver>().messages = {"Play"};
    SetTime(9h);
  }
  static void SetTime(std::chrono::system_clock::duration time) {
    FrameClock::SetUtc(std::chrono::sys_days(std::chrono::year(2030) / 5 / 6) + time);
  }
  template <class Loader>
  Loader& Add() {
    auto& loader = stage.Owner().Add<Loader>();
    loader.onPeriodChanged.Add(&stage, &Stage::Period);
    loader.onPeriodRemainingTime.Add(&stage, &Stage::Left);
    return loader;
  }
  static ScheduleRecord Playing(std::int64_t minutes, std::string what) {
    return {minutes, {{"Play", "", std::move(what)}}};
  }
  /// What is played up to the next poll.
  Texts NextPoll() {
    stage.played.clear();
    // A quarter of a second exceeds the updatePeriod of 0.2 that the tests set, so a poll falls
    // due; the frames of no length let its answer arrive without bringing on another.
    world.Frames(1, 0.25);
    world.Frames(5, 0);
    return stage.played;
  }
  Texts Errors() const { return world.lines.Texts(LogLevel::Error); }

  TestWorld world;
  FakeWeb web;
  Stage& stage = world.Add<Stage>("Stage");
};

TEST_F(ScheduleTest, FindsTheRecordOfTheTimeOfDay) {
  constexpr auto kEndless = std::numeric_limits<std::int64_t>::max();
  // The spans run end to end from midnight: 600 minutes end at 10:00, and that instant still
  // belongs to the first record. With 600 and 60 the plan ends at 11:00, so the intro holds at
  // noon. After a span of -60, one of 120 ends at 01:00. The kEndless rows would overflow if the
  // spans were simply added up.
  const struct {
    std::int64_t first, second;
    std::chrono::system_clock::duration time;
    const char* played;
  } cases[] = {{600, 840, 10h, "first"},      {600, 840, 10h + 100ns, "second"},
               {600, 840, 24h + 1s, "first"}, {600, 60, 12h, "intro"},
               {-60, 120, 30min, "second"},   {-60, 120, 61min, "intro"},
               {60, kEndless, 12h, "second"}, {-kEndless, -kEndless, 12h, "intro"}};
  for (const auto& each : cases) {
    SetTime(each.time);
    auto& loader = Add<ScheduleTableLoader>();
    loader.scheduleTable = {
        false, Playing(0, "intro"), {Playing(each.first, "first"), Playing(each.second, "second")}};
    world.Frames(1, 0);
    EXPECT_THAT(std::exchange(stage.played, {}), ElementsAre(each.played)) << &each - cases;
    DestroyNow(&loader);
  }
  EXPECT_EQ(Errors(), Texts{});
}

TEST_F(ScheduleTest, SendsTheFetchedTableAtEachPollAndKeepsItAfterFailures) {
  auto& loader = Add<ScheduleTableLoader>();
  loader.tableJsonURL = "https://venue.test/day";
  // The first record ends at 01:00 and the second at 10:00, so at 09:00 the second holds with 3600
  // seconds left.
  web.Answer(loader.tableJsonURL, R"({"recordsList": [{"timeSpanMinutes": 60},
      {"timeSpanMinutes": 540, "actions": [{"action": "Play", "target": "Stage", "args": "jazz"}]}]})");
  EXPECT_EQ(NextPoll(), Texts{"jazz"});
  EXPECT_NEAR(stage.left, 3600, 1);

  loader.updatePeriod = 0.2f;
  EXPECT_EQ(NextPoll(), Texts{"jazz"});
  // An answer that is no table plays nothing, yet the earlier table is kept: the failed request
  // after the loop plays jazz again.
  for (const char* noTable : {"no table", "[]", "null", "42", R"({"recordsList": "x"})"}) {
    web.Answer(loader.tableJsonURL, noTable);
    EXPECT_EQ(NextPoll(), Texts{});
  }
  web.Answer(loader.tableJsonURL, 500);
  EXPECT_EQ(NextPoll(), Texts{"jazz"});
  loader.tableJsonURL = "";
  EXPECT_EQ(NextPoll(), Texts{"jazz"});
  // Past 10:00 no record holds and there is no intro, so the period is -1 and lasts until
  // midnight.
  SetTime(23h);
  EXPECT_EQ(NextPoll(), Texts{});
  EXPECT_THAT(stage.periods, ElementsAre(1, -1));
  EXPECT_NEAR(stage.left, 3600, 1);
}

TEST_F(ScheduleTest, TheNextPeriodBeginsWhenItsTimeHasComeByTheCommonClock) {
  auto& loader = Add<ScheduleTableLoader>();
  loader.scheduleTable.recordsList = {Playing(9 * 60 + 2, "day"), Playing(60, "night")};
  loader.updatePeriod = 1000;
  // The device says 09:00 and the common clock 09:01:49, so the end of the first record at 09:02
  // is seconds away and not two minutes.
  session::CommonClock::Learn("Mon, 06 May 2030 09:01:49 GMT", Clock::Utc());
  world.Frames();
  EXPECT_NEAR(stage.left, 10, 0.1) << "this device is behind";
  world.Seconds(9.9);
  EXPECT_THAT(stage.played, ElementsAre("day"));
  world.Seconds(0.2);
  EXPECT_THAT(stage.played, ElementsAre("day", "night"));

  auto& asking = Add<ScheduleSettingsLoader>();
  asking.updatePeriod = 1000;
  const auto serve = [&](int id) {
    web.Answer(asking.requestURL(), Format(R"({{"data": {{"id": {0}, "start": "then",
        "end": "2030-05-06T09:03:00Z", "settings": {{"actions": [{{"action": "Play",
        "args": "{0}"}}]}}}}}})",
                                           id));
  };
  serve(1);
  world.Seconds(50);
  serve(2);
  // This passes 09:03:00 by the common clock, the end that was served, so the loader asks again
  // long before its updatePeriod is up.
  world.Seconds(12);
  EXPECT_THAT(stage.played, ElementsAre("day", "night", "1", "2"));
}

TEST_F(ScheduleTest, CallsOnlyWhatAnObjectOffersAndGoesOnAfterMistakes) {
  auto& other = world.Add<Stage>("Other");
  // Keep is not offered, Other has no receiver and Nobody does not exist: each is reported and
  // skipped. The action without a name is passed over silently, and the last one still arrives.
  Add<ScheduleTableLoader>().scheduleTable.introRecord = ScheduleRecord{0,
                                                                        {{"Keep", "", "a"},
                                                                         {"Play", "Other", "b"},
                                                                         {"Play", "Nobody", "c"},
                                                                         {"", "Nobody", "d"},
                                                                         {"Play", "", "e"}}};
  world.Frames();
  EXPECT_EQ(stage.played, Texts{"e"});
  EXPECT_EQ(other.played, Texts{});
  EXPECT_THAT(Errors(), ElementsAre(HasSubstr("Keep"), HasSubstr("Other"),
                                    "[ScheduleTableLoader] action target not found: Nobody "));
}

TEST_F(ScheduleTest, AnOfferedObjectIsHiddenAndShownAgainByATableOfTheSpace) {
  auto& day = SceneObject::Make("Day");
  day.Add<ScheduleReceiver>().messages = {"SetActive"};
  auto& loader = Add<ScheduleTableLoader>();
  loader.tableJsonURL = "spaces/Fair/day.json";
  loader.updatePeriod = 0.2f;
  // The second round needs the object to be found although it is hidden.
  for (const bool shown : {false, true}) {
    web.Answer(content::AddressablesConfig::GetRemoteLoadPath() + "/spaces/Fair/day.json",
               Format(R"({{"introRecord": {{"actions": [{{"action": "SetActive", "target": "Day",
                   "args": "{0}"}}]}}}})",
                      shown));
    NextPoll();
    EXPECT_EQ(day.IsActive(), shown);
  }
  EXPECT_THAT(Errors(), testing::Not(testing::Contains(HasSubstr("Day"))));
}

TEST_F(ScheduleTest, SendsAPeriodOfTheServiceOnceAndEndsItInUtc) {
  SetLocalTimeZone("Asia/Tokyo");
  auto& loader = Add<ScheduleSettingsLoader>();
  const auto serve = [&](int id, const char* start, const char* end) {
    web.Answer(loader.requestURL(), Format(R"({{"data": {{"id": {0}, "start": "{1}", "end": "{2}",
        "settings": {{"actions": [{{"action": "Play", "args": "{0}"}}]}}}}}})",
                                           id, start, end));
  };
  EXPECT_EQ(NextPoll(), Texts{});
  EXPECT_THAT(world.lines.Texts(), testing::Contains("[ScheduleSettingsLoader] no actions"));

  loader.updatePeriod = 0.2f;
  // Noon at +02:00 is 10:00 UTC, an hour away; the start need not be a date.
  serve(7, "early", "2030-05-06T12:00:00+02:00");
  EXPECT_EQ(NextPoll(), Texts{"7"});
  EXPECT_NEAR(stage.left, 3600, 2);
  EXPECT_EQ(NextPoll(), Texts{});
  // Without times the answer counts as a failed poll: 7 is sent again, and 8 is not yet taken as
  // the period.
  serve(8, "", "");
  EXPECT_EQ(NextPoll(), Texts{"7"});
  // Without an offset the time is read as UTC, two hours away; read in the Tokyo zone set above it
  // would be past.
  serve(8, "early", "2030-05-06T11:00:00");
  EXPECT_EQ(NextPoll(), Texts{"8"});
  EXPECT_NEAR(stage.left, 7200, 2);
  // An end that cannot be read does not hold back the actions, and counts as one long past.
  serve(9, "early", "late");
  EXPECT_EQ(NextPoll(), Texts{"9"});
  EXPECT_LT(stage.left, -1e9);
  EXPECT_THAT(stage.periods, ElementsAre(7, 8, 9));
}

}  // namespace
}  // namespace zevrin::world::venues
