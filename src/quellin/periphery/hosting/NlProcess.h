#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/loop/Task.h"
#include "engine/platform/ChildProcess.h"
#include "quellin/foundation/Logger.h"
#include "quellin/foundation/Signal.h"
#include "quellin/periphery/hosting/LineSplitter.h"

namespace quellin::periphery::hosting {

/// What to start.
struct NlProcessStartupInfo {
  /// The text is split as SplitArguments() says; no shell sees it.
  NlProcessStartupInfo(std::string executablePath, std::string_view arguments);

  std::string executablePath;
  std::vector<std::string> arguments;
  std::map<std::string, std::string> environmentVariables;  // beside this program's own
  bool raiseOnExit = false;

  std::string ToString() const;
};

/// A child process that is looked after once a frame, so that all it tells comes on the main
/// thread. It ends with this object at the latest; listeners may destroy that.
class NlProcess {
 public:
  explicit NlProcess(NlProcessStartupInfo startupInfo);
  ~NlProcess() { Dispose(); }

  /// A line of its output; none behind the last. Its errors go where this program's go.
  Signal<const std::optional<std::string>&> OutputDataReceived;
  Signal<> Exited;  // once, after its last line

  /// Logs why not.
  bool Start();
  /// Output that is not read holds the process up.
  void BeginOutputReadLine();
  /// Asks it to end, and waits. False when it still runs.
  bool Terminate(int timeoutMs);
  /// Ends it at once. Nothing is told any more.
  void Dispose();

  int Id() const { return id_; }  // -1 until it has started
  bool HasExited() const { return exitCode_.has_value(); }
  int ExitCode() const { return exitCode_.value_or(0); }

  /// Whether another process runs the same executable.
  bool IsProcessAlreadyRunning() const;

 private:
  enum class Output { Unread, Reading, Ended };

  engine::Task<> Watch(engine::CancelToken disposed);
  void Look();
  std::vector<std::optional<std::string>> ReadLines();

  const NlProcessStartupInfo startupInfo_;
  const Logger logger_;
  std::optional<engine::ChildProcess> process_;
  engine::CancelSource disposal_;
  LineSplitter lineSplitter_;
  Output output_ = Output::Unread;
  int id_ = -1;
  std::optional<int> exitCode_;
};

}  // namespace quellin::periphery::hosting
