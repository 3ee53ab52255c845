#include "engine/ui/SystemFonts.h"

#include <fontconfig/fontconfig.h>

namespace engine {
namespace {

/// All typefaces, the fitting ones first; none if the system has none.
FcFontSet* FindAll() {
  if (!FcInit()) return nullptr;
  FcPattern* wanted = FcNameParse(reinterpret_cast<const FcChar8*>("sans-serif:scalable=true"));
  FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
  FcDefaultSubstitute(wanted);
  FcResult result;
  FcFontSet* fonts = FcFontSort(nullptr, wanted, FcTrue, nullptr, &result);
  FcPatternDestroy(wanted);
  return fonts;
}

bool Has(FcPattern* font, char32_t character) {
  FcBool hasOutlines = FcFalse, isColored = FcFalse;
  FcPatternGetBool(font, FC_OUTLINE, 0, &hasOutlines);
  FcPatternGetBool(font, FC_COLOR, 0, &isColored);
  FcCharSet* characters = nullptr;
  return hasOutlines && !isColored &&
         FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) == FcResultMatch &&
         FcCharSetHasChar(characters, character);
}

}  // namespace

std::optional<SystemFonts::Place> SystemFonts::With(char32_t character) {
  static const FcFontSet* const fonts = FindAll();
  for (int i = 0; fonts && i < fonts->nfont; ++i) {
    FcPattern* font = fonts->fonts[i];
    FcChar8* file = nullptr;
    if (!Has(font, character) || FcPatternGetString(font, FC_FILE, 0, &file) != FcResultMatch) {
      continue;
    }
    Place place{reinterpret_cast<const char*>(file)};
    FcPatternGetInteger(font, FC_INDEX, 0, &place.number);
    return place;
  }
  return std::nullopt;
}

}  // namespace engine
