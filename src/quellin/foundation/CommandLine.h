#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quellin {

/// The arguments that this process was started with, its own name first.
class CommandLine {
 public:
  static const std::vector<std::string>& Arguments();

  /// Puts others in their place. For tests, before anything has read them.
  static void Set(std::vector<std::string> arguments);
};

}  // namespace quellin
