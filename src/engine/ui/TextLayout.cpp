/*
 * Turns a text into placed glyphs, lines, strokes and links, and finds carets, characters and
 * links in the result. LayOutText lets Markup read the tags into characters and Shape adjust their
 * widths and breaks, then cuts off line after line with EndOfLine, downwards from y = 0. Only when
 * the whole height and the greatest width are known does a second pass move everything into the
 * room and add the strokes; PlacePictures comes last. The glyph at an index stands for the
 * character at the same index, and lines and pictures rely on that.
 */
#include "engine/ui/TextLayout.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "engine/ui/Paragraph.h"

namespace engine {
namespace {

using Glyph = TextLayout::Glyph;

struct Character {
  Glyph glyph;
  bool struck;
  bool mayEndLine = false;                      // though it is no blank
  bool isBound = false;                         // shown together with the one before it
  Paragraph::Level level = 0, lowestLevel = 0;  // the latter is its paragraph's
};

std::optional<Color> NamedColor(std::string_view name) {
  static constexpr std::pair<std::string_view, Color32> kNames[] = {
      {"black", {0, 0, 0, 255}},       {"blue", {0, 0, 255, 255}},
      {"green", {0, 128, 0, 255}},     {"grey", {128, 128, 128, 255}},
      {"gray", {128, 128, 128, 255}},  {"orange", {255, 165, 0, 255}},
      {"purple", {128, 0, 128, 255}},  {"red", {255, 0, 0, 255}},
      {"white", {255, 255, 255, 255}}, {"yellow", {255, 255, 0, 255}}};
  const auto found = std::ranges::find(kNames, name, &std::pair<std::string_view, Color32>::first);
  if (found == std::end(kNames)) return ParseColor(name);
  return static_cast<Color>(found->second);
}

/// Takes a text apart into characters, each with the style that the tags before it give it.
class Markup {
 public:
  Markup(const TextStyle& style, std::vector<std::string>& links) : style_(style), links_(links) {}

  std::vector<Character> Read(std::string_view text) {
    while (!text.empty()) {
      const auto end = text.front() == '<' && style_.hasMarkup ? text.find('>') : text.npos;
      if (end != text.npos && ReadTag(text.substr(1, end - 1))) {
        text.remove_prefix(end + 1);
        continue;
      }
      // The search starts at 1, so that an angle bracket that opens no known tag is taken as text
      // and the loop gets on.
      const auto next = text.find('<', 1);
      for (const char32_t character : ToUtf32(text.substr(0, next))) Append(character);
      text.remove_prefix(std::min(next, text.size()));
    }
    return std::move(characters_);
  }

  // After Read this is the size still open at the end of the text, which LayOutText gives to an
  // empty last line.
  float Size() const { return sizes_.empty() ? style_.size : sizes_.back(); }

 private:
  void Append(char32_t character) {
    Character& made = characters_.emplace_back();
    Glyph& glyph = made.glyph;
    glyph.character = character;
    glyph.bold = bold_ > 0 || style_.bold;
    glyph.size = Size();
    glyph.advance = style_.font->Advance(character, glyph.bold) * glyph.size;
    if (!colors_.empty()) glyph.color = colors_.back();
    if (!openLinks_.empty()) glyph.link = openLinks_.back();
    made.struck = struck_ > 0;
  }

  // Answers whether it is a tag.
  bool ReadTag(std::string_view tag) {
    if (tag == "br") return Append('\n'), true;
    // The count is at least 1 here, so this answers true; counting lets such tags nest.
    if (tag == "b") return ++bold_;
    if (tag == "s") return ++struck_;
    if (tag == "/b") return Close(bold_);
    if (tag == "/s") return Close(struck_);
    if (tag == "/color") return Close(colors_);
    if (tag == "/size") return Close(sizes_);
    if (tag == "/link") return Close(openLinks_);

    const auto equals = tag.find('=');
    if (equals == tag.npos) return false;
    const auto name = tag.substr(0, equals);
    auto value = tag.substr(equals + 1);
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"') {
      value = value.substr(1, value.size() - 2);
    }
    if (name == "color") return Open(colors_, NamedColor(value));
    if (name == "size") return Open(sizes_, ReadSize(value));
    if (name != "link") return false;
    // Each opening tag gets an entry of its own, even if its id was there before; the glyphs keep
    // the index.
    links_.emplace_back(value);
    openLinks_.push_back(static_cast<int>(links_.size()) - 1);
    return true;
  }

