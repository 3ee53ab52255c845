#pragma once
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string_view>

#include "quellin/foundation/LogSettings.h"
#include "quellin/foundation/Logger.h"

namespace quellin {

class EngineConsoleTarget;

/// The log of the replication layer. It comes up with the first logger, writes to the engine's
/// console and can be used from every thread.
class Log {
 public:
  /// A new logger for a class. The context is the scene object that its lines are about.
  template <class Source>
  static Logger GetLogger(const engine::Object* context = nullptr) {
    return GetLogger(TypeName<Source>(), context);
  }
  static Logger GetLogger(std::string_view source, const engine::Object* context = nullptr);

  static log::Settings GetSettings();
  static void SetSettings(log::Settings settings);

  /// Where the settings come from when the log comes up.
  static void SetProvider(std::function<log::Settings()> provider);
  static bool HasProvider();

 private:
  friend class Logger;
  static void ComeUp();
  static std::shared_ptr<const EngineConsoleTarget> Console();
};

/// For static members: makes its logger at first use, when the settings are there.
template <class Source>
class LazyLogger {
 public:
  Logger& operator*() {
    std::call_once(made_, [this] { logger_ = Log::GetLogger<Source>(); });
    return *logger_;
  }
  Logger* operator->() { return &**this; }

 private:
  std::once_flag made_;
  std::optional<Logger> logger_;
};

}  // namespace quellin
