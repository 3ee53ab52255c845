#include "engine/platform/ProcessFolder.h"

#include <signal.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <vector>

#include "engine/platform/Folders.h"
#include "engine/text/Numbers.h"

namespace engine {

namespace fs = std::filesystem;

std::string ProcessFolder::Path() {
  const std::string folder = Folders::Temporary() + "/process-" + std::to_string(getpid());
  std::error_code ignored;  // whoever writes there tells
  fs::create_directory(folder, ignored);
  return folder;
}

void ProcessFolder::ClearUp() {
  std::vector<fs::path> left;
  std::error_code ignored;
  for (const auto& entry : fs::directory_iterator(Folders::Temporary(), ignored)) {
    const std::string name = entry.path().filename();
    const int process = ParseNumber<int>(name.substr(name.rfind('-') + 1)).value_or(0);
    // One before this may have had its number, also in the same process.
    const bool isOfNobody = process <= 0 || process == getpid();
    if (isOfNobody || (kill(process, 0) != 0 && errno == ESRCH)) left.push_back(entry);
  }
  for (const fs::path& each : left) fs::remove_all(each, ignored);
}

}  // namespace engine
