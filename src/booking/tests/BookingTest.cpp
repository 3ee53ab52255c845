/*
 * Drives the booking screen made from a template, with canned web answers and a clock set by hand.
 * Open drops the last screen, fixes zone and moment, copies the template and reads the calendar; a
 * test then clicks hours, has CheckTime post them and steps frames until the answers have been
 * dealt with. An answer must be in place before the step that asks for it, and it stays until
 * another replaces it. Rows show local days, whereas the times sent and received are in UTC.
 */
#include "booking/BookingTypes.h"
#include "booking/CalendarManager.h"
#include "booking/PostCalendarRequest.h"
#include "engine/loop/Clock.h"
#include "engine/media/MediaTypes.h"
#include "engine/scene/SceneFile.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Texts.h"
#include "engine/ui/UiTypes.h"
#include "session/tests/SessionTest.h"

namespace zevrin::booking {
namespace {

using engine::SceneObject;
using engine::Scenes;
using session::Heard;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

// Keys for web.Answer are method and path alone; the query that the calendar request carries, such
// as ?prefix=Rooftop, is left out.
constexpr char kCalendar[] = "GET /api/v1/events/calendar";
constexpr char kBook[] = "POST /api/v1/events/book";

/// In place of the program's, which closes other screens.
class OpenScreen : public engine::Component {};
/// In place of the program's, which hides what has no service.
class NeedsService : public engine::Component {
 public:
  std::string service;
};
BOOST_DESCRIBE_STRUCT(NeedsService, (), (service))

/// The booking screen of the Rooftop, before a backend that is a table.
struct BookingTest : session::SessionTest {
  // Types are registered before Open copies the template that is built from them. The default
  // balance of 299.01 counts as 300, so it pays for exactly three hours at 100.
  BookingTest() {
    engine::RegisterMediaTypes();
    engine::RegisterUiTypes();
    engine::Types::Add<OpenScreen>();
    engine::Types::Add<NeedsService>();
    RegisterBookingTypes();
    engine::Assets::AddFolder(ASSETS);
    web.Answer("GET /api/v1/spaces",
               R"({"data": [{"name": "Attic", "room_rental_price": 7},
                            {"name": "Rooftop", "room_rental_price": 100}]})");
    web.Answer(kCalendar, R"({"data": []})");
    web.Answer(kBook, R"({"data": true})");
    SetBalance("299.01");
  }

  // The balance travels as text, so a test can also serve one that isn't a number, such as
  // "1,299".
  void SetBalance(const std::string& balance) {
    web.Answer("GET /api/v1/user/balance",
               R"({"data": {"balance": {"balance": ")" + balance + R"("}}})");
  }

  /// Opens the screen in a time zone, at a moment in UTC.
  void Open(const std::string& zone, const std::string& now) {
    // Rows are looked up by name, so the earlier screen has to be gone before the next copy brings
    // rows of the same names.
    if (screen) DestroyNow(&screen->Owner());
    engine::SetLocalTimeZone(zone);
    SetTime(now);
    auto& opened = Copy(*engine::Template("templates/Booking"));
    // The name has to be set before Read, as it goes into the requests as their prefix and selects
    // the price: 100 for the Rooftop, not the 7 of the Attic listed ahead of it.
    opened.Get<PostCalendarRequest>()->RoomName = "Rooftop";
    screen = opened.Get<CalendarManager>();
    Read();
  }
  static void SetTime(const std::string& utc) {
    // The system clock counts from 1970, so the moment is turned into the time since then. The
    // text must match the pattern, as the result of ParseDate is used unchecked.
    const auto sinceZero = *engine::ParseDate(utc, "yyyy-MM-dd HH:mm") - engine::DateTime({1970});
    engine::FrameClock::SetUtc(std::chrono::system_clock::time_point(
        std::chrono::duration_cast<std::chrono::system_clock::duration>(sinceZero)));
  }
  void Read() {
    screen->Owner().Send("SendRequest");
    world.Frames(3);
  }

