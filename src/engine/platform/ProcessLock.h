#pragma once
#include <string_view>

namespace engine {

/// A lock between the user's processes, known by any text. It falls free when its holder lets go of
/// it or dies. On a disk that knows no locks, such as some in a network, everybody has it at once.
class ProcessLock {
 public:
  ProcessLock(std::string_view name, double atMostSeconds);
  ~ProcessLock();
  ProcessLock(const ProcessLock&) = delete;
  ProcessLock& operator=(const ProcessLock&) = delete;

  /// False when another process kept it for too long.
  bool IsHeld() const { return file_ >= 0; }

 private:
  int file_ = -1;
};

}  // namespace engine
