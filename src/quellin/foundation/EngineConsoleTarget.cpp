/*
 * Turns a log entry into one text and hands it to the engine's console function for its level.
 * Write() checks the level and then adds time, watermark, source, message, the logger's own
 * arguments and the entry's arguments in that order, as far as the settings ask for them. The
 * source filter is separate: Write() does not consult Admits(), so whoever logs has to ask it
 * first.
 */
#include "quellin/foundation/EngineConsoleTarget.h"

#include <execinfo.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <memory>

#include "engine/core/Console.h"
#include "engine/text/Texts.h"

namespace quellin {
namespace {

std::vector<std::string> SplitNames(const std::string& list) {
  // An empty setting must give no names at all, because Admits() takes an empty list to mean that
  // there is no filter.
  if (list.empty()) return {};
  auto names = engine::Split(list, ",");
  for (auto& name : names) name = engine::Trim(name);
  return names;
}

void AppendStackTrace(std::string& text) {
  void* calls[64];
  const int count = backtrace(calls, 64);
  // backtrace_symbols() returns one block from malloc, so freeing the outer pointer is enough. It
  // may return null, which the loop tests for.
  const std::unique_ptr<char*, decltype(&std::free)> names(backtrace_symbols(calls, count),
                                                           std::free);
  for (int i = 0; names && i < count; ++i) text.append("\n  ").append(names.get()[i]);
}

}  // namespace

void AppendLogArgs(std::string& text, LogArgView args, char separator) {
  for (const auto& [key, value] : args) {
    if (key.empty()) continue;
    // The separator goes before the first argument that has a key, and a space before each later
    // one: a=1 and b=2 with '\n' give "\na=1 b=2". If no argument has a key, nothing is added.
    text += std::exchange(separator, ' ');
    text.append(key) += '=';
    value.AppendTo(text);
  }
}

// filters_ reads from settings_, not from the parameter that was moved away, so settings_ must
// stay declared first in the class.
EngineConsoleTarget::EngineConsoleTarget(log::Settings settings)
    : settings_(std::move(settings)), filters_(SplitNames(settings_.sourceFilters)) {}

bool EngineConsoleTarget::Admits(std::string_view source) const {
  if (filters_.empty() || source.empty()) return true;
  const bool isNamed = std::ranges::find(filters_, source) != filters_.end();
  // Include lets just the named sources through; otherwise the named ones are held back.
  return isNamed == (settings_.filterMode == log::FilterMode::Include);
}

bool EngineConsoleTarget::Write(LogLevel level, std::string_view message, LogArgView args,
                                const Logger& logger) const {
  if (level < settings_.logLevel) return false;

  // Each thread reuses its own buffer to save allocations, hence the clear before each entry.
  thread_local std::string text;
  text.clear();
  if (settings_.addTimestamp) {
    const auto now = engine::DateTime(std::chrono::system_clock::now()).ToLocal();
    text += engine::FormatDate(now, "HH:mm:ss.fff ");
  }
  if (logger.UsesWatermark() && !settings_.watermark.empty()) text += settings_.watermark + " ";
  if (settings_.addSourceType) text.append(logger.Source()) += ": ";
  text += message;
  logger.AppendPrefixArgs(text);

  // An object as the first argument becomes the console's context and is taken out of the printed
  // arguments. Otherwise the logger's context is used.
  const auto* context = args.empty() ? nullptr : args.front().value.AsObject();
  if (context) {
    args = args.subspan(1);
  } else {
    context = logger.Context();
  }
  AppendLogArgs(text, args, '\n');

  switch (level) {
    case LogLevel::Error:
      engine::LogError(text, context);
      break;
    case LogLevel::Warning:
      engine::LogWarning(text, context);
      break;
    // Levels other than Error and Warning end up here, and only they get the stack trace that the
    // setting asks for.
    default:
      if (settings_.logStackTrace) AppendStackTrace(text);
      engine::LogInfo(text, context);
  }
  return true;
}

}  // namespace quellin
