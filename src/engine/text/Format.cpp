#include "engine/text/Format.h"

#include <stdexcept>

#include "engine/text/DateFormat.h"

namespace engine {
namespace {

/// A value's place and form, as they stand between the braces.
std::string Item(std::string_view item, std::span<const FormatArgument> values,
                 const Culture& culture) {
  const auto colon = std::min(item.find(':'), item.size());
  const auto place = ParseNumber<std::size_t>(item.substr(0, colon));
  if (!place || *place >= values.size()) {
    throw std::invalid_argument("No value for {" + std::string(item) + "}");
  }
  return values[*place].Text(item.substr(std::min(colon + 1, item.size())), culture);
}

}  // namespace

std::string FormatArgument::Text(std::string_view form, const Culture& culture) const {
  if (const auto* number = std::get_if<AnyNumber>(&value_)) {
    return FormatNumber(*number, form, culture);
  }
  if (const auto* date = std::get_if<DateTime>(&value_)) {
    return form.empty() ? ToText(*date, culture) : FormatDate(*date, form, culture);
  }
  if (const auto* span = std::get_if<TimeSpan>(&value_)) {
    return form == "g" ? ToShortText(*span) : ToText(*span);
  }
  return std::get<std::string>(value_);
}

std::string FormatAll(std::string_view format, std::span<const FormatArgument> values,
                      const Culture& culture) {
  std::string text;
  while (!format.empty()) {
    const auto brace = std::min(format.find_first_of("{}"), format.size());
    text += format.substr(0, brace);
    format.remove_prefix(brace);
    if (format.starts_with("{{") || format.starts_with("}}")) {
      text += format[0];
      format.remove_prefix(2);
    } else if (!format.empty()) {
      const auto end = format.find('}');
      if (end == 0 || end == format.npos) throw std::invalid_argument("A brace stands alone");
      text += Item(format.substr(1, end - 1), values, culture);
      format.remove_prefix(end + 1);
    }
  }
  return text;
}

}  // namespace engine
