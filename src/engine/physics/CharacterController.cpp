/*
 * Looks for the ground anew before each move and sets the mover's walk mode by it, over whatever
 * was set there. The GroundDetector and CharacterMover are those of the same object.
 */
#include "engine/physics/CharacterController.h"

#include "engine/physics/CharacterMover.h"
#include "engine/physics/GroundDetector.h"
#include "engine/scene/SceneObject.h"

namespace engine {

bool CharacterController::IsGrounded() const {
  const auto ground = Ref(Owner().Get<GroundDetector>())->Detect();
  return ground && ground->isOnFloor;
}

void CharacterController::Move(const Vector3& way) {
  const Ref<CharacterMover> mover = Owner().Get<CharacterMover>();
  mover->isInWalkMode = IsGrounded();
  mover->Move(way);
}

}  // namespace engine
