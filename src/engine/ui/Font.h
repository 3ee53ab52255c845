#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/scene/Asset.h"

namespace engine {

/// The picture of a character: how much of each pixel it covers, row by row from the top.
struct GlyphPicture {
  int width = 0;
  int height = 0;
  int left = 0;  // from the pen to the first column
  int top = 0;   // from the baseline up to the first row
  std::vector<std::uint8_t> coverage;
};

/// Characters whose pictures depend on their neighbours. Measures are shares of the font size.
struct ShapedText {
  struct Glyph {
    char32_t picture;       // what Font::Draw takes for it
    std::size_t character;  // the first that it shows, maybe with others
    Vector2 place;          // of the pen, from where that character begins: on its right, if it is
                            // read from there
  };
  std::vector<Glyph> glyphs;
  /// Of each character. The first of several that are shown together has the width of all.
  std::vector<float> advances;
};

/// A typeface from a file ("@fonts/Title" for fonts/Title.ttf). If a file "Title-Bold.ttf" lies
/// beside it, bold characters come from there; otherwise they are made.
///
/// Characters that it lacks come from the system's fonts.
///
/// Measures are shares of the font size.
class Font : public Asset {
 public:
  Font(const std::filesystem::path& file);
  ~Font() override;

  /// For all who don't name one.
  static Font& Default();

  float Ascent() const;   // the baseline lies so far below the top of a line
  float Descent() const;  // and so far above its bottom
  float LineHeight() const;
  /// How far the pen moves on.
  float Advance(char32_t character, bool bold) const;

  /// Joins and stacks characters as their scripts ask for it.
  ShapedText Shape(std::u32string_view text, bool bold, bool isRightToLeft) const;

  /// Of a font size in pixels. White space has an empty one.
  GlyphPicture Draw(char32_t character, bool bold, int size) const;

 private:
  struct Face;
  /// Those of the system that were needed so far, for all fonts.
  static std::vector<std::unique_ptr<Face>>& Others();
  /// The one that has a character: 0 for the font's own, else a place in Others(), from 1.
  std::size_t FaceWith(char32_t character, bool bold) const;
  Face& FaceAt(std::size_t number, bool bold) const;

  struct Run;
  Run RunOf(std::u32string_view text, std::size_t character, const Run& before) const;
  void ShapeRun(ShapedText& shaped, std::u32string_view text, const Run& run,
                std::size_t end) const;

  std::unique_ptr<Face> regular_, bold_;
  mutable std::unordered_map<char32_t, float> advances_;  // twice the character, plus one if bold
};

}  // namespace engine
