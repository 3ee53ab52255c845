/*
 * Keeps the table of known device kinds, from which devices get their list of controls and
 * bindings learn whether one kind is based on another. The built-in kinds are put together from
 * the constants and small builder functions below when the table is first asked for; Add() puts
 * more beside them or in their place. A layout names its base by text, not by pointer, so Is()
 * goes back to the table through Find() at each step up. Add(), Find() and Is() share that one
 * table.
 */
#include "engine/input/InputLayout.h"

#include <algorithm>
#include <map>

#include "engine/input/Key.h"

namespace engine {
namespace {

using ControlLayouts = std::vector<ControlLayout>;
using enum InputKind;

// The name of a key in bindings: "leftShift", "w", "1".
std::string ControlName(const char* key) {
  // "Digit1" becomes "1" and "LeftShift" becomes "leftShift": apart from the digits, just the
  // first letter changes.
  std::string name = key;
  if (name.starts_with("Digit")) return name.substr(5);
  name[0] = static_cast<char>(std::tolower(name[0]));
  return name;
}

// The controls stand in the order of Key, None included, because Keyboard::GetKey() takes the
// number of a key as its index in the device's controls. Taking the first kCount names leaves out
// the second names such as AltGr, which are described after the real keys and would otherwise add
// controls twice.
InputLayout KeyboardLayout() {
  ControlLayouts controls;
  for (const auto& [name, value] : EnumNames<Key>().first(static_cast<std::size_t>(Key::kCount))) {
    controls.push_back({ControlName(name)});
  }
  // Indexing by key works here for the same reason: one control was added per key, in order.
  controls[static_cast<std::size_t>(Key::Enter)].usages = {"Submit"};
  controls[static_cast<std::size_t>(Key::Escape)].usages = {"Back", "Cancel"};
  return {"Keyboard", "", std::move(controls)};
}

// Makes 58 controls: three for the screen as a whole and five for each of eleven touches,
// primaryTouch and touch0 to touch9. The slash makes names like "touch3/position", just as the
// parts of a stick are named.
InputLayout TouchscreenLayout() {
  ControlLayouts controls{{"position", Vector2}, {"delta", Vector2, {}, "", true}, {"press"}};
  const auto addTouch = [&](const std::string& touch) {
    controls.push_back({touch + "/touchId", Integer});
    controls.push_back({touch + "/position", Vector2});
    controls.push_back({touch + "/delta", Vector2, {}, "", true});
    controls.push_back({touch + "/press"});
    // A tap is marked as motion like the deltas: it tells of a moment, and is zero again
    // afterwards.
    controls.push_back({touch + "/tap", Button, {}, "", true});
  };
  addTouch("primaryTouch");
  for (int i = 0; i < 10; ++i) addTouch("touch" + std::to_string(i));
  return {"Touchscreen", "", std::move(controls)};
}

InputLayout JoystickLayout() {
  ControlLayouts controls{{"stick", Vector2}, {"hatSwitch", Vector2}, {"trigger"}};
  // Gives button2 to button19, eighteen in all.
  for (int i = 2; i < 20; ++i) controls.push_back({"button" + std::to_string(i)});
  return {"Joystick", "", std::move(controls)};
}

// These lists are filled when the program starts, and AllLayouts() copies them at its first call.
// That call must therefore not come from the start-up of a static object elsewhere, which may run
// before they are filled.
const ControlLayouts kMouse{{"position", Vector2},
                            {"delta", Vector2, {}, "", true},
                            {"scroll", Vector2, {}, "", true},
                            {"leftButton", Button, {}, "press"},
                            {"rightButton"},
                            {"middleButton"},
                            {"backButton"},
                            {"forwardButton"}};

const ControlLayouts kPen{{"position", Vector2},
                          {"delta", Vector2, {}, "", true},
                          {"tip", Button, {}, "press"},
                          {"pressure", Axis}};

// LegacyInput reads "leftStick/x" and "leftStick/y" by name, so renaming that stick breaks walking
// with a gamepad.
const ControlLayouts kGamepad{{"leftStick", Vector2},
                              {"rightStick", Vector2},
                              {"dpad", Vector2},
                              {"buttonSouth", Button, {"Submit"}},
                              {"buttonEast", Button, {"Back", "Cancel"}},
                              {"buttonWest"},
                              {"buttonNorth"},
                              {"leftShoulder"},
                              {"rightShoulder"},
                              {"leftTrigger", Axis},
                              {"rightTrigger", Axis},
                              {"leftStickPress"},
                              {"rightStickPress"},
                              {"start", Button, {"Menu"}},
                              {"select"}};

const ControlLayouts kTracked{{"devicePosition", Vector3},
                              {"deviceRotation", Quaternion},
                              {"isTracked"},
                              {"trackingState", Integer}};

// Position, rotation and tracking are not repeated here: they stand in TrackedDevice, the base
// that AllLayouts() gives this kind. A trigger's travel and its press are two controls, each with
// a value of its own.
const ControlLayouts kXRController{{"primary2DAxis", Vector2, {"Primary2DAxis"}, "thumbstick"},
                                   {"thumbstickClicked", Button, {"Primary2DAxisClick"}},
                                   {"thumbstickTouched", Button, {"Primary2DAxisTouch"}},
                                   {"trigger", Axis, {"Trigger"}},
                                   {"triggerPressed", Button, {"TriggerButton"}},
                                   {"triggerTouched", Button, {"TriggerTouch"}},
                                   {"grip", Axis, {"Grip"}},
                                   {"gripPressed", Button, {"GripButton"}},
                                   {"primaryButton", Button, {"PrimaryButton"}},
                                   {"primaryTouched", Button, {"PrimaryTouch"}},
                                   {"secondaryButton", Button, {"SecondaryButton"}},
                                   {"secondaryTouched", Button, {"SecondaryTouch"}},
                                   {"menu", Button, {"MenuButton"}}};

const ControlLayouts kTouchController{
    {"pointerPosition", Vector3}, {"pointerRotation", Quaternion}, {"start"}};

const ControlLayouts kHand{{"pinchPosition", Vector3}, {"pinchRotation", Quaternion},
                           {"pokePosition", Vector3},  {"pokeRotation", Quaternion},
                           {"gripPosition", Vector3},  {"gripRotation", Quaternion}};

const ControlLayouts kAimHand{
    {"aimFlags", Integer}, {"indexPressed"}, {"pinchStrengthIndex", Axis}};

const ControlLayouts kHeadset{{"centerEyePosition", Vector3}, {"centerEyeRotation", Quaternion}};

const ControlLayouts kEyeGaze{{"pose/position", Vector3},
                              {"pose/rotation", Quaternion},
                              {"pose/isTracked"},
                              {"pose/trackingState", Integer}};

using Layouts = std::map<std::string, InputLayout, std::less<>>;

// The table is made once and never deleted, so it can still be asked while static objects are
// being destroyed. Being a std::map, it leaves its entries in place when others are added, which
// keeps the pointers from Find() valid.
Layouts& AllLayouts() {
  static auto* layouts = [] {
    auto* all = new Layouts;
    for (const auto& layout : std::initializer_list<InputLayout>{
             KeyboardLayout(),
             {"Mouse", "", kMouse},
             {"Pen", "", kPen},
             TouchscreenLayout(),
             {"Gamepad", "", kGamepad},
             JoystickLayout(),
             {"TrackedDevice", "", kTracked},
             {"XRController", "TrackedDevice", kXRController},
             {"OculusTouchController", "XRController", kTouchController},
             {"XRHandDevice", "TrackedDevice", kHand},
             {"MetaAimHand", "TrackedDevice", kAimHand},
             {"XRHMD", "TrackedDevice", kHeadset},
             {"EyeGaze", "", kEyeGaze}}) {
      all->emplace(layout.name, layout);
    }
    return all;
  }();
  return *layouts;
}

}  // namespace

// Folds only the letters A to Z, whatever the locale; other characters must match exactly. Texts
// of different length are never the same.
bool SameName(std::string_view a, std::string_view b) {
  const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c; };
  return std::ranges::equal(a, b, {}, lower, lower);
}

void InputLayout::Add(InputLayout layout) {
  // The name is needed twice, as the key and inside the layout where Is() compares it, so it is
  // copied before the layout is moved away.
  std::string name = layout.name;
  AllLayouts().insert_or_assign(std::move(name), std::move(layout));
}

const InputLayout* InputLayout::Find(std::string_view name) {
  const auto found = AllLayouts().find(name);
  return found == AllLayouts().end() ? nullptr : &found->second;
}

// An OculusTouchController is tried as itself, then as XRController, then as TrackedDevice. The
// walk ends at a base that the table does not hold. Bases must not form a circle, or a name
// outside it would be sought forever.
bool InputLayout::Is(std::string_view other) const {
  for (const InputLayout* at = this; at; at = Find(at->base)) {
    if (SameName(at->name, other)) return true;
  }
  return false;
}

}  // namespace engine
