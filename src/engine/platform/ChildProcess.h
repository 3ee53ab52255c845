#pragma once
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace engine {

/// A program that this one has started: without a shell, without a window, and without any file or
/// socket that is open here. It goes on when this object goes. From any thread.
class ChildProcess {
 public:
  struct Start {
    std::string program;  // a path, or a name to look for in PATH
    std::vector<std::string> arguments = {};
    std::map<std::string, std::string> environment = {};  // beside this program's own
    /// Streams to be read here; the others go where this program's go. One that is not read in time
    /// holds the child up.
    bool readsOutput = false;
    bool readsErrors = false;
  };

  /// Throws std::system_error when the program can't be started.
  explicit ChildProcess(const Start& start);
  ~ChildProcess();
  ChildProcess(const ChildProcess&) = delete;
  ChildProcess& operator=(const ChildProcess&) = delete;

  int Id() const { return id_; }

  /// What it has written since the last time, maybe nothing. Never waits. None once there can't be
  /// any more.
  std::optional<std::string> ReadOutput() { return output_.Read(); }
  std::optional<std::string> ReadErrors() { return errors_.Read(); }
  /// Returns when one of these two has news, or after that many seconds.
  void WaitForOutput(double atMostSeconds) const;

  /// Its exit code, or 128 and the number of the signal that ended it. None while it runs; waits up
  /// to that many seconds for it.
  std::optional<int> ExitCode(double waitSeconds = 0);

  /// Asks it to end, or ends it.
  void Stop();
  void Kill();

  /// For the child: from now on it is asked to end when its parent does, however that ends. It is
  /// told the parent's number, which may have ended meanwhile.
  static void EndWithParent(int parent);

 private:
  // The end of a pipe that is read here.
  class Stream {
   public:
    ~Stream() { Close(); }
    int Open();  // returns the child's end
    std::optional<std::string> Read();
    int File() const { return file_; }

   private:
    void Close();
    int file_ = -1;
  };
  void Signal(int signal);

  Stream output_, errors_;
  int id_ = 0;
  std::mutex mutex_;
  std::optional<int> exitCode_;
};

}  // namespace engine
