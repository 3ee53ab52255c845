#pragma once
#include <functional>
#include <future>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/platform/ChildProcess.h"
#include "quellin/foundation/Text.h"

namespace quellin {

/// A child process of the engine's that is listened to line by line, and that ends with this object
/// at the latest.
class ChildProcess {
 public:
  /// Called on a thread of the process's own, the exit last.
  struct Listeners {
    std::function<void(std::string_view line)> onOutput;
    std::function<void(std::string_view line)> onError;
    std::function<void(int exitCode)> onExit;
  };

  /// Starts it. Throws std::system_error when that fails.
  ChildProcess(const std::string& executable, const std::vector<std::string>& arguments,
               Listeners listeners = {});
  ~ChildProcess();
  ChildProcess(const ChildProcess&) = delete;
  ChildProcess& operator=(const ChildProcess&) = delete;

  int Id() const { return process_.Id(); }
  void Kill() { process_.Kill(); }

  /// Its exit code, once it has ended and every listener has been called; none if that takes
  /// longer. A program ended by a signal has that signal's number plus 128.
  std::optional<int> WaitForExit(TimeSpan atMost) const;

 private:
  void Listen();
  int ReadUntilExit();

  const Listeners listeners_;
  engine::ChildProcess process_;
  std::promise<int> ending_;
  const std::shared_future<int> exitCode_ = ending_.get_future();
  std::thread thread_;
};

/// Splits an argument text at its blanks and tabs. What stands between double quotes stays
/// together. A double quote itself is written with a backslash before it, or twice within quotes;
/// backslashes before a double quote are written twice.
std::vector<std::string> SplitArguments(std::string_view text);

/// What came of a program. The texts have no white space at their ends.
struct ProcessResult {
  std::optional<int> exitCode;  // none: it took too long and was ended
  std::string output, errors;
};

/// Runs a program to its end, with an argument text as above. Throws when it can't be started.
ProcessResult RunProcess(const std::string& application, std::string_view arguments,
                         TimeSpan waitTime);

/// Lets everybody read and run a file, and its owner change it. False when that fails.
bool FixUnixPermissions(const std::string& path);

}  // namespace quellin
