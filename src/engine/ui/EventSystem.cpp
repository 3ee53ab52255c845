/*
 * Once a frame turns mouse, touches and hand rays into calls to the handlers on the objects they
 * meet, and passes Enter to the selected object. Each mouse button, finger or hand has a Pointer
 * in one shared map; it is moved to what was picked under it, then hovers, presses, drags and
 * releases. The keys are ordered: hands lowest, then the mouse buttons down from kMouse, touches
 * above it. Handlers may destroy objects at any moment, so these are held as Refs and tested
 * before they are told.
 */
#include "engine/ui/EventSystem.h"

#include <algorithm>
#include <map>

#include "engine/input/Cursor.h"
#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/input/TapSlip.h"
#include "engine/input/Touchscreen.h"
#include "engine/loop/Clock.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/PersonsAct.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LastPress.h"
#include "engine/ui/Picking.h"
#include "engine/ui/RayPointer.h"
#include "engine/ui/ScreenBoard.h"

namespace engine {
namespace {

/// So many pixels a press may move and stays a click.
struct Slip {
  float onCanvas;
  float onThing;  // in the world
  float again;    // of a second press, which means the same place
};

Slip SlipOf(int pointer) {
  // Hands have the lowest numbers, so they must be asked for before the mouse, whose test they
  // would pass too.
  if (pointer <= RayPointer::kFirstPointer)
    return {40, 50, 40};  // hands in the air are less steady
  if (pointer <= PointerEvent::kMouse) return {10, 50, 10};
  // A finger with a TapSlip of 8 may move 8 on a canvas and 40 in the world.
  return {TapSlip(), 5 * TapSlip(), 5 * TapSlip()};
}

std::vector<Ref<SceneObject>> WithAllAbove(const Ref<SceneObject>& object) {
  std::vector<Ref<SceneObject>> objects;
  for (Transform* at = object ? &object->GetTransform() : nullptr; at; at = at->Parent()) {
    // The object itself comes first, its root last; without an object the list is empty.
    objects.push_back(&at->Owner());
  }
  return objects;
}

struct Selection {
  Ref<SceneObject> object;
  bool byPress = false;
};

Selection& Chosen() {
  // Never freed, so it still exists for code that runs while the program ends.
  static auto* selection = new Selection;
  return *selection;
}

/// What a drag may move together with the view.
bool StandsInWorld(const Ref<SceneObject>& object) {
  if (!object) return false;
  // Goes up to the root, since one canvas fixed to the screen or a camera is enough to rule it
  // out, even above a board in the world.
  for (const Transform* at = &object->GetTransform(); at; at = at->Parent()) {
    const auto* canvas = at->Owner().Get<Canvas>();
    if (canvas && canvas->renderMode != RenderMode::World) return false;
  }
  return true;
}

LastPress& TheLastPress() {
  static auto* press = new LastPress;
  return *press;
}

/// One mouse button or finger on its way.
class Pointer {
 public:
  PointerEvent event;

  void Move(Vector2 position, const std::optional<Picked>& under) {
    // Must come before the position is overwritten.
    event.delta = position - event.position;
    event.position = position;
    // With nothing under the pointer the target, place and camera are reset, so no old target
    // lingers.
    const Picked picked = under.value_or(Picked());
    event.target = picked.object;
    event.isOnCanvas = picked.isOnCanvas;
    event.place = picked.place;
    event.camera = picked.camera;
  }

  void Hover() {
    const auto now = WithAllAbove(event.target);
    // Objects above the target hover too. Going from a button's label to the button itself tells
    // only the label of an exit; the button was and stays in the list.
    const auto before = std::exchange(hovered_, now);
    for (const auto& object : before) {
      if (object && !std::ranges::count(now, object)) {
        Tell(*object, &HoverHandler::OnPointerExit, event);
      }
    }
    for (const auto& object : now) {
      if (object && !std::ranges::count(before, object)) {
        Tell(*object, &HoverHandler::OnPointerEnter, event);
      }
      if (object && event.delta != Vector2::zero) {
        Tell(*object, &HoverHandler::OnPointerMove, event);
      }
    }
  }

