#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// What the program was started with. From any thread.
class CommandLine {
 public:
  /// All of it in order, the program's own path first.
  static std::vector<std::string> All();

  /// Whether an argument stands there, as in Has("--headless").
  static bool Has(std::string_view option);

  /// What follows an option: "--seconds 5" and "--seconds=5" both give "5". None when the option is
  /// missing, and when nothing follows.
  static std::optional<std::string> Value(std::string_view option);

  /// Puts others in their place, for a test.
  static void Set(std::vector<std::string> arguments);
};

}  // namespace engine
