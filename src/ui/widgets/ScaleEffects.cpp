/*
 * Scales an object with two animations, one for each way, which are made at first use and then
 * kept. Hover events and the button's click reach Turn through the Start methods, and the entered
 * flag that Turn sets decides whether an exit plays.
 */
#include "ui/widgets/ScaleEffects.h"

#include "engine/ui/Button.h"
#include "ui/widgets/Beside.h"

namespace zevrin::ui::widgets {

ScaleAnimation& ScriptableScaleBehaviour::AddAnimation(
    engine::Ref<ScaleAnimationSettings> settings) {
  auto& animation = Owner().Add<ScaleAnimation>();
  animation.SetAnimatingObject(&GetTransform());
  animation.SetSettings(settings);
  return animation;
}

void ScriptableScaleBehaviour::Turn(bool enters) {
  if (!enterAnimation_) enterAnimation_ = &AddAnimation(enterAnimationSettings);
  if (!exitAnimation_) exitAnimation_ = &AddAnimation(exitAnimationSettings);
  isEntered_ = enters;
  ScaleAnimation& next = enters ? *enterAnimation_ : *exitAnimation_;
  ScaleAnimation& other = enters ? *exitAnimation_ : *enterAnimation_;
  // While the other one runs, the object is between two scales, so the next one starts from there
  // instead of jumping.
  if (!other.IsPlaying()) return next.Play();
  other.Stop();
  next.PlayFromCurrentScale();
}

void PointerEnterExitEffect::WhenCreated() {
  Beside<engine::Button>(*this).OnClick.Add(this, &PointerEnterExitEffect::WhenClicked);
}

void PointerEnterExitEffect::WhenClicked() {
  // The listener stays on the button while this is disabled, hence the check.
  if (IsEnabled()) StartExitAnimation();
}

void PointerEnterExitEffect::StartEnterAnimation() {
  if (Beside<engine::Button>(*this).interactable) ScriptableScaleBehaviour::StartEnterAnimation();
}

void PointerEnterExitEffect::StartExitAnimation() {
  // After a click has turned it out, the pointer's leaving doesn't play the exit again.
  if (IsEntered()) ScriptableScaleBehaviour::StartExitAnimation();
}

}  // namespace zevrin::ui::widgets
