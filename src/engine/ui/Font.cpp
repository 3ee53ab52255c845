/*
 * Turns characters into measures and pixels with FreeType, and has HarfBuzz shape those that
 * depend on their neighbours. Shape cuts a text into runs of one face, script and kind; ShapeRun
 * gives each run its glyphs and advances, and Draw later renders the pictures these name. Face 0
 * is the font's own, regular or bold; higher numbers point into a list of system typefaces that
 * all fonts share, so that list may only grow at its end. Even const methods write to caches and
 * to the faces, so calls mustn't overlap on several threads.
 */
#include "engine/ui/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb-ft.h>

#include <algorithm>
#include <stdexcept>
#include <unordered_map>

#include "engine/ui/Paragraph.h"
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

/// Says how others are to be joined or shown, and has no picture itself; nor has the colour of a
/// skin, as all emoji are drawn in that of their text.
bool IsUnseen(char32_t character) {
  return character < U' ' || character == 0xAD || (character >= 0x200B && character <= 0x200F) ||
         (character >= 0x202A && character <= 0x202E) ||
         (character >= 0x2060 && character <= 0x206F) ||
         (character >= 0xFE00 && character <= 0xFE0F) || character == 0xFEFF ||
         (character >= 0x1F3FB && character <= 0x1F3FF);
}

// The picture of a shaped character: this, the number of the face, and that of the glyph in it.
constexpr char32_t kShaped = 1u << 31;
// Leaves 16 bits for the glyph and 15 for the face below the top bit. Glyph 37 of face 2 becomes
// 0x80020025, far above the last Unicode character, 0x10FFFF.
constexpr int kFaceShift = 16;

/// A typeface may have letters that are thousands of times as large as its lines.
bool IsTooLarge(FT_Outline& outline) {
  constexpr FT_Pos kLargest = 2000 * 64;  // in parts of a pixel
  FT_BBox box{};
  FT_Outline_Get_CBox(&outline, &box);
  return box.xMax - box.xMin > kLargest || box.yMax - box.yMin > kLargest;
}

using Buffer = std::unique_ptr<hb_buffer_t, decltype(&hb_buffer_destroy)>;

}  // namespace

struct Font::Face {
  explicit Face(const SystemFonts::Place& from) : place(from) {
    if (FT_New_Face(Library(), place.file.c_str(), place.number, &face) != 0) face = nullptr;
    if (face && FT_IS_SCALABLE(face)) return;
    // A destructor doesn't run when its constructor throws, so the face is released here.
    FT_Done_Face(face);
    throw std::runtime_error(place.file.filename().string() + " is no typeface");
  }
  ~Face() {
    hb_font_destroy(shaper);
    FT_Done_Face(face);
  }
  Face(const Face&) = delete;
  Face& operator=(const Face&) = delete;

  float Share(FT_Long units) const {
    return static_cast<float>(units) / static_cast<float>(face->units_per_EM);
  }

  // Made when first asked for. Each HarfBuzz object holds its own reference to what it builds on,
  // so the local one to the source can go at once.
  hb_font_t* Shaper() {
    if (!shaper) {
      hb_face_t* source = hb_ft_face_create_referenced(face);
      shaper = hb_font_create(source);
      hb_face_destroy(source);
    }
    return shaper;
  }

  SystemFonts::Place place;
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;  // measures in units of the typeface
};

