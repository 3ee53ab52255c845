/*
 * Resolves a reference such as "@KEY#accent": what lies between its first character and '#' names
 * the asset, the rest the colour. A miss at any step gives none.
 */
#include "engine/ui/Palette.h"

namespace engine {

std::optional<Color> Palette::Find(std::string_view reference) {
  const auto mark = reference.find('#');
  if (mark == reference.npos) return std::nullopt;
  const auto* palette = Assets::Load<Palette>(reference.substr(1, mark - 1));
  if (!palette) return std::nullopt;
  const auto found = palette->colors.find(std::string(reference.substr(mark + 1)));
  return found == palette->colors.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace engine
