#pragma once
#include <array>
#include <string>
#include <string_view>

namespace engine {

/// How the people of a language write numbers and dates. References stay valid for the whole run.
struct Culture {
  std::string name;  // "en-US", "de"; empty for the invariant culture

  std::string point;
  std::string group;  // between thousands
  std::string beforePercent;
  std::string afterPercent;

  std::array<std::string, 12> months;
  std::array<std::string, 12> monthsAfterDay;  // "18 декабря"
  std::array<std::string, 12> shortMonths;
  std::array<std::string, 7> days;  // from Sunday
  std::array<std::string, 7> shortDays;
  std::string am;
  std::string pm;

  std::string shortDate;  // patterns, see DateFormat.h
  std::string longTime;

  /// The same everywhere, English in its words: for data, logs and protocols.
  static const Culture& Invariant();
  /// The device's, until SetCurrent().
  static const Culture& Current();
  static void SetCurrent(std::string_view name);
  static const Culture& Of(std::string_view name);
};

}  // namespace engine
