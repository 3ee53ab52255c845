/*
 * Reports what people do, either to the log or as an event to the embedding page. Both services
 * count as initialized as soon as Initialize has run, without waiting for an answer. Events are
 * passed on whatever the status is.
 */
#include "content/services/Analytics.h"

#include <stdexcept>

#include "session/ZevWebGLBrige.h"

namespace zevrin::content::services {

using engine::Json;
using engine::Task;

// An ordinary function, not a coroutine: the status is set within the call, and just the returned
// task takes until the next frame.
Task<> ToDebugConsoleAnalyticsService::Initialize() {
  status_ = Status::Initialized;
  return engine::NextFrame();
}

// The event "open" with floor 2 gives "Debug Event: open Data:" and below it "Key:floor Value:2".
void ToDebugConsoleAnalyticsService::LogEvent(const std::string& eventName,
                                              const Parameters& parameters) {
  std::string line = "Debug Event: " + eventName + " Data:";
  if (parameters.empty()) line += " no parameters";
  for (const auto& [key, value] : parameters) line += "\nKey:" + key + " Value:" + value.Text();
  engine::LogInfo(line);
}

void ToDebugConsoleAnalyticsService::LogUserProperty(const std::string& propertyName,
                                                     const Json& property) {
  engine::LogInfo("Debug User Property \nName:" + propertyName + " \n" + property.Text());
}

Task<> WebGLAnalyticsService::Initialize() {
  status_ = Status::Initialized;
  co_return;
}

void WebGLAnalyticsService::LogEvent(const std::string& eventName, const Parameters& parameters) {
  session::ZevWebGLBrige::DispatchEngineCustomEvent("AnalyticsEvent",
                                                    Payload(eventName, parameters));
}

// A caller that may hold either service has to expect the exception here.
void WebGLAnalyticsService::LogUserProperty(const std::string&, const Json&) {
  throw std::logic_error("User properties are not implemented for the host page");
}

std::string WebGLAnalyticsService::Payload(const std::string& eventName,
                                           const Parameters& parameters) {
  return WriteJson(Json::Object{{"eventName", eventName}, {"parameters", parameters}});
}

}  // namespace zevrin::content::services
