#pragma once
#include <functional>
#include <string>

namespace engine {

/// Does all for which the sound server is asked, one thing after the other. That server can hang,
/// and whoever waits for it then stands still.
class SoundThread {
 public:
  /// Returns once it is done; or after a moment, with false: then it will be, when the server goes
  /// on. Nobody waits behind something else, or after something that took long.
  static bool Do(std::function<void()> work);
  /// Whether something is still to be done.
  static bool Hangs();

  static void NoteFailure(std::string failure);
  static std::string LastFailure();
};

}  // namespace engine
