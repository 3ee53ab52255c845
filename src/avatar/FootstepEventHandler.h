#pragma once
#include "engine/scene/Types.h"

namespace zevrin::avatar {

/// Raises an event when a clip of its object's animator says that a foot comes down.
class FootstepEventHandler : public engine::Component {
 public:
  engine::Event<> onFootstep;

  void Footstep() { onFootstep.Raise(); }
};
BOOST_DESCRIBE_STRUCT(FootstepEventHandler, (), (onFootstep, Footstep))

}  // namespace zevrin::avatar
