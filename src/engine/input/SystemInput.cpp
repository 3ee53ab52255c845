/*
 * Feeds the engine's input devices from SDL's event queue. Before each input update the reader
 * polls all waiting events, sorts them by type and passes them to the keyboard, mouse, touchscreen
 * or pad they concern, with y turned to point up and window places turned into pixels. The other
 * way round, changes of the cursor and of text input are carried to SDL by callbacks. Keyboard,
 * mouse and clipboard are connected only once SDL's video is up, so the reader can be made before
 * there is a window; what was asked for until then is applied at that moment.
 */
#include "engine/input/SystemInput.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <map>

#include "engine/core/Console.h"
#include "engine/input/Cursor.h"
#include "engine/input/Input.h"
#include "engine/input/InputModifiers.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Mouse.h"
#include "engine/input/TextInput.h"
#include "engine/input/Touchscreen.h"
#include "engine/platform/Application.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Screen.h"

namespace engine {
namespace {

constexpr Uint32 kSubsystems = SDL_INIT_EVENTS | SDL_INIT_JOYSTICK | SDL_INIT_GAMECONTROLLER;

// Scan codes in a row that stand for keys in a row.
struct ScancodeRow {
  // Both ends belong to the row.
  SDL_Scancode first, last;
  Key key;
};
// The Key values must run in the same order as the scan codes. SDL puts 0 after 9, so Digit0 has
// to follow Digit9.
constexpr ScancodeRow kKeyRows[] = {
    {SDL_SCANCODE_A, SDL_SCANCODE_Z, Key::A},
    {SDL_SCANCODE_1, SDL_SCANCODE_0, Key::Digit1},
    {SDL_SCANCODE_F1, SDL_SCANCODE_F12, Key::F1},
    {SDL_SCANCODE_KP_1, SDL_SCANCODE_KP_9, Key::Numpad1},
};
// Codes that fit no row. BACKSLASH and NONUSHASH give the same Key, because ISO keyboards send the
// second for that place.
constexpr std::pair<SDL_Scancode, Key> kOtherKeys[] = {
    {SDL_SCANCODE_KP_0, Key::Numpad0},
    {SDL_SCANCODE_RETURN, Key::Enter},
    {SDL_SCANCODE_ESCAPE, Key::Escape},
    {SDL_SCANCODE_BACKSPACE, Key::Backspace},
    {SDL_SCANCODE_TAB, Key::Tab},
    {SDL_SCANCODE_SPACE, Key::Space},
    {SDL_SCANCODE_MINUS, Key::Minus},
    {SDL_SCANCODE_EQUALS, Key::Equals},
    {SDL_SCANCODE_LEFTBRACKET, Key::LeftBracket},
    {SDL_SCANCODE_RIGHTBRACKET, Key::RightBracket},
    {SDL_SCANCODE_BACKSLASH, Key::Backslash},
    {SDL_SCANCODE_NONUSHASH, Key::Backslash},
    {SDL_SCANCODE_SEMICOLON, Key::Semicolon},
    {SDL_SCANCODE_APOSTROPHE, Key::Quote},
    {SDL_SCANCODE_GRAVE, Key::Backquote},
    {SDL_SCANCODE_COMMA, Key::Comma},
    {SDL_SCANCODE_PERIOD, Key::Period},
    {SDL_SCANCODE_SLASH, Key::Slash},
    {SDL_SCANCODE_CAPSLOCK, Key::CapsLock},
    {SDL_SCANCODE_PRINTSCREEN, Key::PrintScreen},
    {SDL_SCANCODE_SCROLLLOCK, Key::ScrollLock},
    {SDL_SCANCODE_PAUSE, Key::Pause},
    {SDL_SCANCODE_INSERT, Key::Insert},
    {SDL_SCANCODE_HOME, Key::Home},
    {SDL_SCANCODE_PAGEUP, Key::PageUp},
    {SDL_SCANCODE_DELETE, Key::Delete},
    {SDL_SCANCODE_END, Key::End},
    {SDL_SCANCODE_PAGEDOWN, Key::PageDown},
    {SDL_SCANCODE_RIGHT, Key::RightArrow},
    {SDL_SCANCODE_LEFT, Key::LeftArrow},
    {SDL_SCANCODE_DOWN, Key::DownArrow},
    {SDL_SCANCODE_UP, Key::UpArrow},
    {SDL_SCANCODE_NUMLOCKCLEAR, Key::NumLock},
    {SDL_SCANCODE_KP_DIVIDE, Key::NumpadDivide},
    {SDL_SCANCODE_KP_MULTIPLY, Key::NumpadMultiply},
    {SDL_SCANCODE_KP_MINUS, Key::NumpadMinus},
    {SDL_SCANCODE_KP_PLUS, Key::NumpadPlus},
    {SDL_SCANCODE_KP_ENTER, Key::NumpadEnter},
    {SDL_SCANCODE_KP_PERIOD, Key::NumpadPeriod},
    {SDL_SCANCODE_KP_EQUALS, Key::NumpadEquals},
    {SDL_SCANCODE_APPLICATION, Key::ContextMenu},
    {SDL_SCANCODE_LCTRL, Key::LeftCtrl},
    {SDL_SCANCODE_LSHIFT, Key::LeftShift},
    {SDL_SCANCODE_LALT, Key::LeftAlt},
    {SDL_SCANCODE_LGUI, Key::LeftMeta},
    {SDL_SCANCODE_RCTRL, Key::RightCtrl},
    {SDL_SCANCODE_RSHIFT, Key::RightShift},
    {SDL_SCANCODE_RALT, Key::RightAlt},
    {SDL_SCANCODE_RGUI, Key::RightMeta},
};

// A key is a place on the keyboard here, whatever letter is printed on it. None if the code is in
// neither table.
Key KeyOfScancode(SDL_Scancode code) {
  for (const auto& row : kKeyRows) {
    if (code < row.first || code > row.last) continue;
    // SDL_SCANCODE_C is two after the first of its row, so it gives Key::A + 2, which is Key::C.
    return static_cast<Key>(static_cast<int>(row.key) + code - row.first);
  }
  const auto found = std::ranges::find(kOtherKeys, code, &std::pair<SDL_Scancode, Key>::first);
  return found == std::end(kOtherKeys) ? Key::None : found->second;
}

// Where a keyboard has other letters than Latin ones, people know its keys by those all the same.
std::map<Key, Key> ReadLabels() {
  std::map<Key, Key> labels;
  // This range holds the punctuation as well as the letters, because some layouts have letters
  // there: on a French keyboard the place of Key::Semicolon is labelled M, and that of Key::Q is
  // labelled A.
  for (int place = SDL_SCANCODE_A; place <= SDL_SCANCODE_SLASH; ++place) {
    const SDL_Keycode letter = SDL_GetKeyFromScancode(static_cast<SDL_Scancode>(place));
    // A place without a Latin letter gets no entry, so a Cyrillic layout leaves the map empty.
    if (letter < SDLK_a || letter > SDLK_z) continue;
    labels[KeyOfScancode(static_cast<SDL_Scancode>(place))] =
        static_cast<Key>(static_cast<int>(Key::A) + letter - SDLK_a);
  }
  return labels;
}

// By SDL_GameControllerButton.
constexpr const char* kGamepadButtons[] = {
    "buttonSouth",   "buttonEast", "buttonWest",     "buttonNorth",     "select",
    nullptr,         "start",      "leftStickPress", "rightStickPress", "leftShoulder",
    "rightShoulder", "dpad/up",    "dpad/down",      "dpad/left",       "dpad/right"};

// The axis runs from -32768 to 32767. Divided by 32767 the lowest value would fall just below -1,
// hence the limit.
float Share(Sint16 axis) {
  return std::max(static_cast<float>(axis) / SDL_JOYSTICK_AXIS_MAX, -1.0f);
}

std::string FromClipboard() {
  char* text = SDL_GetClipboardText();
  std::string copy = text ? text : "";
  // SDL hands over the text as its own allocation, so it is copied first and then given back with
  // SDL_free, which takes null too.
  SDL_free(text);
  return copy;
}

// The library lets a locked pointer wander unseen.
void LockCursor(bool isLocked) {
  static SDL_Point place;
  // Without this, locking twice would overwrite the remembered place with wherever the hidden
  // pointer is by then.
  if (isLocked == (SDL_GetRelativeMouseMode() == SDL_TRUE)) return;
  if (isLocked) SDL_GetMouseState(&place.x, &place.y);
  SDL_SetRelativeMouseMode(isLocked ? SDL_TRUE : SDL_FALSE);
  // Puts the pointer back where it was when the lock began.
  if (!isLocked) SDL_WarpMouseInWindow(nullptr, place.x, place.y);
}

void ApplyCursor() {
  // Before there is video this does nothing; ConnectWindow calls it again.
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
  LockCursor(Cursor::Lock() == CursorLock::Locked);
  SDL_ShowCursor(Cursor::IsVisible() ? SDL_ENABLE : SDL_DISABLE);
  if (SDL_Window* window = SDL_GetMouseFocus()) {
    SDL_SetWindowMouseGrab(window, Cursor::Lock() == CursorLock::Confined ? SDL_TRUE : SDL_FALSE);
  }
}

// Tells SDL where the text field is, so that the system can put its keyboard or list of candidates
// beside it. TextInput counts pixels from the lower left corner, SDL window units from the upper
// left one.
void PlaceTextInput() {
  if (!SDL_WasInit(SDL_INIT_VIDEO) || !TextInput::Place()) return;
  SDL_Window* window = SDL_GetKeyboardFocus();
  int width = Screen::Width(), height = Screen::Height();
  if (window) SDL_GetWindowSize(window, &width, &height);
  // Window units for each pixel. With a screen 2560 pixels wide and a window of 1280 units it is
  // 0.5, so a field whose upper edge is 40 pixels below the top gets y = 20.
  const float unit = static_cast<float>(width) / static_cast<float>(Screen::Width());
  const Rect& place = *TextInput::Place();
  const float top = static_cast<float>(Screen::Height()) - place.Max().y;
  const SDL_Rect area{static_cast<int>(place.x * unit), static_cast<int>(top * unit),
                      static_cast<int>(place.width * unit), static_cast<int>(place.height * unit)};
  SDL_SetTextInputRect(&area);
}

/// The library itself begins with it only where no keyboard can be shown on the screen.
void ApplyTextInput() {
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
  if (!TextInput::Place()) return SDL_StopTextInput();
  // The place goes first, so that SDL knows it when the keyboard comes up.
  PlaceTextInput();
  SDL_StartTextInput();
}

}  // namespace

// Holds everything that must be undone at the end: callbacks, devices, open pads and SDL's
// subsystems. The update callback captures `this`, so a reader has to stay at its address until
// the destructor has removed it.
class SystemInput::Reader {
 public:
  Reader() {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // Application has its own
    // Without these two hints SDL would report one finger both as a touch and as a mouse, and a
    // mouse also as a finger. They are set before the subsystems start.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    if (SDL_InitSubSystem(kSubsystems) != 0) {
      // A failure isn't fatal: the callbacks are still added, and ReadAll polls nothing while
      // events aren't running.
      LogWarning("There are no gamepads: " + std::string(SDL_GetError()));
    }
    update_ = Input::BeforeUpdate().Add([this] { ReadAll(); });
    cursor_ = Cursor::Changed().Add(ApplyCursor);
    textInput_ = TextInput::Changed().Add(ApplyTextInput);
    textPlace_ = TextInput::Moved().Add(PlaceTextInput);
  }

