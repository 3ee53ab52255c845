#pragma once
#include <optional>

#include "engine/math/Shapes.h"
#include "engine/platform/Notice.h"

namespace engine {

/// Whether somebody is to write, and where on the screen. A phone then shows its keyboard beside
/// that place.
class TextInput {
 public:
  static const std::optional<Rect>& Place();  // none: nobody writes
  static void Begin(Rect place);
  static void End();

  static Notice<>& Changed();
};

}  // namespace engine
