#pragma once
#include <chrono>
#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

/// A length of time in steps of 100 ns; takes any std::chrono duration. Its text is
/// "[-][days.]hours:minutes:seconds[.fraction]", as in "-05:00:00".
using TimeSpan = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
std::string ToText(TimeSpan span);
/// For people: "0:00:05", "1:02:00:05.25".
std::string ToShortText(TimeSpan span);

/// Which clock a date was read from.
enum class DateKind { Unknown, Utc, Local };

/// A date and a time of day from year 1 on. A new one is the very first moment, which stands for
/// "no date". Comparing looks at what the clocks show, not at which clocks they are.
class DateTime {
 public:
  struct Parts {
    int year = 1;
    int month = 1;
    int day = 1;
    int hour = 0;
    int minute = 0;
    int second = 0;
    int fraction = 0;  // in steps of 100 ns
  };

  DateTime() = default;
  /// Throws std::out_of_range for a date that no calendar shows.
  explicit DateTime(const Parts& parts, DateKind kind = DateKind::Unknown);
  /// UTC.
  explicit DateTime(std::chrono::system_clock::time_point moment);

  Parts Split() const;
  int DayOfWeek() const;  // Sunday is 0
  DateTime Date() const;  // midnight before it
  TimeSpan TimeOfDay() const { return *this - Date(); }

  DateKind Kind() const { return kind_; }
  /// The same reading on another clock.
  DateTime As(DateKind kind) const;
  /// The same moment on another clock. A date of unknown kind is taken for one of the other clock.
  DateTime ToLocal() const;
  DateTime ToUtc() const;

  /// Keep the kind. Throw std::out_of_range beyond the years 1 to 9999.
  friend DateTime operator+(const DateTime& date, TimeSpan span);
  friend DateTime operator-(const DateTime& date, TimeSpan span) { return date + -span; }
  friend TimeSpan operator-(const DateTime& a, const DateTime& b) {
    return a.sinceYear1_ - b.sinceYear1_;
  }
  friend auto operator<=>(const DateTime& a, const DateTime& b) {
    return a.sinceYear1_ <=> b.sinceYear1_;
  }
  friend bool operator==(const DateTime& a, const DateTime& b) {
    return a.sinceYear1_ == b.sinceYear1_;
  }

 private:
  DateTime OnOtherClock(TimeSpan ahead, DateKind kind) const;

  TimeSpan sinceYear1_{0};
  DateKind kind_ = DateKind::Unknown;
};

/// The zone of the device, until it is set to another ("Europe/Berlin").
void SetLocalTimeZone(std::string_view name);
/// How far the zone's winter time is ahead of UTC.
TimeSpan LocalBaseOffset();

}  // namespace engine
