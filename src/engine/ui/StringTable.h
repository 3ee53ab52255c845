#pragma once
#include <boost/describe/class.hpp>
#include <map>

#include "engine/scene/Asset.h"

namespace engine {

/// Texts in all languages, by key and code of the language:
///   {"type": "StringTable", "texts": {"Hello": {"en": "Hello!", "de": "Hallo!"}}}
class StringTable : public Asset {
 public:
  std::map<std::string, std::map<std::string, std::string>> texts;

  /// In the selected language, else in the first one; the key itself when there is neither.
  const std::string& Find(const std::string& key) const;
};
BOOST_DESCRIBE_STRUCT(StringTable, (), (texts))

/// A text of a table, with its arguments in the places of {0}, {1} ... For {W} it names the key
/// that lies where W does on an American keyboard, and so for all letters.
struct LocalizedString {
  Ref<StringTable> table;
  std::string entry;
  std::vector<std::string> arguments;

  /// As it reads now; "" without a table.
  std::string Text() const;
};
BOOST_DESCRIBE_STRUCT(LocalizedString, (), (table, entry, arguments))

}  // namespace engine
