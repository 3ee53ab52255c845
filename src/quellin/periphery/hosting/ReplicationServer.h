#pragma once
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "quellin/foundation/ChildProcess.h"
#include "quellin/periphery/hosting/NlProcess.h"
#include "quellin/periphery/hosting/ThreadResumer.h"

namespace quellin::periphery::hosting {

/// A replication server that runs as a child of this program, once. It ends with this object at the
/// latest. All on the main thread; what a listener throws is logged.
class IReplicationServer {
 public:
  Signal<const std::string&> OnLog;  // a line of its output
  Signal<int> OnExit;                // its exit code, after its last line

  virtual ~IReplicationServer() = default;
  /// Whether it runs now. Logs why not.
  virtual bool Start() = 0;
  /// False when it has not ended in time; then it can be stopped again.
  virtual bool Stop(int timeoutMs) = 0;
};

/// See Launcher for how to come by one.
class ReplicationServer final : public IReplicationServer,
                                public std::enable_shared_from_this<ReplicationServer> {
 public:
  /// Stopping asks this one to end.
  explicit ReplicationServer(std::unique_ptr<NlProcess> nlProcess);
  /// Stopping kills this one.
  ReplicationServer(std::string executable, std::vector<std::string> arguments);
  ~ReplicationServer() override { CleanUp(); }

  bool Start() override;
  bool Stop(int timeoutMs) override;

 private:
  enum class State { Created, Running, Ended };

  std::optional<int> StartProcess();
  engine::Task<> Watch(engine::CancelToken ended);
  void Look();
  void Enqueue(std::string_view line);
  void ForwardLog();
  void HandleExit(int exitCode);
  void CleanUp();

  const Logger logger_;
  State state_ = State::Created;
  engine::CancelSource end_;
  std::mutex mutex_;  // guards the queue: a plain process writes from a thread of its own
  std::deque<std::string> logQueue_;

  const std::unique_ptr<NlProcess> nlProcess_;  // none for a plain process, which these are for:
  const std::string executable_;
  const std::vector<std::string> arguments_;
  std::optional<ChildProcess> process_;

  std::optional<ThreadResumer> threadResumer_;
};

}  // namespace quellin::periphery::hosting
