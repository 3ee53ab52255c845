#pragma once
#include <memory>

namespace engine {

/// Connects the machine's own keyboard, mouse, touchscreen, gamepads and joysticks, the clipboard,
/// and what the user does to the program's window: its size, its focus, closing it. Keyboard and
/// mouse are there once there is a window. Without a display or a device nothing waits and nothing
/// is missed.
class SystemInput {
 public:
  SystemInput();
  ~SystemInput();
  SystemInput(const SystemInput&) = delete;
  SystemInput& operator=(const SystemInput&) = delete;

 private:
  class Reader;
  std::unique_ptr<Reader> reader_;
};

}  // namespace engine
