#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::content::scripting {

/// Tells the host page that somebody has done a thing that is counted.
class AnalyticsEventWebGLSender : public engine::Component {
 public:
  std::string analyticsEventName;
  void DispatchEvent() { session::ZevWebGLBrige::DispatchAnalyticsEvent(analyticsEventName); }
};
BOOST_DESCRIBE_STRUCT(AnalyticsEventWebGLSender, (), (analyticsEventName, DispatchEvent))

}  // namespace zevrin::content::scripting
