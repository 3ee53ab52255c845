#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Event.h"
#include "engine/scene/Transform.h"

namespace zevrin::ui::utility {

/// Tells when something comes near its object, and when it leaves again.
class OnDistanceEvent : public engine::Component {
 public:
  engine::Ref<engine::Transform> target;
  float distance = 1;  // metres; at exactly that far it is not near yet
  bool isInRadius = false;
  engine::Event<> onApproach;
  engine::Event<> onLeave;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(OnDistanceEvent, (), (target, distance, isInRadius, onApproach, onLeave))

}  // namespace zevrin::ui::utility
