/*
 * Joins the pawn's ground velocity and vertical speed into a single move of its controller, scaled
 * by the frame's length, in the late pass.
 */
#include "player/PawnMover.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::player {

void PawnMover::EachFrameLate() {
  const engine::Ref<CharacterControllerPawn> pawn = Owner().Get<CharacterControllerPawn>();
  const auto velocity = pawn->GroundVelocity() + engine::Vector3::up * pawn->VerticalSpeed();
  pawn->Controller().Move(velocity * static_cast<float>(engine::Clock::Delta()));
}

}  // namespace zevrin::player
