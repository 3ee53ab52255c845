#pragma once
#include <functional>
#include <string>

namespace engine {

/// The text that the user last copied. Without a window the program has a clipboard of its own.
class Clipboard {
 public:
  static std::string Get();
  static void Set(const std::string& text);

  /// Whoever has a window connects the system's clipboard.
  static void Connect(std::function<std::string()> get,
                      std::function<void(const std::string&)> set);
};

}  // namespace engine
