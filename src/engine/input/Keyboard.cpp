#include "engine/input/Keyboard.h"

namespace engine {

void Keyboard::Press(Key key) {
  Send(GetKey(key), 1);
  Repeat(key);
}

}  // namespace engine
