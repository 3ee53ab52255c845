/*
 * Carries out the animations as poses set from a curve value or as coroutines that advance frame
 * by frame. Those built on TimedAnimation supply a Plan with curve, times and pace, and hooks that
 * prepare a run, set a pose and finish. MoveDirectionAnimation, ShakeAnimation and
 * MoveAndFadeOutAnimation keep their own timer in a Run coroutine. Finishing sets the final pose
 * before the callback is called.
 */
#include "ui/Animations.h"

#include <stdexcept>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "engine/ui/Label.h"

namespace zevrin::ui {

using engine::Quaternion;
using engine::Ref;
using engine::Transform;
using engine::Types;
using engine::Vector3;

namespace {

Vector3 PlaceOf(const Transform& object, bool local) {
  return local ? object.LocalPosition() : object.Position();
}

void Place(Transform& object, bool local, const Vector3& position) {
  local ? object.SetLocalPosition(position) : object.SetPosition(position);
}

// Turns one of the six unit directions into the world direction of the object's own axis: {0, -1,
// 0} gives the object's down. Anything else, such as {1, 1, 0}, gives zero, so start and end of
// the way fall together.
Vector3 OwnAxis(const Transform& object, const Vector3& direction) {
  for (const Vector3& axis : {Vector3::right, Vector3::up, Vector3::forward}) {
    if (Same(direction, axis) || Same(direction, -axis)) return object.ToWorldDirection(direction);
  }
  return Vector3::zero;
}

[[noreturn]] void Refuse(const engine::Component& animation, const std::string& operation) {
  throw std::logic_error(operation + " is not implemented by " + animation.Describe());
}

}  // namespace

// The amount goes on the first wait and on the rest between rounds, and it adds up: two calls with
// 0.5 make each a second longer.
void FadeInOutAnimationUI::AddDelay(float delayToAdd) {
  startDelay += delayToAdd;
  animDelay += delayToAdd;
}

TimedAnimation::Plan FadeInOutAnimationUI::GetPlan() const {
  const Pace pace = Pace::Of(isIgnoreTimescale, ignoreTimescaleFramerate);
  return {curve, time, startDelay, animDelay, isLoop, pace};
}

void FadeInOutAnimationUI::Begin() {
  // The colour is taken once per run and only its alpha changes after that, so a tint set from
  // outside during the run is overwritten by the next pose.
  color_ = animatingObj->color;
  Pose(0);
}

void FadeInOutAnimationUI::Pose(float curveValue) {
  // With alphaFromTo {0.2, 1}, a curve value of 0.5 gives 0.6.
  color_.a = engine::Lerp(alphaFromTo.x, alphaFromTo.y, curveValue);
  animatingObj->color = color_;
}

void FadeInOutAnimationUI::Finish() {
  // Uses 1 and not the curve's last value, so the end is exact whatever the curve does.
  Pose(1);
  CallBack();
}

void MoveAnimation::SetPositions(Vector3 from, Vector3 to) {
  positionFrom = from;
  positionTo = to;
}

void MoveAnimation::WhenStarted() {
  CaptureStart();
  if (isPlayOnStart) Play();
}

// The first call decides, and the place is kept for all later runs. Begin calls this too, because
// Play may come before the object has started.
void MoveAnimation::CaptureStart() {
  if (!obj) obj = &GetTransform();
  if (!startPosition_) startPosition_ = PlaceOf(*obj, IsByLocal);
}

TimedAnimation::Plan MoveAnimation::GetPlan() const {
  return {curve, time, startDelay, animDelay, isLoop};
}

void MoveAnimation::Begin() {
  CaptureStart();
  Pose(0);
}

void MoveAnimation::Pose(float curveValue) {
  // From a start at {5, 0, 0}, going from zero to {2, 0, 0}, the value 0.5 gives {6, 0, 0}.
  // Without the clamp it gives {1, 0, 0}. Begin has to come first, as it fills startPosition_.
  const Vector3 origin = IsClampFromStartPosition ? *startPosition_ : Vector3::zero;
  Place(*obj, IsByLocal, origin + Lerp(positionFrom, positionTo, curveValue));
}

void MoveAnimation::Finish() {
  Pose(1);
  // Calls a copy, since the callback may replace callback_ while it runs.
  if (const auto callback = callback_) callback();
}

void MoveDirectionAnimation::WhenStarted() {
  if (isPlayOnStart) Play();
}

void MoveDirectionAnimation::Play() {
  const Vector3 axis = OwnAxis(*obj, direction);
  // Read at each call, so a second play with the clamp sets out from where the first one left the
  // object.
  const Vector3 origin = isClampFromStartPosition ? PlaceOf(*obj, isLocal) : Vector3::zero;
  StartRoutine(Run(origin + axis * startDist, origin + axis * endDist));
  wasPlayed_ = true;
}

engine::Routine MoveDirectionAnimation::Run(Vector3 from, Vector3 to) {
  for (float timer = 0;;) {
    timer += Pace{}.Step();
    // Placed before the end is checked, so the last step still counts. A time of 0 ends after this
    // one placing, and a loop begins again without a rest.
    Place(*obj, isLocal, Lerp(from, to, curve.Evaluate(Pace::Share(timer, time))));
    if (timer >= time) {
      if (!isLoop) co_return;
      timer = 0;
    }
    co_await engine::NextFrame();
  }
}

// Throws, as Stop and AddDelay do, so a caller that knows only the base class learns at once that
// nothing will happen.
void MoveDirectionAnimation::PlayWithCallback(std::function<void()>) {
  Refuse(*this, "PlayWithCallback");
}

void MoveDirectionAnimation::Stop() {
  Refuse(*this, "Stop");
}

void MoveDirectionAnimation::AddDelay(float) {
  Refuse(*this, "AddDelay");
}

void MoveToTransformAnimation::SetTarget(Ref<Transform> target, Vector3 offset) {
  targetTo = target;
  targetOffset = offset;
}

void MoveToTransformAnimation::PlayWithCallback(std::function<void()> onAnimationEndAction) {
  callback_ = std::move(onAnimationEndAction);
  Play();
}

TimedAnimation::Plan MoveToTransformAnimation::GetPlan() const {
  return {settings->Curve, settings->Time, settings->StartDelay};
}

void MoveToTransformAnimation::Pose(float curveValue) {
  // Starts from the last result, not from the first place, and reads the target anew. From 10
  // away, 0.2 leaves 8, and then 0.5 leaves 4. The value 1 lands on the target.
  current_ = Lerp(current_, targetTo->Position() + targetOffset, curveValue);
  animatingObj->SetPosition(current_);
}

void MoveToTransformAnimation::Finish() {
  Pose(1);  // first: the callback may send it on to the next target
  CallBack();
}

void RotateAnimation::SetAngles(Vector3 from, Vector3 to) {
  settings->AngleFrom = from;
  settings->AngleTo = to;
}

void RotateAnimation::AddDelay(float delayToAdd) {
  settings->StartDelay += delayToAdd;
  settings->AnimDelay += delayToAdd;
}

void RotateAnimation::WhenStarted() {
  if (isPlayOnStart) Play();
}

TimedAnimation::Plan RotateAnimation::GetPlan() const {
  const auto& set = *settings;
  return {set.Curve, set.Time, set.StartDelay, set.AnimDelay, set.IsLoop};
}

void RotateAnimation::Begin() {
  // 350 becomes -10, so a turn from 350 to 10 covers 20 degrees through zero and not 340 back. 180
  // itself stays. AngleTo is taken as it is.
  const auto nearZero = [](float degrees) { return degrees > 180 ? degrees - 360 : degrees; };
  const Vector3& from = settings->AngleFrom;
  from_ = {nearZero(from.x), nearZero(from.y), nearZero(from.z)};
}

void RotateAnimation::Pose(float curveValue) {
  // The angles are blended, not the rotations, so an AngleTo of 720 makes two full turns.
  const auto turn = Quaternion::Euler(Lerp(from_, settings->AngleTo, curveValue));
  settings->IsByLocal ? animatingObj->SetLocalRotation(turn) : animatingObj->SetRotation(turn);
}

void RotateAnimation::StartOver() {
  // Reads AngleFrom again, so angles set in the meantime take effect.
  Begin();
  Pose(0);
}

void RotateAnimation::Finish() {
  Pose(1);
  CallBack();
}

void ScaleAnimation::PlayFromCurrentScale() {
  // Read before Play, since Begin sets the object to ScaleFrom; from_ and the scale are put back
  // afterwards. This holds until StartOver, which returns to ScaleFrom.
  const Vector3 current = animatingObj->LocalScale();
  Play();
  from_ = current;
  animatingObj->SetLocalScale(current);
}

void ScaleAnimation::AddDelay(float delayToAdd) {
  settings->StartDelay += delayToAdd;
  settings->AnimDelay += delayToAdd;
}

TimedAnimation::Plan ScaleAnimation::GetPlan() const {
  const auto& set = *settings;
  const Pace pace = Pace::Of(set.IsIgnoreTimescale, set.IgnoreTimescaleFramerate);
  return {set.Curve, set.Time, set.StartDelay, set.AnimDelay, set.IsLoop, pace};
}

void ScaleAnimation::Begin() {
  from_ = settings->ScaleFrom;
  animatingObj->SetLocalScale(from_);
}

void ScaleAnimation::Pose(float curveValue) {
  // With IsScaleFromCurve a value of 1.2 means 1.2 on every axis, and ScaleFrom and ScaleTo do not
  // count on the way.
  animatingObj->SetLocalScale(settings->IsScaleFromCurve
                                  ? Vector3::one * curveValue
                                  : Lerp(from_, settings->ScaleTo, curveValue));
}

void ScaleAnimation::StartOver() {
  from_ = settings->ScaleFrom;
  animatingObj->SetLocalScale(settings->IsEndOnScaleTo ? settings->ScaleTo : from_);
}

void ScaleAnimation::Finish() {
  StartOver();  // it rests between rounds as it ends
  CallBack();
}

void ShakeAnimation::Play() {
  // Ends the earlier run, so that two of them never tilt the same target.
  run_.Stop();
  run_ = StartRoutine(Run());
}

void ShakeAnimation::PlayWithCallback(std::function<void()>) {
  Refuse(*this, "PlayWithCallback");
}

void ShakeAnimation::Stop() {
  run_.Stop();
  Tilt(0);
}

void ShakeAnimation::AddDelay(float delayToAdd) {
  delay += delayToAdd;
  animDelay += delayToAdd;
}

void ShakeAnimation::Tilt(float degrees) {
  // Replaces the whole local rotation, so any turn about x or y is lost.
  target->SetLocalRotation(Quaternion::Euler(0, 0, degrees));
}

// With the default times it waits 2 seconds, shakes for 0.5, rests upright for 2 and shakes again.
// A curve value of -0.5 with a maxAngle of 10 tilts by -5 degrees. Only stopping the routine ends
// it.
engine::Routine ShakeAnimation::Run() {
  Tilt(0);
  co_await engine::Delay(delay);
  for (float timer = 0;;) {
    timer += Pace{}.Step();
    Tilt(maxAngle * curve.Evaluate(Pace::Share(timer, time)));
    if (timer > time) {
      Tilt(0);
      timer = 0;
      co_await engine::Delay(animDelay);
    }
    co_await engine::NextFrame();
  }
}

void MoveAndFadeOutAnimation::WhenCreated() {
  if (isPlayOnStart) Play();
}

void MoveAndFadeOutAnimation::Play() {
  run_ = StartRoutine(Run());
}

engine::Routine MoveAndFadeOutAnimation::Run() {
  const Pace pace = Pace::Of(isIgnoreTimescale, ignoredTimescaleFrames);
  // The way is fixed here, so moving the object from outside during the run has no lasting effect.
  const Vector3 from = PlaceOf(*moveObj, isLocal), to = from + positionAdd;
  const Ref label = Owner().Get<engine::Label>();
  engine::Color color = label->color;
  for (float timer = 0; timer <= time;) {
    timer += pace.Step();
    const float share = Pace::Share(timer, time);
    Place(*moveObj, isLocal, Lerp(from, to, moveCurve.Evaluate(share)));
    // Read from its end, a rising straight curve fades out: at a share of 0.25 the alpha is 0.75.
    color.a = fadeCurve.Evaluate(isInvertFadeCurve ? 1 - share : share);
    label->color = color;
    co_await pace.NextStep();
  }
  if (!isDestroyOnFinish) co_return;
  const Transform* parent = GetTransform().Parent();
  // Without a parent its own object goes, even if isDestroyParent is set. A run that was stopped
  // never gets here and destroys nothing.
  engine::Destroy(isDestroyParent && parent ? &parent->Owner() : &Owner());
}

void RegisterAnimations() {
  Types::Add<FadeInOutAnimationUI>();
  Types::Add<MoveAnimation>();
  Types::Add<MoveDirectionAnimation>();
  Types::Add<MoveToTransformAnimationSettings>();
  Types::Add<MoveToTransformAnimation>();
  Types::Add<RotateAnimationSettings>();
  Types::Add<RotateAnimation>();
  Types::Add<ScaleAnimationSettings>();
  Types::Add<ScaleAnimation>();
  Types::Add<ShakeAnimation>();
  Types::Add<MoveAndFadeOutAnimation>();
}

}  // namespace zevrin::ui
