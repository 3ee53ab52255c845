/*
 * Keeps a marker before the main camera, in the direction of a target, and raises events as the
 * target comes into view, changes side or is reached. Each late frame finds the point on a plane
 * ahead of the camera, judges visibility, holds the point on the screen if wanted, smooths it and
 * places the marker. All this happens in the camera's space. The proxy must exist first:
 * SetProxyTarget makes it and hangs the marker on the camera, and CheckProxy looks after it each
 * frame.
 */
#include "ui/motion/OffscreenMarker.h"

#include <cmath>

#include "engine/core/Console.h"
#include "engine/loop/FrameSeconds.h"

namespace zevrin::ui::motion {

using engine::FrameSeconds, engine::Quaternion, engine::SceneObject, engine::Transform,
    engine::Vector2, engine::Vector3;

namespace {

float Limited(float value, float size) {
  return std::abs(value) > size ? std::copysign(size, value) : value;
}

}  // namespace

void OffscreenMarker::SetOnScreen(bool onScreen) {
  // The new value is stored before the event is raised, so a listener that asks gets the new one.
  if (std::exchange(onScreen_, onScreen) == onScreen) return;
  (onScreen ? AppearedOnScreen : DisappearedFromScreen).Raise();
}

void OffscreenMarker::SetIsOnLeftSide(bool isLeft) {
  if (std::exchange(isOnLeftSide_, isLeft) != isLeft) TellSide(isLeft);
}

void OffscreenMarker::TellSide(bool isLeft) {
  (isLeft ? OnLeftSide : OnRightSide).Raise();
}

void OffscreenMarker::SetProxyTarget() {
  DestroyProxy();
  proxyTarget_ = target ? &SceneObject::Make(Owner().name + "_proxy", target.Get()).GetTransform()
                        : &MakeBeside("_proxy");
  // A later loss of this new proxy is to be logged again.
  isProxyMissed_ = false;
  if (mainCam_) GetTransform().SetParent(&mainCam_->GetTransform());
}

void OffscreenMarker::WhenCreated() {
  // Place changes the scale each time, so the first one is kept here to work from.
  initialLocalScale_ = GetTransform().LocalScale();
  smoothPlace_ = {0, 0, planeDistance};
}

void OffscreenMarker::WhenEnabled() {
  isOnLeftSide_ = false;
  wasEnabled_ = true;
  if (!target) target = &MakeBeside("_target");
}

void OffscreenMarker::WhenStarted() {
  mainCam_ = engine::Camera::Main();
  SetProxyTarget();
}

void OffscreenMarker::EachFrameLate() {
  if (!mainCam_ || !CheckProxy()) return;
  const Transform& camera = mainCam_->GetTransform();
  const Vector3 goal = (target ? target : proxyTarget_)->Position();
  const Vector3 toGoal = goal - camera.Position();
  const float distance = Length(toGoal), range = maxDistanceToTarget - minDistanceToTarget;
  // With equal limits there is nothing to divide by, and the marker does not recede. With 20 and
  // 100, a distance of 60 gives 40 / 80 = 0.5.
  distanceProgress = range == 0 ? 0 : engine::Clamp01((distance - minDistanceToTarget) / range);

  Vector3 place = camera.ToLocalPoint(OnPlane(goal));
  // Half the height of the view at that depth: a field of 90 degrees at depth 1 gives tan 45 = 1.
  const float halfHeight =
      std::tan(mainCam_->fieldOfView / 2 * engine::kDegreesToRadians) * place.z;
  const Vector2 halfScreen{halfHeight * mainCam_->Aspect(), halfHeight};
  // Asked of the goal itself, since OnPlane brings a goal from behind to the front, where it could
  // pass for visible.
  const bool isAhead = camera.ToLocalPoint(goal).z > 0;
  SetOnScreen(isAhead && std::abs(place.x) <= halfScreen.x && std::abs(place.y) <= halfScreen.y);
  // Comes after the test for visibility, which a point already held within the edges would pass.
  if (!allowOffScreen) place = HeldOnScreen(place, halfScreen * screenSizeMultiplier, toGoal);
  SetIsOnLeftSide(place.x < 0);
  // isOnLeftSide_ starts as false, so a marker that begins on the right would otherwise raise
  // nothing.
  if (std::exchange(wasEnabled_, false)) TellSide(isOnLeftSide_);
  smoothPlace_ = Lerp(smoothPlace_, place, FrameSeconds() * smoothAmount);

  // Flips while the target stays near and in view: one frame raises the event and skips Place, the
  // next does neither and places the marker.
  isReached_ = !isReached_ && distance < disappearDistance && onScreen_;
  if (isReached_) return OnReached.Raise();
  Place(goal);
}

Transform& OffscreenMarker::MakeBeside(const std::string& suffix) const {
  const Transform& own = GetTransform();
  Transform& made = SceneObject::Make(Owner().name + suffix, own.Parent()).GetTransform();
  made.SetPositionAndRotation(own.Position(), own.Rotation());
  return made;
}

void OffscreenMarker::DestroyProxy() {
  if (proxyTarget_) engine::Destroy(&proxyTarget_->Owner());
  proxyTarget_ = nullptr;
}

// False means that this frame is skipped. A lost proxy is logged once and, if there is a target,
// made anew for the next frame.
bool OffscreenMarker::CheckProxy() {
  if (!proxyTarget_) {
    if (!std::exchange(isProxyMissed_, true))
      engine::LogWarning("[OffscreenMarker] proxyTarget was destroyed", this);
    if (target) SetProxyTarget();
    return false;
  }
  if (proxyTarget_->Owner().IsActiveInHierarchy()) return true;
  engine::LogWarning("[OffscreenMarker] proxyTarget disabled", this);
  GetTransform().SetParent(proxyTarget_->Parent());  // it comes back with the target
  return false;
}

// Where the line of sight meets the marker's plane. What lies behind is brought straight forward.
Vector3 OffscreenMarker::OnPlane(const Vector3& goal) const {
  const Vector3 eye = mainCam_->GetTransform().Position(),
                forward = mainCam_->GetTransform().Forward();
  // With planeDistance 1, shrinkMod 2 and a progress of 0.5 the plane lies 1.5 metres ahead.
  const float ahead = engine::Lerp(planeDistance, planeDistance * shrinkMod, distanceProgress);
  const auto plane = engine::Plane::Through(eye + forward * ahead, forward);
  const engine::Ray sight{eye, Normalized(goal - eye)};
  // The line of sight is tried first; for a goal behind the viewer it does not meet the plane
  // ahead, and the ray from the goal along the view does.
  for (const engine::Ray& ray : {sight, engine::Ray{goal, forward}}) {
    if (const auto way = plane.Hit(ray); way && *way > 0) return ray.At(*way);
  }
  return sight.At(1);
}

// For a target right behind the viewer, the marker sinks slowly to the lower edge.
Vector3 OffscreenMarker::HeldOnScreen(const Vector3& place, Vector2 halfScreen,
                                      const Vector3& toGoal) {
  constexpr float kBehindDegrees = 150, kSlow = 3, kQuick = 60;
  const bool isBehind = Angle(toGoal, mainCam_->GetTransform().Forward()) > kBehindDegrees;
  // After the target was behind, the speed grows back gradually: in a frame of 0.02 seconds from 3
  // to 3 + 57 * 0.02 = 4.14.
  smoothAmount = isBehind ? kSlow : engine::Lerp(smoothAmount, kQuick, FrameSeconds());
  return {Limited(place.x, halfScreen.x), isBehind ? -halfScreen.y : Limited(place.y, halfScreen.y),
          place.z};
}

void OffscreenMarker::Place(const Vector3& goal) {
  const Transform& camera = mainCam_->GetTransform();
  Transform& own = GetTransform();
  const Vector3 position = camera.ToWorldPoint(smoothPlace_);
  own.SetPositionAndRotation(
      position, rotateTowardTarget ? Quaternion::LookRotation(goal - position) : camera.Rotation());
  own.SetLocalScale(Lerp(own.LocalScale(), initialLocalScale_ * planeDistance, 2 * FrameSeconds()));
}

}  // namespace zevrin::ui::motion
