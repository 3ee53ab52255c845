/*
 * Tests how numbers, decimals, dates and spans of time are written and read, in the invariant
 * culture and in others. Most tests compare exact texts, often from tables of cases, and many read
 * the result back. The local time zone is shared state, so tests that convert between zones set it
 * first.
 */
#include "engine/text/Format.h"

#include <gmock/gmock.h>

#include "engine/text/DateFormat.h"
#include "engine/text/Decimal.h"

namespace engine {
namespace {

using namespace std::chrono_literals;

const auto& kGerman = Culture::Of("de");
const auto& kRussian = Culture::Of("ru");

TEST(NumberFormat, KnowsTheForms) {
  // Rounding works on the decimal digits: 2.5 gives 2 and 3.5 gives 4, and 0.12345 times a hundred
  // is 12.345, a half that goes to the even 12.34. 99.96 carries into a new place, and -0.004
  // loses its sign once it is rounded to zero. -1 is a 32-bit int, hence eight F.
  const struct {
    AnyNumber value;
    const char* form;
    const char* text;
  } cases[] = {{1234.5, "", "1234.5"},
               {2.5, "F0", "2"},
               {3.5, "F0", "4"},
               {99.96, "F1", "100.0"},
               {-0.004, "F2", "0.00"},
               {1e-9, "F2", "0.00"},
               {0.07f, "F1", "0.1"},
               {1234567.891, "N2", "1,234,567.89"},
               {-123, "N0", "-123"},
               {0.12345, "P2", "12.34 %"},
               {1, "P0", "100 %"},
               {0.029, "P1", "2.9 %"},
               {7, "D4", "0007"},
               {-7, "D2", "-07"},
               {-1, "X8", "FFFFFFFF"},
               {std::uint8_t{10}, "x2", "0a"},
               {3.0, "0.0#", "3.0"},
               {3.146, "0.0#", "3.15"},
               {0.25, "0.#", "0.2"},
               {5, "00", "05"},
               {5.25, "00.#", "05.2"},
               {0.5, "0.000", "0.500"},
               {INFINITY, "F2", "Infinity"}};
  for (const auto& [value, form, text] : cases) EXPECT_EQ(FormatNumber(value, form), text) << form;
  // "D2" is a known form, but 1.5 is no whole number.
  for (const auto* bad : {"Q2", "F-1", "Fx", "D2"}) {
    EXPECT_THROW(FormatNumber(1.5, bad), std::invalid_argument) << bad;
  }
}

TEST(NumberFormat, FollowsTheCulture) {
  EXPECT_EQ(FormatNumber(1234.5, "N1", kGerman), "1.234,5");
  EXPECT_EQ(FormatNumber(1234.5, "", kGerman), "1234,5");
  // The culture decides on which side the percent sign stands and whether there is a space.
  EXPECT_EQ(FormatNumber(0.5, "P0", Culture::Of("en-US")), "50%");
  EXPECT_EQ(FormatNumber(0.5, "P0", Culture::Of("tr")), "%50");
  EXPECT_EQ(ParseNumber("1.234,5", kGerman), 1234.5);
  EXPECT_EQ(ParseNumber("1,5", kRussian), 1.5);
}

TEST(Decimal, KeepsEveryPlace) {
  const auto amount = *Decimal::Parse("1234567.10000001");
  EXPECT_EQ(FormatNumber(amount, "N8"), "1,234,567.10000001");
  // A difference may be negative, although Parse takes no sign.
  EXPECT_EQ(ToText(amount - *Decimal::Parse("1234567.10000002")), "-0.00000001");
  EXPECT_EQ(ToText(*Decimal::Parse("007.50")), "7.5");
  EXPECT_EQ(ToText(*Decimal::Parse(".000000000000000001")), "0.000000000000000001");
  EXPECT_EQ(*Decimal::Parse("0.00"), Decimal());
  EXPECT_LT(Decimal(2), *Decimal::Parse("2.1"));
  // Parse is stricter than ParseNumber: no sign, exponent, blanks or marks between thousands. The
  // last text, with 21 digits, is refused too.
  for (const auto* bad : {"", ".", "-1", "1e3", "1,0", " 1", "1.2.3", "999999999999999999999"}) {
    EXPECT_EQ(Decimal::Parse(bad), std::nullopt) << bad;
  }
}

TEST(Format, PutsValuesWhereTheyBelong) {
  // Doubled braces stand for literal ones, so {{{2}}} is the value 2 within braces. The empty
  // optional writes nothing.
  EXPECT_EQ(Format("{1} {0:F1} {{{2}}} {3}{4}", 0.25, "text", true, std::optional<int>(), 7s),
            "text 0.2 {True} 00:00:07");
  // German puts a no-break space before the percent sign.
  EXPECT_EQ(Format(kGerman, "{0:P1}", 0.125), "12,5\u00a0%");
  EXPECT_EQ(Format("{0:yyyy-MM-dd_HH-mm-ss}.png", DateTime({2026, 12, 18, 9, 30, 5})),
            "2026-12-18_09-30-05.png");
  EXPECT_EQ(Format("{0:g}", 65s), "0:01:05");
  // 49 hours are 2 days and 1 hour, and 65 seconds are 1:05. The fraction .059 is cut to .05, not
  // rounded to .06.
  EXPECT_EQ(Format(R"({0:d' days 'h\:mm\:ss\.ff})", 49h + 65s + 59ms), "2 days 1:01:05.05");
  // There is one argument, so {1} points past the end.
  for (const auto* bad : {"{1}", "{", "}", "{x}", "{}", "{0:Q}"}) {
    EXPECT_THROW(Format(bad, 1), std::invalid_argument) << bad;
  }
}

TEST(DateTime, CalculatesAndKeepsItsKind) {
  // One tick of 100 ns before midnight. Adding a tick carries through every field into 29
  // February, as 2024 is a leap year.
  const DateTime date({2024, 2, 28, 23, 59, 59, 9'999'999}, DateKind::Utc);
  const DateTime next = date + TimeSpan(1);
  EXPECT_EQ(next, DateTime({2024, 2, 29}));
  // Equality leaves the kind out, so it is checked separately.
  EXPECT_EQ(next.Kind(), DateKind::Utc);
  // A Thursday, with Sunday as 0.
  EXPECT_EQ(next.DayOfWeek(), 4);
  EXPECT_EQ(date.Date(), DateTime({2024, 2, 28}));
  EXPECT_EQ(DateTime(std::chrono::system_clock::from_time_t(0)), DateTime({1970, 1, 1}));
  EXPECT_EQ(DateTime().Split().year, 1);
  // A default DateTime is the earliest there is, the start of year 1.
  EXPECT_THROW(DateTime() - 1s, std::out_of_range);
  EXPECT_THROW(DateTime({2025, 2, 29}), std::out_of_range);
  EXPECT_EQ(ToText(TimeSpan(-5h)), "-05:00:00");
  // The fraction has seven places, one for each decimal down to the tick.
  EXPECT_EQ(ToText(TimeSpan(49h + 250ms)), "2.01:00:00.2500000");
}

TEST(DateTime, ChangesClocksWithTheZoneOfItsDay) {
  SetLocalTimeZone("Europe/Berlin");
  const DateTime summer({2026, 7, 1, 12}, DateKind::Utc), winter({2026, 1, 1, 12}, DateKind::Utc);
  // Berlin is two hours ahead of UTC in July and one in January; the offset belongs to the date,
  // not to the day on which the test runs.
  EXPECT_EQ(summer.ToLocal(), DateTime({2026, 7, 1, 14}));
  EXPECT_EQ(winter.ToLocal(), DateTime({2026, 1, 1, 13}));
  EXPECT_EQ(summer.ToLocal().ToUtc(), summer);
  // A local time is not shifted a second time.
  EXPECT_EQ(summer.ToLocal().ToLocal(), summer.ToLocal());
  // The base offset leaves summer time out.
  EXPECT_EQ(LocalBaseOffset(), 1h);
  EXPECT_EQ(FormatDate(summer.ToLocal(), "HH:mmK"), "14:00+02:00");
  SetLocalTimeZone("America/New_York");
  // New York lies behind UTC, so shifting the earliest date would leave the range.
  EXPECT_EQ(DateTime().ToLocal(), DateTime()) << "no date stays none";
}

TEST(DateFormat, WritesTheSixLanguages) {
  const DateTime date({2026, 12, 18, 9, 5, 7});
  const std::pair<const char*, const char*> cases[] = {
      {"", "Fri 18 Dec 2026, 9:05"},   {"en", "Fri 18 Dec 2026, 9:05"},
      {"de", "Fr 18 Dez 2026, 9:05"},  {"es", "vie 18 dic 2026, 9:05"},
      {"ru", "пт 18 дек. 2026, 9:05"}, {"tr", "Cum 18 Ara 2026, 9:05"},
      {"bg", "пт 18 дек 2026, 9:05"}};
  for (const auto& [name, text] : cases) {
    const auto& culture = Culture::Of(name);
    EXPECT_EQ(FormatDate(date, "ddd dd MMM yyyy, H:mm", culture), text);
    // The pattern has no time, so just the day comes back.
    EXPECT_EQ(ParseDate(FormatDate(date, "dd MMMM yyyy", culture), "dd MMMM yyyy", culture),
              date.Date());
    EXPECT_EQ(ParseAnyDate(ToText(date, culture), culture), date) << ToText(date, culture);
  }
  // Russian puts the month in the genitive beside a day and in the nominative without one.
  EXPECT_EQ(FormatDate(date, "dd MMMM yyyy", kRussian), "18 декабря 2026");
  EXPECT_EQ(FormatDate(date, "MMMM yy", kRussian), "декабрь 26");
  EXPECT_EQ(FormatDate(date, "h:mm tt"), "9:05 AM");
  // The hour 0 is written as 12 on the twelve-hour clock.
  EXPECT_EQ(FormatDate(DateTime({2026, 1, 1, 0, 30}), "hh:mm tt"), "12:30 AM");
}

TEST(DateFormat, ReadsExactForms) {
  EXPECT_EQ(ParseDate("18/12/26 09:05:07", "dd'/'MM'/'yy HH:mm:ss"),
            DateTime({2026, 12, 18, 9, 5, 7}));
  // Names of months and am or pm are read in any case, and 12:05 am is five past midnight.
  EXPECT_EQ(ParseDate("18 DEC 2026, 12:05 am", "dd MMM yyyy, h:mm tt"),
            DateTime({2026, 12, 18, 0, 5}));
  const std::string pattern = "yyyy-MM-dd HH:mm:ss";
  // Exact means exact: a missing time, one digit for HH, a day that does not exist, a blank at
  // either end and the hour 24 are all refused.
  for (const auto* bad : {"", "2026-12-18", "2026-12-18 9:05:07", "2026-02-30 00:00:00",
                          " 2026-12-18 09:05:07", "2026-12-18 09:05:07 ", "2026-12-18 24:00:00"}) {
    EXPECT_EQ(ParseDate(bad, pattern), std::nullopt) << bad;
  }
}

TEST(DateFormat, ReadsFreeForms) {
  SetLocalTimeZone("Europe/Berlin");
  const DateTime date({2026, 12, 18, 9, 5});
  // Every text means 9:05 in Berlin, which is one hour ahead in December: 08:05Z and 10:05+02:00
  // are the same moment. 12/18 has the month first, as en-US writes it.
  for (const auto* text : {"2026-12-18 09:05:00", "2026-12-18T09:05", "2026-12-18T08:05:00Z",
                           "2026-12-18T10:05:00.000000+02:00", "12/18/2026 9:05:00 AM",
                           "18 Dec 2026, 09:05", "Dec 18, 2026 9:05 am"}) {
    EXPECT_EQ(ParseAnyDate(text, Culture::Of("en-US")), date) << text;
  }
  EXPECT_EQ(ParseAnyDate("2026-12-18T08:05:00Z")->Kind(), DateKind::Local);
  for (const auto* bad : {"", "soon", "2026-12-18 noon", "2026-13-18", "2026"}) {
    EXPECT_EQ(ParseAnyDate(bad), std::nullopt) << bad;
  }
}

TEST(DateFormat, RoundTripKeepsValueAndKind) {
  for (const auto kind : {DateKind::Utc, DateKind::Local, DateKind::Unknown}) {
    const DateTime date({2026, 1, 2, 3, 4, 5, 1234567}, kind);
    const auto read = ParseRoundTrip(ToRoundTripText(date));
    EXPECT_EQ(read, date);
    // Since equal dates may differ in kind, the value alone would not show that it was kept.
    EXPECT_EQ(read->Kind(), kind);
  }
  EXPECT_EQ(ToRoundTripText(DateTime({2026, 1, 2, 3, 4, 5}, DateKind::Utc)),
            "2026-01-02T03:04:05.0000000Z");
  // The round-trip form demands its seven decimals.
  EXPECT_EQ(ParseRoundTrip("2026-01-02T03:04:05Z"), std::nullopt);
}

}  // namespace
}  // namespace engine
