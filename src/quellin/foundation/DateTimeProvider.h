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

}  // namespace quellin
