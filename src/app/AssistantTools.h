#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"

namespace zevrin::app {

/// What the assistant can do for the player. What it answers is told to the assistant.
class AssistantTools : public engine::Component {
 public:
  void Wave();
  std::string WhoIsHere();
};
BOOST_DESCRIBE_STRUCT(AssistantTools, (), (Wave, WhoIsHere))

}  // namespace zevrin::app
