/*
 * Copies the pawn's movement into the animator's states once per frame. References left empty are
 * looked up at creation, and the pawn's action id is passed on once at start. The sitting state
 * goes the same way, but only if a sitting behaviour was found.
 */
#include "avatar/ZevAnimatorParametersSetter.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

using engine::Seen;

void ZevAnimatorParametersSetter::WhenCreated() {
  const auto& object = Owner();
  if (!animatorStatesHandler) {
    animatorStatesHandler = object.GetUpwards<AnimatorStatesHandler>(Seen::All);
  }
  if (!animatorStatesHandlerZev) {
    animatorStatesHandlerZev = object.GetUpwards<ZevAnimatorHandler>(Seen::All);
  }
  if (!humanoidFootPlacement) humanoidFootPlacement = object.Get<HumanoidFootPlacement>();
  // Sitting belongs to the pawn's object and not to this one, so it can only be looked up when
  // capsulePawn is set.
  if (!sittingBehaviour && capsulePawn) {
    sittingBehaviour = capsulePawn->Owner().Get<player::SittingBehaviour>();
  }
}

void ZevAnimatorParametersSetter::WhenStarted() {
  SetActionID(capsulePawn->actionId);
}

void ZevAnimatorParametersSetter::EachFrame() {
  const auto& pawn = *capsulePawn;
  auto& states = *animatorStatesHandler;
  states.SetDesiredSpeed(pawn.CurrentSpeed());
  states.SetMoveDir(pawn.MoveDirectionWS());
  states.SetLookRot(pawn.LookRotation());
  states.SetIsGrounded(pawn.IsGrounded());
  states.groundDistance = pawn.DistanceToGround();
  // Without a sitting behaviour, foot placement and the sitting states stay as they are.
  if (!sittingBehaviour) return;
  const bool isSitting = sittingBehaviour->IsSitting();
  humanoidFootPlacement->active = !isSitting;
  states.SetIsSitting(isSitting);
  states.SetSittingMode(static_cast<int>(sittingBehaviour->sittingMode));
}

}  // namespace zevrin::avatar
