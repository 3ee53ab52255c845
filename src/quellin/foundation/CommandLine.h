#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace quellin {

/// The arguments that this process was started with, its own name first.
class CommandLine {
 public:
  static const std::vector<std::string>& Arguments();
  static bool Has(std::string_view option);
  /// The argument behind the first such option; none when it is missing or the last one.
  static std::optional<std::string> ValueOf(std::string_view option);

  /// Puts others in their place. For tests, before anything has read them.
  static void Set(std::vector<std::string> arguments);
};

}  // namespace quellin
