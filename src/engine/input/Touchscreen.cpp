/*
 * Turns numbered fingers that go down, move and leave into values for the controls of ten places,
 * and reads those controls back as a list of touches. A place keeps what was last sent, while its
 * controls hold what has arrived by this frame, so the two can differ. The first finger also
 * drives the primary touch until it ends; after that only a finger that newly goes down can become
 * primary, not one already there.
 */
#include "engine/input/Touchscreen.h"

#include <algorithm>

#include "engine/input/Input.h"
#include "engine/input/TapSlip.h"
#include "engine/loop/Clock.h"

namespace engine {
namespace {

// A tap is a touch that is short and stays in its place.
constexpr double kTapSeconds = 0.2;

bool listIsOn = false;

}  // namespace

Touchscreen::Touchscreen(const InputLayout& layout, std::vector<std::string> usages)
    : InputDevice(layout, std::move(usages)) {
  for (std::size_t i = 0; i < fingers_.size(); ++i) {
    const std::string name = "touch" + std::to_string(i);
    fingers_[i].touchId = &Get(name + "/touchId");
    fingers_[i].place = &Get(name + "/position");
    fingers_[i].delta = &Get(name + "/delta");
    fingers_[i].press = &Get(name + "/press");
    fingers_[i].tap = &Get(name + "/tap");
  }
}

std::vector<Touch> Touchscreen::Touches() const {
  std::vector<const Finger*> active;
  for (const auto& finger : fingers_) {
    // A finger released in this frame still counts, or nobody would see its end.
    if (finger.press->IsPressed() || finger.press->WasReleased()) active.push_back(&finger);
  }
  // Places are used again, so their index doesn't tell which finger went down first.
  std::ranges::sort(active, {}, &Finger::order);
  std::vector<Touch> touches;
  for (const Finger* finger : active) {
    // The press is asked first: Begin sends a position too, and the touch would otherwise pass for
    // a moved one.
    const TouchPhase phase = finger->press->WasPressed()    ? TouchPhase::Began
                             : finger->press->WasReleased() ? TouchPhase::Ended
                             : finger->place->HasChanged()  ? TouchPhase::Moved
                                                            : TouchPhase::Stationary;
    touches.push_back({finger->touchId->Read<int>(), phase, finger->place->Read<Vector2>(),
                       finger->delta->Read<Vector2>()});
  }
  return touches;
}

Touchscreen::Finger* Touchscreen::FindFinger(int id) {
  const auto found = std::ranges::find_if(
      fingers_, [id](const Finger& finger) { return finger.isDown && finger.id == id; });
  return found == fingers_.end() ? nullptr : &*found;
}

void Touchscreen::SendPrimary(const Finger& finger, const char* control, const InputValue& value) {
  if (primary_ != &finger) return;
  Send(std::string("primaryTouch/") + control, value);
  if (Find(control)) Send(control, value);  // the screen's own, for those who know one finger only
}

void Touchscreen::Place(Finger& finger, Vector2 position) {
  if (position == finger.position) return;
  const Vector2 delta = position - finger.position;
  finger.position = position;
  Send(*finger.delta, delta);
  Send(*finger.place, position);
  SendPrimary(finger, "delta", delta);
  SendPrimary(finger, "position", position);
}

void Touchscreen::Begin(int id, Vector2 position) {
  // The system doesn't tell of every release.
  if (const Finger* lost = FindFinger(id)) End(id, lost->position);
  // Takes the place that has been free for longest: the last touch there may still be on its way.
  Finger* finger = nullptr;
  // An unused place has order 0 and the first touch gets 1, so unused places are taken before any
  // is used again.
  for (auto& each : fingers_) {
    if (!each.isDown && (!finger || each.order < finger->order)) finger = &each;
  }
  // With ten fingers down, another is dropped; its Move and End then find no finger and do
  // nothing.
  if (!finger) return;
  finger->isDown = true;
  finger->id = id;
  finger->position = finger->start = position;
  finger->since = Clock::UnscaledNow();
  finger->order = ++begun_;
  if (!primary_) primary_ = finger;
  Send(*finger->touchId, id);
  Send(*finger->place, position);
  Send(*finger->press, 1);
  SendPrimary(*finger, "touchId", id);
  SendPrimary(*finger, "position", position);
  SendPrimary(*finger, "press", 1);
}

void Touchscreen::Move(int id, Vector2 position) {
  if (Finger* finger = FindFinger(id)) Place(*finger, position);
}

void Touchscreen::End(int id, Vector2 position) {
  Finger* finger = FindFinger(id);
  if (!finger) return;
  // Sent before the release, so the touch ends at its last place.
  Place(*finger, position);
  finger->isDown = false;
  // Only the distance between start and end counts: a finger that wanders off and returns within
  // 0.2 seconds still taps. Unscaled time keeps this independent of the game's speed.
  const bool isTap = Clock::UnscaledNow() - finger->since <= kTapSeconds &&
                     Length(position - finger->start) <= TapSlip();
  Send(*finger->press, 0);
  SendPrimary(*finger, "press", 0);
  if (isTap) {
    Send(*finger->tap, 1);
    SendPrimary(*finger, "tap", 1);
  }
  // Comes last, because SendPrimary passes on nothing once the finger isn't the primary one.
  if (primary_ == finger) primary_ = nullptr;
}

/// However long a frame takes, a touch begins where the finger came down, and ends later.
bool Touchscreen::MustWait(const InputControl& control, const InputValue& value) const {
  // A release waits while the press is still new in this frame; otherwise both would fall into one
  // frame.
  if (control.Kind() == InputKind::Button) return value == InputValue() && control.WasPressed();
  // Begin sends the position ahead of the press, so its own position passes and only later
  // movement waits.
  return std::ranges::any_of(fingers_, [&](const Finger& finger) {
    const bool isItsPlace = &control == finger.place || &control == finger.delta;
    return isItsPlace && finger.press->WasPressed();
  });
}

bool TouchList::IsOn() {
  return listIsOn;
}
void TouchList::SwitchOn(bool on) {
  listIsOn = on;
}

std::vector<Touch> TouchList::Active() {
  const auto* screen = Input::Current<Touchscreen>();
  return listIsOn && screen ? screen->Touches() : std::vector<Touch>();
}

}  // namespace engine
