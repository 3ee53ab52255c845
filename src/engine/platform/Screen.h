#pragma once
#include "engine/platform/Notice.h"

namespace engine {

/// What the program draws on, in pixels: the window, or without one a picture of this size.
class Screen {
 public:
  static int Width();
  static int Height();
  static bool IsFullScreen();

  /// Asks for another size or mode. The window follows, and reports here what the user makes of it.
  static void Set(int width, int height, bool fullScreen = false);

  /// Its size or mode is another.
  static Notice<>& Changed();
};

}  // namespace engine
