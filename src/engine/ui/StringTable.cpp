#include "engine/ui/StringTable.h"

#include "engine/text/Texts.h"
#include "engine/ui/Locales.h"

namespace engine {

const std::string& StringTable::Find(const std::string& key) const {
  const auto languages = texts.find(key);
  if (languages == texts.end()) return key;
  for (const Locale& locale : {Locales::Selected(), Locales::All().front()}) {
    const auto found = languages->second.find(locale.code);
    if (found != languages->second.end()) return found->second;
  }
  return key;
}

std::string LocalizedString::Text() const {
  if (!table) return "";
  std::string text = table->Find(entry);
  for (std::size_t i = 0; i < arguments.size(); ++i) {
    text = Replace(text, "{" + std::to_string(i) + "}", arguments[i]);
  }
  return text;
}

}  // namespace engine
