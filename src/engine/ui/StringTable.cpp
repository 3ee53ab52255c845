/*
 * Finds a text by key in the selected language and fills in key labels and arguments.
 * LocalizedString::Text picks the entry and StringTable::Find the language; where nothing fits,
 * the key itself becomes the text. What is missing is reported without stopping the lookup.
 */
#include "engine/ui/StringTable.h"

#include <set>

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/platform/Locales.h"
#include "engine/text/NearestName.h"
#include "engine/text/Texts.h"

namespace engine {

namespace {

/// Puts what is written on the keys of letters into the places of {A}, {B} ...
std::string WithKeys(std::string text) {
  const auto* keyboard = Input::Current<Keyboard>();
  if (text.find('{') == std::string::npos) return text;
  // Only single capital letters in braces are replaced; {0} and the like are left for Text.
  for (char letter = 'A'; letter <= 'Z'; ++letter) {
    const auto key = static_cast<Key>(static_cast<int>(Key::A) + letter - 'A');
    const std::string place{'{', letter, '}'};
    text = Replace(text, place, ToText(keyboard ? keyboard->Labelled(key) : key));
  }
  return text;
}

void TellOfMissing(const StringTable& table, const std::string& entry) {
  // Each table and entry is warned of once, however often the text is read. The set is never
  // destroyed, so it stays usable while the program ends.
  static auto& told = *new std::set<std::pair<ObjectId, std::string>>;
  if (!told.emplace(table.Id(), entry).second) return;
  std::vector<std::string> entries;
  for (const auto& [each, languages] : table.texts) entries.push_back(each);
  LogWarning(table.name + ".json: there is no entry \"" + entry + '"' + DidYouMean(entry, entries),
             &table);
}

}  // namespace

// The reference leads into the table or to the caller's key, so it must not outlive either.
const std::string& StringTable::Find(const std::string& key) const {
  const auto languages = texts.find(key);
  if (languages == texts.end()) return key;
  const auto& translations = languages->second;
  for (const Locale& locale : {Locales::Selected(), Locales::All().front()}) {
    const auto found = translations.find(locale.code);
    if (found != translations.end()) return found->second;
    // One that is there in English alone may read the same everywhere.
    if (translations.size() > 1) Locales::TellOfMissing(locale, key);
  }
  return key;
}

std::string LocalizedString::Text() const {
  if (!table) return "";
  if (!entry.empty() && !table->texts.contains(entry)) TellOfMissing(*table, entry);
  const std::string single = entry + " (1)";  // "1 plot" beside "2 plots"
  // With "1" as first argument, the entry "plots" becomes "plots (1)" if the table has that.
  const bool isOne = !arguments.empty() && arguments[0] == "1" && table->texts.contains(single);
  // Keys go in before the arguments, so an argument that contains {W} keeps it.
  std::string text = WithKeys(table->Find(isOne ? single : entry));
  for (std::size_t i = 0; i < arguments.size(); ++i) {
    text = Replace(text, "{" + std::to_string(i) + "}", arguments[i]);
  }
  return text;
}

}  // namespace engine
