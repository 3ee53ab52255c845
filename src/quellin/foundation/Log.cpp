/*
 * Holds the one log state of the process and brings it up when the first logger or the settings
 * are asked for. Settings come from SetSettings() or else the provider, then the command line is
 * laid over them once. Every change of settings also builds a new console target, and loggers
 * fetch the current one through Console() for each line. A single recursive lock guards all of
 * this.
 */
#include "quellin/foundation/Log.h"

#include <memory>
#include <stdexcept>
#include <utility>

#include "engine/core/Console.h"
#include "engine/platform/CommandLine.h"
#include "engine/text/Texts.h"
#include "quellin/foundation/EngineConsoleTarget.h"
#include "quellin/foundation/LogLevels.h"

namespace quellin {
namespace {

using engine::CommandLine;

// None if the option is absent; an option given without its value throws instead of being passed
// over.
std::optional<std::string> ValueOf(std::string_view option) {
  auto value = CommandLine::Value(option);
  if (value || !CommandLine::Has(option)) return value;
  throw std::runtime_error(TextOf("Missing value of ", option, " argument."));
}

// A path also switches logToFile on. A level alone does not, so it has no effect on the lowest
// level unless the settings already log to a file.
void ReadCommandLine(log::Settings& settings) {
  if (const auto path = ValueOf("--quellin-log-file-path")) {
    settings.logFilePath = *path;
    settings.logToFile = true;
  }
  if (const auto text = ValueOf("--quellin-file-log-level")) {
    const auto level = ParseLogLevel(*text);
    if (!level) throw std::invalid_argument("Value " + *text + " is not a valid enum value.");
    settings.fileLogLevel = *level;
  }
}

/// What all loggers share. Its lock is entered again where coming up logs something itself.
struct State {
  std::recursive_mutex mutex;
  std::function<log::Settings()> provider;
  std::optional<log::Settings> settings;
  std::shared_ptr<const EngineConsoleTarget> console;  // made anew for other settings
  bool isUp = false;

  void Use(log::Settings newSettings) {
    // The console must be built first, because the next line moves the settings away.
    console = std::make_shared<EngineConsoleTarget>(newSettings);
    settings = std::move(newSettings);
  }
};

State& TheLog() {
  // Initialized once even if several threads come first, and still usable by static objects that
  // log while the process ends.
  static auto* state = new State;  // the log is never torn down
  return *state;
}

log::Settings FirstSettings(const std::function<log::Settings()>& provider) {
  if (provider) return provider();
  // Goes straight to the engine: a logger made here would enter ComeUp() again with the settings
  // still missing.
  engine::LogWarning(
      "(quellin) Logger was initialized before its settings were loaded. This may cause issues "
      "with logging. Please report this to the quellin development team, including the stack trace "
      "of this warning and the SDK version in use.");
  return {};
}

}  // namespace

std::optional<LogLevel> ParseLogLevel(const std::string& text) {
  for (const auto& [name, value] : engine::EnumNames<LogLevel>()) {
    if (engine::EqualIgnoringCase(name, text)) return static_cast<LogLevel>(value);
  }
  return engine::ParseEnum<LogLevel>(text);
}

// Runs for every new logger but does its main work once. The provider is called under the lock and
// before any settings exist, so it must not ask for a logger itself: that would call the provider
// again without end.
void Log::ComeUp() {
  auto& state = TheLog();
  const std::lock_guard lock(state.mutex);
  if (!state.settings) state.Use(FirstSettings(state.provider));
  // Set before GetLogger() below, whose nested ComeUp() then returns here. It also stays set if
  // reading the command line throws, and the settings from above remain in use.
  if (std::exchange(state.isUp, true)) return;

  auto settings = *state.settings;
  ReadCommandLine(settings);
  state.Use(settings);

  const auto lowest = settings.GetLowestLogLevel();
  // With the default level Info, a log file path on the command line brings the lowest level down
  // to Debug, so one warning follows. Trace gives both.
  if (lowest > LogLevel::Debug) return;
  const auto logger = GetLogger<Log>();
  if (lowest == LogLevel::Trace) logger.Warning(log::Warning::MissingTraceDefine);
  logger.Warning(log::Warning::MissingDebugDefine);
}

Logger Log::GetLogger(std::string_view source, const engine::Object* context) {
  ComeUp();
  return Logger(source, context);
}

log::Settings Log::GetSettings() {
  ComeUp();
  const std::lock_guard lock(TheLog().mutex);
  return *TheLog().settings;
}

void Log::SetSettings(log::Settings settings) {
  // Later settings replace everything, command line values included. Set before the log comes up,
  // they keep the provider from being asked.
  const std::lock_guard lock(TheLog().mutex);
  TheLog().Use(std::move(settings));
}

void Log::SetProvider(std::function<log::Settings()> provider) {
  const std::lock_guard lock(TheLog().mutex);
  TheLog().provider = std::move(provider);
}

bool Log::HasProvider() {
  const std::lock_guard lock(TheLog().mutex);
  return TheLog().provider != nullptr;
}

std::shared_ptr<const EngineConsoleTarget> Log::Console() {
  const std::lock_guard lock(TheLog().mutex);
  return TheLog().console;
}

}  // namespace quellin