  // Notes where the press began and who would take a click, a press and a drag, which may be
  // different objects, and then selects and tells them.
  void Press() {
    event.pressPosition = event.position;
    event.pressCamera = event.camera;
    isDown_ = true;
    isInWorld_ = StandsInWorld(event.target);
    clickable_ = FindHandler<ClickHandler>(event.target);
    event.pressed = FindHandler<PressHandler>(event.target);
    event.dragged = FindHandler<DragHandler>(event.target);
    if (!TheLastPress().IsFollowedBy(event, LastPress::TakerOf(event.target),
                                     SlipOf(event.pointer).again)) {
      // This press doesn't count as meant for what lies there now: no click, no press and no
      // selection. The pointer is still down and the drag handler stays, so a drag may follow.
      clickable_ = event.pressed = nullptr;
      return;
    }
    const bool isOnPicture = !event.isOnCanvas && !clickable_ && !event.pressed && !event.dragged;
    if (isOnPicture) Cursor::ReturnToSpace();
    const PersonsAct act;
    EventSystem::Select(FindHandler<SelectHandler>(event.target));
    // After Select, which sets this to false.
    Chosen().byPress = true;
    if (event.pressed) Tell(*event.pressed, &PressHandler::OnPointerDown, event);
  }

  void Drag() {
    if (!isDown_) return;
    const float way = Distance(event.position, event.pressPosition);
    const Slip slip = SlipOf(event.pointer);
    // Such a movement may have turned the view, so it is no click any more, even if the same
    // object is still under the pointer.
    if (isInWorld_ && way >= slip.onThing) clickable_ = nullptr;
    // With the mouse on a canvas 9 pixels are no drag and 10 are. Once it has begun, smaller
    // distances count as well.
    if (!event.dragged || (!isDragging_ && way < slip.onCanvas)) return;
    const PersonsAct act(PersonsAct::Kind::Hold);
    if (!std::exchange(isDragging_, true)) BeginDrag();
    // Asked again, because the handler may have destroyed the object when the drag began.
    if (event.dragged && event.delta != Vector2::zero) {
      Tell(*event.dragged, &DragHandler::OnDrag, event);
    }
  }

  bool IsDown() const { return isDown_; }

  void Release() {
    // Without a press this does nothing, so callers may release at any time.
    if (!std::exchange(isDown_, false)) return;
    const PersonsAct act;
    if (event.pressed) Tell(*event.pressed, &PressHandler::OnPointerUp, event);
    // A click needs the same handler at the press and at the release. The first test is needed
    // because two missing handlers would be equal as well.
    if (clickable_ && clickable_ == FindHandler<ClickHandler>(event.target)) {
      Tell(*clickable_, &ClickHandler::OnPointerClick, event);
    }
    if (std::exchange(isDragging_, false)) {
      // The order is fixed: up, click, drop, end of the drag. Whoever takes the drop hears of it
      // while the drag is still going on.
      SceneObject* under = FindHandler<DropHandler>(event.target);
      if (under) Tell(*under, &DropHandler::OnDrop, event);
      if (event.dragged) Tell(*event.dragged, &DragHandler::OnEndDrag, event);
    }
    event.pressed = event.dragged = clickable_ = nullptr;
  }

  void Leave() {
    // The target goes first: Release then ends press and drag without a click or a drop, and Hover
    // tells all that were hovered of the exit.
    event.target = nullptr;
    Release();
    Hover();
  }

 private:
  void BeginDrag() {
    TheLastPress().Forget();
    // As with a button in a list that scrolls: the button is let go and loses its click, and
    // Release won't tell it again. An object that takes both press and drag keeps them, and its
    // click.
    if (event.pressed != event.dragged) {
      if (event.pressed) Tell(*event.pressed, &PressHandler::OnPointerUp, event);
      event.pressed = clickable_ = nullptr;
    }
    Tell(*event.dragged, &DragHandler::OnBeginDrag, event);
  }

