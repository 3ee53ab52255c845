/*
 * Writes dates by a pattern and reads them back. Tokens() splits the pattern into runs of letters
 * and literal texts; FormatDate() turns each token into text, while a Taker takes the same tokens
 * off the front of a text and fills a Reading. Dated() then checks the fields and makes a
 * DateTime, in UTC if the text named a zone, which InLocalTime() turns into local time. Take()
 * changes its arguments only on success, so that one pattern after another can be tried on the
 * same text.
 */
#include "engine/text/DateFormat.h"

#include <algorithm>
#include <initializer_list>
#include <stdexcept>
#include <vector>

#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"

namespace engine {
namespace {

constexpr std::string_view kRoundTrip = "yyyy-MM-dd'T'HH:mm:ss.fffffffK";

/// A run of one pattern letter, or a text that stands for itself.
struct Token {
  // 0 marks a literal, which is held in text.
  char letter = 0;
  int count = 0;
  std::string text;
};

std::vector<Token> Tokens(std::string_view pattern) {
  std::vector<Token> tokens;
  for (std::size_t i = 0; i < pattern.size();) {
    const char c = pattern[i];
    if (c == '\'') {
      // A quote without a partner runs to the end of the pattern. Two quotes in a row give an
      // empty text, not a quote.
      const auto end = std::min(pattern.find(c, i + 1), pattern.size());
      tokens.push_back({.text = std::string(pattern.substr(i + 1, end - i - 1))});
      i = end + 1;
    } else if (c == '\\') {
      tokens.push_back({.text = std::string(pattern.substr(i + 1, 1))});
      i += 2;
    } else if (std::string_view("yMdHhmsftK").find(c) != std::string_view::npos) {
      // "yyyy-MM" gives y with a count of 4, the text "-", and M with a count of 2.
      const auto end = std::min(pattern.find_first_not_of(c, i), pattern.size());
      tokens.push_back({.letter = c, .count = static_cast<int>(end - i)});
      i = end;
    } else if ((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z')) {
      throw std::invalid_argument("No date pattern: " + std::string(pattern));
    } else {
      tokens.push_back({.text = std::string(1, c)});
      ++i;
    }
  }
  return tokens;
}

int Power10(int exponent) {
  return exponent <= 0 ? 1 : 10 * Power10(exponent - 1);
}

// Fills up with zeros but never cuts: 7 in two digits is "07", 2026 stays "2026".
std::string Padded(std::int64_t value, int digits) {
  const std::string text = std::to_string(value);
  return std::string(std::max<int>(0, digits - static_cast<int>(text.size())), '0') + text;
}

std::string ZoneOf(const DateTime& date) {
  if (date.Kind() == DateKind::Unknown) return "";
  if (date.Kind() == DateKind::Utc) return "Z";
  // The distance from the date's own UTC form includes summer time if it holds on that date. 330
  // minutes give 330 / 60 = 5 and 330 % 60 = 30, so "+05:30".
  const TimeSpan ahead = date - date.ToUtc();
  const auto minutes = std::chrono::abs(ahead) / std::chrono::minutes(1);
  return (ahead < TimeSpan(0) ? "-" : "+") + Padded(minutes / 60, 2) + ":" +
         Padded(minutes % 60, 2);
}

/// What a text says, field by field.
struct Reading {
  DateTime::Parts parts;
  // Unset if no AM or PM was read; the hour then counts from 0 to 23.
  std::optional<bool> afternoon;
  std::optional<TimeSpan> aheadOfUtc;
};

/// Takes fields off the front of a text.
class Taker {
 public:
  // Keeps references: whatever is taken disappears from the caller's view as well.
  Taker(std::string_view& rest, const Culture& culture) : rest_(rest), culture_(culture) {}

  // After a false answer, part of the token may already be gone from the text, so whoever wants to
  // try again must work on a copy.
  bool Take(const Token& token, Reading& reading) {
    auto& parts = reading.parts;
    const int count = token.count;
    switch (token.letter) {
      case 0:
        return TakeText(token.text);
      case 'y':
        if (!TakeNumber(count, count, parts.year)) return false;
        // 49 becomes 2049, and 50 becomes 1950.
        if (count <= 2) parts.year += parts.year < 50 ? 2000 : 1900;
        return true;
      case 'M':
        if (count <= 2) return TakeNumber(count, 2, parts.month);
        // All three lists have January at 0, so it doesn't matter which one matched. No match
        // gives 1 - 1 = 0, which the next line refuses.
        parts.month =
            1 + TakeName({culture_.months, culture_.monthsAfterDay, culture_.shortMonths});
        return parts.month > 0;
      case 'd':
        if (count <= 2) return TakeNumber(count, 2, parts.day);
        // The day's name must be a known one, but it is not compared with the date.
        return TakeName({culture_.days, culture_.shortDays}) >= 0;
      case 'H':
      case 'h':
        return TakeNumber(count, 2, parts.hour);
      case 'm':
        return TakeNumber(count, 2, parts.minute);
      case 's':
        return TakeNumber(count, 2, parts.second);
      case 'f':
        if (!TakeNumber(count, count, parts.fraction)) return false;
        // Fractions are kept in ten-millionths of a second: "123" read by fff becomes 123 * 10000
        // = 1230000.
        parts.fraction *= Power10(7 - count);
        return true;
      case 't':
        return TakeHalf(reading.afternoon);
      default:
        return TakeZone(reading.aheadOfUtc);
    }
  }

  bool TakeText(std::string_view text) {
    if (!rest_.starts_with(text)) return false;
    rest_.remove_prefix(text.size());
    return true;
  }

  // Digits beyond the most stay for the next token, so yyyyMMdd splits "20260102" into 2026, 01
  // and 02.
  bool TakeNumber(int least, int most, int& number) {
    const auto end = std::min(rest_.find_first_not_of("0123456789"), rest_.size());
    const auto digits = rest_.substr(0, std::min<std::size_t>(end, most));
    if (static_cast<int>(digits.size()) < least) return false;
    rest_.remove_prefix(digits.size());
    number = ParseNumber<int>(digits).value_or(0);
    return true;
  }

 private:
  /// The place of the longest name that the text begins with, or -1.
  int TakeName(std::initializer_list<std::span<const std::string>> lists) {
    int place = -1;
    std::size_t length = 0;
    for (const auto& names : lists) {
      for (std::size_t i = 0; i < names.size(); ++i) {
        const auto& name = names[i];
        // Only a longer name replaces a match, so "June" is not taken as "Jun" with an "e" left
        // behind. Empty names never match.
        if (name.size() <= length || !EqualIgnoringCase(rest_.substr(0, name.size()), name))
          continue;
        place = static_cast<int>(i);
        length = name.size();
      }
    }
    rest_.remove_prefix(length);
    return place;
  }

  bool TakeHalf(std::optional<bool>& afternoon) {
    const std::string halves[] = {culture_.am, culture_.pm};
    const int half = TakeName({halves});
    afternoon = half == 1;
    return half >= 0;
  }

  // A missing zone is no failure and leaves the offset unset. "+02:00", "+0200" and "+02" mean the
  // same.
  bool TakeZone(std::optional<TimeSpan>& aheadOfUtc) {
    if (TakeText("Z")) {
      aheadOfUtc = TimeSpan(0);
      return true;
    }
    const int sign = TakeText("+") ? 1 : TakeText("-") ? -1 : 0;
    if (sign == 0) return true;  // no zone
    int hours = 0, minutes = 0;
    if (!TakeNumber(2, 2, hours)) return false;
    if (!rest_.empty() && (TakeText(":"), !TakeNumber(2, 2, minutes))) return false;
    aheadOfUtc = sign * (std::chrono::hours(hours) + std::chrono::minutes(minutes));
    return true;
  }

  std::string_view& rest_;
  const Culture& culture_;
};

// Works on copies and hands them back only when every token has matched. Text may be left over;
// that is for the caller to judge.
bool Take(std::string_view& rest, std::string_view pattern, const Culture& culture,
          Reading& reading) {
  const auto tokens = Tokens(pattern);
  std::string_view text = rest;
  Reading read = reading;
  Taker taker(text, culture);
  for (const auto& token : tokens) {
    if (!taker.Take(token, read)) return false;
  }
  rest = text;
  reading = read;
  return true;
}

// The DateTime constructor throws for fields that make no date, such as February 30. Here that
// becomes an empty answer.
std::optional<DateTime> Dated(Reading reading) try {
  if (reading.afternoon) {
    if (reading.parts.hour < 1 || reading.parts.hour > 12) return std::nullopt;
    // 12 AM gives 12 % 12 + 0 = 0, 12 PM gives 0 + 12 = 12, and 3 PM gives 3 + 12 = 15.
    reading.parts.hour = reading.parts.hour % 12 + (*reading.afternoon ? 12 : 0);
  }
  const DateTime date(reading.parts);
  if (!reading.aheadOfUtc) return date;
  // A clock ahead of UTC shows a later time, so the lead is taken away: 14:00+02:00 is 12:00 UTC.
  return (date - *reading.aheadOfUtc).As(DateKind::Utc);
} catch (const std::out_of_range&) {
  return std::nullopt;
}

std::optional<DateTime> InLocalTime(const std::optional<DateTime>& date) {
  return date && date->Kind() == DateKind::Utc ? date->ToLocal() : date;
}

/// The rest of a text that began with a date: nothing, or a time in whatever form.
bool TakeAnyTime(std::string_view rest, const Culture& culture, Reading& reading) {
  if (rest.empty()) return true;
  // The taker and the lambda below shorten the same view, so each goes on where the other stopped.
  Taker taker(rest, culture);
  taker.TakeText(",");
  if (!taker.TakeText("T") && !taker.TakeText(" ")) return false;
  const auto takes = [&](std::string_view pattern) {
    return Take(rest, pattern, culture, reading);
  };
  // The first match is final, so longer forms come first: "H:mm" would also match the front of
  // "14:05:09" and leave ":09", which fails at the end.
  if (!takes(culture.longTime) && !takes("h:mm:ss tt") && !takes("h:mm tt") && !takes("H:mm:ss") &&
      !takes("H:mm")) {
    return false;
  }
  if (taker.TakeText(".")) {
    const auto digits = std::min(rest.find_first_not_of("0123456789"), rest.size());
    std::string fraction(rest.substr(0, digits));
    // Fills up or cuts to seven digits: "5" becomes 5000000, half a second, and an eighth digit is
    // dropped.
    fraction.resize(7, '0');
    reading.parts.fraction = ParseNumber<int>(fraction).value_or(0);
    rest.remove_prefix(digits);
  }
  taker.TakeText(" ");
  // K also accepts a text without a zone, so only the check for an empty rest refuses what is left
  // over.
  return takes("K") && rest.empty();
}

}  // namespace

std::string FormatDate(const DateTime& date, std::string_view pattern, const Culture& culture) {
  const auto parts = date.Split();
  const auto tokens = Tokens(pattern);
  // Decides the form of a month's name: "d MMMM" needs the one that follows a day number, "MMMM
  // yyyy" the one that stands alone. A weekday's name doesn't count as a day number.
  const bool hasDay = std::any_of(tokens.begin(), tokens.end(), [](const Token& token) {
    return token.letter == 'd' && token.count <= 2;
  });
  std::string text;
  for (const auto& [letter, count, plain] : tokens) {
    switch (letter) {
      case 0:
        text += plain;
        break;
      case 'y':
        text += Padded(count <= 2 ? parts.year % 100 : parts.year, count);
        break;
      case 'M': {
        const auto& names = count == 3 ? culture.shortMonths
                            : hasDay   ? culture.monthsAfterDay
                                       : culture.months;
        text += count <= 2 ? Padded(parts.month, count) : names[parts.month - 1];
        break;
      }
      case 'd': {
        const auto& names = count == 3 ? culture.shortDays : culture.days;
        text += count <= 2 ? Padded(parts.day, count) : names[date.DayOfWeek()];
        break;
      }
      case 'H':
        text += Padded(parts.hour, count);
        break;
      case 'h':
        // Midnight gives (0 + 11) % 12 + 1 = 12, and hour 13 gives 24 % 12 + 1 = 1.
        text += Padded((parts.hour + 11) % 12 + 1, count);
        break;
      case 'm':
        text += Padded(parts.minute, count);
        break;
      case 's':
        text += Padded(parts.second, count);
        break;
      case 'f':
        // Cuts and doesn't round: fff makes 1239999 / 10000 = 123.
        text += Padded(parts.fraction / Power10(7 - count), count);
        break;
      case 't':
        text += parts.hour < 12 ? culture.am : culture.pm;
        break;
      case 'K':
        text += ZoneOf(date);
        break;
    }
  }
  return text;
}

std::optional<DateTime> ParseDate(std::string_view text, std::string_view pattern,
                                  const Culture& culture) {
  Reading reading;
  if (!Take(text, pattern, culture, reading) || !text.empty()) return std::nullopt;
  return InLocalTime(Dated(reading));
}

std::string ToText(const DateTime& date, const Culture& culture) {
  return FormatDate(date, culture.shortDate + " " + culture.longTime, culture);
}

std::optional<DateTime> ParseAnyDate(std::string_view text, const Culture& culture) {
  const std::string trimmed = Trim(text);
  // The given culture goes first, so its own order of day and month wins wherever its short date
  // fits the text.
  for (const Culture* names : {&culture, &Culture::Invariant()}) {
    for (const std::string_view pattern :
         {std::string_view("yyyy-M-d"), std::string_view("yyyy/M/d"),
          std::string_view(names->shortDate), std::string_view("d MMM yyyy"),
          std::string_view("MMM d, yyyy"), std::string_view("MMM d yyyy")}) {
      std::string_view rest = trimmed;
      Reading reading;
      // A pattern may match the date and fail at the time, so each try starts with a fresh rest
      // and reading. Once both match, the answer is final: "2026-02-30" gives nothing, and no
      // further pattern is tried.
      if (!Take(rest, pattern, *names, reading) || !TakeAnyTime(rest, *names, reading)) continue;
      return InLocalTime(Dated(reading));
    }
  }
  return std::nullopt;
}

std::string ToRoundTripText(const DateTime& date) {
  return FormatDate(date, kRoundTrip);
}

std::optional<DateTime> ParseRoundTrip(std::string_view text) {
  const auto date = ParseDate(text, kRoundTrip);
  // ParseDate() has turned a text with a zone into local time. A final Z says that the value was
  // in UTC, so it goes back; one with an offset stays local.
  return date && text.ends_with('Z') ? date->ToUtc() : date;
}

}  // namespace engine
