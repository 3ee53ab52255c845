#pragma once
#include "games/LocalPlayerTrigger.h"

namespace zevrin::games::race {

/// The line where a race starts, or the one where it ends.
class FinishLineTrigger : public LocalPlayerTrigger {
 public:
  engine::Event<> onReached;
  float reachedTimestamp = 0;  // seconds of game time

  void OnFinishLineTriggered();

 protected:
  void WhenPlayerEntered(engine::Collider&) override { OnFinishLineTriggered(); }
};
BOOST_DESCRIBE_STRUCT(FinishLineTrigger, (), (onReached, reachedTimestamp, OnFinishLineTriggered))

}  // namespace zevrin::games::race
