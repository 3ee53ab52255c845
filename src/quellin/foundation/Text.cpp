#include "quellin/foundation/Text.h"

#include <cstdio>

namespace quellin {
std::string TimeText(UtcTime time) {
  const auto day = std::chrono::floor<std::chrono::days>(time);
  const std::chrono::year_month_day date(day);
  const std::chrono::hh_mm_ss clock(std::chrono::floor<std::chrono::seconds>(time - day));
  char digits[32];
  std::snprintf(digits, sizeof digits, "%04d-%02u-%02u %02d:%02d:%02d", int{date.year()},
                unsigned{date.month()}, unsigned{date.day()},
                static_cast<int>(clock.hours().count()), static_cast<int>(clock.minutes().count()),
                static_cast<int>(clock.seconds().count()));
  return digits;
}

std::string ShortTimeText(TimeSpan span) {
  using namespace std::chrono;
  std::string text = span < TimeSpan::zero() ? "-" : "";
  span = abs(span);
  const auto day = floor<days>(span);
  if (day.count() != 0) text += std::to_string(day.count()) + ":";
  const hh_mm_ss clock(span - day);
  char digits[32];
  std::snprintf(digits, sizeof digits, "%d:%02d:%02d", static_cast<int>(clock.hours().count()),
                static_cast<int>(clock.minutes().count()),
                static_cast<int>(clock.seconds().count()));
  text += digits;
  const auto fraction = clock.subseconds().count() / 100;  // seven digits
  if (fraction == 0) return text;
  std::snprintf(digits, sizeof digits, ".%07d", static_cast<int>(fraction));
  text += digits;
  return text.substr(0, text.find_last_not_of('0') + 1);
}

std::string FailureText(const std::exception_ptr& failure) {
  if (!failure) return {};
  try {
    std::rethrow_exception(failure);
  } catch (const std::exception& error) {
    return error.what();
  } catch (...) {
    return "unknown failure";
  }
}

}  // namespace quellin
