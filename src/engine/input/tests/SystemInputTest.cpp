/*
 * Plays window, keyboard, mouse, touch and gamepad activity to SystemInput and checks what the
 * engine's devices, Screen and Application then report. Events go into SDL's own queue through
 * Push, while the virtual gamepad is set directly. The results are looked at after world.Frames
 * has let frames pass, so the tests cause something, run frames and then look, with a SystemInput
 * alive all the while.
 */
#include "engine/input/SystemInput.h"

#include <SDL2/SDL.h>
#include <gmock/gmock.h>

#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Mouse.h"
#include "engine/input/TextInput.h"
#include "engine/input/Touchscreen.h"
#include "engine/platform/Application.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Screen.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

// With SDL's own stand-ins for a display and for a gamepad.
struct SystemInputTest : ::testing::Test {
  // The hint has to be set before the video subsystem starts, since SDL picks its driver then.
  SystemInputTest() { SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy"); }
  // Runs after the test body's SystemInput is gone, but before the member world is destroyed.
  ~SystemInputTest() override { SDL_Quit(); }

  template <class Set>
  void Push(Uint32 type, Set set) {
    // Zeroed, so what a test leaves out has a plain value: no repeat, window 0, and a text that
    // ends after its one letter.
    SDL_Event event{};
    event.type = type;
    set(event);
    SDL_PushEvent(&event);
  }

  TestWorld world;
};

TEST_F(SystemInputTest, WithoutAWindowThereIsNeitherKeyboardNorMouseAndNothingWaits) {
  const SystemInput input;
  world.Frames(2);
  EXPECT_FALSE(Input::Current<Keyboard>());
  EXPECT_FALSE(Input::Current<Mouse>());
}

TEST_F(SystemInputTest, WhatPeopleDoToTheWindowReachesDevicesAndProgram) {
  SDL_InitSubSystem(SDL_INIT_VIDEO);
  SDL_Window* window = SDL_CreateWindow("Test", 0, 0, 640, 480, SDL_WINDOW_RESIZABLE);
  const SystemInput input;
  Screen::Set(640, 480);
  world.Frames();
  const Uint32 id = SDL_GetWindowID(window);
  Push(SDL_KEYDOWN, [](auto& e) { e.key.keysym.scancode = SDL_SCANCODE_LSHIFT; });
  Push(SDL_KEYDOWN, [](auto& e) { e.key.keysym.scancode = SDL_SCANCODE_0; });
  Push(SDL_TEXTINPUT, [](auto& e) { e.text.text[0] = 'x'; });
  Push(SDL_MOUSEMOTION,
       [id](auto& e) { e.motion.windowID = id, e.motion.x = 10, e.motion.y = 79; });
  Push(SDL_MOUSEMOTION,
       [id](auto& e) { e.motion.windowID = id, e.motion.x = 12, e.motion.y = 78; });
  Push(SDL_MOUSEBUTTONDOWN, [](auto& e) { e.button.button = SDL_BUTTON_RIGHT; });
  Push(SDL_FINGERDOWN, [](auto& e) { e.tfinger.x = 0.5f, e.tfinger.y = 0.25f; });
  world.Frames();

  const auto* keyboard = Input::Current<Keyboard>();
  const auto* mouse = Input::Current<Mouse>();
  EXPECT_TRUE(keyboard->IsPressed(Key::LeftShift) && keyboard->IsPressed(Key::Digit0));
  EXPECT_EQ(keyboard->Strokes().at(2).text, "x");
  // SDL counts y from the top: row 78 of 480 is 479 - 78 = 401 from below. The first motion just
  // sets the place, so the delta is 12 - 10 and 79 - 78.
  EXPECT_EQ(mouse->Position(), Vector2(12, 401)) << "from the lower left corner";
  EXPECT_EQ(mouse->Delta(), Vector2(2, 1)) << "coming in is no motion";
  EXPECT_TRUE(mouse->Button(MouseButton::Right).IsPressed());
  // Fingers come as fractions of the window, from the top: 0.5 * 640 = 320 and (1 - 0.25) * 480 =
  // 360.
  EXPECT_EQ(Input::Current<Touchscreen>()->Touches().at(0).position, Vector2(320, 360));

  SDL_SetClipboardText("copied");
  EXPECT_EQ(Clipboard::Get(), "copied");
  Push(SDL_WINDOWEVENT, [id](auto& e) {
    e.window.windowID = id;
    e.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
  });
  Push(SDL_QUIT, [](auto&) {});
  SDL_SetWindowSize(window, 800, 600);
  world.Frames();
  EXPECT_FALSE(Application::HasFocus());
  // No finger was lifted, yet the touch has to be over after the frame in which focus goes.
  EXPECT_EQ(Input::Current<Touchscreen>()->Touches().at(0).phase, TouchPhase::Ended);
  EXPECT_TRUE(Application::IsQuitting());
  EXPECT_EQ(Screen::Width(), 800);
  SDL_DestroyWindow(window);
}

TEST_F(SystemInputTest, WhoStillHoldsTheKeyThatHasOpenedATextFieldWritesNothingWithIt) {
  SDL_InitSubSystem(SDL_INIT_VIDEO);
  SDL_Window* window = SDL_CreateWindow("Test", 0, 0, 640, 480, 0);
  const SystemInput input;
  world.Frames();
  const auto press = [this](SDL_Scancode key, bool again) {
    Push(SDL_KEYDOWN, [=](auto& e) { e.key.keysym.scancode = key, e.key.repeat = again; });
  };
  press(SDL_SCANCODE_E, false);
  world.Frames();
  const auto* keyboard = Input::Current<Keyboard>();
  TextInput::Begin({});
  // The key is still down from before Begin, so its repeat and the letter that comes with it must
  // leave no stroke.
  press(SDL_SCANCODE_E, true);
  Push(SDL_TEXTINPUT, [](auto& e) { e.text.text[0] = 'e'; });
  world.Frames();
  EXPECT_TRUE(keyboard->Strokes().empty());
  Push(SDL_KEYUP, [](auto& e) { e.key.keysym.scancode = SDL_SCANCODE_E; });
  world.Frames();
  for (const auto key : {SDL_SCANCODE_E, SDL_SCANCODE_BACKSPACE}) {
    press(key, false);
    world.Frames();
    press(key, true);
    // Backspace brings no text event, so its stroke has to come from the repeated key press
    // itself.
    if (key == SDL_SCANCODE_E) Push(SDL_TEXTINPUT, [](auto& e) { e.text.text[0] = 'e'; });
    world.Frames();
    EXPECT_FALSE(keyboard->Strokes().empty()) << key;
  }
  TextInput::End();
  SDL_DestroyWindow(window);
}

TEST_F(SystemInputTest, AGamepadComesMovesAndGoes) {
  const SystemInput input;
  const int index = SDL_JoystickAttachVirtual(
      SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
  ASSERT_GE(index, 0) << SDL_GetError();
  world.Frames();
  const InputDevice* gamepad = Input::Current("Gamepad");
  ASSERT_TRUE(gamepad);
  // Finds just joysticks that are open, so SystemInput must have opened the gamepad in the frame
  // before.
  SDL_Joystick* joystick = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(index));
  // SDL's lowest y is up, which has to read as +1. On the other stick, 1000 of 32767 is about 0.03
  // and has to count as rest.
  SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_LEFTY, SDL_JOYSTICK_AXIS_MIN);
  SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_RIGHTX, 1000);
  SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_A, 1);
  world.Frames(2);
  EXPECT_EQ(gamepad->Get("leftStick").Read<Vector2>(), Vector2(0, 1));
  EXPECT_EQ(gamepad->Get("rightStick").Read<Vector2>(), Vector2::zero) << "no stick rests exactly";
  EXPECT_TRUE(gamepad->Get("buttonSouth").IsPressed());
  SDL_JoystickDetachVirtual(index);
  world.Frames(2);
  EXPECT_FALSE(Input::Current("Gamepad"));
}

}  // namespace
}  // namespace engine
