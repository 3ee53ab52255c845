#pragma once
#include <chrono>
#include <optional>
#include <string>
#include <vector>

#include "engine/platform/ChildProcess.h"
#include "local/world/WorldPorts.h"

namespace zevrin::local {

/// A small world for this program alone: the program `local-server`, on free ports of this machine.
/// It ends with this object, and also when this program is killed. Main thread only.
class LocalWorld {
 public:
  /// Waits until it serves, a fraction of a second. Throws when it does not.
  explicit LocalWorld(bool isQuiet = true);
  ~LocalWorld();
  LocalWorld(const LocalWorld&) = delete;
  LocalWorld& operator=(const LocalWorld&) = delete;

  const WorldPorts& Ports() const { return ports_; }
  int ProcessId() const { return server_->Id(); }

  /// Starts it again, at the same ports, when something has ended it. To be called each frame. True
  /// when that happened.
  bool Watch();

 private:
  void Start();

  const bool isQuiet_;
  std::chrono::steady_clock::time_point startedAt_;
  WorldPorts ports_;
  std::optional<engine::ChildProcess> server_;
};

}  // namespace zevrin::local
