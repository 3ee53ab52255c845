#include "engine/input/Keyboard.h"

#include "engine/input/TextInput.h"

namespace engine {

Key Keyboard::Labelled(Key key) const {
  const auto label = labels_.find(key);
  return label == labels_.end() ? key : label->second;
}

/// Whether holding it writes something.
static bool Writes(Key key) {
  const bool isOnNumpad = key >= Key::NumpadDivide && key <= Key::Numpad9;
  return isOnNumpad ||
         (key >= Key::Space && key <= Key::Digit0 && key != Key::Enter && key != Key::Tab);
}

bool Keyboard::IsHeldOn(Key key) const {
  return TextInput::Place() && Writes(key) && IsPressed(key);
}

/// What somebody writes is for the text field alone: meanwhile these keys switch nothing.
void Keyboard::Press(Key key) {
  if (!TextInput::Place() || !Writes(key)) Send(GetKey(key), 1);
  coming_.push_back({Labelled(key), ""});
}

}  // namespace engine
