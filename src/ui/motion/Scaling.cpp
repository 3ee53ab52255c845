/*
 * Changes the size of objects between a small initial scale and the full one, which is noted at
 * creation, before enabling can shrink it. ScaleBehaviour runs a routine that only works out the
 * current scale, while its frame step writes that to the transform. LeanTweenScaleBehaviour leaves
 * the writing to a tween. Disabling either stops the movement first and then restores the full
 * size.
 */
#include "ui/motion/Scaling.h"

#include "engine/loop/FrameSeconds.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::ui::motion {

using engine::FrameSeconds, engine::Tween, engine::Vector3;

void ScaleBehaviour::Play() {
  if (!IsActiveAndEnabled()) return;
  Show(initialScale);
  StartRoutine(Grow());
}

void ScaleBehaviour::WhenCreated() {
  originalLocalScale_ = currentScale_ = GetTransform().LocalScale();
}

void ScaleBehaviour::WhenEnabled() {
  if (playOnEnable) Play();
}

void ScaleBehaviour::WhenDisabled() {
  StopRoutines();
  Show(originalLocalScale_);
}

engine::Routine ScaleBehaviour::Grow() {
  const Vector3 start = initialScale;
  onScaleStart.Raise();
  // With a time of 1 and frames of 0.25 the curve is read at 0, 0.25, 0.5 and 0.75; the exact full
  // size follows after the loop. A time of 0 skips the loop, and with it the division.
  for (float passed = 0; passed < tweenTime;) {
    currentScale_ =
        LerpUnclamped(start, originalLocalScale_, easingCurve.Evaluate(passed / tweenTime));
    passed += FrameSeconds();
    co_await engine::NextFrame();
  }
  currentScale_ = originalLocalScale_;
  onScaleFinish.Raise();
}

void ScaleBehaviour::Show(Vector3 scale) {
  currentScale_ = scale;
  GetTransform().SetLocalScale(scale);
}

void LeanTweenScaleBehaviour::Play() {
  if (IsActiveAndEnabled()) ScaleTo(originalLocalScale_, [this] { onFinished.Raise(); });
}

void LeanTweenScaleBehaviour::PlayInReverse() {
  PlayInReverse([this] { onFinished.Raise(); });
}

void LeanTweenScaleBehaviour::PlayInReverse(std::function<void()> onComplete) {
  if (IsActiveAndEnabled()) ScaleTo(initialScale, std::move(onComplete));
}

void LeanTweenScaleBehaviour::PlayInAndOut(float delay) {
  // With a tween time of 1 and a delay of 2, shrinking starts after 3 seconds and onFinished is
  // raised after 4.
  ScaleTo(originalLocalScale_,
          [this, delay] { Tween::Wait(*this, delay, [this] { PlayInReverse(); }); });
}

void LeanTweenScaleBehaviour::WhenEnabled() {
  GetTransform().SetLocalScale(initialScale);
  if (playOnEnable) Play();
}

void LeanTweenScaleBehaviour::WhenDisabled() {
  // The tweens must end first, or a running one would overwrite the restored size.
  Tween::StopAll(Owner());
  GetTransform().SetLocalScale(originalLocalScale_);
}

void LeanTweenScaleBehaviour::ScaleTo(const Vector3& scale, std::function<void()> then) {
  // The tween belongs to the transform, which may outlive this.
  auto whenDone = [self = engine::Ref<Component>(this), then = std::move(then)] {
    if (self && then) then();
  };
  Tween::LocalScale(GetTransform(), scale, tweenTime,
                    {.ease = tweenType, .whenDone = std::move(whenDone)});
}

}  // namespace zevrin::ui::motion
