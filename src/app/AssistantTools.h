#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"
#include "engine/ui/StringTable.h"

namespace zevrin::app {

/// What the assistant can do for the player. What it answers is told to the assistant.
class AssistantTools : public engine::Component {
 public:
  engine::LocalizedString isHere;  // {0}: who, {1}: how many metres away
  engine::LocalizedString nobodyIsHere;

  void Wave();
  std::string WhoIsHere();
};
BOOST_DESCRIBE_STRUCT(AssistantTools, (), (isHere, nobodyIsHere, Wave, WhoIsHere))

}  // namespace zevrin::app