  std::vector<Ref<SceneObject>> hovered_;  // the target and all above it
  Ref<SceneObject> clickable_;             // where a release makes a click
  bool isDown_ = false;
  bool isInWorld_ = false;  // what was pressed
  bool isDragging_ = false;
};

struct EventsState {
  std::map<int, Pointer> pointers;
  std::int64_t frame = 0;  // that was dealt with last
};

EventsState& TheEvents() {
  static auto* state = new EventsState;
  return *state;
}

void FollowButton(Pointer& pointer, const InputControl& button) {
  // Both may have happened since the last frame. If the button is down now, the release belongs to
  // an older press and goes first; if it is up, this was a quick click, and the release comes
  // after the press.
  const bool isNewPress = button.WasPressed() && button.IsPressed();
  if (button.WasReleased() && isNewPress) pointer.Release();
  if (button.WasPressed()) pointer.Press();
  pointer.Drag();
  if (button.WasReleased() && !isNewPress) pointer.Release();
}

void Scroll(const PointerEvent& event) {
  SceneObject* scrolled =
      event.scroll == Vector2::zero ? nullptr : FindHandler<ScrollHandler>(event.target);
  if (!scrolled) return;
  TheLastPress().Forget();
  Tell(*scrolled, &ScrollHandler::OnScroll, event);
}

void FollowMouse(float scrollDeltaPerTick) {
  const auto* mouse = Input::Current<Mouse>();
  // A locked mouse turns the view and is nowhere on the screen. Neither is one while that hangs
  // before somebody in a headset.
  const bool isThere = mouse && Cursor::Lock() != CursorLock::Locked && !ScreenBoard::Current();
  // Picked once for all three buttons, since they share a position.
  const auto under = isThere ? Pick(mouse->Position()) : std::nullopt;
  for (const auto button : {MouseButton::Left, MouseButton::Right, MouseButton::Middle}) {
    const int id = PointerEvent::kMouse - static_cast<int>(button);
    Pointer& pointer = TheEvents().pointers[id];
    if (!isThere) {
      // Ends what was pressed or hovered. In later frames there is nothing left to end, so
      // repeating it changes nothing.
      pointer.Leave();
      continue;
    }
    pointer.event.pointer = id;
    pointer.event.button = button;
    pointer.event.scroll = mouse->Scroll() * scrollDeltaPerTick;
    pointer.Move(mouse->Position(), under);
    // One button hovers for the whole mouse, or objects would hear of each entry three times.
    if (button == MouseButton::Left) pointer.Hover();
    FollowButton(pointer, mouse->Button(button));
  }
  const PointerEvent& event = TheEvents().pointers[PointerEvent::kMouse].event;
  if (isThere) Scroll(event);
}

void FollowTouches() {
  const auto* screen = Input::Current<Touchscreen>();
  const auto touches = screen ? screen->Touches() : std::vector<Touch>();
  for (const Touch& touch : touches) {
    Pointer& pointer = TheEvents().pointers[touch.id];
    pointer.event.pointer = touch.id;
    // A new finger has no way behind it: without this its first delta would be the jump from the
    // position stored before.
    if (touch.phase == TouchPhase::Began) pointer.event.position = touch.position;
    pointer.Move(touch.position, Pick(touch.position));
    pointer.Hover();
    if (touch.phase == TouchPhase::Began) pointer.Press();
    pointer.Drag();
    if (touch.phase == TouchPhase::Ended) pointer.Release();
  }
  auto& pointers = TheEvents().pointers;
  for (auto at = pointers.upper_bound(PointerEvent::kMouse); at != pointers.end();) {
    const bool isThere = std::ranges::count(touches, at->first, &Touch::id) > 0;
    // A finger that vanished without ending lets go without a click. One that ended was released
    // above and now only stops hovering.
    if (!isThere) at->second.Leave();
    // Erasing hands back the next entry; the old iterator is no longer valid then.
    at = isThere ? std::next(at) : pointers.erase(at);
  }
}

}  // namespace

/// What hands with a RayPointer do.
class HandsOnScreen {
 public:
  static void Follow(float scrollDeltaPerTick) {
    auto& pointers = TheEvents().pointers;
    for (auto at = pointers.begin(); at != pointers.upper_bound(RayPointer::kFirstPointer);) {
      const bool isThere = std::ranges::any_of(
          RayPointer::All(), [&](const RayPointer* hand) { return hand->Pointer() == at->first; });
      // The hand is gone or switched off, so its press ends without a click.
      if (!isThere) at->second.Leave();
      at = isThere ? std::next(at) : pointers.erase(at);
    }
    // A copy in Refs, because handlers called for one hand may remove another or change the list.
    const std::vector<Ref<RayPointer>> hands(RayPointer::All().begin(), RayPointer::All().end());
    for (const auto& hand : hands) {
      if (hand) Follow(*hand, scrollDeltaPerTick);
    }
  }

