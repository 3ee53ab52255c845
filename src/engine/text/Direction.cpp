/*
 * Wraps a text in Unicode isolate marks if one of its characters has a right-to-left class or is
 * an Arabic number; other texts come back unchanged and so gain no invisible characters.
 */
#include "engine/text/Direction.h"

#include <unicode/uchar.h>

#include <algorithm>

#include "engine/text/Texts.h"

namespace engine {

std::string WithOwnDirection(std::string_view text) {
  const auto isFromTheRight = [](char32_t character) {
    const auto direction = u_charDirection(static_cast<UChar32>(character));
    return direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC ||
           direction == U_ARABIC_NUMBER;
  };
  if (std::ranges::none_of(ToUtf32(text), isFromTheRight)) return std::string(text);
  constexpr std::string_view kBegin = "\u2068", kEnd = "\u2069";  // by the first letter's direction
  return std::string(kBegin).append(text).append(kEnd);
}

}  // namespace engine
