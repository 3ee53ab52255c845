#pragma once
#include <string>

namespace engine {

/// The program's window. It is as large as Screen says, and shows each frame.
class Window {
 public:
  /// To be called before anything is drawn; the window stays for the whole run. Where there is no
  /// display nothing happens, and a display that refuses gives a warning. One that goes ends the
  /// program.
  static void Open(const std::string& title);
  static bool IsOpen();

 private:
  friend class View;
  /// Not while it is minimised.
  static bool IsSeen();
  /// Shows what has been copied to it.
  static void Present();
};

}  // namespace engine
