#pragma once
#include <boost/describe/enum.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Shapes.h"
#include "engine/text/Enumeration.h"
#include "engine/ui/Font.h"

namespace engine {

enum class Alignment {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight
};
BOOST_DESCRIBE_ENUM(Alignment, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter,
                    MiddleRight, LowerLeft, LowerCenter, LowerRight)

/// The share of the spare room that lies left of and below what is aligned.
Vector2 ShareOf(Alignment alignment);

/// How a text is written.
struct TextStyle {
  const Font* font = nullptr;
  float size = 14;
  bool bold = false;
  Alignment alignment = Alignment::UpperLeft;
  bool wraps = true;  // breaks lines that are too long
  /// Whether <b>, <s>, <color=red>, <color=#f86132>, <size=20>, <size=150%>, <link=ID> and <br>
  /// mean something. What isn't one of them is shown as it stands.
  bool hasMarkup = true;

  friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

/// A text with each of its characters in its place.
struct TextLayout {
  struct Glyph {
    char32_t character;  // white space too, and '\n' at the end of a paragraph
    bool bold;
    float size;
    Vector2 pen;  // on the baseline
    float advance;
    std::optional<Color> color;  // none: the text's own
    int link = -1;               // in `links`
    bool isRightToLeft = false;
    bool continuesLetter = false;  // belongs to the one before it, as an accent does
  };
  struct Line {
    std::size_t first, end;  // glyphs
    float left, top, bottom;
    bool isRightToLeft = false;  // on the whole
  };
  /// A plain area: what strikes characters through.
  struct Stroke {
    Rect area;
    std::optional<Color> color;
  };

  std::vector<Glyph> glyphs;  // in the order in which they are read
  /// What is drawn in their place if some depend on their neighbours: the characters are then what
  /// Font::Draw takes.
  std::vector<Glyph> shaped;
  std::vector<Line> lines;  // at least one
  std::vector<Stroke> strokes;
  std::vector<std::string> links;  // their ids
  Vector2 size;                    // of the text itself

  const std::vector<Glyph>& Pictures() const { return shaped.empty() ? glyphs : shaped; }

  /// The id of the link at a point; none if there is none.
  const std::string* LinkAt(Vector2 point) const;

  /// A line without width before the glyph of that number, or behind the last.
  Rect CaretAt(std::size_t glyph) const;
  /// Before which glyph a point is nearest. It begins a letter.
  std::size_t GlyphAt(Vector2 point) const;
  bool IsRightToLeftAt(std::size_t glyph) const { return LineOf(glyph).isRightToLeft; }

 private:
  const Line& LineOf(std::size_t glyph) const;
};

TextLayout LayOutText(std::string_view text, const TextStyle& style, const Rect& room);

}  // namespace engine
