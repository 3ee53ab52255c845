#pragma once
#include <compare>
#include <map>
#include <string>
#include <string_view>
#include <variant>

#include "engine/input/KeyCode.h"

namespace quellin::input {

struct MouseButton {
  int button;  // 0 left, 1 right, 2 middle
  auto operator<=>(const MouseButton&) const = default;
};
struct CustomButton {
  std::string name;  // see engine::LegacyInput
  auto operator<=>(const CustomButton&) const = default;
};

/// Tells of buttons as they are in this frame.
class IInput {
 public:
  using Button = std::variant<engine::KeyCode, MouseButton, CustomButton>;

  virtual ~IInput() = default;
  virtual bool GetButton(const Button& button) const = 0;  // held
  virtual bool GetButtonDown(const Button& button) const = 0;
  // Any key or mouse button.
  virtual bool AnyKey() const = 0;
  virtual bool AnyKeyDown() const = 0;
};

enum class ButtonStatus { None, Down, Pressed, Up };

/// A button as fixed steps see it: each of them gets at most one of the changes that the frames
/// have seen, and the others wait for the next.
class ButtonState {
 public:
  bool IsDown() const { return status_ == ButtonStatus::Down; }
  bool IsPressed() const { return IsDown() || status_ == ButtonStatus::Pressed; }
  bool IsUp() const { return status_ == ButtonStatus::Up; }

  void SampleFrame(const IInput& source, const IInput::Button& button);
  void AdvanceFixedStep();

 private:
  ButtonStatus status_ = ButtonStatus::None;
  ButtonStatus lastUpdateStatus_ = ButtonStatus::None;
  int downs_ = 0, ups_ = 0, releases_ = 0;
};

/// Lets code that runs in fixed steps ask for keys and buttons without missing a press between two
/// steps, or seeing one twice. A button is watched from the first time that it is asked for.
class FixedUpdateInput {
 public:
  /// The engine's keyboard and mouse.
  static const IInput& Shared();
  /// The source must outlive it.
  explicit FixedUpdateInput(const IInput& input = Shared()) : input_(input) {}

  // To be called in each frame and in each fixed step. Unless forced, a second call at the same
  // time does nothing.
  void SampleFrame(bool force = false);
  void AdvanceFixedStep(bool force = false);

  // Held, gone down, gone up. Keys and mouse buttons that don't exist throw std::out_of_range.
  bool GetKey(engine::KeyCode key) { return KeyState(key).IsPressed(); }
  bool GetKeyDown(engine::KeyCode key) { return KeyState(key).IsDown(); }
  bool GetKeyUp(engine::KeyCode key) { return KeyState(key).IsUp(); }
  bool GetKey(std::string_view name) { return GetKey(KeyNamed(name)); }
  bool GetKeyDown(std::string_view name) { return GetKeyDown(KeyNamed(name)); }
  bool GetKeyUp(std::string_view name) { return GetKeyUp(KeyNamed(name)); }
  bool GetMouseButton(int button) { return MouseState(button).IsPressed(); }
  bool GetMouseButtonDown(int button) { return MouseState(button).IsDown(); }
  bool GetMouseButtonUp(int button) { return MouseState(button).IsUp(); }
  bool GetButton(const std::string& name) { return State(CustomButton{name}).IsPressed(); }
  bool GetButtonDown(const std::string& name) { return State(CustomButton{name}).IsDown(); }
  bool GetButtonUp(const std::string& name) { return State(CustomButton{name}).IsUp(); }

 private:
  static engine::KeyCode KeyNamed(std::string_view name);
  const ButtonState& KeyState(engine::KeyCode key);
  const ButtonState& MouseState(int button);
  const ButtonState& State(const IInput::Button& button);

  const IInput& input_;
  std::map<IInput::Button, ButtonState> states_;
  double lastUpdateTime_ = 0;
  double lastFixedUpdateTime_ = 0;
};

}  // namespace quellin::input
