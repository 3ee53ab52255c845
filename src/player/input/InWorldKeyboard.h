#pragma once
#include <string>

#include "engine/scene/Types.h"
#include "engine/ui/InputField.h"

namespace zevrin::player::input {

/// A keyboard for people in headsets. Its keys are buttons that call Type() and the like; it is
/// shown while its object is active.
class InWorldKeyboard : public engine::Component {
 public:
  engine::Ref<engine::InputField> target;
  engine::Event<std::string> OnTextUpdated;

  bool IsShown() const { return Owner().IsActiveInHierarchy(); }
  void Present() { Owner().SetActive(true); }
  void Close() { Owner().SetActive(false); }

  // At the end of the target's text.
  void Type(const std::string& characters);
  void Backspace();
  /// Submits the text and closes.
  void Enter();

 private:
  void Write(const std::string& text);
};
BOOST_DESCRIBE_STRUCT(InWorldKeyboard, (),
                      (target, OnTextUpdated, Present, Close, Type, Backspace, Enter))

/// While a headset is in use, shows the keyboard for the text field that is selected.
class InWorldKeyboardInputHandler : public engine::Component {
 public:
  engine::Ref<InWorldKeyboard> keyboard;  // none: the first in its scene

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(InWorldKeyboardInputHandler, (), (keyboard))

}  // namespace zevrin::player::input
