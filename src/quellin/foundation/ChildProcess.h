#pragma once
#include <functional>
#include <future>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "quellin/foundation/Text.h"

namespace quellin {

/// Another program that runs beside this one, without a window and without a shell. It ends with
/// this object at the latest.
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

  int Id() const { return id_; }
  void Kill();

  /// Its exit code, once it has ended and every listener has been called; none if that takes
  /// longer. A program ended by a signal has that signal's number plus 128.
  std::optional<int> WaitForExit(TimeSpan atMost) const;

 private:
  /// A number of an open file that closes itself.
  class File {
   public:
    explicit File(int number = -1) : number_(number) {}
    File(File&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
    File& operator=(File&& other) noexcept {
      std::swap(number_, other.number_);
      return *this;
    }
    ~File();
    int Number() const { return number_; }

   private:
    int number_;
  };
  class Lines;

  void Start(const std::string& executable, const std::vector<std::string>& arguments,
             const File& output, const File& error);
  void Listen(const File& output, const File& error);

  const Listeners listeners_;
  int id_ = 0;
  File handle_;
  std::promise<int> ending_;
  const std::shared_future<int> exitCode_ = ending_.get_future();
  std::thread thread_;
};

/// Splits an argument text at its blanks and tabs. What stands between double quotes stays
/// together. A double quote itself is written with a backslash before it, or twice within quotes;
/// backslashes before a double quote are written twice.
std::vector<std::string> SplitArguments(std::string_view text);

}  // namespace quellin