  ~Reader() {
    Input::BeforeUpdate().Remove(update_);
    Cursor::Changed().Remove(cursor_);
    TextInput::Changed().Remove(textInput_);
    TextInput::Moved().Remove(textPlace_);
    // A mouse means that ConnectWindow has run and connected the clipboard.
    if (mouse_) Clipboard::Connect(nullptr, nullptr);
    for (const auto& device :
         {Ref<InputDevice>(keyboard_), Ref<InputDevice>(mouse_), Ref<InputDevice>(touchscreen_)}) {
      if (device) Input::Remove(*device);
    }
    while (!pads_.empty()) Unplug(pads_.begin()->first);
    // SDL counts the users of a subsystem, so this gives back only what the constructor took.
    SDL_QuitSubSystem(kSubsystems);
  }

 private:
  // A gamepad has its buttons in known places; of a joystick only their numbers are known.
  struct Pad {
    // Exactly one of the two handles is set in a pad that Plug has stored, and it tells which
    // events the pad listens to.
    Ref<InputDevice> device;
    SDL_GameController* gamepad = nullptr;
    SDL_Joystick* joystick = nullptr;
  };

  void ReadAll() {
    // The mouse doubles as the mark that the window is connected, so this happens in the first
    // update after video has started.
    if (!mouse_ && SDL_WasInit(SDL_INIT_VIDEO)) ConnectWindow();
    if (!SDL_WasInit(SDL_INIT_EVENTS)) return;
    for (SDL_Event event; SDL_PollEvent(&event);) Read(event);
    // The library stops it when somebody puts the phone's keyboard away.
    if (mouse_ && TextInput::IsKeyboardWanted() && !SDL_IsTextInputActive()) {
      TextInput::PutKeyboardAway();
    }
  }

