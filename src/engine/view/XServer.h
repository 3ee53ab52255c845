#pragma once

struct SDL_Window;

namespace engine {

/// What the window needs to know of an X server and SDL doesn't tell.
class XServer {
 public:
  /// How much larger than usual the user wants to see everything.
  static double Scale();

  /// Calls that once the window's server has ended, and ends the process then. Xlib would end it at
  /// once, and at times nothing would.
  static void WhenLost(SDL_Window* window, void (*call)());
};

}  // namespace engine
