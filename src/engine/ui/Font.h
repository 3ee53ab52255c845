#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <unordered_map>
#include <vector>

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

  /// Of a font size in pixels. White space has an empty one.
  GlyphPicture Draw(char32_t character, bool bold, int size) const;

 private:
  struct Face;
  /// Those of the system that were needed so far, for all fonts.
  static std::vector<std::unique_ptr<Face>>& Others();
  /// The one that has a character: 0 for the font's own, else a place in Others(), from 1.
  std::size_t FaceWith(char32_t character, bool bold) const;
  Face& FaceAt(std::size_t number, bool bold) const;

  std::unique_ptr<Face> regular_, bold_;
  mutable std::unordered_map<char32_t, float> advances_;  // twice the character, plus one if bold
};

}  // namespace engine
