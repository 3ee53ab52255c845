/*
 * Marks work in progress with a locked file. The kernel drops the lock when the process dies, but
 * the file stays, and from that Find() tells work that was broken off from work that goes on.
 */
#include "engine/platform/HeldFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/core/Console.h"

namespace engine {
namespace {

/// Of the whole file. Looking at it takes no lock, so nobody who looks keeps another from holding.
struct flock Lock(short type = F_WRLCK) {
  // The zeros count: a length of 0 reaches to the end of the file, and this kind of lock demands a
  // process number of 0.
  struct flock lock = {};
  lock.l_type = type;
  lock.l_whence = SEEK_SET;
  return lock;
}

}  // namespace

HeldFile::HeldFile(const std::filesystem::path& file) : path_(file) {
  own_.insert(path_);
  std::error_code ignored;  // opening the file tells
  std::filesystem::create_directories(file.parent_path(), ignored);
  file_ = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  auto lock = Lock();
  // The lock belongs to this opening of the file, not to the process, so closing another
  // descriptor of the same file doesn't drop it.
  if (file_ < 0 || fcntl(file_, F_OFD_SETLK, &lock) != 0) {
    LogError(file.string() + " can't be held");
  }
}

HeldFile::~HeldFile() {
  // Removes a single entry; erasing by value would remove those of other holders of the same path
  // too.
  own_.erase(own_.find(path_));
  if (file_ >= 0) close(file_);
}

void HeldFile::LetGo() {
  auto none = Lock(F_UNLCK);
  fcntl(file_, F_OFD_SETLK, &none);
}

bool HeldFile::IsAt(const std::filesystem::path& place) const {
  struct stat own = {}, there = {};
  return fstat(file_, &own) == 0 && stat(place.c_str(), &there) == 0 &&
         own.st_ino == there.st_ino && own.st_dev == there.st_dev;
}

HeldFile::State HeldFile::Find(const std::filesystem::path& file) {
  if (own_.contains(file)) return State::Held;
  const int opened = open(file.c_str(), O_RDONLY | O_CLOEXEC);
  if (opened < 0) return State::Missing;
  auto lock = Lock();
  const bool isKnown = fcntl(opened, F_OFD_GETLK, &lock) == 0;
  close(opened);
  return isKnown && lock.l_type != F_UNLCK ? State::Held : State::Left;
}

}  // namespace engine
