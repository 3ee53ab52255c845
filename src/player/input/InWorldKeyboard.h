#pragma once
#include <string>
#include <vector>

#include "engine/scene/Types.h"
#include "engine/ui/InputField.h"

namespace zevrin::player::input {

/// A keyboard for people in headsets. Its keys are buttons that call Type() and the like; it is
/// shown while its object is active.
class InWorldKeyboard : public engine::Component {
 public:
  engine::Ref<engine::InputField> target;
  engine::Ref<engine::RectTransform> keys;  // other panels stay above them; may be none
  engine::Event<std::string> OnTextUpdated;

  bool IsShown() const { return Owner().IsActiveInHierarchy(); }
  void Present() { Owner().SetActive(true); }
  void Close() { Owner().SetActive(false); }

  // At the end of the target's text.
  void Type(const std::string& characters);
  void Backspace();
  void Paste();
  /// Submits the text and closes.
  void Enter();

 protected:
  /// Closes when its target has gone.
  void EachFrame() override;
  void EachFrameLate() override;
  void WhenDisabled() override;
};
BOOST_DESCRIBE_STRUCT(InWorldKeyboard, (),
                      (target, keys, OnTextUpdated, Present, Close, Type, Backspace, Paste, Enter))

/// Fills its column with a keyboard's keys: copies of a template with a Button that has a Label.
class KeyboardKeys : public engine::Component {
 public:
  engine::Ref<InWorldKeyboard> keyboard;
  engine::Ref<engine::SceneObject> row, key;  // the templates
  std::vector<std::string> characters;        // of each row
  std::vector<std::string> signs;             // take their places on request

  /// Capital letters from now on, or small ones again.
  void Shift();
  /// Signs from now on, or letters again.
  void SwitchSigns();

 protected:
  void WhenCreated() override;

 private:
  enum class Face { Small, Large, Signs };
  void Show(Face face);

  std::vector<engine::Ref<engine::Label>> caps_;
  Face face_ = Face::Small;
};
BOOST_DESCRIBE_STRUCT(KeyboardKeys, (), (keyboard, row, key, characters, signs, Shift, SwitchSigns))

/// Types what stands on its object, which is a key.
class KeyboardKey : public engine::Component {
 public:
  engine::Ref<InWorldKeyboard> keyboard;

  void Press();
};
BOOST_DESCRIBE_STRUCT(KeyboardKey, (), (keyboard, Press))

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
