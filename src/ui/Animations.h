#pragma once
#include <optional>

#include "engine/scene/Asset.h"
#include "engine/ui/Image.h"
#include "ui/BaseAnimation.h"

// Fades, moves, turns, scalings and shakes. Times are seconds, angles degrees; `animDelay` is the
// rest between two rounds. A curve leads from 0 to 1 in the time from 0 to 1. Settings that are
// assets may be shared, and what one animation changes there holds for all.

namespace zevrin::ui {

class FadeInOutAnimationUI : public TimedAnimation {
 public:
  engine::Ref<engine::Image> animatingObj;
  engine::AnimationCurve curve = engine::AnimationCurve::Linear();
  engine::Vector2 alphaFromTo;
  float time = 0;
  float startDelay = 0;
  float animDelay = 0;
  bool isLoop = false;
  bool isIgnoreTimescale = false;
  float ignoreTimescaleFramerate = 90;

  void Play() override { RestartIfActive(*animatingObj); }
  void AddDelay(float delayToAdd) override;

 private:
  Plan GetPlan() const override;
  void Begin() override;
  void Pose(float curveValue) override;
  void Finish() override;

  engine::Color color_;
};
BOOST_DESCRIBE_STRUCT(FadeInOutAnimationUI, (BaseAnimation),
                      (animatingObj, curve, alphaFromTo, time, startDelay, animDelay, isLoop,
                       isIgnoreTimescale, ignoreTimescaleFramerate))

/// From one place to another. It keeps its callback for later runs, and its delays as they are.
class MoveAnimation : public TimedAnimation {
 public:
  engine::Ref<engine::Transform> obj;  // none: its own
  engine::Vector3 positionFrom, positionTo;
  bool IsClampFromStartPosition = false;  // both count from where the object was at first
  bool IsByLocal = false;
  engine::AnimationCurve curve = engine::AnimationCurve::Linear();
  float time = 0;
  float startDelay = 0;
  float animDelay = 0;
  bool isLoop = false;
  bool isPlayOnStart = false;

  void SetPositions(engine::Vector3 from, engine::Vector3 to);
  void AddDelay(float) override {}

 protected:
  void WhenStarted() override;

 private:
  Plan GetPlan() const override;
  void Begin() override;
  void Pose(float curveValue) override;
  void Finish() override;
  void CaptureStart();

  std::optional<engine::Vector3> startPosition_;
};
BOOST_DESCRIBE_STRUCT(MoveAnimation, (BaseAnimation),
                      (obj, positionFrom, positionTo, IsClampFromStartPosition, IsByLocal, curve,
                       time, startDelay, animDelay, isLoop, isPlayOnStart, SetPositions))

/// Along one of the object's own axes. It can only be played, and counts as playing from then on.
class MoveDirectionAnimation : public BaseAnimation {
 public:
  engine::Ref<engine::Transform> obj;
  engine::Vector3 direction;  // of length 1 along x, y or z; any other moves nothing
  float startDist = 0;
  float endDist = 0;
  bool isClampFromStartPosition = false;  // both count from where the object is when it is played
  bool isLocal = false;
  engine::AnimationCurve curve = engine::AnimationCurve::Linear();
  float time = 0;
  bool isLoop = false;
  bool isPlayOnStart = false;

  void Play() override;
  void PlayWithCallback(std::function<void()>) override;
  void Stop() override;
  void AddDelay(float) override;
  bool IsPlaying() const override { return wasPlayed_; }

 protected:
  void WhenStarted() override;

 private:
  engine::Routine Run(engine::Vector3 from, engine::Vector3 to);

  bool wasPlayed_ = false;
};
BOOST_DESCRIBE_STRUCT(MoveDirectionAnimation, (BaseAnimation),
                      (obj, direction, startDist, endDist, isClampFromStartPosition, isLocal, curve,
                       time, isLoop, isPlayOnStart))

class MoveToTransformAnimationSettings : public engine::Asset {
 public:
  /// The share of the remaining way that a frame covers.
  engine::AnimationCurve Curve = engine::AnimationCurve::Linear();
  float Time = 0;
  float StartDelay = 0;
};
BOOST_DESCRIBE_STRUCT(MoveToTransformAnimationSettings, (), (Curve, Time, StartDelay))

/// Chases a target, which may move, and ends on it.
class MoveToTransformAnimation : public TimedAnimation {
 public:
  engine::Ref<engine::Transform> animatingObj, targetTo;
  engine::Vector3 targetOffset;
  engine::Ref<MoveToTransformAnimationSettings> settings;

  void SetAnimatingObject(engine::Ref<engine::Transform> object) { animatingObj = object; }
  void SetSettings(engine::Ref<MoveToTransformAnimationSettings> asset) { settings = asset; }
  void SetTarget(engine::Ref<engine::Transform> target, engine::Vector3 offset);

  void Play() override { RestartIfActive(*animatingObj); }
  void PlayWithCallback(std::function<void()> onAnimationEndAction) override;
  void AddDelay(float delayToAdd) override { settings->StartDelay += delayToAdd; }

 private:
  Plan GetPlan() const override;
  void Begin() override { current_ = animatingObj->Position(); }
  void Pose(float curveValue) override;
  void Finish() override;

