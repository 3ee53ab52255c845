#pragma once
#include <string>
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
/// Numbers and dates follow it, see Culture::Current().
class Locales {
 public:
  /// English, German, Spanish, Russian, Turkish, Bulgarian.
  static const std::vector<Locale>& All();
  static const Locale& Selected();
  /// Throws std::invalid_argument for one that isn't among them.
  static void Select(const Locale& locale);

  /// Ends when texts can be had.
  static Task<> WhenReady();

  static Notice<>& Changed();
};

}  // namespace engine
