/*
 * Keeps a date as the ten-millionths of a second since the start of year 1, with a kind that tells
 * whose clock it follows. The constructors make this count from calendar fields or a system time,
 * and Split() turns it back into fields. ToLocal() and ToUtc() shift the count by the offset of
 * ICU's default time zone at that date, while As() changes the kind alone. Time spans get their
 * texts here too.
 */
#include "engine/text/DateTime.h"

#include <unicode/basictz.h>

#include <memory>
#include <stdexcept>

#include "engine/text/NumberFormat.h"

namespace engine {
namespace {

using std::chrono::days;
using std::chrono::milliseconds;
using std::chrono::sys_days;

constexpr sys_days kYear1 = std::chrono::year(1) / 1 / 1;
// The first moment that is out of range: dates end with the year 9999.
constexpr TimeSpan kEnd = sys_days(std::chrono::year(10000) / 1 / 1) - kYear1;

/// Milliseconds since 1970, as the zones count.
double ZoneTime(TimeSpan sinceYear1) {
  // Year 1 lies before 1970, so its own count is negative and adding it moves the origin forward
  // to 1970.
  const TimeSpan since1970 = sinceYear1 + kYear1.time_since_epoch();
  return static_cast<double>(std::chrono::floor<milliseconds>(since1970).count());
}

// The same count means different moments on a local clock and in UTC; isLocal says which one it
// is. Summer time is included: an hour of each gives 7200000 milliseconds.
TimeSpan Offset(TimeSpan sinceYear1, bool isLocal) {
  const std::unique_ptr<icu::TimeZone> zone(icu::TimeZone::createDefault());
  std::int32_t base = 0, summer = 0;
  UErrorCode error = U_ZERO_ERROR;
  zone->getOffset(ZoneTime(sinceYear1), isLocal, base, summer, error);
  return milliseconds(base + summer);
}

TimeSpan Checked(TimeSpan sinceYear1) {
  if (sinceYear1 < TimeSpan(0) || sinceYear1 >= kEnd) throw std::out_of_range("No such date");
  return sinceYear1;
}

std::string SpanText(TimeSpan span, const char* afterDays, const char* hourForm,
                     const std::string& fractionForm) {
  // Splits the size and writes the sign apart, because flooring a negative span would count a day
  // too many. 36 hours are one day and 12 hours.
  const auto size = std::chrono::abs(span);
  const auto whole = std::chrono::floor<days>(size);
  const std::chrono::hh_mm_ss time(size - whole);
  std::string text = span < TimeSpan(0) ? "-" : "";
  if (whole.count() != 0) text += std::to_string(whole.count()) + afterDays;
  text += FormatNumber(time.hours().count(), hourForm) + ":";
  text += FormatNumber(time.minutes().count(), "00") + ":";
  text += FormatNumber(time.seconds().count(), "00");
  const auto fraction = static_cast<double>(time.subseconds().count()) / 1e7;
  return fraction == 0 ? text : text + FormatNumber(fraction, "." + fractionForm);
}

}  // namespace

std::string ToText(TimeSpan span) {
  return SpanText(span, ".", "00", "0000000");
}
std::string ToShortText(TimeSpan span) {
  return SpanText(span, ":", "0", "#######");
}

DateTime::DateTime(const Parts& parts, DateKind kind) : kind_(kind) {
  const std::chrono::year_month_day date(
      std::chrono::year(parts.year), std::chrono::month(parts.month), std::chrono::day(parts.day));
  const auto within = [](int value, int end) { return value >= 0 && value < end; };
  // ok() knows the length of each month, leap years included, but also accepts years outside 1 to
  // 9999, hence the separate check.
  if (!date.ok() || !within(parts.year - 1, 9999) || !within(parts.hour, 24) ||
      !within(parts.minute, 60) || !within(parts.second, 60) ||
      !within(parts.fraction, 10'000'000)) {
    throw std::out_of_range("No such date");
  }
  sinceYear1_ = sys_days(date) - kYear1 + std::chrono::hours(parts.hour) +
                std::chrono::minutes(parts.minute) + std::chrono::seconds(parts.second) +
                TimeSpan(parts.fraction);
}

DateTime::DateTime(std::chrono::system_clock::time_point moment)
    : sinceYear1_(std::chrono::floor<TimeSpan>(moment.time_since_epoch()) -
                  kYear1.time_since_epoch()),
      kind_(DateKind::Utc) {}

DateTime::Parts DateTime::Split() const {
  const auto day = std::chrono::floor<days>(sinceYear1_);
  const std::chrono::year_month_day date(kYear1 + day);
  const std::chrono::hh_mm_ss time(sinceYear1_ - day);
  return {static_cast<int>(date.year()),
          static_cast<int>(static_cast<unsigned>(date.month())),
          static_cast<int>(static_cast<unsigned>(date.day())),
          static_cast<int>(time.hours().count()),
          static_cast<int>(time.minutes().count()),
          static_cast<int>(time.seconds().count()),
          static_cast<int>(time.subseconds().count())};
}

int DateTime::DayOfWeek() const {
  const std::chrono::weekday day(kYear1 + std::chrono::floor<days>(sinceYear1_));
  // 0 is Sunday and 6 is Saturday, the order of Culture::days.
  return static_cast<int>(day.c_encoding());
}

DateTime DateTime::Date() const {
  return *this - sinceYear1_ % days(1);
}

DateTime DateTime::As(DateKind kind) const {
  DateTime date = *this;
  date.kind_ = kind;
  return date;
}

DateTime DateTime::ToLocal() const {
  // A date of unknown kind counts as UTC here, but as local time in ToUtc().
  if (kind_ == DateKind::Local) return *this;
  return OnOtherClock(Offset(sinceYear1_, false), DateKind::Local);
}

DateTime DateTime::ToUtc() const {
  if (kind_ == DateKind::Utc) return *this;
  return OnOtherClock(-Offset(sinceYear1_, true), DateKind::Utc);
}

DateTime DateTime::OnOtherClock(TimeSpan ahead, DateKind kind) const {
  DateTime date = As(kind);
  // Stops at the first or last valid moment, where operator+ would throw.
  date.sinceYear1_ = std::clamp(sinceYear1_ + ahead, TimeSpan(0), kEnd - TimeSpan(1));
  return date;
}

DateTime operator+(const DateTime& date, TimeSpan span) {
  DateTime sum = date;
  sum.sinceYear1_ = Checked(date.sinceYear1_ + span);
  return sum;
}

void SetLocalTimeZone(std::string_view name) {
  // ICU takes ownership of the zone and uses it for the whole process, so later conversions follow
  // it.
  icu::TimeZone::adoptDefault(icu::TimeZone::createTimeZone(icu::UnicodeString::fromUTF8(name)));
}

TimeSpan LocalBaseOffset() {
  const std::unique_ptr<icu::TimeZone> zone(icu::TimeZone::createDefault());
  // The raw offset leaves out summer time, unlike Offset().
  return milliseconds(zone->getRawOffset());
}

}  // namespace engine
