#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The last resort against downloaded scenes, whatever they do. While one is open, a frame for
/// which the main thread works too long counts as a crash. And where a crash would end the program,
/// it starts anew in the same process.
class Rescue {
 public:
  /// For the thread that calls it, and once. The command is told which scene it was, by one more
  /// argument: "--left=Rooftop". Without a command the program ends, as it does where no downloaded
  /// scene is open, or somebody has asked it to quit. The seconds are those of the processor.
  static void Prepare(std::vector<std::string> command, double longestFrame = 20);

  /// The scene that is open from now on, if it is a downloaded one; else "".
  static void SetScene(std::string_view name);
};

}  // namespace engine
