#pragma once
#include <cstddef>
#include <span>
#include <string>
#include <vector>

namespace engine {

/// A text without line breaks, and what its scripts ask of its layout.
struct Paragraph {
  /// How deep a character lies in passages of another direction. At odd levels it is written from
  /// right to left.
  using Level = signed char;

  explicit Paragraph(std::u32string characters);

  /// What is to be shown: blanks for control characters, and no towers of marks on a letter.
  std::u32string text;
  bool isRightToLeft = false;  // on the whole
  std::vector<Level> levels;
  std::vector<bool> endsLetter;  // or what people take for one, such as an emoji of several parts
  std::vector<bool> mayEndLine;

  /// Whether a character stands alone, left of the next one, and breaks no line: of a text of such
  /// characters there is nothing to ask here.
  static bool IsPlain(char32_t character);
  /// Whether it is shown on or with the character before it.
  static bool IsMark(char32_t character);
  /// The characters of a line from left to right.
  static std::vector<std::size_t> OrderOf(std::span<const Level> line);
};

}  // namespace engine
