/*
 * Registers the animation components and assets under the names by which they are set and called,
 * and hooks the animators' and tweens' steps into the frame.
 */
#include "engine/animation/AnimationTypes.h"

#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/Rig.h"
#include "engine/animation/Spline.h"
#include "engine/animation/SplineAnimate.h"
#include "engine/animation/Tween.h"
#include "engine/loop/Frame.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"

namespace engine {

void RegisterAnimationTypes() {
  // Lives until the function returns, so the registrations below happen within its scope.
  const ForSpaces all;
  Types::Add<AnimationClip>();
  Types::Add<AnimatorController>();
  // The controller goes through its setter, because a new one has to discard the old states.
  // Play's last two arguments default to layer -1 and no time, as in the C++ declaration.
  Types::Add<Animator>()
      .Property<&Animator::Controller, &Animator::SetController>("controller")
      .Field<&Animator::speed>("speed")
      .Field<&Animator::applyRootMotion>("applyRootMotion")
      .Field<&Animator::OnMove>("OnMove")
      .Field<&Animator::OnInverseKinematics>("OnInverseKinematics")
      .Method<&Animator::Play>("Play", {"state", "layer", "normalizedTime"},
                               {-1, std::optional<float>()})
      .Method<&Animator::SetTrigger>("SetTrigger", {"name"})
      .Method<&Animator::ResetTrigger>("ResetTrigger", {"name"})
      .Method<&Animator::Rebind>("Rebind");
  Types::Add<ClipPlayer>();
  Types::Add<SplineContainer>();
  Types::Add<DollyCart>();
  Types::Add<SplineAnimate>();
  Types::Add<Rig>();
  constexpr int kBeforeLateSteps = -1000;
  Types::Add<OverrideTransform>().Order(kBeforeLateSteps);
  Types::Add<TwoBoneIK>().Order(kBeforeLateSteps);
  Types::Add<ChainIK>().Order(kBeforeLateSteps);
  Types::Add<ParentConstraint>().Order(kBeforeLateSteps);
  // Animators step first: where a tween writes the same value as a pose, the tween's is the one
  // that stays.
  Frame::Fill("PreLateUpdate", "Animation", [] {
    Animator::StepAll();
    Tween::StepAll();
  });
}

}  // namespace engine
