/*
 * Carries a log line from a call to the console, to further targets and to listeners. Write()
 * checks the source, adds the prefix arguments and offers the line around, while WriteRecurring()
 * adds a message id and raises the events for it. What a logger knows sits in a shared state, and
 * With() links a new state to its parent, so context and prefix arguments are looked up along that
 * chain. Arguments are passed on as references and turned into text only when written, except
 * those that WithArgs() keeps.
 */
#include "quellin/foundation/Logger.h"

#include <algorithm>

#include "engine/loop/MainThread.h"
#include "quellin/foundation/EngineConsoleTarget.h"
#include "quellin/foundation/Log.h"

namespace quellin {

struct Logger::State {
  std::string source;
  engine::Ref<const engine::Object> context;
  // Held as shared, so the chain outlives the parent logger. Arguments added to the parent later
  // show up in its children as well.
  std::shared_ptr<const State> parent;  // of the logger whose With() made this one
  std::vector<std::pair<std::string, std::string>> prefixArgs;
  std::vector<std::shared_ptr<ILogTarget>> targets;
  bool usesWatermark = true;

  // The result refers to the strings in prefixArgs, so it is valid only while this state lives and
  // its list is unchanged.
  std::vector<LogArg> PrefixArgs() const {
    std::vector<LogArg> args;
    for (const auto& [key, value] : prefixArgs) args.push_back({key, value});
    return args;
  }

