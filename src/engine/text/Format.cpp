/*
 * Fills the places in a format text with values. FormatAll copies plain text up to the next brace,
 * turns a doubled brace into one, and hands what stands between a pair to Item. Item picks the
 * value by its place and passes the form on to FormatArgument::Text, which chooses by the stored
 * type: numbers and dates go to their own formatters, spans to FormatSpan, and strings come back
 * whatever the form.
 */
#include "engine/text/Format.h"

#include <stdexcept>

#include "engine/text/DateFormat.h"
#include "engine/text/LongestText.h"

namespace engine {
namespace {

/// A value's place and form, as they stand between the braces.
std::string Item(std::string_view item, std::span<const FormatArgument> values,
                 const Culture& culture) {
  // "1:P2" splits into place 1 and form "P2". Without a colon both cuts land on the end of the
  // item, and the form is empty.
  const auto colon = std::min(item.find(':'), item.size());
  const auto place = ParseNumber<std::size_t>(item.substr(0, colon));
  if (!place || *place >= values.size()) {
    throw std::invalid_argument("No value for {" + std::string(item) + "}");
  }
  return values[*place].Text(item.substr(std::min(colon + 1, item.size())), culture);
}

/// One part of a span, for so many of a letter: d, h, m, s, or f for places of the second.
std::string SpanPart(TimeSpan span, char letter, std::size_t count) {
  // Whole days come off first, so hours stay within 0 to 23: a span of 26 hours gives 1 for d and
  // 2 for h.
  const auto days = std::chrono::floor<std::chrono::days>(span);
  const std::chrono::hh_mm_ss time(span - days);
  const std::string digits(count, '0');
  if (letter == 'd') return FormatNumber(days.count(), digits);
  if (letter == 'h') return FormatNumber(time.hours().count(), digits);
  if (letter == 'm') return FormatNumber(time.minutes().count(), digits);
  if (letter == 's') return FormatNumber(time.seconds().count(), digits);
  // Seven digits with leading zeros are the 100 ns steps of a second, so cutting them shortens
  // without rounding: 0.25 s is "2500000", and "ff" shows "25".
  if (letter == 'f') return FormatNumber(time.subseconds().count(), "D7").substr(0, count);
  return std::string(count, letter);
}

/// "c", "g", or a pattern such as "mm\:ss", which leaves out the sign. What stands within '...' or
/// behind a backslash stands for itself.
std::string FormatSpan(TimeSpan span, std::string_view form) {
  if (form.empty() || form == "c") return ToText(span);
  if (form == "g") return ToShortText(span);
  std::string text;
  for (std::size_t at = 0, end = 0; at < form.size(); at = end) {
    if (form[at] == '\\') {
      // After a backslash at the very end there is nothing to copy, and end passes the size, which
      // ends the loop.
      end = at + 2;
      text += form.substr(at + 1, 1);
    } else if (form[at] == '\'') {
      // The end lies one past the closing quote. If that is missing, it lies one past the size,
      // and the same subtraction of 2 yields all the rest.
      end = std::min(form.find('\'', at + 1), form.size()) + 1;
      text += form.substr(at + 1, end - at - 2);
    } else {
      // A run of one character is one part, so "mm" asks for minutes in two digits. Characters
      // that are no part, such as a lone colon, come back from SpanPart as they are.
      end = std::min(form.find_first_not_of(form[at], at), form.size());
      text += SpanPart(std::chrono::abs(span), form[at], end - at);
    }
  }
  return text;
}

}  // namespace

std::string FormatArgument::Text(std::string_view form, const Culture& culture) const {
  if (const auto* number = std::get_if<AnyNumber>(&value_)) {
    return FormatNumber(*number, form, culture);
  }
  if (const auto* date = std::get_if<DateTime>(&value_)) {
    return form.empty() ? ToText(*date, culture) : FormatDate(*date, form, culture);
  }
  if (const auto* span = std::get_if<TimeSpan>(&value_)) return FormatSpan(*span, form);
  return std::get<std::string>(value_);
}

std::string FormatAll(std::string_view format, std::span<const FormatArgument> values,
                      const Culture& culture) {
  std::string text;
  while (!format.empty()) {
    CheckLength(text.size());
    const auto brace = std::min(format.find_first_of("{}"), format.size());
    text += format.substr(0, brace);
    format.remove_prefix(brace);
    if (format.starts_with("{{") || format.starts_with("}}")) {
      text += format[0];
      format.remove_prefix(2);
    } else if (!format.empty()) {
      const auto end = format.find('}');
      // The text starts with a brace here. An end of 0 means a closing one that nothing opened,
      // npos an opening one that nothing closes. Since the first closing brace ends the item, a
      // form cannot contain one.
      if (end == 0 || end == format.npos) throw std::invalid_argument("A brace stands alone");
      text += Item(format.substr(1, end - 1), values, culture);
      format.remove_prefix(end + 1);
    }
  }
  return text;
}

}  // namespace engine
