#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "quellin/foundation/LogSettings.h"
#include "quellin/foundation/Logger.h"

namespace quellin {

/// Writes the log to the engine's console as the settings say. Loggers use it.
class EngineConsoleTarget {
 public:
  explicit EngineConsoleTarget(log::Settings settings);

  /// Whether the source filter lets a class through.
  bool Admits(std::string_view source) const;

  /// Answers whether the level was high enough.
  bool Write(LogLevel level, std::string_view message, LogArgView args, const Logger& logger) const;

 private:
  log::Settings settings_;
  std::vector<std::string> filters_;
};

/// Appends the arguments as "key=value key=value" with a separator in front; those without a key
/// are left out.
void AppendLogArgs(std::string& text, LogArgView args, char separator);

}  // namespace quellin