  void ConnectWindow() {
    keyboard_ = &Input::Add<Keyboard>();
    keyboard_->SetLabels(ReadLabels());
    mouse_ = &Input::Add<Mouse>();
    // The pointer's first place would otherwise count as a motion from the origin.
    mouse_->Leave();
    // Some systems name no touch device until it is touched; ReadFinger adds the touchscreen then.
    if (SDL_GetNumTouchDevices() > 0) touchscreen_ = &Input::Add<Touchscreen>();
    Clipboard::Connect(FromClipboard,
                       [](const std::string& text) { SDL_SetClipboardText(text.c_str()); });
    // Both did nothing while there was no video, so the present state is applied now.
    ApplyCursor();
    ApplyTextInput();
  }

  void Read(const SDL_Event& event) {
    switch (event.type) {
      case SDL_QUIT:
        return Application::Quit();
      case SDL_WINDOWEVENT:
        return ReadWindow(event.window);
      case SDL_KEYDOWN:
      case SDL_KEYUP:
      case SDL_TEXTINPUT:
        // Events that come before the window is connected are dropped.
        if (keyboard_) ReadKeyboard(event);
        return;
      case SDL_KEYMAPCHANGED:
        if (keyboard_) keyboard_->SetLabels(ReadLabels());
        return;
      case SDL_MOUSEMOTION:
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
      case SDL_MOUSEWHEEL:
        if (mouse_) ReadMouse(event);
        return;
      case SDL_FINGERDOWN:
      case SDL_FINGERUP:
      case SDL_FINGERMOTION:
        return ReadFinger(event.tfinger);
      default:
        ReadPad(event);
    }
  }

