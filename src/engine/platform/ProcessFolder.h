#pragma once
#include <string>

namespace engine {

/// A folder for what is of use to this process alone, below Folders::Temporary(). Whatever lies
/// there ends with the number of the process that it is for: "link-1234".
class ProcessFolder {
 public:
  static std::string Path();

  /// Removes what processes that have gone have left there, folders or not. For the start, when
  /// this one has nothing there yet.
  static void ClearUp();
};

}  // namespace engine