 private:
  static void Follow(RayPointer& hand, float scrollDeltaPerTick) {
    Pointer& pointer = TheEvents().pointers[hand.Pointer()];
    pointer.event.pointer = hand.Pointer();
    pointer.event.scroll = hand.Scroll() * scrollDeltaPerTick;
    const Hold memory(&hand);
    const Ray ray = hand.GetRay();
    const bool isPressed = hand.IsPressed();
    // What it met in the last picture: the same trigger may have brought up something else by now.
    if (isPressed && !pointer.IsDown()) pointer.Press();
    const ScreenBoard* board = ScreenBoard::Current();
    pointer.event.onBoard = board ? board->WhereMet(ray) : std::nullopt;
    const auto [position, under] = Find(ray, pointer.event.onBoard);
    // If it points at nothing with a position, the last one stays and the delta is zero.
    pointer.Move(position.value_or(pointer.event.position), under);
    // Cleared in every frame, so that the hand has a target only while it points at a canvas or at
    // something to click.
    hand.target_.reset();
    if (under && (under->isOnCanvas || FindHandler<ClickHandler>(under->object))) {
      // A pick without a camera came from the overlays. Its place is on the screen, so the board
      // has to take it into the world; the board exists, because the overlays were asked only
      // where the ray met it.
      const bool isOnBoard = !under->camera;
      hand.target_ = isOnBoard ? TransformPoint(board->FromScreen(), under->place) : under->place;
    }
    pointer.Hover();
    pointer.Drag();
    // After the move, so a release goes by what is under the ray now, whereas a press went by the
    // picture before.
    if (!isPressed) pointer.Release();
    Scroll(pointer.event);
  }

  /// Where on the screen it points, and what is there.
  static std::pair<std::optional<Vector2>, std::optional<Picked>> Find(
      const Ray& ray, const std::optional<Vector2>& onBoard) {
    // The board goes first; the ray reaches into the world only where no overlay takes it.
    if (const auto picked = onBoard ? PickOverlay(*onBoard) : std::nullopt) {
      return {onBoard, picked};
    }
    Camera* camera = Camera::Main();
    const auto picked = camera ? PickInWorld(ray, *camera) : std::nullopt;
    if (!picked) return {onBoard, std::nullopt};
    // The hit gets a place on the screen as well, so that drags and slips can be measured in
    // pixels as with a mouse.
    const Vector3 seen = camera->WorldToScreen(picked->place);
    return {Vector2{seen.x, seen.y}, picked};
  }
};

SceneObject* EventSystem::Selected() {
  return Chosen().object.Get();
}

bool EventSystem::IsSelectedByPress() {
  return Chosen().byPress;
}

void EventSystem::Select(SceneObject* object) {
  // Whoever types into a field of the program goes on with that, whatever a space selects. If he
  // clicks on something there, that is selected by the program.
  const InputField* typedInto = InputField::Focused();
  if (Foreign::Acts() && typedInto && !Foreign::Is(*typedInto)) return;
  // Even if the object stays the same: once code selects what a press had selected, Enter reaches
  // it.
  Chosen().byPress = false;
  if (Selected() == object) return;
  // Stored before anyone is told, so both handlers already find the new selection.
  const Ref<SceneObject> before = std::exchange(Chosen().object, object);
  if (before) Tell(*before, &SelectHandler::OnDeselect);
  // The handler that was just deselected may have selected something else; then this object isn't
  // told.
  if (object && Selected() == object) Tell(*object, &SelectHandler::OnSelect);
}

bool EventSystem::IsPressing() {
  return TheLastPress().IsRecent();
}

// The event lives in the map: the pointer holds only until its finger or hand is dropped from
// there, so don't keep it.
const PointerEvent* EventSystem::Find(int pointer) {
  const auto found = TheEvents().pointers.find(pointer);
  return found == TheEvents().pointers.end() ? nullptr : &found->second.event;
}

bool EventSystem::IsPointerOver(int pointer) {
  const PointerEvent* event = Find(pointer);
  return event && event->target && event->isOnCanvas;
}

void EventSystem::EachFrame() {
  // With several of these in a scene only the first one in a frame does the work; otherwise each
  // press would be dealt with more than once.
  if (std::exchange(TheEvents().frame, Clock::Frame()) == Clock::Frame()) return;
  TheLastPress().Watch();
  FollowMouse(scrollDeltaPerTick);
  FollowTouches();
  HandsOnScreen::Follow(scrollDeltaPerTick);
  const auto* keyboard = Input::Current<Keyboard>();
  const bool isSubmitted =
      keyboard && (keyboard->WasPressed(Key::Enter) || keyboard->WasPressed(Key::NumpadEnter));
  // What a press selected doesn't get Enter, only what code selected. The selection is read here,
  // after the pointers, whose handlers may have changed it in this frame.
  if (isSubmitted && Selected() && !Chosen().byPress) {
    const PersonsAct act;
    Tell(*Selected(), &SubmitHandler::OnSubmit);
  }
}

}  // namespace engine
