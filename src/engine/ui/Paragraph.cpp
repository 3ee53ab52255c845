/*
 * Prepares a text for layout: cleans it, then asks ICU where letters end and lines may break, and
 * FriBidi how deep each character lies in passages of the other direction. All results have one
 * element for each character of the cleaned text, so one index serves them all. OrderOf then takes
 * the levels of a single line, after the text has been broken into lines.
 */
#include "engine/ui/Paragraph.h"

#include <fribidi.h>
#include <unicode/brkiter.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <memory>
#include <numeric>
#include <stdexcept>

namespace engine {
namespace {

using icu::BreakIterator;

// Replaces characters but never removes any, so the length stays. Of ten marks on a letter the
// ninth and tenth become U+034F, which shows nothing and is still counted as a mark.
std::u32string WithoutMischief(std::u32string text) {
  constexpr int kMostMarks = 8;  // on a letter; no script needs as many
  constexpr char32_t kUnseenMark = 0x34F;
  int marks = 0;
  for (char32_t& character : text) {
    if (character < U' ') character = U' ';
    marks = Paragraph::IsMark(character) ? marks + 1 : 0;
    if (marks > kMostMarks) character = kUnseenMark;
  }
  return text;
}

using MakeIterator = BreakIterator*(const icu::Locale&, UErrorCode&);

// The root locale makes the ends independent of the selected language. The iterator is never
// freed, as the constructor keeps it in a static reference.
const BreakIterator& Rules(MakeIterator& make) {
  UErrorCode error = U_ZERO_ERROR;
  const BreakIterator* made = make(icu::Locale::getRoot(), error);
  if (U_FAILURE(error))
    throw std::runtime_error("ICU has no rules for the ends of letters and lines");
  return *made;
}

/// At which characters a part ends.
std::vector<bool> FindEnds(const BreakIterator& rules, std::u32string_view text,
                           const icu::UnicodeString& units) {
  // Setting a text changes an iterator, so each call works on a clone and the shared rules stay
  // untouched.
  const std::unique_ptr<BreakIterator> parts(rules.clone());
  parts->setText(units);
  std::vector<bool> ends(text.size());
  int unit = 0, end = parts->next();
  for (std::size_t i = 0; i < text.size(); ++i) {
    // ICU counts in UTF-16 units, where characters above U+FFFF take two. For "a", an emoji and
    // its skin tone, unit becomes 1, 3 and 5 while letters end at 1 and 5, so ends is true, false,
    // true.
    unit += U16_LENGTH(static_cast<UChar32>(text[i]));
    ends[i] = unit == end;
    if (ends[i]) end = parts->next();
  }
  return ends;
}

}  // namespace

// The text is declared before the levels, so it is already cleaned when they take its size.
Paragraph::Paragraph(std::u32string characters)
    : text(WithoutMischief(std::move(characters))), levels(text.size()) {
  static const BreakIterator& letters = Rules(BreakIterator::createCharacterInstance);
  static const BreakIterator& lines = Rules(BreakIterator::createLineInstance);
  const auto count = static_cast<int>(text.size());
  const auto units =
      icu::UnicodeString::fromUTF32(reinterpret_cast<const UChar32*>(text.data()), count);
  endsLetter = FindEnds(letters, text, units);
  mayEndLine = FindEnds(lines, text, units);

  const std::vector<FriBidiChar> points(text.begin(), text.end());
  std::vector<FriBidiCharType> kinds(text.size());
  std::vector<FriBidiBracketType> brackets(text.size());
  fribidi_get_bidi_types(points.data(), count, kinds.data());
  // Who turns his text round by force would turn what others have written behind it, too.
  std::ranges::replace_if(
      kinds, [](auto kind) { return FRIBIDI_IS_EXPLICIT(kind); }, FRIBIDI_TYPE_BN);
  fribidi_get_bracket_types(points.data(), count, kinds.data(), brackets.data());
  // Left open, so that the first character with a clear direction decides; with none it is left to
  // right. FriBidi writes the outcome back.
  FriBidiParType direction = FRIBIDI_PAR_ON;
  if (fribidi_get_par_embedding_levels_ex(kinds.data(), brackets.data(), count, &direction,
                                          levels.data()) == 0) {
    throw std::bad_alloc();
  }
  isRightToLeft = FRIBIDI_IS_RTL(direction);
}

bool Paragraph::IsPlain(char32_t character) {
  const auto isWithin = [character](char32_t first, char32_t last) {
    return character >= first && character <= last;
  };
  // The gaps leave out combining marks (U+0300, U+0483, U+20D0), zero-width and direction
  // characters, and line separators. From U+0590 on come scripts such as Hebrew and Arabic.
  return character < 0x300 || isWithin(0x370, 0x482) || isWithin(0x48A, 0x58F) ||
         isWithin(0x1E00, 0x200A) || isWithin(0x2010, 0x2027) || isWithin(0x202F, 0x205F) ||
         isWithin(0x2070, 0x20CF) || isWithin(0x2100, 0x2BFF);
}

bool Paragraph::IsMark(char32_t character) {
  // Format characters count too, such as the joiner within an emoji of several parts.
  constexpr std::uint32_t kMarks = U_GC_M_MASK | U_GC_CF_MASK;
  return (U_GET_GC_MASK(static_cast<UChar32>(character)) & kMarks) != 0;
}

std::vector<std::size_t> Paragraph::OrderOf(std::span<const Level> line) {
  std::vector<std::size_t> order(line.size());
  std::iota(order.begin(), order.end(), std::size_t{0});
  // An empty line has no maximum to ask for.
  if (line.empty()) return order;
  // Each passage is turned round together with those within it, the deepest first.
  for (int level = std::ranges::max(line); level > 0; --level) {
    const auto isWithin = [level](Level each) { return each >= level; };
    auto first = std::find_if(line.begin(), line.end(), isWithin);
    while (first != line.end()) {
      const auto end = std::find_if_not(first, line.end(), isWithin);
      // Levels 0 1 1 2 2 first turn the last two round, giving 0 1 2 4 3, then the last four,
      // giving 0 3 4 2 1.
      std::reverse(order.begin() + (first - line.begin()), order.begin() + (end - line.begin()));
      first = std::find_if(end, line.end(), isWithin);
    }
  }
  return order;
}

}  // namespace engine