  // Row 1 is the local today and row 2 tomorrow; hours are children named by their number, so
  // Hour(2, 14) is the child "14" of "raw2".
  ToggleButton& Hour(int row, int hour) {
    return *Scenes::FindObject("raw" + std::to_string(row))
                ->GetTransform()
                .Find(std::to_string(hour))
                ->Owner()
                .Get<ToggleButton>();
  }
  void Click(int row, int hour) {
    Tell(Hour(row, hour).Owner(), &engine::ClickHandler::OnPointerClick, engine::PointerEvent());
  }
  /// Those of a row that can't be had: "3 4 own 5".
  std::string Closed(int row) {
    std::vector<std::string> closed;
    for (int hour = 0; hour < 24; ++hour) {
      const auto& button = Hour(row, hour);
      if (button.IsEnabled()) continue;
      // Only the colour of the image tells an hour of the user's from one that somebody else has.
      const bool isMine = button.Owner().Get<engine::Image>()->color == button.isMineColor;
      closed.push_back((isMine ? "own " : "") + std::to_string(hour));
    }
    return engine::Join(closed, " ");
  }
  static bool IsSeen(const char* name) { return Scenes::FindObject(name) != nullptr; }

  engine::Ref<CalendarManager> screen;
};

TEST_F(BookingTest, AnHourOfTheUsersIsBookedInUtc) {
  // Moscow is three hours ahead, so 14:00 there is booked as 11:00. In New York it is still 21:00
  // on the 17th, so row 1 is that day and its hour 23 falls on the 18th in UTC. The offset leaves
  // out summer time: Berlin in July sends 01:00:00, though 14:00 is booked as 12:00.
  const struct {
    const char *zone, *now;
    int row, hour;
    const char *date, *weekday, *booked, *offset;
  } cases[] = {
      {"Europe/Moscow", "2026-12-17 09:00", 2, 14, "18 Dec", "Fri", "2026-12-18 11:00", "03:00:00"},
      {"Asia/Kolkata", "2026-12-18 03:00", 1, 14, "18 Dec", "Fri", "2026-12-18 08:30", "05:30:00"},
      {"Europe/Berlin", "2026-07-01 23:30", 1, 14, "2 Jul", "Thu", "2026-07-02 12:00", "01:00:00"},
      {"America/New_York", "2026-12-18 02:00", 1, 23, "17 Dec", "Thu", "2026-12-18 04:00",
       "-05:00:00"},
      // The night in which clocks go forward is an hour short.
      {"Europe/Berlin", "2026-03-28 22:30", 2, 12, "29 Mar", "Sun", "2026-03-29 10:00", "01:00:00"},
  };
  for (const auto& [zone, now, row, hour, date, weekday, booked, offset] : cases) {
    Open(zone, now);
    auto& line = Hour(row, hour).GetTransform().Parent()->Owner();
    EXPECT_EQ(line.GetTransform().Find("Date")->Owner().Get<engine::Label>()->text, date);
    EXPECT_EQ(line.GetTransform().Find("Weekday")->Owner().Get<engine::Label>()->text, weekday);
    Click(row, hour);
    screen->CheckTime();
    // CheckTime has posted by the time it returns, so the last request is the booking even before
    // a frame has run.
    const auto& request = web.Requests().back();
    EXPECT_EQ(request.body,
              R"({"dates":[")" + std::string(booked) +
                  R"("],"prefix":"Rooftop","payment_method":"balance","is_public":"0"})");
    EXPECT_EQ(request.headers.Get("app-timezone"), offset);
    EXPECT_EQ(request.headers.Get("Content-Type"), "application/json");
    world.Frames(3);

    // Whoever asks again sees it as his.
    web.Answer(kCalendar, R"({"data": [{"time": ")" + std::string(booked) +
                              R"(:00", "is_free": false, "is_mine": true}]})");
    Read();
    // Hours ahead of the first one listed are closed as well, so only the end of the text is
    // compared.
    EXPECT_THAT(Closed(row), testing::EndsWith("own " + std::to_string(hour))) << zone;
    // The next case opens with an empty calendar again, or this booking would close hours in it.
    web.Answer(kCalendar, R"({"data": []})");
  }
}

