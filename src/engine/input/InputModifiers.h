#pragma once
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/input/InputValue.h"

namespace engine {

// What bindings do with values on their way to an action. Texts name them with their parameters, as
// in "ScaleVector2(x=3,y=1.5),StickDeadzone". Unknown names give a warning and do nothing.

/// Changes a value.
using InputProcessor = std::function<InputValue(const InputValue&)>;
std::vector<InputProcessor> ReadProcessors(std::string_view text);

/// Nothing near the middle, all of it near the rim, evenly in between.
Vector2 WithoutDeadZone(Vector2 stick, float from = 0.125f, float to = 0.925f);

/// How far an action has come: it may begin, be under way, and be done at once.
enum class InputProgress { Idle, Started, Performed, Done };

/// Decides what someone must do with a control for the action to happen.
class InputInteraction {
 public:
  virtual ~InputInteraction() = default;
  /// The control has another value, or, with the same value, time has passed.
  virtual InputProgress Follow(const InputValue& value, double now) = 0;
};
std::vector<std::unique_ptr<InputInteraction>> ReadInteractions(std::string_view text);

}  // namespace engine
