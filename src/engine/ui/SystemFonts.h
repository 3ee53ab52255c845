#pragma once
#include <filesystem>
#include <optional>

namespace engine {

/// The typefaces that are installed on this machine.
class SystemFonts {
 public:
  struct Place {
    std::filesystem::path file;
    int number = 0;  // within the file

    friend bool operator==(const Place&, const Place&) = default;
  };
  /// The first, by the person's own settings, that has a character, better one made for its script;
  /// none if none has it.
  static std::optional<Place> With(char32_t character);
};

}  // namespace engine
