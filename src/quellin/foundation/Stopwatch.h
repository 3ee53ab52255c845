#pragma once
#include <chrono>
#include <cstdint>
#include <memory>
#include <shared_mutex>

#include "quellin/foundation/Text.h"

namespace quellin {

/// Measures time. Stands still until it is started.
class IStopwatch {
 public:
  virtual ~IStopwatch() = default;
  std::int64_t ElapsedMilliseconds() const {
    return std::chrono::duration_cast<std::chrono::milliseconds>(Elapsed()).count();
  }
  virtual TimeSpan Elapsed() const = 0;
  virtual void Start() = 0;
  virtual void Reset() = 0;    // to zero, standing
  virtual void Restart() = 0;  // to zero, running
  virtual void Stop() = 0;
};

/// Real time. For one thread at a time.
class SystemStopwatch : public IStopwatch {
 public:
  TimeSpan Elapsed() const override;
  void Start() override;
  void Reset() override;
  void Restart() override;
  void Stop() override;

 private:
  TimeSpan before_{};  // of earlier runs
  std::optional<std::chrono::steady_clock::time_point> start_;
};

/// Lets several threads share a stopwatch.
class ConcurrentStopwatch : public IStopwatch {
 public:
  explicit ConcurrentStopwatch(std::unique_ptr<IStopwatch> stopwatch)
      : stopwatch_(std::move(stopwatch)) {}
  TimeSpan Elapsed() const override;
  void Start() override;
  void Reset() override;
  void Restart() override;
  void Stop() override;

 private:
  mutable std::shared_mutex mutex_;
  std::unique_ptr<IStopwatch> stopwatch_;
};

}  // namespace quellin
