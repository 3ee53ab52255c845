#include "avatar/ZevAnimatorParametersSetter.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Camera.h"
#include "engine/view/SkinnedMeshRenderer.h"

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
  if (!sittingBehaviour && capsulePawn) {
    sittingBehaviour = capsulePawn->Owner().Get<player::SittingBehaviour>();
  }
}

void ZevAnimatorParametersSetter::WhenStarted() {
  SetActionID(capsulePawn->actionId);
  body_ = Owner().GetDownwards<engine::SkinnedMeshRenderer>();
}

/// Others are animated as finely as they can be seen: in a crowd few are near.
int ZevAnimatorParametersSetter::Stride() const {
  constexpr float kNear = 6;  // metres
  constexpr int kUnseen = 8, kFarthest = 5;
  const auto* camera = engine::Camera::Main();
  if (!capsulePawn->isKinematic || !camera) return 1;
  if (body_ && !body_->IsVisible()) return kUnseen;
  const float distance =
      Distance(camera->GetTransform().Position(), capsulePawn->GetTransform().Position());
  return std::clamp(static_cast<int>(distance / kNear), 1, kFarthest);
}

void ZevAnimatorParametersSetter::EachFrame() {
  const auto& pawn = *capsulePawn;
  auto& states = *animatorStatesHandler;
  if (states.animator) states.animator->stride = Stride();
  states.SetDesiredSpeed(pawn.CurrentSpeed());
  states.SetMoveDir(pawn.MoveDirectionWS());
  states.SetLookRot(pawn.LookRotation());
  states.SetIsGrounded(pawn.IsGrounded());
  states.groundDistance = pawn.DistanceToGround();
  if (!sittingBehaviour) return;
  const bool isSitting = sittingBehaviour->IsSitting();
  humanoidFootPlacement->active = !isSitting;
  states.SetIsSitting(isSitting);
  states.SetSittingMode(static_cast<int>(sittingBehaviour->sittingMode));
}

}  // namespace zevrin::avatar
