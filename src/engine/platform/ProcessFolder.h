#pragma once
#include <filesystem>
#include <string>

namespace engine {

/// A folder for what is of use to this process alone, below Folders::Temporary(). It is held for as
/// long as the process lives, so others spare it, also those on another machine or in a container
/// that share the disk. Main thread only.
class ProcessFolder {
 public:
  static std::string Path();
  /// When the oldest was made of those whose processes live, this one included.
  static std::filesystem::file_time_type Oldest();

  /// Removes what processes that have gone have left there.
  static void ClearUp();
};

}  // namespace engine
