/*
 * Looks names and values up in a table from front to back, so that the first of several equal
 * entries wins, and falls back to the number where no entry fits.
 */
#include "engine/text/Enumeration.h"

#include "engine/text/Numbers.h"

namespace engine {

std::string NameOf(std::int64_t value, std::span<const EnumName> names) {
  for (const auto& entry : names) {
    if (entry.value == value) return entry.name;
  }
  return ToText(value);
}

std::optional<std::int64_t> ParseEnum(std::string_view text, std::span<const EnumName> names) {
  for (const auto& entry : names) {
    if (entry.name == text) return entry.value;
  }
  return ParseNumber<std::int64_t>(text);
}

}  // namespace engine
