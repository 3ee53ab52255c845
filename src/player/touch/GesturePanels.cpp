/*
 * Turns fingers on a panel into drags, pinches, turns and readable text, all told through events.
 * The swipe panel keeps each finger's place by pointer: the first finger moves an offset from the
 * panel's centre, and two or more also pinch and rotate. Pointer events only note what happened,
 * while EachFrame() refreshes the places and then tells of pinches, markers and gliding. The two
 * other panels are simpler: one reports its fingers as text, the other turns an object.
 */
#include "player/touch/GesturePanels.h"

#include "engine/loop/Clock.h"
#include "engine/platform/Screen.h"
#include "engine/text/Format.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScreenPoint.h"

namespace zevrin::player::touch {

using namespace engine;

namespace {

// A panel without any size gives 0 here instead of a division by zero.
float Share(float part, float whole) {
  return whole > 0 ? part / whole : 0;
}

/// Through which an object on a canvas is seen; none on an overlay.
const Camera* CameraOf(const SceneObject& object) {
  const auto* canvas = object.GetUpwards<Canvas>();
  if (!canvas || canvas->IsOverlay()) return nullptr;
  return canvas->camera ? canvas->camera.Get() : Camera::Main();
}

}  // namespace

RectTransform& SwipePanelBehaviour::Panel() const {
  // Throws std::bad_cast if the object has a plain transform, so the component belongs on a UI
  // element.
  return dynamic_cast<RectTransform&>(GetTransform());
}

Vector2 SwipePanelBehaviour::GetCenterOfTheRectInCanvasSpace() const {
  const Vector2 center = Panel().LocalRect().Center();
  if (const Camera* camera = CameraOf(Owner())) {
    return ToScreenPoint(Panel().ToWorldPoint({center.x, center.y, 0}), camera);
  }
  const Vector3 place = Panel().Position(), scale = Panel().Scale();
  return Vector2{Share(place.x, scale.x), Share(place.y, scale.y)} + center;
}

void SwipePanelBehaviour::OnPointerDown(const PointerEvent& event) {
  // A pointer that is already down is ignored, so it can't restart a pinch.
  if (!fingers_.emplace(event.pointer, event.position).second) return;
  if (pointersCount() == 1) firstPointer_ = event.pointer;
  if (pointersCount() == 2) BeginPinch();
  if (!pointerPrefab) return;
  auto& marker = markers_[event.pointer];
  // Markers are only hidden when a finger leaves, so a new copy is made just for a pointer that
  // never had one or whose marker was destroyed.
  if (!marker) marker = &Copy(pointerPrefab->Owner(), &Panel());
  marker->SetActive(true);
}

void SwipePanelBehaviour::Lift(int pointer) {
  // Lifting a finger twice does nothing the second time.
  if (fingers_.erase(pointer) == 0) return;
  if (const auto found = markers_.find(pointer); found != markers_.end() && found->second)
    found->second->SetActive(false);
  // The pair may be a different one now. Measured against the old pair's line, the next frame
  // would tell of a pinch and a turn that nobody made.
  if (pointersCount() >= 2) BeginPinch();  // another pair goes on
}

/// It won't hear of the fingers leaving.
void SwipePanelBehaviour::WhenDisabled() {
  while (!fingers_.empty()) Lift(fingers_.begin()->first);
}

void SwipePanelBehaviour::OnDrag(const PointerEvent& event) {
  if (fingers_.contains(event.pointer)) fingers_[event.pointer] = event.position;
  if (event.pointer != firstPointer_) return;
  center_ = GetCenterOfTheRectInCanvasSpace();
  OnCenterDiscovered.Raise(center_);
  if (useDragDelta) inertia_ = event.delta * sensitivity;
  // With deltas the offset grows by each scaled movement, wherever the finger is. Without them it
  // is the finger's distance from the centre, so the offset jumps to the finger.
  offset_ = useDragDelta ? offset_ + inertia_ : event.position - center_;
  TellOffset();
}

void SwipePanelBehaviour::TellOffset() {
  const Vector2 size = Panel().Size();
  OnDragPosition.Raise(center_ + offset_);
  // The local offset is a share of the panel's size: 50 to the right on a width of 200 gives 0.25.
  OnDragPositionLocal.Raise({Share(offset_.x, size.x), Share(offset_.y, size.y)});
}

void SwipePanelBehaviour::EachFrame() {
  // This comes first, because the pinch and the markers below work with these places.
  for (auto& [pointer, place] : fingers_) {  // small movements are no drags yet
    if (const PointerEvent* now = EventSystem::Find(pointer)) place = now->position;
  }
  OnPointersCount.Raise(pointersCount());
  if (pointersCount() >= 2) Pinch();
  PlaceMarkers();
  Glide();
}

Vector2 SwipePanelBehaviour::Line() const {
  // Needs at least two fingers; the callers check their number.
  return fingers_.begin()->second - std::next(fingers_.begin())->second;
}

void SwipePanelBehaviour::BeginPinch() {
  lastLine_ = Line();
  pinchStartDistance_ = Length(lastLine_);
}

void SwipePanelBehaviour::Pinch() {
  const Vector2 line = Line();
  // The change is measured against the panel's diagonal: on 300 by 400, fingers that go from 100
  // to 150 apart give 50 / 500 = 0.1, before the multiplier.
  const float amount =
      Share(Length(line) - pinchStartDistance_, Length(Panel().Size())) * pinchAmountMultiplier;
  if (std::abs(amount) >= pinchStep) {
    // The start moves only when a pinch is told, so slow spreading adds up until it reaches the
    // step.
    pinchStartDistance_ = Length(line);
    OnPinch.Raise(amount);
  }
  // The turn is told in each frame, against the line of the frame before, so listeners have to add
  // it up.
  OnRotate.Raise(SignedAngle(line, std::exchange(lastLine_, line)));
}

void SwipePanelBehaviour::PlaceMarkers() {
  for (const auto& [pointer, marker] : markers_) {
    if (!marker || !fingers_.contains(pointer)) continue;
    if (const auto place = ToLocalPoint(Panel(), fingers_.at(pointer), CameraOf(Owner()))) {
      marker->GetTransform().SetLocalPosition({place->x, place->y, 0});
    }
  }
}

void SwipePanelBehaviour::Glide() {
  // The inertia fades even while a finger is down, so one that rests before it lifts lets the
  // panel glide less.
  inertia_ = Lerp(inertia_, Vector2::zero, static_cast<float>(Clock::Delta()) * inertialDamping);
  if (fingers_.empty()) {
    offset_ += inertia_;
    TellOffset();
  }
  if (!panelLimited) return;
  const Vector2 half = Panel().Size() / 2;
  // The offset may go half the panel's size to each side, so 100 on a width of 200. This comes
  // after telling, so the bounded value counts from the next time on.
  offset_.x = std::max(-half.x, std::min(half.x, offset_.x));
  offset_.y = std::max(-half.y, std::min(half.y, offset_.y));
}

void TouchPanel::OnPointerDown(const PointerEvent& event) {
  fingers_[event.pointer] = event.position;
  onPointerDownChaned.Raise(static_cast<int>(fingers_.size()));
}

void TouchPanel::OnDrag(const PointerEvent& event) {
  if (fingers_.contains(event.pointer)) fingers_[event.pointer] = event.position;
}

void TouchPanel::OnPointerUp(const PointerEvent& event) {
  fingers_.erase(event.pointer);
  onPointerDownChaned.Raise(static_cast<int>(fingers_.size()));
}

void TouchPanel::EachFrame() {
  std::string text;
  for (const auto& [pointer, place] : fingers_) text += Format("{0} : {1} \n", pointer, place);
  // Raised without fingers too, so that the empty text clears what was shown.
  onPointersInfo.Raise(text);
  if (fingers_.size() < 2) return;
  const Vector2 line = std::next(fingers_.begin())->second - fingers_.begin()->second;
  const float angle = Angle(line, Vector2{0, 1});
  // Angle() has no sign, so the side gives it: a line to the right is 90 degrees from upright, one
  // to the left -90.
  onRotate.Raise(Format("{0:0.000}", line.x < 0 ? -angle : angle));
}

void RotationPanel::OnDrag(const PointerEvent& event) {
  // The place is noted even when there is nothing to rotate, so an object set later doesn't jump
  // by the way gone before.
  const Vector2 way = event.position - std::exchange(previous_, event.position);
  if (!transformToRotate) return;
  // Movements are scaled to a screen of 1920 by 1080, so a swipe across half the screen turns as
  // far on any resolution: 100 pixels on a height of 2160 count as 50.
  const auto turn = Quaternion::Euler(Share(way.y * 1080, Screen::Height()) * sensivity.x,
                                      Share(way.x * 1920, Screen::Width()) * sensivity.y, 0);
  // The turn stands on the right, so it goes about the object's own axes, however it is turned
  // already.
  transformToRotate->SetRotation(transformToRotate->Rotation() * turn);
}

}  // namespace zevrin::player::touch
