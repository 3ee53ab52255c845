#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Ref.h"
#include "quellin/foundation/LogArg.h"
#include "quellin/foundation/LogMessages.h"
#include "quellin/foundation/Signal.h"
#include "quellin/foundation/TypeName.h"

namespace quellin {

class Logger;

/// Takes the messages that the console does not want.
class ILogTarget {
 public:
  virtual ~ILogTarget() = default;
  virtual LogLevel Level() const = 0;  // takes messages from here up
  virtual void Log(LogLevel level, std::string_view message, LogArgView args,
                   const Logger& logger) = 0;
};

/// Writes the log of one source, usually a class. Copies are the same logger. Log::GetLogger()
/// makes them. Set one up before other threads use it; from then on all may write.
///
/// Trace and Debug reach only those who listen to their events.
class Logger {
 public:
  void Trace(std::string_view text, LogArgs args = {}) const;
  void Debug(std::string_view text, LogArgs args = {}) const;
  void Info(std::string_view text, LogArgs args = {}) const;
  void Warning(std::string_view text, LogArgs args = {}) const;
  void Error(std::string_view text, LogArgs args = {}) const;

  /// A recurring message, with its own text or another one.
  void Warning(log::Warning id, LogArgs args = {}) const;
  void Warning(log::Warning id, std::string_view text, LogArgs args = {}) const;
  void Error(log::Error id, LogArgs args = {}) const;
  void Error(log::Error id, std::string_view text, LogArgs args = {}) const;

  /// A logger for another source that also writes what this one adds to its lines.
  template <class Source>
  Logger With() const {
    return With(TypeName<Source>());
  }
  Logger With(std::string_view source) const;

  /// Adds these to every line, in place of earlier ones with the same key. A scene object that
  /// comes first becomes the context instead.
  Logger& WithArgs(LogArgs args);
  Logger& NoWatermark();

  /// The scene object that the lines are about: the nearest one up the chain of With(). None on
  /// other threads than the main one.
  const engine::Object* Context() const;
  void SetContext(const engine::Object* context);

  void AddLogTarget(std::shared_ptr<ILogTarget> target);

  std::string_view Source() const;
  bool UsesWatermark() const;

  /// What WithArgs() has added here and up the chain, from the top down.
  void AppendPrefixArgs(std::string& text) const;

  /// Every message that passed the source filter. Filtered: nobody wrote it.
  using LogEvent = Signal<LogLevel, bool, std::string_view, std::string_view, LogArgView>;
  static LogEvent OnLog;  // level, filtered, text, source, arguments

  using LevelEvent = Signal<const engine::Object*, std::string_view, LogArgView>;
  static LevelEvent OnLogTraceEvent, OnLogDebugEvent, OnLogInfoEvent;
  static LevelEvent OnLogWarningEvent, OnLogErrorEvent;  // recurring messages only
  static Signal<const engine::Object*, log::Warning, std::string_view, LogArgView>
      OnLogWarningEventExt;
  static Signal<const engine::Object*, log::Error, std::string_view, LogArgView> OnLogErrorEventExt;

 private:
  friend class Log;
  struct State;
  Logger(std::string_view source, const engine::Object* context);
  void Write(LogLevel level, std::string_view text, LogArgView args) const;
  template <class Id, class IdEvent>
  void WriteRecurring(LogLevel level, Id id, std::string_view text, LogArgView args,
                      const LevelEvent& event, const IdEvent& idEvent) const;

  std::shared_ptr<State> state_;
};

}  // namespace quellin
