/*
 * Fills Culture records from ICU's locale data and keeps them for the whole run. Of() loads a
 * culture when it is first asked for and hands out the stored one afterwards; the current culture
 * is just a pointer to one of these records. ICU's date patterns are rewritten on the way into the
 * letters that DateFormat.cpp reads.
 */
#include "engine/text/Culture.h"

#include <unicode/decimfmt.h>
#include <unicode/dtfmtsym.h>
#include <unicode/dtptngen.h>

#include <atomic>
#include <map>
#include <memory>
#include <mutex>

#include "engine/text/Texts.h"

namespace engine {
namespace {

std::string Utf8(const icu::UnicodeString& text) {
  std::string utf8;
  return text.toUTF8String(utf8);
}

template <std::size_t Size>
std::array<std::string, Size> Names(const icu::UnicodeString* names) {
  std::array<std::string, Size> result;
  std::transform(names, names + Size, result.begin(), Utf8);
  return result;
}

/// Into the letters of our patterns; the blanks become ones that every font has.
std::string OwnPattern(std::string pattern) {
  // The order matters: yyyy first shrinks to y, so that the next pair widens either form to yyyy
  // and not to sixteen letters. "M/d/y" becomes "M/d/yyyy".
  for (const auto& [from, to] :
       {std::pair("yyyy", "y"), {"y", "yyyy"}, {"a", "tt"}, {"\u202f", " "}, {"\u00a0", " "}}) {
    pattern = Replace(pattern, from, to);
  }
  return pattern;
}

Culture Load(const std::string& name) {
  UErrorCode error = U_ZERO_ERROR;
  const auto locale = icu::Locale::forLanguageTag(name, error);
  Culture culture;
  culture.name = name;

  const std::unique_ptr<icu::NumberFormat> numbers(
      icu::NumberFormat::createPercentInstance(locale, error));
  const icu::DateFormatSymbols dates(locale, error);
  const std::unique_ptr<icu::DateTimePatternGenerator> patterns(
      icu::DateTimePatternGenerator::createInstance(locale, error));
  const auto* percent = dynamic_cast<const icu::DecimalFormat*>(numbers.get());
  // ICU calls do nothing once the error code holds a failure, so one check covers all of those
  // above.
  if (U_FAILURE(error) || !percent) throw std::runtime_error("No data for the culture " + name);

  const auto& symbols = *percent->getDecimalFormatSymbols();
  culture.point = Utf8(symbols.getSymbol(icu::DecimalFormatSymbols::kDecimalSeparatorSymbol));
  culture.group = Utf8(symbols.getSymbol(icu::DecimalFormatSymbols::kGroupingSeparatorSymbol));
  icu::UnicodeString affix;
  // The locale decides on which side the sign stands and whether a blank parts it from the number.
  culture.beforePercent = Utf8(percent->getPositivePrefix(affix));
  culture.afterPercent = Utf8(percent->getPositiveSuffix(affix));

  using Symbols = icu::DateFormatSymbols;
  int count = 0;
  culture.months = Names<12>(dates.getMonths(count, Symbols::STANDALONE, Symbols::WIDE));
  // Some languages inflect a month that follows a day number: FORMAT gives that form, STANDALONE
  // the month by itself.
  culture.monthsAfterDay = Names<12>(dates.getMonths(count, Symbols::FORMAT, Symbols::WIDE));
  culture.shortMonths =
      Names<12>(dates.getMonths(count, Symbols::STANDALONE, Symbols::ABBREVIATED));
  // ICU counts weekdays from 1, Sunday, and leaves entry 0 unused. Skipping it puts Sunday at 0,
  // where DateTime::DayOfWeek() expects it.
  culture.days = Names<7>(dates.getWeekdays(count, Symbols::STANDALONE, Symbols::WIDE) + 1);
  culture.shortDays =
      Names<7>(dates.getWeekdays(count, Symbols::STANDALONE, Symbols::ABBREVIATED) + 1);
  const auto halves = Names<2>(dates.getAmPmStrings(count));
  culture.am = halves[0];
  culture.pm = halves[1];
  culture.shortDate = OwnPattern(Utf8(patterns->getBestPattern("yMd", error)));
  culture.longTime = OwnPattern(Utf8(patterns->getBestPattern("jms", error)));
  return culture;
}

Culture MakeInvariant() {
  Culture culture = Load("en-US");
  culture.name = "";
  culture.afterPercent = " %";
  culture.shortDate = "MM/dd/yyyy";
  culture.longTime = "HH:mm:ss";
  return culture;
}

// Null until the first SetCurrent() or Current().
std::atomic<const Culture*> current;

}  // namespace

const Culture& Culture::Invariant() {
  // Never deleted, so that the reference holds even while static objects are being destroyed.
  static const auto* culture = new Culture(MakeInvariant());
  return *culture;
}

const Culture& Culture::Of(std::string_view name) {
  static std::mutex mutex;
  static auto* cultures = new std::map<std::string, Culture, std::less<>>;
  if (name.empty()) return Invariant();
  const std::lock_guard lock(mutex);
  auto found = cultures->find(name);
  if (found == cultures->end()) {
    // A map's entries stay in place when others are added, so references given out earlier remain
    // valid. If Load() throws, nothing is stored.
    found = cultures->emplace(std::string(name), Load(std::string(name))).first;
  }
  return found->second;
}

const Culture& Culture::Current() {
  if (const Culture* culture = current) return *culture;
  const auto& device = icu::Locale::getDefault();
  UErrorCode error = U_ZERO_ERROR;
  const bool isPlain = std::string_view(device.getVariant()) == "POSIX";
  SetCurrent(isPlain ? "en-US" : device.toLanguageTag<std::string>(error));
  return *current;
}

void Culture::SetCurrent(std::string_view name) {
  current = &Of(name);
}

}  // namespace engine
