#pragma once
#include <string>
#include <string_view>

namespace quellin {
namespace detail {

// "std::map<int, quellin::Entity>" becomes "map<int, Entity>".
std::string WithoutNamespaces(std::string_view name);

template <class T>
constexpr std::string_view SpelledName() {
  std::string_view name = __PRETTY_FUNCTION__;
  name.remove_prefix(name.find("T = ") + 4);
  return name.substr(0, name.find_first_of(";]"));
}

}  // namespace detail

/// A type's name without its namespaces, with its template arguments.
template <class T>
const std::string& TypeName() {
  static const std::string name = detail::WithoutNamespaces(detail::SpelledName<T>());
  return name;
}

}  // namespace quellin