TEST_F(BookingTest, ShowsWhatIsTakenAndWhatHasPassed) {
  Open("Europe/Moscow", "2026-12-18 08:30");
  EXPECT_FALSE(IsSeen("Loading"));
  EXPECT_EQ(Closed(1), "") << "an empty list says nothing";
  // Three hours are added for Moscow: 09:00 becomes 12, which is free, 10:00 becomes 13 and 11:00
  // becomes 14. 21:00 on the 19th is midnight of the 20th, hence hour 0 of row 3. The 27th and the
  // unreadable time close nothing in these rows, and hours before the first listed one count as
  // passed.
  web.Answer(kCalendar, R"({"data": [
    {"time": "2026-12-18 09:00:00", "is_free": true},
    {"time": "2026-12-18 10:00:00", "is_free": false},
    {"time": "2026-12-18 11:00:00", "is_free": false, "is_mine": true},
    {"time": "2026-12-19 21:00:00", "is_free": false},
    {"time": "2026-12-27 10:00:00", "is_free": false},
    {"time": "soon", "is_free": false}]})");
  Click(1, 13);
  EXPECT_EQ(screen->price, 100);
  Read();
  EXPECT_EQ(Closed(1), "0 1 2 3 4 5 6 7 8 9 10 11 13 own 14");
  EXPECT_EQ(Closed(2), "");
  EXPECT_EQ(Closed(3), "0");
  EXPECT_EQ(screen->price, 0) << "somebody else was faster";
  // A click on a closed hour chooses nothing, so the price stays at 0.
  Click(1, 13);
  EXPECT_EQ(screen->price, 0);
}

TEST_F(BookingTest, WhoeverCanPayMayRent) {
  const struct {
    const char* balance;
    int hours;
    bool mayRent, isTold;
  } cases[] = {
      {"299.01", 0, false, false}, {"299.01", 3, true, false}, {"299.01", 4, false, true},
      {"1,299", 1, true, false},   {"-5", 1, true, false},  // not known, so the backend decides
  };
  for (const auto& [balance, hours, mayRent, isTold] : cases) {
    SetBalance(balance);
    Open("UTC", "2026-12-18 08:30");
    for (int hour = 0; hour < hours; ++hour) Click(1, 10 + hour);
    EXPECT_EQ(screen->price, 100 * hours);
    EXPECT_EQ(screen->rentBtn->interactable, mayRent) << balance << ' ' << hours;
    EXPECT_EQ(IsSeen("NotEnough"), isTold) << balance << ' ' << hours;
  }
  // With nothing to pay, a balance of 0 is enough, but an hour still has to be chosen before
  // renting is possible.
  SetBalance("0");
  web.Answer("GET /api/v1/spaces", R"({"data": [{"name": "Rooftop", "room_rental_price": 0}]})");
  Open("UTC", "2026-12-18 08:30");
  EXPECT_FALSE(screen->rentBtn->interactable);
  Click(1, 10);
  EXPECT_TRUE(screen->rentBtn->interactable) << "it costs nothing";
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error),
              ElementsAre("[GetBalanceApiRequest] couldn't parse balance 1,299",
                          "[GetBalanceApiRequest] couldn't parse balance -5"));
}

