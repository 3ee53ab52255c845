/*
 * Moves a camera's distance in timed steps. A wheel notch or a call sets a limited target, and
 * each frame blends from the step's start towards it. Proxies pass on calls through one shared
 * event.
 */
#include "player/input/CameraZoom.h"

#include "engine/input/LegacyInput.h"
#include "engine/loop/Clock.h"
#include "engine/math/Scalar.h"
#include "engine/platform/Host.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::player::input {

using namespace engine;

namespace {

/// Upwards, in this frame.
float Notches() {
  const Vector2 scroll = LegacyInput::MouseScroll();
  if (Length(scroll) <= 0.1f) return 0;
  if (hostSystem == HostSystem::MacOs) return scroll.y < 0 ? -1 : 1;  // it tells speeds there
  return scroll.y;
}

}  // namespace

void CameraZoomVirtual::WhenCreated() {
  stage_ = virtualCamera->Owner().Get<ThirdPersonFollow>();
  // Limited as well: a start of 0 with a minimum of 1 begins at 1, with no step pending.
  current_ = start_ = target_ = Limited(startZoomValue);
  SetZoom();
}

void CameraZoomVirtual::EachFrame() {
  if (!Same(current_, target_)) Advance();
  AddZoom(-sensitivity * Notches());
}

void CameraZoomVirtual::Advance() {
  // Without a smoothing time the step ends in its first frame.
  const double time = dampSmoothTime > 0 ? (Clock::Now() - startTime_) / dampSmoothTime : 1;
  current_ = Lerp(start_, target_, dampSmoothCurve.Evaluate(static_cast<float>(time)));
  onZoomMin.Raise(Same(current_, minZoom));
  SetZoom();
}

void CameraZoomVirtual::AddZoom(float zoomDiff) {
  if (!isInputAllowed || Same(zoomDiff, 0.0f)) return;
  // Measured from the current distance, not the old target: at 5 on the way to 8, -2 aims at 3.
  start_ = current_;
  target_ = Limited(current_ + zoomDiff);
  startTime_ = Clock::Now();
}

Event<float>& CameraZoomProxy::OnZoomChanged() {
  // Never deleted, so proxies can still unsubscribe while the program ends.
  static auto* event = new Event<float>;
  return *event;
}

void CameraZoomProxy::Forward(float zoomDiff) {
  if (cameraZoomVirtual) cameraZoomVirtual->AddZoom(zoomDiff);
}

}  // namespace zevrin::player::input
