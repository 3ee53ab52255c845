/*
 * Gives the mouse's buttons their control names and turns successive pointer places into motion.
 */
#include "engine/input/Mouse.h"

namespace engine {

const InputControl& Mouse::Button(MouseButton button) const {
  static constexpr const char* kNames[] = {"leftButton", "rightButton", "middleButton",
                                           "backButton", "forwardButton"};
  return Get(kNames[static_cast<int>(button)]);
}

void Mouse::MoveTo(Vector2 position) {
  // After Leave() last_ is stale, so no delta is sent.
  if (!std::exchange(isAway_, false)) Send("delta", position - last_);
  Send("position", position);
  last_ = position;
}

}  // namespace engine
