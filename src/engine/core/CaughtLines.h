#pragma once
#include <mutex>
#include <string>
#include <vector>

#include "engine/core/Console.h"

namespace engine {

/// Collects what the console is told while this lives.
class CaughtLines {
 public:
  CaughtLines()
      : listener_(Console::AddListener([this](const LogLine& line) {
          const std::lock_guard lock(mutex_);
          lines_.push_back(line);
        })) {}
  ~CaughtLines() { Console::RemoveListener(listener_); }
  CaughtLines(const CaughtLines&) = delete;
  CaughtLines& operator=(const CaughtLines&) = delete;

  /// The texts of all lines from a level up, in order.
  std::vector<std::string> Texts(LogLevel from = LogLevel::Information) const {
    const std::lock_guard lock(mutex_);
    std::vector<std::string> texts;
    for (const auto& line : lines_) {
      if (line.level >= from) texts.push_back(line.text);
    }
    return texts;
  }

 private:
  mutable std::mutex mutex_;
  std::vector<LogLine> lines_;
  int listener_;
};

}  // namespace engine
