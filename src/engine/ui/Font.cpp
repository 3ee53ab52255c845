#include "engine/ui/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <stdexcept>
#include <unordered_map>

namespace engine {
namespace {

constexpr char kDefaultFile[] = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
constexpr float kMadeBold = 1 / 24.0f;  // how much thicker, as a share of the font size

FT_Library Library() {
  static FT_Library library = [] {
    FT_Library made;
    if (FT_Init_FreeType(&made) != 0) throw std::runtime_error("FreeType doesn't start");
    return made;
  }();
  return library;
}

}  // namespace

struct Font::Face {
  explicit Face(const std::filesystem::path& file) {
    if (FT_New_Face(Library(), file.c_str(), 0, &face) != 0 || !FT_IS_SCALABLE(face)) {
      throw std::runtime_error(file.filename().string() + " is no typeface");
    }
  }
  ~Face() { FT_Done_Face(face); }
  Face(const Face&) = delete;
  Face& operator=(const Face&) = delete;

  float Share(FT_Long units) const {
    return static_cast<float>(units) / static_cast<float>(face->units_per_EM);
  }

  FT_Face face = nullptr;
  std::unordered_map<char32_t, float> advances;
};

Font::Font(const std::filesystem::path& file) : regular_(std::make_unique<Face>(file)) {
  name = file.stem();
  const auto bold = file.parent_path() / (name + "-Bold" + file.extension().string());
  if (std::filesystem::exists(bold)) bold_ = std::make_unique<Face>(bold);
}

Font::~Font() = default;

Font& Font::Default() {
  static Font* font = new Font(kDefaultFile);
  return *font;
}

float Font::Ascent() const {
  return regular_->Share(regular_->face->ascender);
}
float Font::Descent() const {
  return -regular_->Share(regular_->face->descender);
}
float Font::LineHeight() const {
  return regular_->Share(regular_->face->height);
}

float Font::Advance(char32_t character, bool bold) const {
  if (character < U' ') return character == U'\t' ? 4 * Advance(U' ', bold) : 0;
  Face& face = bold && bold_ ? *bold_ : *regular_;
  const auto [known, isNew] = face.advances.try_emplace(character);
  if (isNew && FT_Load_Char(face.face, character, FT_LOAD_NO_SCALE) == 0) {
    known->second = face.Share(face.face->glyph->metrics.horiAdvance);
  }
  return known->second + (bold && !bold_ ? kMadeBold : 0);
}

GlyphPicture Font::Draw(char32_t character, bool bold, int size) const {
  if (character < U' ') return {};
  const FT_Face face = (bold && bold_ ? *bold_ : *regular_).face;
  FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(size));
  if (FT_Load_Char(face, character, FT_LOAD_TARGET_LIGHT) != 0) return {};
  const FT_GlyphSlot glyph = face->glyph;
  if (bold && !bold_) {
    FT_Outline_Embolden(&glyph->outline, static_cast<FT_Pos>(kMadeBold * 64 * size));
  }
  if (FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL) != 0) return {};

  const FT_Bitmap& bitmap = glyph->bitmap;
  GlyphPicture picture{static_cast<int>(bitmap.width),
                       static_cast<int>(bitmap.rows),
                       glyph->bitmap_left,
                       glyph->bitmap_top,
                       {}};
  for (unsigned row = 0; row < bitmap.rows; ++row) {
    const auto* first = bitmap.buffer + static_cast<int>(row) * bitmap.pitch;
    picture.coverage.insert(picture.coverage.end(), first, first + bitmap.width);
  }
  return picture;
}

}  // namespace engine