  std::optional<float> ReadSize(std::string_view value) const {
    const bool isShare = value.ends_with('%');
    if (isShare) value.remove_suffix(1);
    const auto number = ParseNumber<float>(value);
    // Written as a negation so that NaN is refused along with zero and negative numbers; the tag
    // is then shown as text.
    if (!number || !(*number > 0)) return std::nullopt;
    // A share is of the style's size, not of an enclosing tag's: at 14, 150% is 21.
    return isShare ? style_.size * *number / 100 : *number;
  }

  // A closing tag without an opening one is one all the same.
  static bool Close(int& open) {
    open = std::max(0, open - 1);
    return true;
  }
  template <class T>
  static bool Close(std::vector<T>& open) {
    if (!open.empty()) open.pop_back();
    return true;
  }
  template <class T>
  static bool Open(std::vector<T>& open, const std::optional<T>& value) {
    if (value) open.push_back(*value);
    return value.has_value();
  }

  const TextStyle& style_;
  std::vector<std::string>& links_;
  std::vector<Character> characters_;
  int bold_ = 0, struck_ = 0;
  std::vector<Color> colors_;
  std::vector<float> sizes_;
  std::vector<int> openLinks_;
};

/// Takes the widths that a font gives characters which share a style and direction.
void TakeWidths(std::span<Character> characters, const std::vector<float>& advances) {
  const auto isLetter = [](const Glyph& glyph) {
    return !glyph.continuesLetter && !Paragraph::IsMark(glyph.character);
  };
  // An advance of 0 marks a character that is drawn with the one before it. Advances of 0.6, 0 and
  // 0.5 at size 10 make a group of two and one alone: if both in the group are letters each gets
  // 3; if the second is a mark, the first gets 6 and the mark 0.
  for (std::size_t first = 0, end = 0; first < characters.size(); first = end) {
    // Of characters that are shown together each letter gets its part.
    std::size_t letters = 1;
    for (end = first + 1; end < characters.size() && advances[end] == 0; ++end) {
      characters[end].isBound = true;
      letters += isLetter(characters[end].glyph);
    }
    for (std::size_t i = first; i < end; ++i) {
      Glyph& glyph = characters[i].glyph;
      const float width = advances[first] * glyph.size / static_cast<float>(letters);
      glyph.advance = i == first || isLetter(glyph) ? width : 0;
    }
  }
}

/// Gives the characters of a paragraph the places and widths that their scripts ask for. Answers
/// their pictures.
std::vector<ShapedText::Glyph> ShapeParagraph(std::span<Character> characters, const Font& font) {
  std::u32string text;
  for (const auto& each : characters) text += each.glyph.character;
  const Paragraph paragraph(std::move(text));
  for (std::size_t i = 0; i < characters.size(); ++i) {
    Character& character = characters[i];
    const bool isNextPlain =
        i + 1 == characters.size() || Paragraph::IsPlain(characters[i + 1].glyph.character);
    // A break between two plain characters is dropped, so that plain words part at blanks even
    // when other scripts stand beside them. The paragraph's end counts as plain.
    character.mayEndLine =
        paragraph.mayEndLine[i] && !(isNextPlain && Paragraph::IsPlain(character.glyph.character));
    character.level = paragraph.levels[i];
    character.lowestLevel = paragraph.isRightToLeft;
    character.glyph.isRightToLeft = character.level % 2 == 1;
    character.glyph.continuesLetter = i > 0 && !paragraph.endsLetter[i - 1];
  }

  std::vector<ShapedText::Glyph> pictures;
  for (std::size_t first = 0, end = 0; first < characters.size(); first = end) {
    const Character& head = characters[first];
    // At first end equals first, so a run holds at least its head. Size and colour don't part
    // runs, for TakeWidths scales each character by its own size.
    while (end < characters.size() && characters[end].level == head.level &&
           characters[end].glyph.bold == head.glyph.bold) {
      ++end;
    }
    const std::size_t count = end - first;
    const auto shaped = font.Shape(std::u32string_view(paragraph.text).substr(first, count),
                                   head.glyph.bold, head.glyph.isRightToLeft);
    TakeWidths(characters.subspan(first, count), shaped.advances);
    for (auto picture : shaped.glyphs) {
      // Until here it counts from the start of the run; now it is the place in the paragraph, and
      // Shape makes it that in the whole text.
      picture.character += first;
      pictures.push_back(picture);
    }
  }
  return pictures;
}

/// None if each character stands for itself.
std::vector<ShapedText::Glyph> Shape(std::span<Character> characters, const Font& font) {
  std::vector<ShapedText::Glyph> pictures;
  const auto isPlain = [](const Character& each) {
    return Paragraph::IsPlain(each.glyph.character);
  };
  // The widths from Markup then stay as they are, and Pictures answers the glyphs themselves.
  if (std::ranges::all_of(characters, isPlain)) return pictures;

  const auto isBreak = [](const Character& each) { return each.glyph.character == U'\n'; };
  for (auto first = characters.begin(); first != characters.end();) {
    const auto end = std::find_if(first, characters.end(), isBreak);
    const auto before = static_cast<std::size_t>(first - characters.begin());
    for (auto picture : ShapeParagraph({first, end}, font)) {
      picture.character += before;
      pictures.push_back(picture);
    }
    if (end != characters.end() && end != first) {
      // The '\n' wasn't part of what was shaped, so it takes the paragraph's level from the first
      // character. In an empty paragraph there is none, and it stays at 0.
      end->level = end->lowestLevel = first->lowestLevel;
    }
    first = end == characters.end() ? end : end + 1;
  }
  return pictures;
}

/// Where a line ends that is broken at a character although nothing there asks for it.
std::size_t CutBefore(const std::vector<Character>& characters, std::size_t first,
                      std::size_t place) {
  // Goes back to the start of the group that is shown together. If the line starts there too, the
  // whole group stays on it although it is too wide: with 1 and 2 bound, a cut at 2 in a line from
  // 0 moves to 3.
  std::size_t end = place;
  while (end > first && characters[end].isBound) --end;
  if (end > first) return end;
  while (place < characters.size() && characters[place].isBound) ++place;
  return place;
}

/// Where a line that begins with a character ends: behind the blank that it is broken at, or behind
/// '\n'.
std::size_t EndOfLine(const std::vector<Character>& characters, std::size_t first, float width) {
  constexpr char32_t kNoBreakSpace = 0xA0;
  float x = 0;
  std::size_t lastBreak = first;
  // With advances of 10 and a width of 35, "ab cd" breaks at c: x is 40 there and lastBreak is 3,
  // so the blank stays on the first line.
  for (std::size_t i = first; i < characters.size(); ++i) {
    const Glyph& glyph = characters[i].glyph;
    if (glyph.character == '\n') return i + 1;
    x += glyph.advance;
    // A blank doesn't break the line itself, however far it reaches past the edge; the next
    // character that is none breaks behind it.
    if (IsWhiteSpace(glyph.character) && glyph.character != kNoBreakSpace) {
      lastBreak = i + 1;
    } else if (x > width && i > first) {
      // That i is greater than first leaves each line at least one character, even in a room
      // without width; otherwise LayOutText would never get to the end.
      return lastBreak > first ? lastBreak : CutBefore(characters, first, i);
    } else if (characters[i].mayEndLine) {
      lastBreak = i + 1;
    }
  }
  return characters.size();
}

// Blanks at the end don't count, so they don't shift centred or right-aligned lines.
float WidthOf(const std::vector<Character>& characters, std::size_t first, std::size_t end) {
  while (end > first && IsWhiteSpace(characters[end - 1].glyph.character)) --end;
  float width = 0;
  for (std::size_t i = first; i < end; ++i) width += characters[i].glyph.advance;
  return width;
}

// Behind a break there is a line, though it may be empty.
bool GoesOn(const std::vector<Character>& characters, std::size_t first, std::size_t end) {
  return end < characters.size() || (end > first && characters[end - 1].glyph.character == '\n');
}

/// Puts the characters of the last line beside one another, as they are seen.
void PlaceInRow(TextLayout& layout, const std::vector<Character>& characters, Vector2 pen) {
  auto& line = layout.lines.back();
  if (line.first == line.end) return;
  const Paragraph::Level lowest = characters[line.first].lowestLevel;
  line.isRightToLeft = lowest == 1;
  std::vector<Paragraph::Level> levels;
  for (std::size_t i = line.first; i < line.end; ++i) levels.push_back(characters[i].level);
  // The blanks at the end lie behind it, which may be on the left.
  for (std::size_t i = line.end; i > line.first; --i) {
    Glyph& last = layout.glyphs[i - 1];
    if (!IsWhiteSpace(last.character)) break;
    levels[i - 1 - line.first] = lowest;
    last.isRightToLeft = line.isRightToLeft;
    // The row begins farther left by the width of these blanks, so that the visible part still
    // begins at the line's left: with that at 100 and a blank of 5, the pen starts at 95.
    if (line.isRightToLeft) pen.x -= last.advance;
  }
  for (const std::size_t place : Paragraph::OrderOf(levels)) {
    Glyph& glyph = layout.glyphs[line.first + place];
    glyph.pen = pen;
    pen.x += glyph.advance;
  }
}

void PlacePictures(TextLayout& layout, const std::vector<ShapedText::Glyph>& pictures) {
  for (const auto& [picture, character, place] : pictures) {
    Glyph glyph = layout.glyphs[character];
    // A picture's place is counted from where its character begins, which is the right edge if it
    // is read from right to left.
    if (glyph.isRightToLeft) glyph.pen.x += glyph.advance;
    glyph.character = picture;
    glyph.pen += place * glyph.size;
    layout.shaped.push_back(glyph);
  }
}

bool IsBehind(const Rect& area, const Glyph& glyph) {
  // Sums of floats differ a little, hence the hundredth of the size. In right-to-left text the
  // next glyph lies on the other side, so it gets a stroke of its own.
  return std::abs(area.Max().x - glyph.pen.x) < glyph.size / 100;
}

void Strike(TextLayout& layout, const Glyph& glyph, bool goesOn) {
  if (goesOn) {
    layout.strokes.back().area.width += glyph.advance;
  } else {
    const Rect area{glyph.pen.x, glyph.pen.y + glyph.size * 0.25f, glyph.advance,
                    glyph.size * 0.07f};
    layout.strokes.push_back({area, glyph.color});
  }
}

}  // namespace

