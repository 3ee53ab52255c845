#include "engine/platform/ProcessFolder.h"

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <optional>
#include <vector>

#include "engine/platform/Folders.h"
#include "engine/platform/HeldFile.h"
#include "engine/platform/ProcessLock.h"
#include "engine/text/Hash.h"
#include "engine/text/Numbers.h"

namespace engine {

namespace fs = std::filesystem;

namespace {

constexpr char kHeld[] = "held";

/// While a folder is made it isn't held yet.
class Turn : ProcessLock {
 public:
  Turn() : ProcessLock("temporary", 2) {}
};

/// Not where the disk knows no locks.
bool CanBeHeld(const fs::path& file) {
  const int opened = open(file.c_str(), O_RDWR | O_CLOEXEC);
  if (opened < 0) return false;
  struct flock lock = {};
  lock.l_type = F_WRLCK;
  const bool isFree = fcntl(opened, F_OFD_SETLK, &lock) == 0;
  close(opened);
  return isFree;
}

bool IsOfLiving(const fs::path& entry) {
  if (HeldFile::Find(entry / kHeld) == HeldFile::State::Held) return true;
  if (CanBeHeld(entry / kHeld)) return false;  // whoever has its number now
  // Some disks know no locks, and earlier versions held nothing.
  const std::string name = entry.filename();
  const int process = ParseNumber<int>(name.substr(name.rfind('-') + 1)).value_or(0);
  // One before this may have had its number, also in the same process.
  const bool isOfNobody = process <= 0 || process == getpid();
  return !isOfNobody && (kill(process, 0) == 0 || errno != ESRCH);
}

}  // namespace

std::string ProcessFolder::Path() {
  struct Own {
    pid_t process = getpid();
    fs::path path =
        Folders::Temporary() + "/process-" + NewGuidDigits() + '-' + std::to_string(process);
    HeldFile held{path / kHeld};
  };
  static std::optional<Own> own;
  if (!own || own->process != getpid() || !own->held.IsAt(own->path / kHeld)) {
    const Turn turn;
    own.emplace();
  }
  return own->path;
}

std::vector<fs::path> ProcessFolder::OfLiving() {
  std::vector<fs::path> living;
  std::error_code ignored;
  for (const auto& entry : fs::directory_iterator(fs::path(Path()).parent_path(), ignored)) {
    if (IsOfLiving(entry)) living.push_back(entry);
  }
  return living;
}

void ProcessFolder::ClearUp() {
  const Turn turn;
  std::vector<fs::path> left;
  std::error_code ignored;
  for (const auto& entry : fs::directory_iterator(Folders::Temporary(), ignored)) {
    if (!IsOfLiving(entry)) left.push_back(entry);
  }
  for (const fs::path& each : left) fs::remove_all(each, ignored);
}

}  // namespace engine
