#include "quellin/foundation/TypeName.h"

#include <cctype>

namespace quellin::detail {

std::string WithoutNamespaces(std::string_view name) {
  std::string result;
  std::size_t word = 0;  // where the name that is being read begins in the result
  for (const char c : name) {
    if (c == ':') {
      result.resize(word);
      continue;
    }
    result += c;
    const bool inName =
        std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '{' || c == '}';
    if (!inName) word = result.size();
  }
  return result;
}

}  // namespace quellin::detail
