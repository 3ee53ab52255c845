#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "engine/core/Object.h"

namespace engine {

enum class LogLevel { Information, Warning, Error };

struct LogLine {
  LogLevel level;
  std::string text;  // may hold line feeds and markup
  ObjectId context;  // whom it is about, if anybody
};

/// Write a line to the console. From any thread; lines keep their order. The context, an object
/// that the line is about, is for the main thread only.
void LogInfo(std::string_view text, const Object* context = nullptr);
void LogWarning(std::string_view text, const Object* context = nullptr);
void LogError(std::string_view text, const Object* context = nullptr);

/// Where console lines go: to standard error, and to whoever listens.
class Console {
 public:
  using Listener = std::function<void(const LogLine&)>;

  /// Lines below this level are kept from standard error; listeners hear all.
  static void ShowFrom(LogLevel level);

  /// Called for every line, on the thread that writes it. Returns a number for RemoveListener.
  static int AddListener(Listener listener);
  static void RemoveListener(int listener);
};

}  // namespace engine
