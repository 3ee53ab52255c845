#pragma once
#include <optional>

#include "engine/math/Shapes.h"
#include "engine/platform/Notice.h"

namespace engine {

/// Whether somebody is to write, and where on the screen. A phone then shows its keyboard beside
/// that place, until he puts it away.
class TextInput {
 public:
  static const std::optional<Rect>& Place();  // none: nobody writes
  /// Asks for the keyboard, also for one that he has put away.
  static void Begin(Rect place);
  /// What he writes in has another place now. That asks for nothing.
  static void Move(Rect place);
  static void End();

  /// He has put the phone's keyboard away. He may write on with another.
  static void PutKeyboardAway();
  static bool IsKeyboardWanted();

  /// A keyboard of the program's own lies over so many pixels from below.
  static void Cover(float height);
  static float Covered();

  static Notice<>& Changed();  // it began, again perhaps, or ended
  static Notice<>& Moved();
};

}  // namespace engine
