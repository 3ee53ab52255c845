#pragma once
#include "engine/scene/Types.h"

namespace zevrin::games::race {

/// Shows the time of a race that is on, in seconds, with the label on its object.
class RaceTimeDisplay : public engine::Component {
 public:
  void Show(float seconds);
};
BOOST_DESCRIBE_STRUCT(RaceTimeDisplay, (), (Show))

}  // namespace zevrin::games::race
