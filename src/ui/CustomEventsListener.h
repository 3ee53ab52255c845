#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace zevrin::ui {

/// An event that scenes find by its name.
struct EngineEventExposed {
  std::string name;
  engine::Event<> action;
};
BOOST_DESCRIBE_STRUCT(EngineEventExposed, (), (name, action))

/// A list of events, to be raised by name or by number.
class CustomEventsListener : public engine::Component {
 public:
  std::vector<EngineEventExposed> customEvents;

  /// The first of that name, or that place in the list. Nothing happens when there is none.
  void invokeCustomEvent(const std::string& name);
  void invokeCustomEventN(int index);
};
BOOST_DESCRIBE_STRUCT(CustomEventsListener, (),
                      (customEvents, invokeCustomEvent, invokeCustomEventN))

}  // namespace zevrin::ui
