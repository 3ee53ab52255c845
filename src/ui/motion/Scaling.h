#pragma once
#include <functional>

#include "engine/animation/Tween.h"
#include "engine/scene/Types.h"

// Components that let their object grow to the size that the scene gives it. Disabled, they leave
// it at that size.

namespace zevrin::ui::motion {

/// Grows along a curve.
class ScaleBehaviour : public engine::Component {
 public:
  engine::AnimationCurve easingCurve = engine::AnimationCurve::Linear();  // may overshoot
  engine::Vector3 initialScale;
  float tweenTime = 1;  // seconds
  bool playOnEnable = true;
  engine::Event<> onScaleStart;
  engine::Event<> onScaleFinish;

  void Play();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void EachFrame() override { Show(currentScale_); }
  void WhenDisabled() override;

 private:
  engine::Routine Grow();
  void Show(engine::Vector3 scale);

  engine::Vector3 originalLocalScale_, currentScale_;
};
BOOST_DESCRIBE_STRUCT(ScaleBehaviour, (),
                      (easingCurve, initialScale, tweenTime, playOnEnable, onScaleStart,
                       onScaleFinish, Play))

/// Pops in and out. Disabling it ends all tweens of its object.
class LeanTweenScaleBehaviour : public engine::Component {
 public:
  engine::Vector3 initialScale;
  float tweenTime = 1;  // seconds
  engine::Ease tweenType = engine::Ease::OutBounce;
  bool playOnEnable = true;
  engine::Event<> onFinished;

  /// Grow and shrink, from the size that it has. They do nothing unless it is active and enabled.
  void Play();
  void PlayInReverse();
  /// Calls this instead of raising the event.
  void PlayInReverse(std::function<void()> onComplete);
  /// Grows, stays for some seconds and shrinks; only the end of that is told.
  void PlayInAndOut(float delay);

 protected:
  void WhenCreated() override { originalLocalScale_ = GetTransform().LocalScale(); }
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void ScaleTo(const engine::Vector3& scale, std::function<void()> then);

  engine::Vector3 originalLocalScale_;
};
BOOST_DESCRIBE_STRUCT(LeanTweenScaleBehaviour, (),
                      (initialScale, tweenTime, tweenType, playOnEnable, onFinished, Play,
                       (void())PlayInReverse, PlayInAndOut))

}  // namespace zevrin::ui::motion
