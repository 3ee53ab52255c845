/*
 * Carries button changes from rendered frames over to fixed steps, which may run more or less
 * often than frames. Sampling a frame reads the input source and counts downs, ups and releases
 * for each tracked button; a fixed step then uses up at most one of these counts per button and
 * sets the status from it. A button is tracked from the first time its state is asked for.
 */
#include "quellin/input/FixedUpdateInput.h"

#include <algorithm>
#include <stdexcept>

#include "engine/input/LegacyInput.h"
#include "engine/loop/Clock.h"
#include "engine/text/Texts.h"
#include "quellin/foundation/Text.h"

namespace quellin::input {
namespace {

using engine::KeyCode, engine::LegacyInput;

class EngineInputSource final : public IInput {
 public:
  bool GetButton(const Button& button) const override {
    return std::visit([](const auto& each) { return LegacyInput::IsHeld(Plain(each)); }, button);
  }
  bool GetButtonDown(const Button& button) const override {
    return std::visit([](const auto& each) { return LegacyInput::WentDown(Plain(each)); }, button);
  }
  bool AnyKey() const override { return LegacyInput::IsAnyHeld(); }
  bool AnyKeyDown() const override { return LegacyInput::HasAnyGoneDown(); }

 private:
  // One overload for each alternative of Button, unwrapping it to what LegacyInput takes; a new
  // alternative needs its own.
  static KeyCode Plain(KeyCode key) { return key; }
  static int Plain(MouseButton mouse) { return mouse.button; }
  static std::string_view Plain(const CustomButton& custom) { return custom.name; }
};

bool TakeOne(int& count) {
  // The check comes first, so the count never falls below 0; the old value, still above 0, then
  // makes the answer true.
  return count > 0 && count--;
}

/// Answers whether the time has moved on since the last one, which it then becomes.
bool MoveOn(double& last, double now) {
  // Keeps the larger time, so a clock that steps back does not count: after 5, another 5 or a 4
  // gives false, and 6 gives true.
  return now > std::exchange(last, std::max(last, now));
}

}  // namespace

void ButtonState::SampleFrame(const IInput& source, const IInput::Button& button) {
  using enum ButtonStatus;
  if (lastUpdateStatus_ == Down || lastUpdateStatus_ == Pressed) {
    lastUpdateStatus_ = source.GetButton(button) ? Pressed : Up;
    if (lastUpdateStatus_ == Up) ++ups_;
    return;
  }
  // Up lasts for one sampled frame. If the button goes down again in the next one, both a release
  // and a down are counted.
  if (lastUpdateStatus_ == Up) ++releases_;
  lastUpdateStatus_ = source.GetButtonDown(button) ? Down : None;
  if (lastUpdateStatus_ == Down) ++downs_;
}

// Makes one change per step, so a quick tap between two steps is not lost: with one down, one up
// and one release waiting, three steps show Down, Up and None.
void ButtonState::AdvanceFixedStep() {
  using enum ButtonStatus;
  if (IsPressed()) {
    status_ = TakeOne(ups_) ? Up : Pressed;
  } else if (TakeOne(downs_)) {
    status_ = Down;
  } else if (IsUp() && TakeOne(releases_)) {
    status_ = None;
  }
}

const IInput& FixedUpdateInput::Shared() {
  static const EngineInputSource source;
  return source;
}

void FixedUpdateInput::SampleFrame(bool force) {
  // A forced call skips MoveOn and leaves the stored time alone, so an ordinary call at the same
  // moment can still do its work.
  if (!force && !MoveOn(lastUpdateTime_, engine::Clock::UnscaledNow())) return;
  for (auto& [button, state] : states_) state.SampleFrame(input_, button);
}

void FixedUpdateInput::AdvanceFixedStep(bool force) {
  if (!force && !MoveOn(lastFixedUpdateTime_, engine::Clock::UnscaledNow())) return;
  for (auto& [button, state] : states_) state.AdvanceFixedStep();
}

// The table is built on the first call with lower-case names, so case does not matter. An unknown
// name throws.
KeyCode FixedUpdateInput::KeyNamed(std::string_view name) {
  static const auto keys = [] {
    std::map<std::string, KeyCode> keys;
    for (const auto& [name, code] : engine::EnumNames<KeyCode>()) {
      keys[engine::ToLower(name)] = static_cast<KeyCode>(code);
    }
    return keys;
  }();
  const auto found = keys.find(engine::ToLower(name));
  if (found == keys.end()) throw std::out_of_range(TextOf("Unsupported key: ", name));
  return found->second;
}

const ButtonState& FixedUpdateInput::KeyState(KeyCode key) {
  static const auto largest =
      std::ranges::max(engine::EnumNames<KeyCode>(), {}, &engine::EnumName::value).value;
  const int code = static_cast<int>(key);
  // Checks the range alone; a code in a gap between named keys passes.
  if (code < 0 || code > largest) throw std::out_of_range(TextOf("Unsupported key: ", key));
  return State(key);
}

const ButtonState& FixedUpdateInput::MouseState(int button) {
  if (button < 0 || button > 2) throw std::out_of_range(TextOf("Unsupported button: ", button));
  return State(MouseButton{button});
}

// Starts tracking a button when it is first asked for. The sample fills the counts, but the fixed
// status waits for the next fixed step. The result refers into states_, where later steps change
// it.
const ButtonState& FixedUpdateInput::State(const IInput::Button& button) {
  if (const auto found = states_.find(button); found != states_.end()) return found->second;
  ButtonState state;
  state.SampleFrame(input_, button);  // it may have gone down in this very frame
  return states_[button] = state;
}

}  // namespace quellin::input
