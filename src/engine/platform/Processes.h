#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

/// What runs on this machine, as far as this user may look. From any thread.
class Processes {
 public:
  struct Running {
    int id;
    std::string program;  // its full path, without links
  };
  static std::vector<Running> All();

  /// Those that a signal has stopped, not those that a debugger holds.
  static std::vector<std::uint64_t> SuspendedThreads(int process);
  /// The other threads of its process go on as well. False when there is no such thread.
  static bool Resume(int process, std::uint64_t thread);
};

}  // namespace engine
