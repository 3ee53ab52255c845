#pragma once
#include <string>

#include "engine/json/Json.h"
#include "engine/loop/Task.h"

namespace zevrin::content::services {

enum class Status { NotInitialized, Loading, Initialized, Error };

/// Where it is noted what people do. It takes events also before it is initialised.
class IAnalyticsService {
 public:
  using Parameters = engine::Json::Object;  // texts, numbers and flags, in their order

  virtual ~IAnalyticsService() = default;
  virtual Status GetStatus() const = 0;
  virtual engine::Task<> Initialize() = 0;
  virtual void LogEvent(const std::string& eventName, const Parameters& parameters) = 0;
  virtual void LogUserProperty(const std::string& propertyName, const engine::Json& property) = 0;
};

class ToDebugConsoleAnalyticsService : public IAnalyticsService {
 public:
  Status GetStatus() const override { return status_; }
  engine::Task<> Initialize() override;
  void LogEvent(const std::string& eventName, const Parameters& parameters) override;
  void LogUserProperty(const std::string& propertyName, const engine::Json& property) override;

 private:
  Status status_ = Status::NotInitialized;
};

/// Tells the page that the program is embedded in.
class WebGLAnalyticsService : public IAnalyticsService {
 public:
  Status GetStatus() const override { return status_; }
  engine::Task<> Initialize() override;
  void LogEvent(const std::string& eventName, const Parameters& parameters) override;
  /// Pages take none: throws std::logic_error.
  void LogUserProperty(const std::string& propertyName, const engine::Json& property) override;

  /// What the page gets: {"eventName":"open","parameters":{"floor":2}}
  static std::string Payload(const std::string& eventName, const Parameters& parameters);

 private:
  Status status_ = Status::NotInitialized;
};

}  // namespace zevrin::content::services