// Opened a minute before midnight, the rows stand for the 18th, 19th and 20th. The clock then
// passes midnight, yet row 2 is still booked as the 19th. The dates go out in order of time, 7
// before 9, not in the order of the clicks.
TEST_F(BookingTest, RentsAllThatWasChosenOnTheDaysThatWereShown) {
  Open("UTC", "2026-12-18 23:59");
  Click(2, 9);
  Click(3, 8);
  Click(2, 7);
  SetTime("2026-12-19 00:01");
  screen->CheckTime();
  EXPECT_EQ(screen->price, 0);
  EXPECT_EQ(engine::ParseJson(web.Requests().back().body)["dates"],
            engine::ParseJson(R"(["2026-12-19 07:00", "2026-12-19 09:00", "2026-12-20 08:00"])"));
  EXPECT_TRUE(IsSeen("Loading"));
  // A second attempt while the first is under way only logs a warning.
  screen->CheckTime();
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Warning),
              ElementsAre("PostDate already in progress!"));
  SetBalance("12.01");
  world.Frames(4);
  EXPECT_TRUE(IsSeen("Rented"));
  EXPECT_FALSE(IsSeen("Loading"));
  // A success has the balance read again, and it is rounded up: 12.01 becomes 13.
  EXPECT_EQ(screen->PlayerBalance, 13);
}

TEST_F(BookingTest, SaysWhyNothingWasRented) {
  // The message about the balance counts with or without its full stop, but the bare word
  // "Insufficient" does not. Status 401 asks to sign in whatever the body is, even one that is no
  // JSON, and both windows can show together.
  const struct {
    engine::HttpResponse answer;
    bool asksForMoney, asksToSignIn;
  } cases[] = {
      {{400, R"({"message": "You have insufficient balance to perform this operation."})"},
       true,
       false},
      {{401, R"({"message": "You have insufficient balance to perform this operation"})"},
       true,
       true},
      {{401, "<html>"}, false, true},
      {{500, R"({"message": "Insufficient"})"}, false, false},
  };
  for (const auto& [answer, asksForMoney, asksToSignIn] : cases) {
    web.Answer(kBook, answer);
    Open("UTC", "2026-12-18 08:30");
    Click(1, 12);
    screen->CheckTime();
    world.Frames(3);
    EXPECT_FALSE(IsSeen("Loading"));
    EXPECT_FALSE(IsSeen("Rented"));
    EXPECT_EQ(IsSeen("Insufficient"), asksForMoney) << answer.body;
    EXPECT_EQ(IsSeen("SignInFirst"), asksToSignIn) << answer.body;
  }
}

TEST_F(BookingTest, AnHourThatSomebodyElseGotTurnsTaken) {
  web.Answer(kBook, 409);
  Open("UTC", "2026-12-18 08:30");
  Click(2, 12);
  // Put in place after Open has read an empty calendar, so the closed hour can only come from a
  // second read after the 409.
  web.Answer(kCalendar, R"({"data": [{"time": "2026-12-19 12:00:00", "is_free": false}]})");
  screen->CheckTime();
  world.Frames(4);
  EXPECT_THAT(Closed(2), testing::EndsWith(" 12"));
  EXPECT_FALSE(IsSeen("Loading"));
}

TEST_F(BookingTest, ShowsWhatIsTakenFromItsFirstFrameOnAndTheNextDayAnew) {
  Open("UTC", "2026-12-18 08:30");
  screen->Owner().SetActive(false);
  auto& early = Copy(*engine::Template("templates/Booking"));
  screen = early.Get<CalendarManager>();
  // Called before the copy has had a frame, so this checks that the first frames don't wipe what
  // was closed. The two flags are free and mine.
  screen->DisableButtonsTime("2026-12-18 12:00:00", false, false);
  world.Frames(3);
  EXPECT_EQ(Closed(1), "12");

  early.SetActive(false);
  SetTime("2026-12-19 08:30");
  // Becoming active on a later day starts the rows afresh, so the 12 that was closed for the 18th
  // is gone.
  early.SetActive(true);
  world.Frames();
  EXPECT_EQ(Closed(1), "");
  screen->DisableButtonsTime("2026-12-19 13:00:00", false, true);
  EXPECT_EQ(Closed(1), "own 13");
}

TEST_F(BookingTest, ASuccessReadsTheCalendarOnce) {
  Open("UTC", "2026-12-18 08:30");
  // Opening the screen has already asked for the calendar, so only the difference counts.
  const int before = Asked("calendar?prefix=Rooftop");
  Click(1, 12);
  screen->CheckTime();
  world.Frames(4);
  EXPECT_EQ(Asked("calendar?prefix=Rooftop") - before, 1);
}

