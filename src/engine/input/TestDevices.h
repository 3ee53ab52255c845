#pragma once
#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touchscreen.h"

namespace engine {

/// A keyboard, a mouse and a touchscreen for a test to move. They are there while this lives.
class TestDevices {
 public:
  TestDevices() = default;
  ~TestDevices() {
    for (InputDevice* device : std::vector(Input::Devices())) Input::Remove(*device);
  }
  TestDevices(const TestDevices&) = delete;
  TestDevices& operator=(const TestDevices&) = delete;

  Keyboard& keyboard = Input::Add<Keyboard>();
  Mouse& mouse = Input::Add<Mouse>();
  Touchscreen& touchscreen = Input::Add<Touchscreen>();
};

}  // namespace engine
