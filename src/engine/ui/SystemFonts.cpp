/*
 * Finds an installed typeface for a character through fontconfig. On the first call With has
 * FindAll sort the system's fonts by how well they fit and keep the usable ones; each call then
 * walks that list in order. A font must have the character itself, and is preferred if it also has
 * the sample letter that SampleFor picks for the character's script.
 */
#include "engine/ui/SystemFonts.h"

#include <fontconfig/fontconfig.h>
#include <unicode/unistr.h>
#include <unicode/uscript.h>

#include <string_view>
#include <vector>

namespace engine {
namespace {

struct SystemFont {
  SystemFonts::Place place;
  FcCharSet* characters;
};

/// Has outlines of one colour and the tables for shaping.
bool IsOfUse(FcPattern* font) {
  // What a font doesn't state stays FcFalse: without FC_COLOR it counts as plain, without
  // FC_OUTLINE it is refused.
  FcBool hasOutlines = FcFalse, isColored = FcFalse;
  FcPatternGetBool(font, FC_OUTLINE, 0, &hasOutlines);
  FcPatternGetBool(font, FC_COLOR, 0, &isColored);
  FcChar8* format = nullptr;
  if (FcPatternGetString(font, FC_FONTFORMAT, 0, &format) != FcResultMatch) return false;
  const std::string_view name = reinterpret_cast<const char*>(format);
  return hasOutlines && !isColored && (name == "TrueType" || name == "CFF");
}

/// The fitting ones first; none if the system has none.
std::vector<SystemFont> FindAll() {
  std::vector<SystemFont> found;
  if (!FcInit()) return found;
  FcPattern* wanted = FcNameParse(reinterpret_cast<const FcChar8*>("sans-serif:scalable=true"));
  FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
  FcDefaultSubstitute(wanted);
  FcResult result;
  // It stays, for it has the sets of characters.
  const FcFontSet* fonts = FcFontSort(nullptr, wanted, FcTrue, nullptr, &result);
  FcPatternDestroy(wanted);
  for (int i = 0; fonts && i < fonts->nfont; ++i) {
    FcPattern* font = fonts->fonts[i];
    FcChar8* file = nullptr;
    FcCharSet* characters = nullptr;
    if (!IsOfUse(font) || FcPatternGetString(font, FC_FILE, 0, &file) != FcResultMatch ||
        FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) != FcResultMatch) {
      continue;
    }
    SystemFonts::Place place{reinterpret_cast<const char*>(file)};
    FcPatternGetInteger(font, FC_INDEX, 0, &place.number);
    found.push_back({place, characters});
  }
  return found;
}

/// A letter that each typeface made for the script of another has. Some know only odd ones of a
/// script.
char32_t SampleFor(char32_t character) {
  // Signs such as the full stop U+3002 belong to the common script, which would make them their
  // own sample; they are tested with a Han letter instead.
  const bool isChineseSign =
      (character >= 0x3000 && character <= 0x303F) || (character >= 0xFF00 && character <= 0xFFEF);
  UErrorCode error = U_ZERO_ERROR;
  const auto script =
      isChineseSign ? USCRIPT_HAN : uscript_getScript(static_cast<UChar32>(character), &error);
  const icu::UnicodeString sample = uscript_getSampleUnicodeString(script);
  if (script == USCRIPT_COMMON || sample.isEmpty()) return character;
  return static_cast<char32_t>(sample.char32At(0));
}

}  // namespace

std::optional<SystemFonts::Place> SystemFonts::With(char32_t character) {
  // Made once, by the first call, and never freed; fonts installed later aren't found until the
  // program starts anew.
  static const auto* const fonts = new std::vector(FindAll());
  const char32_t sample = SampleFor(character);
  std::optional<Place> odd;
  for (const auto& [place, characters] : *fonts) {
    if (!FcCharSetHasChar(characters, character)) continue;
    if (FcCharSetHasChar(characters, sample)) return place;
    // Only the first that lacks the sample is kept, and it is answered only if no later one has
    // both.
    if (!odd) odd = place;
  }
  return odd;
}

}  // namespace engine