Vector2 ShareOf(Alignment alignment) {
  // Relies on the order of the enumeration, three to a row from the top. LowerCenter is 7: x is (7
  // % 3) / 2 = 0.5, and y is 1 - 2 / 2 = 0.
  const int place = static_cast<int>(alignment);
  return {static_cast<float>(place % 3) / 2, 1 - static_cast<float>(place / 3) / 2};
}

TextLayout LayOutText(std::string_view text, const TextStyle& style, const Rect& room) {
  TextLayout layout;
  Markup markup(style, layout.links);
  auto characters = markup.Read(text);
  const Font& font = *style.font;
  const auto pictures = Shape(characters, font);
  // A rectangle that was fitted to its text must not break it.
  const float width =
      style.wraps ? room.width + style.size / 1000 : std::numeric_limits<float>::infinity();

  layout.glyphs.reserve(characters.size());
  float y = 0;  // the first line's top, until all are known
  std::size_t first = 0, end = 0;
  // The condition hands GoesOn the line's old start while first moves on to end. An empty text
  // gets one line, and one that ends in '\n' gets an empty line more.
  do {
    end = EndOfLine(characters, first, width);
    float size = first == end ? markup.Size() : 0;
    for (std::size_t i = first; i < end; ++i) size = std::max(size, characters[i].glyph.size);

    const float lineWidth = WidthOf(characters, first, end);
    layout.size.x = std::max(layout.size.x, lineWidth);
    const float left = room.x + (room.width - lineWidth) * ShareOf(style.alignment).x;
    layout.lines.push_back({first, end, left, y, y - font.LineHeight() * size});
    Vector2 pen{left, y - font.Ascent() * size};
    for (std::size_t i = first; i < end; ++i) {
      layout.glyphs.push_back(characters[i].glyph);
      layout.glyphs.back().pen = pen;
      pen.x += characters[i].glyph.advance;
    }
    // Replaces the pens set above, which follow the order of reading, by those in the order of
    // sight.
    if (!pictures.empty()) PlaceInRow(layout, characters, {left, y - font.Ascent() * size});
    y = layout.lines.back().bottom;
  } while (GoesOn(characters, std::exchange(first, end), end));

  layout.size.y = -y;
  // In a room from 0 to 100, a text 30 high that is aligned to the middle gets 30 + 70 * 0.5 = 65
  // and so reaches from 65 down to 35.
  const float top =
      room.y + layout.size.y + (room.height - layout.size.y) * ShareOf(style.alignment).y;
  for (auto& line : layout.lines) {
    line.top += top;
    line.bottom += top;
    float aside = 0;
    // Needs the greatest width, which is known only now: if that is 200, a line of 150 moves 50 to
    // the right, and the right edges agree.
    if (line.isRightToLeft && ShareOf(style.alignment).x == 0) {
      // The lines of a paragraph begin below each other.
      aside = layout.size.x - WidthOf(characters, line.first, line.end);
    }
    line.left += aside;
    // Starts anew on each line, so that no stroke runs on into the next, and strokes.back() is
    // asked only when there is a stroke.
    bool struck = false;
    for (std::size_t i = line.first; i < line.end; ++i) {
      Glyph& glyph = layout.glyphs[i];
      glyph.pen += Vector2{aside, top};
      const bool goesOn = struck && glyph.color == layout.strokes.back().color &&
                          IsBehind(layout.strokes.back().area, glyph);
      struck = characters[i].struck;
      if (struck) Strike(layout, glyph, goesOn);
    }
  }
  // The pictures copy the pens of the glyphs, so these must be final by now.
  PlacePictures(layout, pictures);
  return layout;
}

