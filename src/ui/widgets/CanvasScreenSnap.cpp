/*
 * Moves a board between its home and a place before the camera by one number, progressTime_, which
 * runs from 0 to 1. The Snap methods only choose the direction and change the parent;
 * EachFrameLate() then advances the number and places the board by it. A change of direction
 * therefore goes on from where the board is. Once a direction is chosen the state never returns to
 * None, so the board is placed anew in every frame, even at rest, and overrides whatever else
 * moves it.
 */
#include "ui/widgets/CanvasScreenSnap.h"

#include "engine/loop/Clock.h"
#include "ui/widgets/Beside.h"

namespace zevrin::ui::widgets {

using namespace engine;

void CanvasScreenSnap::RememberHome() {
  // Only the first call counts: later the board may be under way, and that place must not become
  // its home.
  if (home_) return;
  const auto& rect = Beside<RectTransform>(*this);
  originalParent_ = rect.Parent();
  home_ = Home{rect.LocalPosition(), rect.LocalScale(), rect.LocalRotation(),
               Scale(rect.Size(), static_cast<Vector2>(rect.LocalScale()))};
}

void CanvasScreenSnap::SnapToCamera(Ref<Camera> camera) {
  RememberHome();
  cam = camera ? camera.Get() : Camera::Main();
  // A carrier that exists is kept. Hanging the board up again would take the carrier for its
  // original parent.
  if (!carrier_) HangOnCamera();
  SetEnabled(true);
  state_ = SnapState::Snapping;
  onStartSnapping.Raise();
}

void CanvasScreenSnap::HangOnCamera() {
  originalParent_ = GetTransform().Parent();
  // The carrier stands where the parent does, so that the way begins without a jump.
  carrier_ = &SceneObject::Make("CanvasLerpParent");
  Transform& carrier = carrier_->GetTransform();
  if (originalParent_) {
    carrier.SetPositionAndRotation(originalParent_->Position(), originalParent_->Rotation());
    carrier.SetLocalScale(originalParent_->Scale());
  }
  if (cam) carrier.SetParent(&cam->GetTransform());
  GetTransform().SetParent(&carrier);
}

void CanvasScreenSnap::SnapToOrigin() {
  RememberHome();
  if (carrier_) {
    // The board leaves the carrier before that is destroyed. The emptied carrier_ lets the next
    // snap make a new one.
    GetTransform().SetParent(originalParent_.Get());
    Destroy(std::exchange(carrier_, nullptr).Get());
  }
  SetEnabled(true);
  state_ = SnapState::Returning;
  onStartReturning.Raise();
}

void CanvasScreenSnap::SnapToggle() {
  state_ == SnapState::Snapping ? SnapToOrigin() : SnapToCurrentCamera();
}

void CanvasScreenSnap::EachFrameLate() {
  if (state_ == SnapState::None) return;
  if (!cam) cam = Camera::Main();
  if (!cam) return;
  Advance();
  Place();
}

void CanvasScreenSnap::Advance() {
  const float step = static_cast<float>(engine::Clock::Delta()) * snapSpeed;
  // At speed 2 a frame of 0.1 s adds 0.2. The clamp makes 0.95 end at exactly 1, which the
  // comparisons below rely on.
  progressTime_ = Clamp01(progressTime_ + (state_ == SnapState::Snapping ? step : -step));
  if (progressTime_ == 0) {
    onReturned.Raise();
    snapped_ = false;
  } else if (progressTime_ == 1) {
    // The event precedes the flag, so at the first arrival a listener still gets false from
    // IsSnapped().
    onSnapped.Raise();
    snapped_ = true;
  }
}

void CanvasScreenSnap::Place() {
  constexpr float kInside = 0.001f;  // of what the camera sees
  nearClipDistance = std::max(cam->nearDistance, nearClipDistance);
  const auto inView = [this](Vector2 at) {
    return cam->ViewportToWorld({at.x, at.y, nearClipDistance});
  };
  // The smaller ratio wins, so that both sides fit: a view of 4 x 3 and a board of 2 x 1 give
  // min(2, 3) = 2.
  const float fit = std::min(Distance(inView({0, 1}), inView({1, 1})) / home_->size.x,
                             Distance(inView({0, 0}), inView({0, 1})) / home_->size.y);

  auto& rect = Beside<RectTransform>(*this);
  const Transform* parent = rect.Parent();
  const Transform& eye = cam->GetTransform();
  const Vector3 above = parent ? parent->Scale() : Vector3::one;
  // The parent's scale is divided out because it applies again on top: fit 2, home 0.5 and parent
  // 4 give 0.25, which appears as 1.
  const Vector3 scale{fit * home_->scale.x / above.x, fit * home_->scale.y / above.y, 1};
  // Home is local to the original parent, so the way starts from wherever that parent is now.
  const Vector3 from =
      originalParent_ ? originalParent_->ToWorldPoint(home_->position) : home_->position;
  const Quaternion turned = parent ? parent->Rotation() * home_->rotation : home_->rotation;

  // The pivot is used as a point of the view: a pivot in the middle lands in the middle.
  rect.SetPositionAndRotation(
      Lerp(from, inView(rect.Pivot()) + eye.Forward() * kInside, progressTime_),
      Lerp(turned, eye.Rotation(), progressTime_));
  rect.SetLocalScale(Lerp(home_->scale, scale, progressTime_));
}

}  // namespace zevrin::ui::widgets
