/*
 * Answers questions by key code, mouse button, button name or axis name from the devices that
 * Input holds. The public button questions pass a pointer to a method of InputControl to the Ask()
 * overloads, so held, gone down and gone up share one path: names lead to codes, and codes to a
 * mouse button or a key. Directions come from keys first and sticks second. The smoothed axes are
 * the one thing carried from frame to frame: Step() moves them and Axis() only reads them.
 */
#include "engine/input/LegacyInput.h"

#include <algorithm>
#include <map>
#include <stdexcept>
#include <string>

#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touchscreen.h"
#include "engine/loop/Clock.h"
#include "engine/math/Scalar.h"

namespace engine {
namespace {

// Scales mouse movement and scrolling alike: a delta of 20 reads as 2.
constexpr float kMotionShare = 0.1f;
constexpr float kAxisSpeed = 3;  // a second
// A stick pushed less than this reads as 0. Beyond it the value passes unchanged, so the axis
// jumps from 0 to about 0.19 instead of growing from 0.
constexpr float kStickRest = 0.19f;

bool simulatesMouse = true;
float horizontal = 0, vertical = 0;  // smoothed

using Question = bool (InputControl::*)() const;

// Codes in a row that stand for keys in a row.
struct KeyRow {
  // Both ends belong to the row.
  KeyCode first, last;
  Key key;
};
// A row works only while both enums keep its members side by side and in the same order. Alpha0 is
// not in the digit row because Digit0 follows Digit9 in Key.
constexpr KeyRow kRows[] = {
    {KeyCode::A, KeyCode::Z, Key::A},
    {KeyCode::Alpha1, KeyCode::Alpha9, Key::Digit1},
    {KeyCode::Keypad0, KeyCode::Keypad9, Key::Numpad0},
    {KeyCode::F1, KeyCode::F12, Key::F1},
};

const std::map<KeyCode, Key>& OtherKeys() {
  static const std::map<KeyCode, Key> keys{
      {KeyCode::Backspace, Key::Backspace},
      {KeyCode::Tab, Key::Tab},
      {KeyCode::Return, Key::Enter},
      {KeyCode::Pause, Key::Pause},
      {KeyCode::Escape, Key::Escape},
      {KeyCode::Space, Key::Space},
      {KeyCode::Quote, Key::Quote},
      {KeyCode::Comma, Key::Comma},
      {KeyCode::Minus, Key::Minus},
      {KeyCode::Period, Key::Period},
      {KeyCode::Slash, Key::Slash},
      {KeyCode::Alpha0, Key::Digit0},
      {KeyCode::Semicolon, Key::Semicolon},
      {KeyCode::Equals, Key::Equals},
      {KeyCode::LeftBracket, Key::LeftBracket},
      {KeyCode::Backslash, Key::Backslash},
      {KeyCode::RightBracket, Key::RightBracket},
      {KeyCode::BackQuote, Key::Backquote},
      {KeyCode::Delete, Key::Delete},
      {KeyCode::KeypadPeriod, Key::NumpadPeriod},
      {KeyCode::KeypadDivide, Key::NumpadDivide},
      {KeyCode::KeypadMultiply, Key::NumpadMultiply},
      {KeyCode::KeypadMinus, Key::NumpadMinus},
      {KeyCode::KeypadPlus, Key::NumpadPlus},
      {KeyCode::KeypadEnter, Key::NumpadEnter},
      {KeyCode::KeypadEquals, Key::NumpadEquals},
      {KeyCode::UpArrow, Key::UpArrow},
      {KeyCode::DownArrow, Key::DownArrow},
      {KeyCode::RightArrow, Key::RightArrow},
      {KeyCode::LeftArrow, Key::LeftArrow},
      {KeyCode::Insert, Key::Insert},
      {KeyCode::Home, Key::Home},
      {KeyCode::End, Key::End},
      {KeyCode::PageUp, Key::PageUp},
      {KeyCode::PageDown, Key::PageDown},
      {KeyCode::Numlock, Key::NumLock},
      {KeyCode::CapsLock, Key::CapsLock},
      {KeyCode::ScrollLock, Key::ScrollLock},
      {KeyCode::RightShift, Key::RightShift},
      {KeyCode::LeftShift, Key::LeftShift},
      {KeyCode::RightControl, Key::RightCtrl},
      {KeyCode::LeftControl, Key::LeftCtrl},
      {KeyCode::RightAlt, Key::RightAlt},
      {KeyCode::LeftAlt, Key::LeftAlt},
      {KeyCode::RightCommand, Key::RightMeta},
      {KeyCode::LeftCommand, Key::LeftMeta},
      {KeyCode::Print, Key::PrintScreen},
      {KeyCode::Menu, Key::ContextMenu},
  };
  return keys;
}

// Keeps the distance from the start of the row: KeyCode::C lies 2 after KeyCode::A, so it gives
// Key::A + 2, which is Key::C. A code in neither table gives None.
Key KeyOf(KeyCode code) {
  for (const auto& row : kRows) {
    if (code < row.first || code > row.last) continue;
    return static_cast<Key>(static_cast<int>(row.key) + static_cast<int>(code) -
                            static_cast<int>(row.first));
  }
  const auto found = OtherKeys().find(code);
  return found == OtherKeys().end() ? Key::None : found->second;
}

// None when simulation is off as well as when there is no touchscreen, so callers need a single
// check.
const Touchscreen* MouseTouches() {
  return simulatesMouse ? Input::Current<Touchscreen>() : nullptr;
}

bool Ask(int mouseButton, Question question) {
  const auto* mouse = Input::Current<Mouse>();
  // Checked before the cast, so that a number without a button answers no instead of reaching for
  // a control that is not there.
  const bool isButton = mouseButton >= 0 && mouseButton <= static_cast<int>(MouseButton::Forward);
  if (mouse && isButton && (mouse->Button(static_cast<MouseButton>(mouseButton)).*question)()) {
    return true;
  }
  // A touch stands in for the left button alone, and is asked only when the mouse has not already
  // said yes.
  const auto* touches = mouseButton == 0 ? MouseTouches() : nullptr;
  return touches && (touches->Get("press").*question)();
}

bool Ask(KeyCode code, Question question) {
  if (code >= KeyCode::Mouse0 && code <= KeyCode::Mouse4) {
    return Ask(static_cast<int>(code) - static_cast<int>(KeyCode::Mouse0), question);
  }
  const auto* keyboard = Input::Current<Keyboard>();
  const Key key = KeyOf(code);
  // None must be ruled out here because the keyboard has a control for it too, at index 0.
  return keyboard && key != Key::None && (keyboard->GetKey(key).*question)();
}

// Names must match exactly, and an unknown one throws, whereas an unknown key code merely answers
// no. One code is enough for a yes: with Space and Return both held, letting go of Space already
// counts as "Submit" going up. "Fire1" also hears touches, by way of Mouse0.
bool Ask(std::string_view button, Question question) {
  static const std::map<std::string_view, std::vector<KeyCode>> kButtons{
      {"Jump", {KeyCode::Space}},
      {"Fire1", {KeyCode::LeftControl, KeyCode::Mouse0}},
      {"Fire2", {KeyCode::LeftAlt, KeyCode::Mouse1}},
      {"Fire3", {KeyCode::LeftShift, KeyCode::Mouse2}},
      {"Submit", {KeyCode::Return, KeyCode::KeypadEnter, KeyCode::Space}},
      {"Cancel", {KeyCode::Escape}},
  };
  const auto found = kButtons.find(button);
  if (found == kButtons.end()) {
    throw std::invalid_argument("There is no input button " + std::string(button));
  }
  return std::ranges::any_of(found->second, [&](KeyCode code) { return Ask(code, question); });
}

bool AskAll(Question question) {
  for (const char* layout : {Keyboard::kLayout, Mouse::kLayout}) {
    const InputDevice* device = Input::Current(layout);
    const auto answers = [question](const InputControl& control) {
      // Sticks, positions and movements are left out, so moving the mouse is not taken for a
      // button.
      return control.Kind() == InputKind::Button && (control.*question)();
    };
    if (device && std::ranges::any_of(device->Controls(), answers)) return true;
  }
  // Adds the touch that stands in for the left button.
  return Ask(0, question);
}

/// The stick of a device that one walks by; none if it has none.
const char* WalkingStick(const InputDevice& device) {
  // The slash at the end lets Direction() append "x" or "y" to name a part of the stick. Is()
  // follows bases, so an OculusTouchController in the left hand counts as well.
  if (device.Layout().Is("Gamepad")) return "leftStick/";
  if (device.Layout().Is("Joystick")) return "stick/";
  const bool isLeftHand = device.Layout().Is("XRController") && device.HasUsage("LeftHand");
  return isLeftHand ? "primary2DAxis/" : nullptr;
}

// From keys, else from the stick that is pushed most.
float Direction(KeyCode less, KeyCode lessToo, KeyCode more, KeyCode moreToo, const char* axis) {
  const auto isHeld = [](KeyCode code) { return Ask(code, &InputControl::IsPressed); };
  // Two keys for the same way still give 1, and opposite ones cancel to 0, in which case the
  // sticks are asked.
  const int keys = (isHeld(more) || isHeld(moreToo)) - (isHeld(less) || isHeld(lessToo));
  if (keys != 0) return static_cast<float>(keys);
  float pushed = 0;
  for (const InputDevice* device : Input::Devices()) {
    const char* stick = WalkingStick(*device);
    // Get() throws for a missing control, so a device for which WalkingStick() gives a name must
    // have that stick.
    const float value = stick ? device->Get(stick + std::string(axis)).Read<float>() : 0;
    // Compares sizes but keeps the sign: of 0.4 and -0.7 the result is -0.7. Equal pushes leave
    // the first device in charge.
    if (std::abs(value) > std::abs(pushed)) pushed = value;
  }
  return std::abs(pushed) < kStickRest ? 0 : pushed;
}

// Keys pull the axis along; letting go or turning back starts from the middle.
void Pull(float& axis, float target) {
  // The product is negative only when the target lies on the other side. At 0.9 with target -1 and
  // a frame of 1/60 second, the axis drops to 0 and then moves by 3/60 to -0.05. With target 0 it
  // is not reset but glides back at the same speed.
  if (axis * target < 0) axis = 0;
  axis = MoveTowards(axis, target, kAxisSpeed * static_cast<float>(Clock::Delta()));
}

}  // namespace

// This and the questions below differ only in the method they pass on; the type of the first
// argument picks the way through Ask().
bool LegacyInput::IsHeld(KeyCode key) {
  return Ask(key, &InputControl::IsPressed);
}
bool LegacyInput::WentDown(KeyCode key) {
  return Ask(key, &InputControl::WasPressed);
}
bool LegacyInput::WentUp(KeyCode key) {
  return Ask(key, &InputControl::WasReleased);
}
bool LegacyInput::IsHeld(int mouseButton) {
  return Ask(mouseButton, &InputControl::IsPressed);
}
bool LegacyInput::WentDown(int mouseButton) {
  return Ask(mouseButton, &InputControl::WasPressed);
}
bool LegacyInput::WentUp(int mouseButton) {
  return Ask(mouseButton, &InputControl::WasReleased);
}
// Throws std::invalid_argument for a name that Ask() does not list, as the other two questions by
// name do.
bool LegacyInput::IsHeld(std::string_view button) {
  return Ask(button, &InputControl::IsPressed);
}
bool LegacyInput::WentDown(std::string_view button) {
  return Ask(button, &InputControl::WasPressed);
}
bool LegacyInput::WentUp(std::string_view button) {
  return Ask(button, &InputControl::WasReleased);
}

bool LegacyInput::IsAnyHeld() {
  return AskAll(&InputControl::IsPressed);
}
bool LegacyInput::HasAnyGoneDown() {
  return AskAll(&InputControl::WasPressed);
}

// Left and down are negative, right and up positive. The mouse axes are 0 without a mouse and take
// no part in touch simulation. Any other name throws.
float LegacyInput::RawAxis(std::string_view name) {
  if (name == "Horizontal") {
    return Direction(KeyCode::LeftArrow, KeyCode::A, KeyCode::RightArrow, KeyCode::D, "x");
  }
  if (name == "Vertical") {
    return Direction(KeyCode::DownArrow, KeyCode::S, KeyCode::UpArrow, KeyCode::W, "y");
  }
  const auto* mouse = Input::Current<Mouse>();
  const Vector2 delta = mouse ? mouse->Delta() : Vector2();
  if (name == "Mouse X") return delta.x * kMotionShare;
  if (name == "Mouse Y") return delta.y * kMotionShare;
  if (name == "Mouse ScrollWheel") return MouseScroll().y * kMotionShare;
  throw std::invalid_argument("There is no input axis " + std::string(name));
}

// The two walking axes stay the same between calls of Step(); all other names, unknown ones
// included, are left to RawAxis().
float LegacyInput::Axis(std::string_view name) {
  if (name == "Horizontal") return horizontal;
  if (name == "Vertical") return vertical;
  return RawAxis(name);
}

// Meant for once a frame: every call moves the axes by the full time of the frame, so a second one
// would double their speed.
void LegacyInput::Step() {
  Pull(horizontal, RawAxis("Horizontal"));
  Pull(vertical, RawAxis("Vertical"));
}

// A finger on the screen goes before the mouse; once it is lifted, the mouse's own position counts
// again, or zero without a mouse.
Vector2 LegacyInput::MousePosition() {
  const auto* touches = MouseTouches();
  if (touches && touches->Get("press").IsPressed()) return touches->Get("position").Read<Vector2>();
  const auto* mouse = Input::Current<Mouse>();
  return mouse ? mouse->Position() : Vector2();
}
Vector2 LegacyInput::MouseScroll() {
  const auto* mouse = Input::Current<Mouse>();
  return mouse ? mouse->Scroll() : Vector2();
}

bool LegacyInput::SimulatesMouseWithTouches() {
  return simulatesMouse;
}
// Takes effect with the next question, since MouseTouches() looks at the switch every time.
void LegacyInput::SimulateMouseWithTouches(bool simulate) {
  simulatesMouse = simulate;
}

}  // namespace engine
