/*
 * Keeps the languages and the index of the selected one as state shared by the whole program.
 * Selecting stores the index before it raises the notice, so listeners already read the new
 * language.
 */
#include "engine/ui/Locales.h"

#include <algorithm>
#include <stdexcept>

namespace engine {
namespace {

std::size_t selected = 0;

}  // namespace

const std::vector<Locale>& Locales::All() {
  // It is never freed, so references into it stay valid until the program ends.
  static const auto* all =
      new std::vector<Locale>{{"en", "English"}, {"de", "German"},  {"es", "Spanish"},
                              {"ru", "Russian"}, {"tr", "Turkish"}, {"bg", "Bulgarian"}};
  return *all;
}

const Locale& Locales::Selected() {
  return All()[selected];
}

void Locales::Select(const Locale& locale) {
  const auto found = std::ranges::find(All(), locale);
  if (found == All().end()) throw std::invalid_argument("There is no locale " + locale.code);
  const auto index = static_cast<std::size_t>(found - All().begin());
  // Selecting the present language again changes nothing and raises nothing.
  if (std::exchange(selected, index) != index) Changed().Raise();
}

Task<> Locales::WhenReady() {
  co_return;
}

Notice<>& Locales::Changed() {
  static auto* notice = new Notice<>("The language changed");
  return *notice;
}

}  // namespace engine
