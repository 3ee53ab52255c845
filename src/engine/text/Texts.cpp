/*
 * Works on UTF-8 texts. Splitting and joining handle bytes directly; trimming, letter case and
 * positions go through ICU's UTF-16 strings and back. Replace is built from Split and Join, and
 * the case functions without a culture pass the invariant one to those with it.
 */
#include "engine/text/Texts.h"

#include <unicode/locid.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/utf16.h>

#include "engine/text/Culture.h"
#include "engine/text/LongestText.h"

namespace engine {
namespace {

icu::UnicodeString Wide(std::string_view text) {
  return icu::UnicodeString::fromUTF8(text);
}

std::string Narrow(const icu::UnicodeString& text) {
  std::string utf8;
  return text.toUTF8String(utf8);
}

icu::Locale LocaleOf(const Culture& culture) {
  return icu::Locale(culture.name.c_str());
}

}  // namespace

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
  std::vector<std::string> parts;
  for (;;) {
    // An empty separator would be found at 0 forever without anything being removed; instead the
    // whole text becomes the one part.
    const auto end = separator.empty() ? text.npos : text.find(separator);
    parts.emplace_back(text.substr(0, end));
    if (end == text.npos) return parts;
    text.remove_prefix(end + separator.size());
  }
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
  std::string text;
  for (const auto& part : parts) {
    // Compares addresses, not contents, so a later part equal to the first still gets its
    // separator.
    if (&part != &parts.front()) text += separator;
    text += part;
  }
  return text;
}

std::string Replace(std::string_view text, std::string_view from, std::string_view to) {
  const auto parts = Split(text, from);
  // Checked before the result is built, and needed only when the text can grow. There is one
  // replacement fewer than parts. The bytes taken out are not subtracted, so this is an upper
  // bound: "a.b" with "." made ", " counts 3 + 1 * 2 = 5, while the result has 4.
  if (to.size() > from.size()) CheckLength(text.size() + (parts.size() - 1) * to.size());
  return Join(parts, to);
}

std::string Trim(std::string_view text) {
  return Narrow(Wide(text).trim());
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
  return Wide(a).caseCompare(Wide(b), U_FOLD_CASE_DEFAULT) == 0;
}

std::string ToUpper(std::string_view text) {
  return ToUpper(text, Culture::Invariant());
}
std::string ToLower(std::string_view text) {
  return ToLower(text, Culture::Invariant());
}
std::string ToUpper(std::string_view text, const Culture& culture) {
  return Narrow(Wide(text).toUpper(LocaleOf(culture)));
}
std::string ToLower(std::string_view text, const Culture& culture) {
  return Narrow(Wide(text).toLower(LocaleOf(culture)));
}

std::string WithUpperFirst(std::string_view text, const Culture& culture) {
  const auto wide = Wide(text);
  // One whole code point, so a surrogate pair is not cut; 0 for an empty text.
  const auto rest = wide.moveIndex32(0, 1);
  return ToUpper(Narrow(wide.tempSubString(0, rest)), culture) + Narrow(wide.tempSubString(rest));
}

std::u16string ToUtf16(std::string_view text) {
  const auto wide = Wide(text);
  return std::u16string(wide.getBuffer(), wide.length());
}

std::string ToUtf8(std::u16string_view text) {
  // The false says that no terminating zero follows; the string merely borrows the units while
  // they are converted.
  return Narrow(icu::UnicodeString(false, text.data(), static_cast<int>(text.size())));
}

std::u32string ToUtf32(std::string_view text) {
  const auto wide = Wide(text);
  std::u32string characters;
  for (int i = 0; i < wide.length(); i = wide.moveIndex32(i, 1)) {
    characters += static_cast<char32_t>(wide.char32At(i));
  }
  return characters;
}

std::string ToValidUtf8(std::string_view bytes) {
  // The conversion itself puts U+FFFD in place of malformed bytes.
  return Narrow(Wide(bytes));
}

std::size_t LengthInUnits(std::string_view text) {
  return Wide(text).length();
}

std::string PartInUnits(std::string_view text, std::size_t start, std::size_t count) {
  const std::u16string wide = ToUtf16(text);
  // substr throws for a start beyond the end, so the start is held to the length and the part
  // becomes empty.
  std::u16string_view part = std::u16string_view(wide).substr(std::min(start, wide.size()), count);
  // A cut may fall inside a surrogate pair. The second check looks for emptiness again because a
  // lone trailing half may have been all there was.
  if (!part.empty() && U16_IS_TRAIL(part.front())) part.remove_prefix(1);
  if (!part.empty() && U16_IS_LEAD(part.back())) part.remove_suffix(1);
  return ToUtf8(part);
}

bool IsUpper(char32_t character) {
  return u_charType(character) == U_UPPERCASE_LETTER;
}
bool IsLower(char32_t character) {
  return u_charType(character) == U_LOWERCASE_LETTER;
}
bool IsLetter(char32_t character) {
  return u_isalpha(character);
}
bool IsDigit(char32_t character) {
  return u_charType(character) == U_DECIMAL_DIGIT_NUMBER;
}
bool IsWhiteSpace(char32_t character) {
  return u_isUWhiteSpace(character);
}

}  // namespace engine
