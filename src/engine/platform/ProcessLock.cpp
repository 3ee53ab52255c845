/*
 * Locks one file for each name with flock(), trying every two milliseconds until the time is up.
 * If the file can't be opened or the time runs out, file_ stays -1 and IsHeld() is false.
 */
#include "engine/platform/ProcessLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <filesystem>
#include <functional>
#include <string>
#include <thread>

#include "engine/platform/Folders.h"

namespace engine {

ProcessLock::ProcessLock(std::string_view name, double atMostSeconds) {
  const std::filesystem::path folder = Folders::Persistent() + "/locks";
  std::error_code ignored;  // opening the file tells
  std::filesystem::create_directories(folder, ignored);
  // The number keeps signs such as "/" in a name out of the path.
  const auto file = folder / std::to_string(std::hash<std::string_view>()(name));
  int opened = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (opened < 0) opened = open(file.c_str(), O_RDONLY | O_CLOEXEC);  // where he may only read
  if (opened < 0) return;
  const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(atMostSeconds);
  while (flock(opened, LOCK_EX | LOCK_NB) != 0) {
    if (errno == EINTR) continue;
    // Any other error means that locking doesn't work here, and the lock counts as held.
    if (errno != EWOULDBLOCK) break;
    if (std::chrono::steady_clock::now() >= end) {
      close(opened);
      return;
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
  file_ = opened;
}

ProcessLock::~ProcessLock() {
  // Closing releases the lock; the file stays for the next holder.
  if (file_ >= 0) close(file_);
}

}  // namespace engine
