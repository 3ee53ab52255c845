/*
 * Turns touches on a panel, or the direction of a handle in the world, into values for a gamepad's
 * stick. On the panel a press takes the stick, drags deflect it, and the finger's leaving, a
 * second press or disabling gives it back. What lies below at the press decides whether drags go
 * to the stick or to a thing in the world, and a touch without a drag becomes a click there. Both
 * kinds of stick share the same limits. The last tap on the world is kept in static fields, common
 * to all panels, to be read in the same frame.
 */
#include "player/touch/OnScreenSticks.h"

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/input/Touchscreen.h"
#include "engine/loop/Clock.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LastPress.h"
#include "engine/ui/Picking.h"
#include "engine/ui/ScreenPoint.h"

namespace zevrin::player::touch {

using namespace engine;

// Between the two ranges the length stays at movementRange, and beyond sprintRange it jumps to
// sprintRange. With 50 and 100, a pull of 70 gives 50 and one of 120 gives 100.
Vector2 StickControl::Limited(Vector2 deflection) const {
  return ClampLength(deflection, IsSprint(deflection) ? sprintRange : movementRange);
}

// Sprinting gives more than 1 if sprintRange is the greater: 100 over 50 is 2. A movementRange of
// 0 gives no deflection instead of a division by zero.
Vector2 StickControl::ValueOf(Vector2 deflection) const {
  return movementRange > 0 ? Limited(deflection) / movementRange : Vector2::zero;
}

RectTransform& OnScreenStickPanel::Panel() const {
  return dynamic_cast<RectTransform&>(GetTransform());
}

/// Afterwards a point of the panel is the anchored position of what is to be there.
void OnScreenStickPanel::WhenCreated() {
  // With the pivot and the anchors in the same corner, PlaceOf's local points can be used as
  // anchored positions without conversion.
  Panel().SetPivot(Vector2::zero);
  for (const auto& graphic : {stickBackgroundGraphics, stickGraphics}) {
    if (!graphic) continue;
    const Vector3 place = graphic->Position();
    graphic->SetParent(&Panel());
    graphic->SetAnchorMin(Vector2::zero);
    graphic->SetAnchorMax(Vector2::zero);
    // The new parent and anchors would shift the picture, so its place in the world is put back
    // last.
    graphic->SetPosition(place);
  }
}

void OnScreenStickPanel::WhenStarted() {
  // Read only after WhenCreated has changed the anchors, as the position is counted from them.
  if (stickBackgroundGraphics) restingPlace_ = stickBackgroundGraphics->AnchoredPosition();
}

void OnScreenStickPanel::EachFrameLate() {
  // Settled before a press comes, so one that takes the focus from an input field still finds the
  // flag false. While the stick is held the flag can only fall: a second finger clears it for the
  // rest of the touch.
  if (!holder_) meansPicture_ = !InputField::Focused();
  const auto* screen = Input::Current<Touchscreen>();
  const std::size_t fingers = screen ? screen->Touches().size() : 0;
  meansPicture_ &= fingers == (holder_ ? 1 : 0);
}

/// It won't hear of the finger's leaving.
void OnScreenStickPanel::WhenDisabled() {
  StickControl::WhenDisabled();
  if (!std::exchange(holder_, std::nullopt)) return;
  // OnBeginDrag goes out with the first move, so without one there is nothing to end. No event is
  // at hand here, hence the last one passed on.
  if (const auto dragged = std::exchange(dragged_, nullptr); dragged && hasMoved_) {
    Tell(*dragged, &DragHandler::OnEndDrag, lastDrag_);
  }
  if (stickBackgroundGraphics && stickGraphics) MoveStickTo(restingPlace_);
  Sprint(false, {});
}

void OnScreenStickPanel::OnPointerDown(const PointerEvent& event) {
  LogInfo("[OnScreenStickPanel] Pointer Down", this);
  // A second press frees the stick but doesn't take it, so the moves of both fingers are ignored
  // until another press.
  if (holder_) return LetGo(event);
  holder_ = event.pointer;
  hasMoved_ = false;
  touchedAt_ = PlaceOf(event);
  const PointerEvent below = Below(event);
  touched_ = BelowAll(event).target;
  meansPicture_ &= !LastPress::IsHasty();
  pressCamera_ = below.camera;
  // Only what is seen through a camera can be dragged in place of the stick, which then stays
  // where it rests.
  dragged_ = below.camera ? FindHandler<DragHandler>(below.target) : nullptr;
  if (!dragged_) MoveStickTo(touchedAt_);
}

void OnScreenStickPanel::OnDrag(const PointerEvent& event) {
  if (holder_ != event.pointer) return;
  const bool hadMoved = std::exchange(hasMoved_, true);
  // The first move tells of the beginning and then, with the same event, of the drag itself.
  if (dragged_ && !hadMoved) PassOnDrag(&DragHandler::OnBeginDrag, event);
  if (dragged_) return PassOnDrag(&DragHandler::OnDrag, event);
  const Vector2 deflection = PlaceOf(event) - touchedAt_;
  Sprint(IsSprint(deflection), event);
  stickGraphics->SetAnchoredPosition(touchedAt_ + Limited(deflection));
  SendValue(ValueOf(deflection));
}

void OnScreenStickPanel::OnPointerUp(const PointerEvent& event) {
  LogInfo("[OnScreenStickPanel] Pointer Up", this);
  if (holder_ != event.pointer) return;
  LetGo(event);
  // LetGo leaves hasMoved_ as it is, so it still tells a tap from a drag here.
  if (!hasMoved_) PassOnClick(event);
}

void OnScreenStickPanel::LetGo(const PointerEvent& event) {
  holder_.reset();
  // Must come before dragged_ is cleared, since PassOnDrag tells that object.
  if (dragged_ && hasMoved_) PassOnDrag(&DragHandler::OnEndDrag, event);
  dragged_ = nullptr;
  Sprint(false, event);
  MoveStickTo(restingPlace_);
  SendValue(Vector2::zero);
}

/// The same at what lies below the panel; without a target if nothing does.
PointerEvent OnScreenStickPanel::Below(PointerEvent event) const {
  auto* panel = Owner().Get<Graphic>();
  std::optional<Picked> below;
  if (panel && panel->takesPointer) {
    // The panel would otherwise be picked itself, as it lies on top. It takes the pointer again at
    // once.
    panel->takesPointer = false;
    below = Pick(event.position);
    panel->takesPointer = true;
  }
  const Picked picked = below.value_or(Picked());
  event.target = picked.object;
  event.isOnCanvas = picked.isOnCanvas;
  event.place = picked.place;
  event.camera = picked.camera;
  return event;
}

/// The panels of several sticks may lie over each other.
PointerEvent OnScreenStickPanel::BelowAll(const PointerEvent& event) const {
  const PointerEvent below = Below(event);
  const auto* next = below.target ? below.target->Get<OnScreenStickPanel>() : nullptr;
  if (!next) return below;
  // Below finds a target only if there is a Graphic here, so the pointer isn't null. The panel
  // stays hidden during the recursion, so the next one can't find it again and the search ends.
  auto& panel = *Owner().Get<Graphic>();
  panel.takesPointer = false;
  const PointerEvent found = next->BelowAll(event);
  panel.takesPointer = true;
  return found;
}

void OnScreenStickPanel::PassOnDrag(void (DragHandler::*step)(const PointerEvent&),
                                    const PointerEvent& event) {
  PointerEvent drag = Below(event);
  drag.pressCamera = pressCamera_;
  drag.dragged = dragged_;
  // Kept for WhenDisabled, which has to end the drag without an event.
  lastDrag_ = drag;
  Tell(*dragged_, step, drag);
}

void OnScreenStickPanel::PassOnClick(const PointerEvent& event) {
  const PointerEvent click = Below(event), tap = BelowAll(event);
  // The tap must end on what it began on; nothing at both ends counts as the same.
  if (!tap.isOnCanvas && tap.target == touched_ && meansPicture_) {
    tap_ = tap;
    tapFrame_ = Clock::Frame();
    // Noted before the click is told, as its taker may remove the target.
    isTapTaken_ = FindHandler<ClickHandler>(tap.target);
  }
  if (auto* taker = FindHandler<ClickHandler>(click.target)) {
    Tell(*taker, &ClickHandler::OnPointerClick, click);
  }
}

const PointerEvent* OnScreenStickPanel::TapOnPicture() {
  return tapFrame_ == Clock::Frame() ? &tap_ : nullptr;
}

Vector2 OnScreenStickPanel::PlaceOf(const PointerEvent& event) const {
  // A point that can't be placed on the panel counts as touchedAt_, which is no deflection during
  // a drag.
  return ToLocalPoint(Panel(), event.position, event.pressCamera.Get()).value_or(touchedAt_);
}

void OnScreenStickPanel::MoveStickTo(Vector2 place) {
  stickBackgroundGraphics->SetAnchoredPosition(place);
  stickGraphics->SetAnchoredPosition(place);
}

void OnScreenStickPanel::Sprint(bool sprints, const PointerEvent& event) {
  // Called with each drag of the stick, so the button and the event hear the state repeatedly, not
  // just its changes.
  if (sprintButton) sprints ? sprintButton->OnPointerDown(event) : sprintButton->OnPointerUp(event);
  onSprintRangeMovement.Raise(sprints);
}

void SpatialController::WhenCreated() {
  defaultParent_ = GetTransform().Parent();
  defaultPosition_ = GetTransform().LocalPosition();
  defaultRotation_ = GetTransform().LocalRotation();
}

void SpatialController::ChangeParent() {
  LogInfo("[SpatialController] ChangeParent", this);
  if (const Transform* parent = GetTransform().Parent()) GetTransform().SetParent(parent->Parent());
}

void SpatialController::ResetParent() {
  LogInfo("[SpatialController] ResetParent", this);
  // The parent comes first, since the kept position and rotation are relative to it.
  GetTransform().SetParent(defaultParent_.Get());
  GetTransform().SetLocalPosition(defaultPosition_);
  GetTransform().SetLocalRotation(defaultRotation_);
}

void SpatialController::EachFrame() {
  const Transform& own = GetTransform();
  // The direction has length 1 and loses its height, so the deflection shrinks as the handle rises
  // above or sinks below the stick's level: 1 when level, 0 when straight above. Distance doesn't
  // matter.
  const Vector3 way = Normalized(own.ToLocalVector(handleTransform->Position() - own.Position()));
  const Vector2 deflection{way.x, way.z};
  const bool isMoving = Length(deflection) > 0.01f;
  if (arrowTransform) PointArrow({way.x, 0, way.z}, isMoving);
  // Raised only on a change, unlike the sprint event and the value, which go out each frame.
  if (std::exchange(isDragging_, isMoving) != isMoving) onMovement.Raise(isMoving);
  onSprintRangeMovement.Raise(IsSprint(deflection));
  SendValue(ValueOf(deflection));
  if (debugText) debugText->text = ToText(ValueOf(deflection));
}

void SpatialController::PointArrow(const Vector3& way, bool isMoving) {
  if (!isMoving) return arrowTransform->SetLocalRotation(Quaternion::identity);
  // Covers a share of the remaining turn each frame, about a sixth at 60 frames a second, so the
  // arrow eases towards its direction.
  const float share = 10 * static_cast<float>(Clock::Delta());
  arrowTransform->SetLocalRotation(
      Lerp(arrowTransform->LocalRotation(), Quaternion::LookRotation(way), share));
}

}  // namespace zevrin::player::touch
