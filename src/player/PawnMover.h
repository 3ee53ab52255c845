#pragma once
#include "player/CharacterControllerPawn.h"

namespace zevrin::player {

/// Moves the body of a CharacterControllerPawn as the pawn wants it.
class PawnMover : public engine::Component {
 protected:
  void EachFrameLate() override;
};

}  // namespace zevrin::player