  // From the top of the chain down.
  void AppendPrefixArgs(std::vector<LogArg>& args) const {
    // Parents come first: a parent with a=1 and a child with b=2 give a, then b. A key set at both
    // levels appears twice.
    if (parent) parent->AppendPrefixArgs(args);
    std::ranges::copy(PrefixArgs(), std::back_inserter(args));
  }
  void AppendPrefixArgs(std::string& text) const {
    if (parent) parent->AppendPrefixArgs(text);
    if (prefixArgs.empty()) return;
    text += ' ';
    AppendLogArgs(text, PrefixArgs(), ' ');
  }
};

Logger::LogEvent Logger::OnLog;
Logger::LevelEvent Logger::OnLogTraceEvent;
Logger::LevelEvent Logger::OnLogDebugEvent;
Logger::LevelEvent Logger::OnLogInfoEvent;
Logger::LevelEvent Logger::OnLogWarningEvent;
Logger::LevelEvent Logger::OnLogErrorEvent;
Signal<const engine::Object*, log::Warning, std::string_view, LogArgView>
    Logger::OnLogWarningEventExt;
Signal<const engine::Object*, log::Error, std::string_view, LogArgView> Logger::OnLogErrorEventExt;

Logger::Logger(std::string_view source, const engine::Object* context)
    : state_(std::make_shared<State>()) {
  state_->source = source;
  state_->context = context;
}

void Logger::Write(LogLevel level, std::string_view text, LogArgView args) const {
  // Holding the pointer keeps this target alive through the call, even if another thread changes
  // the settings meanwhile.
  const auto console = Log::Console();
  // A source that is filtered out ends here, before the further targets and OnLog.
  if (!console->Admits(state_->source)) return;

  std::vector<LogArg> allArgs(args.begin(), args.end());
  state_->AppendPrefixArgs(allArgs);
  bool isWritten = console->Write(level, text, allArgs, *this);
  if (!isWritten) {
    for (const auto& target : state_->targets) {
      if (level < target->Level()) continue;
      target->Log(level, text, allArgs, *this);
      isWritten = true;
    }
  }
  // The second value is true when neither the console nor a target took the line. Listeners hear
  // of it all the same.
  OnLog.Raise(level, !isWritten, text, state_->source, allArgs);
}

// The level events are raised even when Write() turns the source away. They get the call's
// arguments and the id, but no prefix arguments, since Write() adds those to a copy of its own.
template <class Id, class IdEvent>
void Logger::WriteRecurring(LogLevel level, Id id, std::string_view text, LogArgView args,
                            const LevelEvent& event, const IdEvent& idEvent) const {
  std::vector<LogArg> allArgs(args.begin(), args.end());
  // A logId given by the caller wins over the one of the message.
  if (std::ranges::find(args, "logId", &LogArg::key) == args.end()) {
    allArgs.push_back({"logId", id});
  }
  Write(level, text, allArgs);
  event.Raise(Context(), text, allArgs);
  idEvent.Raise(Context(), id, text, allArgs);
}

void Logger::Trace(std::string_view text, LogArgs args) const {
  // Trace and Debug reach only the listeners of their own event; they do not pass through Write().
  OnLogTraceEvent.Raise(Context(), text, args);
}
void Logger::Debug(std::string_view text, LogArgs args) const {
  OnLogDebugEvent.Raise(Context(), text, args);
}
void Logger::Info(std::string_view text, LogArgs args) const {
  Write(LogLevel::Info, text, args);
  OnLogInfoEvent.Raise(Context(), text, args);
}

void Logger::Warning(std::string_view text, LogArgs args) const {
  Write(LogLevel::Warning, text, args);
}
void Logger::Warning(log::Warning id, LogArgs args) const {
  // An id that does not exist throws in GetText(), before anything is written.
  Warning(id, log::GetText(id), args);
}
void Logger::Warning(log::Warning id, std::string_view text, LogArgs args) const {
  WriteRecurring(LogLevel::Warning, id, text, args, OnLogWarningEvent, OnLogWarningEventExt);
}

void Logger::Error(std::string_view text, LogArgs args) const {
  Write(LogLevel::Error, text, args);
}
void Logger::Error(log::Error id, LogArgs args) const {
  Error(id, log::GetText(id), args);
}
void Logger::Error(log::Error id, std::string_view text, LogArgs args) const {
  WriteRecurring(LogLevel::Error, id, text, args, OnLogErrorEvent, OnLogErrorEventExt);
}

Logger Logger::With(std::string_view source) const {
  // Starts without a context of its own, so Context() falls back to the parent's. Targets and the
  // watermark choice are copied instead, and later changes to them in the parent do not reach this
  // logger.
  Logger logger(source, nullptr);
  logger.state_->parent = state_;
  logger.state_->targets = state_->targets;
  logger.state_->usesWatermark = state_->usesWatermark;
  return logger;
}

// Changes this logger in place. A scene object in first position becomes the context and its key
// is dropped; anywhere else it is kept as text like other values.
Logger& Logger::WithArgs(LogArgs args) {
  LogArgView rest = args;
  if (!rest.empty() && rest.front().value.AsObject()) {
    SetContext(rest.front().value.AsObject());
    rest = rest.subspan(1);
  }
  for (const auto& [key, value] : rest) {
    // Written out now, because a LogValue only refers to its value and must not outlive the call.
    std::string text;
    value.AppendTo(text);
    auto& prefixArgs = state_->prefixArgs;
    const auto same =
        std::ranges::find(prefixArgs, key, &std::pair<std::string, std::string>::first);
    // A known key keeps its place and takes the new value: a=1, b=2 and then a=3 leave a=3, b=2.
    if (same != prefixArgs.end()) {
      same->second = std::move(text);
    } else {
      prefixArgs.emplace_back(key, std::move(text));
    }
  }
  return *this;
}

Logger& Logger::NoWatermark() {
  state_->usesWatermark = false;
  return *this;
}

const engine::Object* Logger::Context() const {
  // Scene objects are handed out on the main thread only, so events raised from other threads
  // carry a null context.
  if (!engine::MainThread::IsCurrent()) return nullptr;
  // The nearest logger in the chain with a context that is still set decides.
  for (const State* state = state_.get(); state; state = state->parent.get()) {
    if (state->context) return state->context.Get();
  }
  return nullptr;
}

void Logger::SetContext(const engine::Object* context) {
  state_->context = context;
}
void Logger::AddLogTarget(std::shared_ptr<ILogTarget> target) {
  state_->targets.push_back(std::move(target));
}
std::string_view Logger::Source() const {
  return state_->source;
}
bool Logger::UsesWatermark() const {
  return state_->usesWatermark;
}
void Logger::AppendPrefixArgs(std::string& text) const {
  state_->AppendPrefixArgs(text);
}

}  // namespace quellin
