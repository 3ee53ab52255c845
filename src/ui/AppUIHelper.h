#pragma once
#include <boost/describe/enum.hpp>
#include <string>

namespace zevrin::ui {

/// The languages that the program speaks, by the number under which the choice is kept.
enum class LanguageLocales { en, de, es, ru, tr, bg };
BOOST_DESCRIBE_ENUM(LanguageLocales, en, de, es, ru, tr, bg)

/// How the program shows things to this person.
class AppUIHelper {
 public:
  /// The code of the chosen language, "de". Empty when the number that was kept names none.
  static std::string GetLocaleByEnum();
};

}  // namespace zevrin::ui