const std::string* TextLayout::LinkAt(Vector2 point) const {
  for (const auto& line : lines) {
    if (point.y > line.top || point.y <= line.bottom) continue;
    for (std::size_t i = line.first; i < line.end; ++i) {
      const Glyph& glyph = glyphs[i];
      const bool isHit = point.x >= glyph.pen.x && point.x < glyph.pen.x + glyph.advance;
      if (isHit && glyph.link >= 0) return &links[static_cast<std::size_t>(glyph.link)];
    }
  }
  return nullptr;
}

const TextLayout::Line& TextLayout::LineOf(std::size_t glyph) const {
  // Searched from the back, so that a number at a break belongs to the line that begins there, and
  // the one behind the last glyph to the last line, even an empty one. The first line begins at 0,
  // so there is always a match.
  return *std::ranges::find_if(lines.rbegin(), lines.rend(),
                               [&](const Line& each) { return each.first <= glyph; });
}

Rect TextLayout::CaretAt(std::size_t glyph) const {
  glyph = std::min(glyph, glyphs.size());
  const Line& line = LineOf(glyph);
  float x = line.left;
  if (line.first < line.end) {
    // Behind the one before it; where a line begins there is none.
    const bool isBehind = glyph > line.first;
    const Glyph& beside = glyphs[isBehind ? glyph - 1 : glyph];
    // Behind a glyph means its right edge, or its left one if it is read from right to left: with
    // the pen at 40 and an advance of 10, that is 50 or 40.
    x = beside.pen.x + (isBehind != beside.isRightToLeft ? beside.advance : 0);
  }
  return {x, line.bottom, 0, line.top - line.bottom};
}

