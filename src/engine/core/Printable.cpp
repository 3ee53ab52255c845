/*
 * Copies a text byte by byte and puts one blank for each control character, also for those that
 * UTF-8 writes in two bytes.
 */
#include "engine/core/Printable.h"

namespace engine {

std::string Printable(std::string_view text) {
  // Unsigned, or bytes from 0x80 on could count as less than a blank. Past the end it reads 0, so
  // a final 0xc2 is copied as it is.
  const auto at = [&](std::size_t i) -> unsigned char { return i < text.size() ? text[i] : 0; };
  std::string shown;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (at(i) == 0xc2 && at(i + 1) >= 0x80 && at(i + 1) <= 0x9f) {  // U+0080 to U+009F
      shown += ' ';
      ++i;
    } else {
      shown += (at(i) < ' ' && at(i) != '\t' && at(i) != '\n') || at(i) == 0x7f ? ' ' : text[i];
    }
  }
  return shown;
}

}  // namespace engine
