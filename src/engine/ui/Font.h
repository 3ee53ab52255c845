#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>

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

/// A typeface from a file ("@fonts/Title" for fonts/Title.ttf). If a file "Title-Bold.ttf" lies
/// beside it, bold characters come from there; otherwise they are made.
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

  /// Of a font size in pixels. White space has an empty one.
  GlyphPicture Draw(char32_t character, bool bold, int size) const;

 private:
  struct Face;
  std::unique_ptr<Face> regular_, bold_;
};

}  // namespace engine
