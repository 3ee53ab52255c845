#include "engine/input/Keyboard.h"

namespace engine {

Key Keyboard::Labelled(Key key) const {
  const auto label = labels_.find(key);
  return label == labels_.end() ? key : label->second;
}

void Keyboard::Press(Key key) {
  Send(GetKey(key), 1);
  Repeat(key);
}

}  // namespace engine
