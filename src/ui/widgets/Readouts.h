#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"

// What tells a screen the time, the place and the machine.

namespace zevrin::ui::widgets {

/// Tells the local time, "3:07 PM", when it is enabled and whenever a minute begins.
class Clock : public engine::Component {
 public:
  engine::Event<std::string> OnTimeSet;

 protected:
  void WhenEnabled() override;

 private:
  engine::Routine Run();
};
BOOST_DESCRIBE_STRUCT(Clock, (), (OnTimeSet))

/// Tells the name of the active scene when it is enabled.
class GetSceneName : public engine::Component {
 public:
  engine::Event<std::string> OnSceneNameGet;

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(GetSceneName, (), (OnSceneNameGet))

/// Lets the label on its object say what draws the picture, and through which interface.
class DeviceTypeUI : public engine::Component {
 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(DeviceTypeUI, (), ())

}  // namespace zevrin::ui::widgets
