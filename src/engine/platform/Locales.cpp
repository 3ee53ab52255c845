/*
 * Keeps the table of languages and the index of the selected one, and warns of texts that lack a
 * translation. Select() takes only an entry of the table. It sets the culture, then moves the
 * index, and raises Changed() last, so listeners already find both in place.
 */
#include "engine/platform/Locales.h"

#include <algorithm>
#include <mutex>
#include <set>
#include <stdexcept>

#include "engine/core/Console.h"
#include "engine/text/Culture.h"

namespace engine {
namespace {

std::size_t selected = 0;

/// A device that speaks the same language knows how its country writes numbers and dates.
void SelectCulture(const std::string& language) {
  // Taken once, at the first call, since SetCurrent() below overwrites what Current() gives. On a
  // device set to de-AT, "de" gives de-AT and "es" gives plain es.
  static const std::string device = Culture::Current().name;
  const bool speaksIt = device == language || device.starts_with(language + '-');
  Culture::SetCurrent(speaksIt ? device : language);
}

}  // namespace

const std::vector<Locale>& Locales::All() {
  static const auto* all =
      new std::vector<Locale>{{"en", "English"}, {"de", "German"},  {"es", "Spanish"},
                              {"ru", "Russian"}, {"tr", "Turkish"}, {"bg", "Bulgarian"}};
  return *all;
}

const Locale& Locales::Selected() {
  return All()[selected];
}

const Locale* Locales::Named(std::string_view code) {
  // Without any of these signs the search gives npos, and the whole code is compared.
  const auto found =
      std::ranges::find(All(), code.substr(0, code.find_first_of("-,;")), &Locale::code);
  return found == All().end() ? nullptr : &*found;
}

void Locales::Select(const Locale& locale) {
  const auto found = std::ranges::find(All(), locale);
  if (found == All().end()) throw std::invalid_argument("There is no locale " + locale.code);
  SelectCulture(locale.code);
  const auto index = static_cast<std::size_t>(found - All().begin());
  // Selecting the same one again sets the culture but tells nobody.
  if (std::exchange(selected, index) != index) Changed().Raise();
}

void Locales::TellOfMissing(const Locale& locale, const std::string& text) {
  static std::mutex one;  // servers speak on a thread of their own
  static auto* told = new std::set<std::string>;
  const std::lock_guard lock(one);
  const std::string line = '"' + text + "\" has no " + locale.name + " translation";
  if (told->insert(line).second) LogWarning(line);
}

Task<> Locales::WhenReady() {
  co_return;
}

Notice<>& Locales::Changed() {
  static auto* notice = new Notice<>("The language changed");
  return *notice;
}

}  // namespace engine
