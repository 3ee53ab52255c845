#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/platform/SceneWatch.h"

namespace engine {

/// The last resort against downloaded scenes, whatever they do. While one is open, taking more than
/// its SceneLimits counts as a crash. And where a crash would end the program, it starts anew in
/// the same process.
class Rescue {
 public:
  /// For the thread that calls it, and once. The command is told where it was, by one more
  /// argument:
  /// "--left=spaces/Rooftop/Rooftop". Without a command the program ends, as it does where no
  /// downloaded scene is open, or somebody has asked it to quit.
  static void Prepare(std::vector<std::string> command, const SceneLimits& limits = {});

  /// Where the scene that is open from now on comes from, and its name, if it is a downloaded one;
  /// else "".
  static void SetScene(std::string_view scene);
  /// The same for one that isn't open yet, and whose files the calling thread reads from now on.
  static void SetSceneOfThread(std::string_view scene);
  /// One whose files are being read for the person to go there, else "": if memory runs out
  /// meanwhile, that is its doing.
  static void SetNextScene(std::string_view scene);
};

}  // namespace engine
