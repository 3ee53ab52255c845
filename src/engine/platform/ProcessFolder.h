#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace engine {

/// A folder for what is of use to this process alone, below Folders::Temporary(). It is held for as
/// long as the process lives, so others spare it, also those on another machine or in a container
/// that share the disk. Main thread only.
class ProcessFolder {
 public:
  static std::string Path();
  /// Those of all processes that live, this one included.
  static std::vector<std::filesystem::path> OfLiving();

  /// Removes what processes that have gone have left there.
  static void ClearUp();
};

}  // namespace engine