  void ReadWindow(const SDL_WindowEvent& event) {
    switch (event.event) {
      case SDL_WINDOWEVENT_FOCUS_GAINED:
        return Application::SetFocus(true);
      case SDL_WINDOWEVENT_FOCUS_LOST:
        // The fingers end before the application hears that it has lost the focus.
        LoseFingers();
        return Application::SetFocus(false);
      case SDL_WINDOWEVENT_MINIMIZED:
        return Application::Paused().Raise(true);
      case SDL_WINDOWEVENT_RESTORED:
        return Application::Paused().Raise(false);
      case SDL_WINDOWEVENT_LEAVE:
        if (mouse_) mouse_->Leave();
        return;
      // SDL sends this for each change of size, by the person or by the program. The size is asked
      // for in pixels, because on dense screens the window's own unit is larger.
      case SDL_WINDOWEVENT_SIZE_CHANGED:
        SDL_Window* window = SDL_GetWindowFromID(event.windowID);
        if (!window) return;
        int width, height;
        SDL_GetWindowSizeInPixels(window, &width, &height);
        // The bit is part of SDL_WINDOW_FULLSCREEN_DESKTOP too, so both kinds of full screen
        // count.
        Screen::Set(width, height, SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN);
    }
  }

  void ReadKeyboard(const SDL_Event& event) {
    if (event.type == SDL_TEXTINPUT) {
      // SDL sends the text after the key event that caused it, so the flag left by that event
      // decides whether the text counts.
      if (!isHeldOn_) keyboard_->Type(event.text.text);
      return;
    }
    const Key key = KeyOfScancode(event.key.keysym.scancode);
    // Set anew by each key event. Only a repeat can set it, so a fresh press or a release clears
    // it and text flows again.
    isHeldOn_ = event.key.repeat && keyboard_->IsHeldOn(key);
    // A key without a Key isn't pressed, but text it produces comes as an event of its own and can
    // still be typed.
    if (key == Key::None || isHeldOn_) return;
    if (event.type == SDL_KEYUP) return keyboard_->Release(key);
    if (event.key.repeat) return keyboard_->Repeat(key);
    keyboard_->Press(key);
  }