std::size_t TextLayout::GlyphAt(Vector2 point) const {
  auto line = std::ranges::find_if(lines, [&](const Line& each) { return point.y > each.bottom; });
  if (line == lines.end()) --line;
  // Behind the blank that ends a line, the next one begins.
  const std::size_t end = line + 1 == lines.end() ? line->end : line->end - 1;
  std::size_t nearest = end;
  float distance = (line->top - line->bottom) / 1000;  // farther away it is beside the line
  for (std::size_t i = line->first; i < end; ++i) {
    const Glyph& glyph = glyphs[i];
    // Negative within the glyph, and the distance to the nearer edge outside it: with the pen at
    // 10 and an advance of 8, x = 12 gives -2 and x = 20 gives 2.
    const float its = std::max(glyph.pen.x - point.x, point.x - glyph.pen.x - glyph.advance);
    if (its < distance) nearest = i;
    distance = std::min(distance, its);
  }
  if (nearest == end) {
    // The end lies to the right of a left-to-right line and to the left of a right-to-left one; on
    // the other side is the start.
    return (point.x < line->left) == line->isRightToLeft ? end : line->first;
  }

  const Glyph& glyph = glyphs[nearest];
  const bool isOnTheRight = point.x > glyph.pen.x + glyph.advance / 2;
  // Past the middle in the direction of reading, the answer is the next glyph. The loop below then
  // skips the rest of a letter, so that no caret splits it.
  if (isOnTheRight != glyph.isRightToLeft) ++nearest;
  while (nearest < end && glyphs[nearest].continuesLetter) ++nearest;
  return nearest;
}

}  // namespace engine
