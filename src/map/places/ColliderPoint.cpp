/*
 * Finds the point under the mouse or a finger, reports hovering, and opens and closes points.
 * ColliderPointsInput calls PointAction() on a tapped point and remembers it in activePoints_.
 * Dragging or zooming the map, or clicking where no point lies, ends those actions through
 * CloseAllPoints(), after which a point can be opened again.
 */
#include "map/places/ColliderPoint.h"

#include "engine/input/Touchscreen.h"
#include "engine/physics/Physics.h"
#include "map/MapPointer.h"
#include "player/touch/OnScreenSticks.h"

namespace zevrin::map::places {

using player::touch::OnScreenStickPanel;

ColliderPoint* ColliderPoint::UnderPointer(engine::LayerMask layers) {
  const auto* tap = OnScreenStickPanel::TapOnPicture();
  // Here the object stored with the tap counts and no ray is cast, so the layers have to be
  // checked by hand.
  if (tap && OnScreenStickPanel::IsTapTaken()) {  // by that, something else may lie there now
    const auto& met = tap->target;
    return met && layers.Has(met->layer) ? met->Get<ColliderPoint>() : nullptr;
  }
  const auto* camera = engine::Camera::Main();
  if (!camera || (!tap && !MapPointer::IsAnywhere())) return nullptr;
  const auto ray = camera->ScreenRay(tap ? tap->position : MapPointer::Position());
  const auto hit =
      engine::Physics::Raycast(ray.origin, ray.direction, engine::Physics::kEndless, layers);
  return hit ? hit->collider->Owner().Get<ColliderPoint>() : nullptr;
}

void ColliderPoint::PointAction() {
  if (isActionDone_) return;
  // A point without multiple taps stays done until PointActionFinish(); the others raise the event
  // on each call.
  isActionDone_ = !IsMultipleTapAllowed;
  onPointAction.Raise(this);
}

void ColliderPoint::PointActionFinish() {
  isActionDone_ = false;
  onPointActionFinish.Raise(this);
}

void ColliderPoint::OnPointerEnter(const engine::PointerEvent&) {
  // Entering also undoes an earlier UseCurrentTimeout(false).
  pointerEntered_ = isUseCurrentTimeout_ = true;
  onPointerEnterCollider.Raise(this);
}

void ColliderPoint::OnPointerExit(const engine::PointerEvent&) {
  pointerEntered_ = false;
  // Coming back in time keeps the exit quiet: with a timeout of 1, leaving at 0 and entering at
  // 0.5 means that the check at 1 finds the pointer inside.
  CallLater(&ColliderPoint::PointerExitTimeout, timeout);
}

void ColliderPoint::PointerExitTimeout() {
  if (!pointerEntered_ && isUseCurrentTimeout_) onPointerExitCollider.Raise(this);
}

void ColliderPointsInput::WhenEnabled() {
  activePoints_.clear();
  engine::TouchList::SwitchOn();
  if (!zevMapCamera) return;
  zevMapCamera->OnMapDragStarted.Add(this, &ColliderPointsInput::CloseAllPoints);
  zevMapCamera->OnMapZoomChanged.Add(this, &ColliderPointsInput::CloseAllPoints);
  zevMapCamera->OnMapClicked.Add(this, &ColliderPointsInput::OnMapClickedListener);
}

void ColliderPointsInput::WhenDisabled() {
  if (!zevMapCamera) return;
  zevMapCamera->OnMapDragStarted.Remove(this, &ColliderPointsInput::CloseAllPoints);
  zevMapCamera->OnMapZoomChanged.Remove(this, &ColliderPointsInput::CloseAllPoints);
  zevMapCamera->OnMapClicked.Remove(this, &ColliderPointsInput::OnMapClickedListener);
}

void ColliderPointsInput::EachFrame() {
  const bool isPressed = MapPointer::WasPressed() && !MapPointer::IsOverCanvas();
  if (!isPressed && !OnScreenStickPanel::TapOnPicture()) return;
  const engine::Ref point = ColliderPoint::UnderPointer(raycastLayerMask);
  // With a camera, OnMapClicked does this instead.
  if (!point && !zevMapCamera) CloseAllPoints();
  if (!point || point->Owner().tag != tag) return;
  const bool isOpen = std::ranges::count(activePoints_, point) > 0;
  // A point with multiple taps passes even while it is open, and acts again without a second place
  // in the list. Another one passes only while closed, and only if the map's movement may close
  // it.
  if (!point->IsMultipleTapAllowed && (isOpen || !point->IsExitOnMapCameraInteraction)) return;
  if (!isOpen) activePoints_.push_back(point);
  point->PointAction();
}

void ColliderPointsInput::OnMapClickedListener() {
  if (!ColliderPoint::UnderPointer(raycastLayerMask)) CloseAllPoints();
}

void ColliderPointsInput::CloseAllPoints() {
  // Empties the list before any listener runs, so a listener that calls this again finds nothing
  // left to close and can't disturb the loop.
  const auto open = std::exchange(activePoints_, {});
  for (auto point = open.rbegin(); point != open.rend(); ++point) {
    if (*point) (*point)->PointActionFinish();
  }
}

}  // namespace zevrin::map::places
