#pragma once
#include <string>

#include "engine/core/Console.h"

namespace zevrin::session {

/// What the program tells the page that it is embedded in. On phones and headsets there is none, so
/// most of this does nothing.
class ZevWebGLBrige {
 public:
  static constexpr auto ANALYTICS_EVENT_NAME = "OnSimpleAnalyticsEvent";

  static void SetStringVariable(const std::string& /*name*/, const std::string& /*value*/) {}
  static void DispatchEngineCustomEvent(const std::string& /*name*/,
                                        const std::string& /*detail*/) {}
  static bool IsMobile() { return false; }
  static void OpenURLSameTab(const std::string& /*url*/) {}
  static void HistoryBack() {}
  static void DispatchAnalyticsEvent(const std::string& event) {
    engine::LogInfo(std::string("event(analytics): ") + ANALYTICS_EVENT_NAME + " : " + event);
  }
};

}  // namespace zevrin::session