  void ReadMouse(const SDL_Event& event) {
    if (event.type == SDL_MOUSEMOTION) {
      const auto& motion = event.motion;
      // A locked pointer has motion but no meaningful place, so only the delta is sent. SDL counts
      // y downwards, hence the minus.
      if (SDL_GetRelativeMouseMode()) {
        return mouse_->MoveBy(
            Vector2{static_cast<float>(motion.xrel), -static_cast<float>(motion.yrel)});
      }
      return mouse_->MoveTo(InPixels(motion.windowID, motion.x, motion.y));
    }
    if (event.type == SDL_MOUSEWHEEL) {
      // The precise values keep parts of a notch, as touchpads and smooth wheels send them.
      return mouse_->Turn(Vector2{event.wheel.preciseX, event.wheel.preciseY});
    }
    static const std::map<int, MouseButton> kButtons{{SDL_BUTTON_LEFT, MouseButton::Left},
                                                     {SDL_BUTTON_RIGHT, MouseButton::Right},
                                                     {SDL_BUTTON_MIDDLE, MouseButton::Middle},
                                                     {SDL_BUTTON_X1, MouseButton::Back},
                                                     {SDL_BUTTON_X2, MouseButton::Forward}};
    const auto button = kButtons.find(event.button.button);
    // Further buttons of the mouse have no control and are ignored.
    if (button == kButtons.end()) return;
    if (event.type == SDL_MOUSEBUTTONDOWN) {
      mouse_->Press(button->second);
    } else {
      mouse_->Release(button->second);
    }
  }

  // From the window's own unit, counted from its upper left corner.
  static Vector2 InPixels(Uint32 windowId, int x, int y) {
    // If the window is gone, the screen's size stands in and the place is taken as pixels.
    int width = Screen::Width(), height = Screen::Height();
    if (SDL_Window* window = SDL_GetWindowFromID(windowId))
      SDL_GetWindowSize(window, &width, &height);
    // With a window of 1280 by 720 units on 2560 by 1440 pixels, (100, 0) becomes (200, 1438). The
    // -1 makes the lowest row, 719, come out as 0.
    return {static_cast<float>(x * Screen::Width()) / static_cast<float>(width),
            static_cast<float>((height - 1 - y) * Screen::Height()) / static_cast<float>(height)};
  }

  void ReadFinger(const SDL_TouchFingerEvent& event) {
    if (!touchscreen_) touchscreen_ = &Input::Add<Touchscreen>();
    const int finger = static_cast<int>(event.fingerId);
    // SDL gives places as shares of the window from its upper left corner. On 1000 by 500 pixels,
    // (0.25, 0.2) becomes (250, 400).
    const Vector2 position{event.x * static_cast<float>(Screen::Width()),
                           (1 - event.y) * static_cast<float>(Screen::Height())};
    if (event.type == SDL_FINGERDOWN) {
      touchscreen_->Begin(finger, position);
    } else if (event.type == SDL_FINGERUP) {
      touchscreen_->End(finger, position);
    } else {
      touchscreen_->Move(finger, position);
    }
  }

  /// They belong to something else by now, and nobody tells when they leave.
  void LoseFingers() {
    for (const Touch& touch : touchscreen_ ? touchscreen_->Touches() : std::vector<Touch>()) {
      touchscreen_->End(touch.id, touch.position);
    }
  }

  // SDL reports a gamepad's moves twice, as a controller and as a joystick. Each reader below
  // checks which handle the pad has, so that only one of the two counts.
  void ReadPad(const SDL_Event& event) {
    switch (event.type) {
      case SDL_JOYDEVICEADDED:
        // Here `which` is an index into the devices present now; in the other events it is the
        // instance id, which stays the same while the pad is plugged in. SDL also sends this for
        // pads that were there at the start.
        return Plug(event.jdevice.which);
      case SDL_JOYDEVICEREMOVED:
        return Unplug(event.jdevice.which);
      case SDL_CONTROLLERAXISMOTION:
        return ReadGamepadAxes(event.caxis.which);
      case SDL_CONTROLLERBUTTONDOWN:
      case SDL_CONTROLLERBUTTONUP:
        return ReadGamepadButton(event.cbutton);
      case SDL_JOYAXISMOTION:
      case SDL_JOYHATMOTION:
      case SDL_JOYBUTTONDOWN:
      case SDL_JOYBUTTONUP:
        return ReadJoystick(event);
    }
  }

  void Plug(int index) {
    Pad pad;
    // SDL sends events of a pad only while it is open, so the handle is kept until Unplug.
    if (SDL_IsGameController(index)) {
      pad.gamepad = SDL_GameControllerOpen(index);
    } else {
      pad.joystick = SDL_JoystickOpen(index);
    }
    if (!pad.gamepad && !pad.joystick) return;
    pad.device = &Input::Add(pad.gamepad ? "Gamepad" : "Joystick");
    pads_[SDL_JoystickGetDeviceInstanceID(index)] = pad;
  }