  engine::Vector3 current_;
};
BOOST_DESCRIBE_STRUCT(MoveToTransformAnimation, (BaseAnimation),
                      (animatingObj, targetTo, targetOffset, settings, SetAnimatingObject,
                       SetSettings, SetTarget))

class RotateAnimationSettings : public engine::Asset {
 public:
  engine::Vector3 AngleFrom;  // one above 180 counts as negative
  engine::Vector3 AngleTo;
  bool IsByLocal = false;
  engine::AnimationCurve Curve = engine::AnimationCurve::Linear();
  float Time = 0;
  float StartDelay = 0;
  float AnimDelay = 0;
  bool IsLoop = false;
};
BOOST_DESCRIBE_STRUCT(RotateAnimationSettings, (),
                      (AngleFrom, AngleTo, IsByLocal, Curve, Time, StartDelay, AnimDelay, IsLoop))

class RotateAnimation : public TimedAnimation {
 public:
  engine::Ref<engine::Transform> animatingObj;
  engine::Ref<RotateAnimationSettings> settings;
  bool isPlayOnStart = false;

  void SetAnimatingObject(engine::Ref<engine::Transform> object) { animatingObj = object; }
  void SetSettings(engine::Ref<RotateAnimationSettings> asset) { settings = asset; }
  void SetAngles(engine::Vector3 from, engine::Vector3 to);

  void AddDelay(float delayToAdd) override;

 protected:
  void WhenStarted() override;

 private:
  Plan GetPlan() const override;
  void Begin() override;
  void Pose(float curveValue) override;
  void StartOver() override;
  void Finish() override;

  engine::Vector3 from_;
};
BOOST_DESCRIBE_STRUCT(RotateAnimation, (BaseAnimation),
                      (animatingObj, settings, isPlayOnStart, SetAnimatingObject, SetSettings,
                       SetAngles))

class ScaleAnimationSettings : public engine::Asset {
 public:
  engine::Vector3 ScaleFrom, ScaleTo;
  bool IsEndOnScaleTo = true;     // otherwise it ends as it began
  bool IsScaleFromCurve = false;  // on the way, the curve's value is the scale
  engine::AnimationCurve Curve = engine::AnimationCurve::Linear();
  float Time = 0;
  float StartDelay = 0;
  float AnimDelay = 0;
  bool IsLoop = false;
  bool IsIgnoreTimescale = false;
  float IgnoreTimescaleFramerate = 90;
};
BOOST_DESCRIBE_STRUCT(ScaleAnimationSettings, (),
                      (ScaleFrom, ScaleTo, IsEndOnScaleTo, IsScaleFromCurve, Curve, Time,
                       StartDelay, AnimDelay, IsLoop, IsIgnoreTimescale, IgnoreTimescaleFramerate))

class ScaleAnimation : public TimedAnimation {
 public:
  engine::Ref<engine::Transform> animatingObj;
  engine::Ref<ScaleAnimationSettings> settings;

  void SetAnimatingObject(engine::Ref<engine::Transform> object) { animatingObj = object; }
  void SetSettings(engine::Ref<ScaleAnimationSettings> asset) { settings = asset; }
  engine::Ref<ScaleAnimationSettings> GetSettings() const { return settings; }

  void Play() override { RestartIfActive(*animatingObj); }
  /// Sets out from the scale that the object has now: for taking over from another animation.
  void PlayFromCurrentScale();
  void AddDelay(float delayToAdd) override;

 private:
  Plan GetPlan() const override;
  void Begin() override;
  void Pose(float curveValue) override;
  void StartOver() override;
  void Finish() override;

  engine::Vector3 from_;
};
BOOST_DESCRIBE_STRUCT(ScaleAnimation, (BaseAnimation),
                      (animatingObj, settings, SetAnimatingObject, SetSettings))

/// Wags something about its z axis now and then, until it is stopped. So it has no end to call back
/// at, and it never counts as playing.
class ShakeAnimation : public BaseAnimation {
 public:
  engine::Ref<engine::Transform> target;
  float time = 0.5f;
  float maxAngle = 10;
  engine::AnimationCurve curve;  // shares of that angle, to either side
  float delay = 2;               // before the first shake
  float animDelay = 2;

  void Play() override;
  void PlayWithCallback(std::function<void()>) override;
  /// Sets it upright.
  void Stop() override;
  void AddDelay(float delayToAdd) override;
  bool IsPlaying() const override { return false; }

 private:
  engine::Routine Run();
  void Tilt(float degrees);

  engine::RunningRoutine run_;
};
BOOST_DESCRIBE_STRUCT(ShakeAnimation, (BaseAnimation),
                      (target, time, maxAngle, curve, delay, animDelay))

/// Lets the label on its object float away and fade, as points do that were won.
class MoveAndFadeOutAnimation : public engine::Component {
 public:
  engine::Ref<engine::Transform> moveObj;
  float time = 0;
  engine::AnimationCurve moveCurve = engine::AnimationCurve::Linear();
  engine::AnimationCurve fadeCurve = engine::AnimationCurve::Linear();
  engine::Vector3 positionAdd;
  bool isLocal = true;
  bool isDestroyOnFinish = true;
  bool isInvertFadeCurve = true;  // it is read from its end
  bool isDestroyParent = false;
  bool isPlayOnStart = false;  // when it is created
  bool isIgnoreTimescale = false;
  float ignoredTimescaleFrames = 0;  // a second

  void Play();
  void Stop() { run_.Stop(); }

 protected:
  void WhenCreated() override;

 private:
  engine::Routine Run();

  engine::RunningRoutine run_;
};
BOOST_DESCRIBE_STRUCT(MoveAndFadeOutAnimation, (),
                      (moveObj, time, moveCurve, fadeCurve, positionAdd, isLocal, isDestroyOnFinish,
                       isInvertFadeCurve, isDestroyParent, isPlayOnStart, isIgnoreTimescale,
                       ignoredTimescaleFrames, Play, Stop))

void RegisterAnimations();

}  // namespace zevrin::ui
