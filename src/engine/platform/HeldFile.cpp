#include "engine/platform/HeldFile.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "engine/core/Console.h"

namespace engine {

HeldFile::HeldFile(const std::filesystem::path& file) : path_(file) {
  own_.insert(path_);
  std::error_code ignored;  // opening the file tells
  std::filesystem::create_directories(file.parent_path(), ignored);
  file_ = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (file_ < 0 || flock(file_, LOCK_EX | LOCK_NB) != 0) {
    LogError(file.string() + " can't be held");
  }
}

HeldFile::~HeldFile() {
  own_.erase(own_.find(path_));
  if (file_ >= 0) close(file_);
}

bool HeldFile::IsHeld(const std::filesystem::path& file) {
  if (own_.contains(file)) return true;
  const int opened = open(file.c_str(), O_RDONLY | O_CLOEXEC);
  if (opened < 0) return false;
  const bool isHeld = flock(opened, LOCK_SH | LOCK_NB) != 0;
  close(opened);
  return isHeld;
}

}  // namespace engine