TEST_F(BookingTest, TheHourThatClocksSkipCannotBeChosen) {
  // On 28 March clocks go from 02:00 to 03:00, so hour 2 of row 2 is closed although the calendar
  // is empty. The hours 1 and 3 are adjacent in UTC, 00:00 and 01:00, and two of the three clicks
  // cost 200.
  Open("Europe/Berlin", "2027-03-27 09:00");
  EXPECT_EQ(Closed(1) + '|' + Closed(2) + '|' + Closed(3), "|2|");
  for (const int hour : {1, 2, 3}) Click(2, hour);
  EXPECT_EQ(screen->price, 200);
  screen->CheckTime();
  EXPECT_EQ(engine::ParseJson(web.Requests().back().body)["dates"],
            engine::ParseJson(R"(["2027-03-28 00:00", "2027-03-28 01:00"])"));
}

TEST_F(BookingTest, WithoutItsHoursTheScreenSaysSoAndGoes) {
  for (const int status : {404, 503}) {
    web.Answer(kCalendar, status);
    Open("UTC", "2026-12-18 08:30");
    EXPECT_FALSE(screen->Owner().IsActive()) << status;
  }
}

TEST_F(BookingTest, WhatCannotBeReadIsAskedForAgainAndNoReasonIsMadeUp) {
  auto& heard = world.Add<Heard>();
  TellToasts(heard);
  web.Answer("GET /api/v1/user/balance", 503);
  web.Answer("GET /api/v1/spaces", 503);
  Open("UTC", "2026-12-18 08:30");
  Click(1, 12);
  EXPECT_FALSE(IsSeen("NotEnough"));
  // Two reads fail but only one toast appears.
  EXPECT_THAT(heard.lines, ElementsAre("toast notread"));
  web.Answer("GET /api/v1/spaces", R"({"data": [{"name": "Rooftop", "room_rental_price": 100}]})");
  // Six seconds are long enough for a repeated read. The price is known now while the balance
  // still isn't, so renting is allowed.
  world.Seconds(6);
  EXPECT_EQ(screen->price, 100);
  EXPECT_TRUE(screen->rentBtn->interactable);

  // Unlike a failure on opening, a failed read after a booking leaves the screen open, and the
  // hour just rented is shown as the user's own.
  web.Answer(kCalendar, 503);
  screen->CheckTime();
  world.Frames(4);
  EXPECT_TRUE(IsSeen("Rented"));
  EXPECT_FALSE(IsSeen("Loading"));
  EXPECT_EQ(Closed(1), "own 12");
  web.Answer(kCalendar, R"({"data": [
    {"time": "2026-12-18 12:00:00", "is_free": false, "is_mine": true},
    {"time": "2026-12-18 13:00:00", "is_free": false}]})");
  SetBalance("50");
  world.Seconds(6);
  EXPECT_EQ(Closed(1), "0 1 2 3 4 5 6 7 8 9 10 11 own 12 13");
  Click(1, 14);
  // The balance has been read by now, and 50 doesn't cover 100.
  EXPECT_FALSE(screen->rentBtn->interactable);
  EXPECT_TRUE(IsSeen("NotEnough"));
}

TEST_F(BookingTest, ANewBalanceDecidesAnewWhetherHeMayRent) {
  Open("UTC", "2026-12-18 08:30");
  // Four hours cost 400, more than the balance at opening; UpdateBalance has to lift the refusal
  // without another click.
  for (const int hour : {10, 11, 12, 13}) Click(1, hour);
  SetBalance("9000");
  screen->UpdateBalance();
  world.Frames(3);
  EXPECT_TRUE(screen->rentBtn->interactable);
  EXPECT_FALSE(IsSeen("NotEnough"));
}

}  // namespace
}  // namespace zevrin::booking
