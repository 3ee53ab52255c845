/*
 * Enters the module's components into the type registry, with the order they run in, the
 * components they need beside them, and the members reachable by name. Pawns get order 1 and
 * PawnMover 2, so input comes first, then the pawn, then the move of its body.
 */
#include "player/PlayerTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "player/AvatarPawnAnimationController.h"
#include "player/CapsulePawnAnimationController.h"
#include "player/CopyLocalRotation.h"
#include "player/InputAxisEventTrigger.h"
#include "player/InputLocker.h"
#include "player/ParagonCharacterMotor.h"
#include "player/PawnInput.h"
#include "player/PawnMover.h"
#include "player/PawnSprintAbility.h"
#include "player/SittingBehaviour.h"
#include "player/SpringAim.h"
#include "player/SprintHelper.h"
#include "player/ZevPawnInput.h"

namespace zevrin::player {

using engine::Types;

namespace {

/// Pawns move after their input was read and after the platforms that carry them.
constexpr int kAfterInputAndPlatforms = 1;

// What both kinds of pawn offer under the same names. The entry is returned so that the caller can
// chain on what is particular to its pawn. Look and move direction can be set; the other three
// have a getter alone.
template <class Pawn>
engine::TypeEntry<Pawn> AddPawn() {
  return Types::Add<Pawn>()
      .Order(kAfterInputAndPlatforms)
      .template Property<&Pawn::LookRotation, &Pawn::SetLookRotation>("lookRotation")
      .template Property<&Pawn::MoveDirection, &Pawn::SetMoveDirection>("moveDirection")
      .template Property<&Pawn::CurrentSpeed>("CurrentSpeed")
      .template Property<&Pawn::GroundVelocity>("GroundVelocity")
      .template Property<&Pawn::VerticalSpeed>("VerticalSpeed");
}

}  // namespace

void RegisterPlayerTypes() {
  const engine::ForSpaces all;
  AddPawn<CharacterControllerPawn>()
      .Requires<engine::CharacterController>()
      .Field<&CharacterControllerPawn::walkSpeed>("WalkSpeed");
  // It reads the pawn's velocity, so it has to come after the pawn wherever both run in the same
  // pass.
  Types::Add<PawnMover>().Order(kAfterInputAndPlatforms + 1).Requires<CharacterControllerPawn>();
  Types::Add<PawnSprintAbility>().Requires<CharacterControllerPawn>();
  // Nothing is required here, since its animator may sit on an object below and its other parts
  // can be assigned by hand.
  Types::Add<ParagonCharacterMotor>();

  Types::Add<PawnInput>();
  Types::Add<CapsulePawnAnimationController>();
  Types::Add<AvatarPawnAnimationController>();
  Types::Add<SprintHelper>();
  // Sprinting and the action number are plain fields that can be written; the state that the pawn
  // finds out for itself can only be read.
  AddPawn<GlidelCapsulePawn>()
      .Requires<engine::GroundDetector>()
      .Field<&GlidelCapsulePawn::isSprinting>("IsSprinting")
      .Field<&GlidelCapsulePawn::actionId>("ActionId")
      .Property<&GlidelCapsulePawn::IsGrounded>("IsGrounded")
      .Property<&GlidelCapsulePawn::IsOnMovingPlatform>("IsOnMovingPlatform")
      .Property<&GlidelCapsulePawn::MoveDirectionWS>("moveDirectionWS")
      .Property<&GlidelCapsulePawn::DistanceToGround>("distanceToGround");
  Types::Add<ZevPawnInput>();
  Types::Add<InputAxisEventTrigger>();
  Types::Add<InputLocker>();
  Types::Add<GroundSurface>();

  // Setting IsSitting goes through SetSitting, so the event is raised and the seat let go just as
  // from code. The default mode is repeated because a pointer to a member function doesn't carry
  // default arguments; keep it equal to the one in the header.
  Types::Add<SittingBehaviour>()
      .Property<&SittingBehaviour::IsSitting, &SittingBehaviour::SetSitting>("IsSitting")
      .Method<&SittingBehaviour::SetIsSitting>("SetIsSitting", {"sits", "mode"},
                                               {SittingMode::SittingOnGround});
  Types::Add<SpringAim>();
  Types::Add<CopyLocalRotation>();
}

}  // namespace zevrin::player
