#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"

namespace zevrin::assistant {

/// Keeps the ZevAIBehaviour on its object connected to the program's assistant while it is switched
/// on. When that fails it tries again, after longer and longer pauses.
class AssistantLink : public engine::Component {
 protected:
  void WhenEnabled() override { StartRoutine(StayConnected()); }
  void WhenDisabled() override;

 private:
  engine::Routine StayConnected();
};
BOOST_DESCRIBE_STRUCT(AssistantLink, (), ())

}  // namespace zevrin::assistant
