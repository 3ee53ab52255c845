/*
 * Sends each line, under one lock, to standard error if its level is high enough, then to the
 * listeners in order of their numbers. The lock is held until the last listener returns, so a slow
 * one holds up other threads' lines.
 */
#include "engine/core/Console.h"

#include <cstdio>
#include <map>
#include <mutex>

#include "engine/core/Printable.h"

namespace engine {
namespace {

struct State {
  std::recursive_mutex mutex;  // a listener may write a line itself
  std::map<int, Console::Listener> listeners;
  int lastListener = 0;
  LogLevel shownFrom = LogLevel::Information;
};

State& Shared() {
  static auto* state = new State;  // the log is never torn down
  return *state;
}

void Write(LogLevel level, std::string_view text, const Object* context) {
  const LogLine line{level, std::string(text), context ? context->Id() : ObjectId{}};
  auto& state = Shared();
  const std::lock_guard lock(state.mutex);
  if (level >= state.shownFrom) {
    // Indexed by level, so it must keep the order of LogLevel: Warning is 1, "warning: ".
    static constexpr const char* kMarks[] = {"", "warning: ", "error: "};
    std::fprintf(stderr, "%s%s\n", kMarks[static_cast<int>(level)], Printable(text).c_str());
  }
  // A copy, since a listener may add or remove listeners while it runs; one removed meanwhile
  // still gets this line.
  const auto listeners = state.listeners;
  for (const auto& [number, listener] : listeners) listener(line);
}

}  // namespace

void LogInfo(std::string_view text, const Object* context) {
  Write(LogLevel::Information, text, context);
}
void LogWarning(std::string_view text, const Object* context) {
  Write(LogLevel::Warning, text, context);
}
void LogError(std::string_view text, const Object* context) {
  Write(LogLevel::Error, text, context);
}

void Console::ShowFrom(LogLevel level) {
  const std::lock_guard lock(Shared().mutex);
  Shared().shownFrom = level;
}

int Console::AddListener(Listener listener) {
  auto& state = Shared();
  const std::lock_guard lock(state.mutex);
  state.listeners.emplace(++state.lastListener, std::move(listener));
  return state.lastListener;
}

void Console::RemoveListener(int listener) {
  // Waits while another thread writes a line, so after this returns that thread can't still be
  // calling the listener.
  const std::lock_guard lock(Shared().mutex);
  Shared().listeners.erase(listener);
}

}  // namespace engine
