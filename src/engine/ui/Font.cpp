#include "engine/ui/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <stdexcept>
#include <unordered_map>

#include "engine/ui/SystemFonts.h"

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

/// Says how others are to be joined or shown, and has no picture itself.
bool IsUnseen(char32_t character) {
  return character < U' ' || (character >= 0x200B && character <= 0x200F) ||
         (character >= 0x202A && character <= 0x202E) ||
         (character >= 0x2060 && character <= 0x206F) ||
         (character >= 0xFE00 && character <= 0xFE0F) || character == 0xFEFF;
}

}  // namespace

struct Font::Face {
  explicit Face(const SystemFonts::Place& from) : place(from) {
    if (FT_New_Face(Library(), place.file.c_str(), place.number, &face) != 0) face = nullptr;
    if (face && FT_IS_SCALABLE(face)) return;
    FT_Done_Face(face);
    throw std::runtime_error(place.file.filename().string() + " is no typeface");
  }
  ~Face() { FT_Done_Face(face); }
  Face(const Face&) = delete;
  Face& operator=(const Face&) = delete;

  float Share(FT_Long units) const {
    return static_cast<float>(units) / static_cast<float>(face->units_per_EM);
  }

  SystemFonts::Place place;
  FT_Face face = nullptr;
};

Font::Font(const std::filesystem::path& file)
    : regular_(std::make_unique<Face>(SystemFonts::Place{file})) {
  name = file.stem();
  const auto bold = file.parent_path() / (name + "-Bold" + file.extension().string());
  if (std::filesystem::exists(bold)) bold_ = std::make_unique<Face>(SystemFonts::Place{bold});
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

std::vector<std::unique_ptr<Font::Face>>& Font::Others() {
  static auto* others = new std::vector<std::unique_ptr<Face>>;
  return *others;
}

Font::Face& Font::FaceAt(std::size_t number, bool bold) const {
  if (number > 0) return *Others()[number - 1];
  return bold && bold_ ? *bold_ : *regular_;
}

std::size_t Font::FaceWith(char32_t character, bool bold) const {
  if (FT_Get_Char_Index(FaceAt(0, bold).face, character) != 0) return 0;
  static std::unordered_map<char32_t, std::size_t> known;
  const auto [number, isNew] = known.try_emplace(character, 0);
  const auto place = isNew ? SystemFonts::With(character) : std::nullopt;
  if (!place) return number->second;

  auto& others = Others();
  auto other = std::ranges::find(others, *place, [](const auto& face) { return face->place; });
  if (other == others.end()) {
    try {
      other = others.insert(other, std::make_unique<Face>(*place));
    } catch (const std::runtime_error&) {
      return 0;  // removed or broken since the system listed it
    }
  }
  return number->second = static_cast<std::size_t>(other - others.begin()) + 1;
}

float Font::Advance(char32_t character, bool bold) const {
  if (character == U'\t') return 4 * Advance(U' ', bold);
  if (IsUnseen(character)) return 0;
  const auto [known, isNew] = advances_.try_emplace(character << 1 | char32_t{bold});
  if (!isNew) return known->second;
  const Face& face = FaceAt(FaceWith(character, bold), bold);
  if (FT_Load_Char(face.face, character, FT_LOAD_NO_SCALE) == 0) {
    known->second = face.Share(face.face->glyph->metrics.horiAdvance);
  }
  if (bold && &face != bold_.get()) known->second += kMadeBold;
  return known->second;
}

GlyphPicture Font::Draw(char32_t character, bool bold, int size) const {
  if (IsUnseen(character)) return {};
  const Face& chosen = FaceAt(FaceWith(character, bold), bold);
  const FT_Face face = chosen.face;
  FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(size));
  if (FT_Load_Char(face, character, FT_LOAD_TARGET_LIGHT) != 0) return {};
  const FT_GlyphSlot glyph = face->glyph;
  if (bold && &chosen != bold_.get()) {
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