Font::Font(const std::filesystem::path& file)
    : regular_(std::make_unique<Face>(SystemFonts::Place{file})) {
  name = file.stem();
  // If there is no such file, bold_ stays empty; if there is one but it can't be opened as a
  // typeface, the whole font fails to load.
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
// FreeType counts upwards from the baseline, so its descender is normally negative: -512 of 2048
// units gives 0.25.
float Font::Descent() const {
  return -regular_->Share(regular_->face->descender);
}
float Font::LineHeight() const {
  return regular_->Share(regular_->face->height);
}

// Growing this vector moves the pointers, not the faces, so references from FaceAt stay valid.
std::vector<std::unique_ptr<Font::Face>>& Font::Others() {
  static auto* others = new std::vector<std::unique_ptr<Face>>;
  return *others;
}

Font::Face& Font::FaceAt(std::size_t number, bool bold) const {
  if (number > 0) return *Others()[number - 1];
  return bold && bold_ ? *bold_ : *regular_;
}

// What the system answers is remembered for all fonts. A character that nothing has is kept as 0
// too, so the system is asked once and the font's own face shows its sign for missing ones.
std::size_t Font::FaceWith(char32_t character, bool bold) const {
  if (IsUnseen(character)) return 0;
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
  // Unscaled units don't depend on the pixel size that Draw last set on the same face.
  if (FT_Load_Char(face.face, character, FT_LOAD_NO_SCALE) == 0) {
    known->second = face.Share(face.face->glyph->metrics.horiAdvance);
  }
  // Draw thickens these by the same share, so the pen has to go further.
  if (bold && &face != bold_.get()) known->second += kMadeBold;
  return known->second;
}

/// Characters that are shaped together.
struct Font::Run {
  std::size_t first = 0;
  bool bold = false, isRightToLeft = false;
  std::size_t face = 0;
  hb_script_t script = HB_SCRIPT_COMMON;
  bool isPlain = false;  // they look as they do in a plain text

  bool GoesOnWith(const Run& next) const {
    return face == next.face && script == next.script && isPlain == next.isPlain;
  }
};

// Tells which run a character would be in, given the one in progress. A mark stays with its base
// if that run's face has it, as the two can't be stacked across faces. Characters common to
// several scripts, like spaces and commas, take over the script before them, so that they don't
// end a run by it.
Font::Run Font::RunOf(std::u32string_view text, std::size_t character, const Run& before) const {
  const char32_t its = text[character];
  const auto hasIt = [&] {
    return IsUnseen(its) || FT_Get_Char_Index(FaceAt(before.face, before.bold).face, its) != 0;
  };
  if (character > before.first && Paragraph::IsMark(its) && hasIt()) return before;

  Run run = before;
  run.first = character;
  run.face = FaceWith(its, run.bold);
  const bool hasMark = character + 1 < text.size() && Paragraph::IsMark(text[character + 1]);
  run.isPlain = !run.isRightToLeft && !hasMark && Paragraph::IsPlain(its);
  const hb_script_t script = hb_unicode_script(hb_unicode_funcs_get_default(), its);
  if (script != HB_SCRIPT_COMMON && script != HB_SCRIPT_INHERITED) run.script = script;
  return run;
}

ShapedText Font::Shape(std::u32string_view text, bool bold, bool isRightToLeft) const {
  ShapedText shaped;
  shaped.advances.resize(text.size());
  Run run{0, bold, isRightToLeft};
  for (std::size_t i = 0; i < text.size(); ++i) {
    const Run its = RunOf(text, i, run);
    if (i > 0 && run.GoesOnWith(its)) continue;
    // For the first character the run is still empty and this does nothing. If the third of five
    // starts a new run, this shapes 0 and 1, and the call after the loop 2 to 4.
    ShapeRun(shaped, text, run, i);
    run = its;
  }
  ShapeRun(shaped, text, run, text.size());
  return shaped;
}

void Font::ShapeRun(ShapedText& shaped, std::u32string_view text, const Run& run,
                    std::size_t end) const {
  for (std::size_t i = run.first; run.isPlain && i < end; ++i) {
    shaped.advances[i] = Advance(text[i], run.bold);
    shaped.glyphs.push_back({text[i], i, {}});
  }
  if (run.isPlain || run.first == end) return;

  Face& face = FaceAt(run.face, run.bold);
  const Buffer buffer(hb_buffer_create(), hb_buffer_destroy);
  // HarfBuzz gets the whole text but shapes only the run, so letters at its edges can still join
  // with neighbours outside. Clusters thus count from the start of the text and can index it.
  hb_buffer_add_utf32(buffer.get(), reinterpret_cast<const std::uint32_t*>(text.data()),
                      static_cast<int>(text.size()), static_cast<unsigned>(run.first),
                      static_cast<int>(end - run.first));
  hb_buffer_guess_segment_properties(buffer.get());
  hb_buffer_set_direction(buffer.get(), run.isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_buffer_set_flags(buffer.get(), HB_BUFFER_FLAG_REMOVE_DEFAULT_IGNORABLES);
  hb_shape(face.Shaper(), buffer.get(), nullptr, 0);

  // Glyphs come from left to right. Those of characters that are shown together stand in a row, and
  // each names the first of these.
  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer.get(), &count);
  const std::size_t firstGlyph = shaped.glyphs.size();
  for (unsigned i = 0; i < count; ++i) {
    const std::size_t character = infos[i].cluster;
    if (IsUnseen(text[character])) continue;
    const auto picture =
        kShaped | static_cast<char32_t>(run.face << kFaceShift | infos[i].codepoint);
    // The advance so far serves as the pen within a cluster. After a letter 0.6 wide, a mark with
    // an offset of -0.3 lands at 0.3; having no advance of its own, it leaves the width at 0.6.
    float& pen = shaped.advances[character];
    shaped.glyphs.push_back(
        {picture,
         character,
         {pen + face.Share(positions[i].x_offset), face.Share(positions[i].y_offset)}});
    pen += face.Share(positions[i].x_advance);
  }
  if (!run.isRightToLeft) return;
  // Places in such a run count from the right edge, which is known only when the cluster's advance
  // is complete: with 0.6, a letter at 0 goes to -0.6 and its mark at 0.3 to -0.3.
  for (std::size_t i = firstGlyph; i < shaped.glyphs.size(); ++i) {
    shaped.glyphs[i].place.x -= shaped.advances[shaped.glyphs[i].character];
  }
}

// A shaped picture must come with the `bold` it was shaped with, as that decides which face 0 is,
// and glyph numbers may differ between the two. What FreeType can't load or render gives an empty
// picture.
GlyphPicture Font::Draw(char32_t character, bool bold, int size) const {
  if (IsUnseen(character)) return {};
  const bool isShaped = (character & kShaped) != 0;
  const std::size_t number =
      isShaped ? (character & ~kShaped) >> kFaceShift : FaceWith(character, bold);
  const Face& chosen = FaceAt(number, bold);
  const FT_Face face = chosen.face;
  const FT_UInt index =
      isShaped ? character & ((1u << kFaceShift) - 1) : FT_Get_Char_Index(face, character);
  FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(size));
  // Some typefaces have ready pictures for small sizes, of one bit a pixel.
  if (FT_Load_Glyph(face, index, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0) return {};
  const FT_GlyphSlot glyph = face->glyph;
  if (IsTooLarge(glyph->outline)) return {};
  if (bold && &chosen != bold_.get()) {
    // In 64ths of a pixel: at size 24 this is 64, one whole pixel.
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
    // Rows may be padded, so the pitch and not the width leads to the next. It is signed, hence
    // the cast of the row.
    const auto* first = bitmap.buffer + static_cast<int>(row) * bitmap.pitch;
    picture.coverage.insert(picture.coverage.end(), first, first + bitmap.width);
  }
  return picture;
}

}  // namespace engine
