#pragma once
#include "games/LocalPlayerTrigger.h"

namespace zevrin::games::race {

/// A place on the course from which the player may start again: it takes the respawn point along.
/// Counts once, until it is switched off and on.
class Checkpoint : public LocalPlayerTrigger {
 public:
  engine::Ref<engine::Transform> spawnPointToMove;
  engine::Event<> onReached;
  bool wasReached = false;

 protected:
  void WhenPlayerEntered(engine::Collider& player) override;
  void WhenDisabled() override { wasReached = false; }
};
BOOST_DESCRIBE_STRUCT(Checkpoint, (), (spawnPointToMove, onReached, wasReached))

}  // namespace zevrin::games::race