  void Unplug(SDL_JoystickID id) {
    const auto found = pads_.find(id);
    if (found == pads_.end()) return;
    // A copy, since erasing destroys the entry. The device goes before the handle is closed. An
    // unknown id, as of a pad that couldn't be opened, does nothing.
    const Pad pad = found->second;
    pads_.erase(found);
    if (pad.device) Input::Remove(*pad.device);
    if (pad.gamepad) SDL_GameControllerClose(pad.gamepad);
    if (pad.joystick) SDL_JoystickClose(pad.joystick);
  }

  // The pointer is good until the pad is unplugged. A pad whose device is empty counts as not
  // found.
  const Pad* FindPad(SDL_JoystickID id) const {
    const auto found = pads_.find(id);
    return found == pads_.end() || !found->second.device ? nullptr : &found->second;
  }

  // The event tells of one axis only, but the dead zone needs both axes of a stick, so all are
  // read from SDL's current state. Triggers run from 0 to 1.
  void ReadGamepadAxes(SDL_JoystickID id) {
    const Pad* pad = FindPad(id);
    if (!pad || !pad->gamepad) return;
    const auto axis = [pad](SDL_GameControllerAxis which) {
      return Share(SDL_GameControllerGetAxis(pad->gamepad, which));
    };
    pad->device->Send("leftStick", WithoutDeadZone({axis(SDL_CONTROLLER_AXIS_LEFTX),
                                                    -axis(SDL_CONTROLLER_AXIS_LEFTY)}));
    pad->device->Send("rightStick", WithoutDeadZone({axis(SDL_CONTROLLER_AXIS_RIGHTX),
                                                     -axis(SDL_CONTROLLER_AXIS_RIGHTY)}));
    pad->device->Send("leftTrigger", axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT));
    pad->device->Send("rightTrigger", axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT));
  }

  void ReadGamepadButton(const SDL_ControllerButtonEvent& event) {
    const Pad* pad = FindPad(event.which);
    // The guide button has a null in the table, and newer buttons such as paddles lie beyond its
    // end; neither is sent.
    const char* name =
        event.button < std::size(kGamepadButtons) ? kGamepadButtons[event.button] : nullptr;
    if (pad && name) pad->device->Send(name, event.state == SDL_PRESSED);
  }

  void ReadJoystick(const SDL_Event& event) {
    // The id lies at the same place in SDL's axis, hat and button events, so `jaxis` serves for
    // all three.
    const Pad* pad = FindPad(event.jaxis.which);
    if (!pad || !pad->joystick) return;
    if (event.type == SDL_JOYAXISMOTION) {
      const Vector2 stick{Share(SDL_JoystickGetAxis(pad->joystick, 0)),
                          -Share(SDL_JoystickGetAxis(pad->joystick, 1))};
      return pad->device->Send("stick", WithoutDeadZone(stick));
    }
    if (event.type == SDL_JOYHATMOTION) {
      const auto is = [&event](int way) { return (event.jhat.value & way) != 0; };
      // Opposite ways cancel out, and a diagonal sets both: right and up together give (1, 1).
      const int x = is(SDL_HAT_RIGHT) - is(SDL_HAT_LEFT), y = is(SDL_HAT_UP) - is(SDL_HAT_DOWN);
      return pad->device->Send("hatSwitch", Vector2{static_cast<float>(x), static_cast<float>(y)});
    }
    // SDL counts buttons from 0 and the names from 1, with the first called the trigger: 0 is
    // "trigger", 1 is "button2".
    const std::string name =
        event.jbutton.button == 0 ? "trigger" : "button" + std::to_string(event.jbutton.button + 1);
    // A joystick may have more buttons than its layout has controls; the rest are skipped.
    if (pad->device->Find(name)) pad->device->Send(name, event.jbutton.state == SDL_PRESSED);
  }

  int update_, cursor_, textInput_, textPlace_;
  Ref<Keyboard> keyboard_;
  // Whether the last key event was a repeat that the keyboard holds back; carried over to the text
  // that follows it.
  bool isHeldOn_ = false;
  Ref<Mouse> mouse_;
  Ref<Touchscreen> touchscreen_;
  // By instance id, not by the index that Plug is given.
  std::map<SDL_JoystickID, Pad> pads_;
};

SystemInput::SystemInput() : reader_(std::make_unique<Reader>()) {}
// Defined here because destroying the reader needs the complete type.
SystemInput::~SystemInput() = default;

}  // namespace engine
