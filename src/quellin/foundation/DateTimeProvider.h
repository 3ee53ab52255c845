#pragma once
#include "quellin/foundation/Text.h"

namespace quellin {

/// The wall clock, so that tests can put another in its place.
class IDateTimeProvider {
 public:
  virtual ~IDateTimeProvider() = default;
  virtual UtcTime UtcNow() const = 0;
};

/// The system's. From every thread.
class SystemDateTimeProvider : public IDateTimeProvider {
 public:
  static SystemDateTimeProvider& Instance() {
    static SystemDateTimeProvider instance;
    return instance;
  }
  UtcTime UtcNow() const override { return std::chrono::system_clock::now(); }
};

/// Goes on evenly from what the system's clock said at first, whatever is done to that clock later:
/// for telling how long something takes. From every thread.
class SteadyDateTimeProvider : public IDateTimeProvider {
 public:
  static SteadyDateTimeProvider& Instance() {
    static SteadyDateTimeProvider instance;
    return instance;
  }
  UtcTime UtcNow() const override { return utc_ + (std::chrono::steady_clock::now() - steady_); }

 private:
  const UtcTime utc_ = std::chrono::system_clock::now();
  const std::chrono::steady_clock::time_point steady_ = std::chrono::steady_clock::now();
};

}  // namespace quellin
