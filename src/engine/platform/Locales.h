#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/loop/Task.h"
#include "engine/platform/Notice.h"

namespace engine {

/// A language that the program speaks.
struct Locale {
  std::string code;  // "de"
  std::string name;  // in English: "German"

  /// "German(de)".
  std::string Identifier() const { return name + "(" + code + ")"; }

  friend bool operator==(const Locale&, const Locale&) = default;
};

/// The languages, and the one that texts are shown in. It is the first until another is selected.
/// Numbers and dates follow it, see Culture::Current(). All else goes by this table: another entry
/// adds a language, and a warning names each text that lacks it.
class Locales {
 public:
  /// English, German, Spanish, Russian, Turkish, Bulgarian.
  static const std::vector<Locale>& All();
  static const Locale& Selected();
  /// The first of "de", "de-AT" or "de,en;q=0.9"; none if it isn't among them.
  static const Locale* Named(std::string_view code);
  /// Throws std::invalid_argument for one that isn't among them.
  static void Select(const Locale& locale);

  /// A text has no translation into that language. It warns once of each.
  static void TellOfMissing(const Locale& locale, const std::string& text);

  /// Ends when texts can be had.
  static Task<> WhenReady();

  static Notice<>& Changed();
};

}  // namespace engine
