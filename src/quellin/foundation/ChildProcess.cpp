#include "quellin/foundation/ChildProcess.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

extern "C" {  // which this header forgets to say
#include <sys/pidfd.h>
}

#include "engine/core/Guard.h"

namespace quellin {
namespace {

[[noreturn]] void Fail(int error, const std::string& what) {
  throw std::system_error(error, std::generic_category(), what);
}

/// Takes the argument that the text begins with.
std::string TakeArgument(std::string_view& text) {
  std::string argument;
  bool isQuoted = false;
  while (!text.empty() && (isQuoted || (text[0] != ' ' && text[0] != '\t'))) {
    std::size_t taken = 1;
    if (text[0] == '\\') {
      taken = std::min(text.find_first_not_of('\\'), text.size());
      const bool isBeforeQuote = text.substr(taken).starts_with('"');
      argument.append(isBeforeQuote ? taken / 2 : taken, '\\');
      if (isBeforeQuote && taken % 2 == 1) argument += text[taken++];
    } else if (isQuoted && text.starts_with("\"\"")) {
      argument += text[taken++];
    } else if (text[0] == '"') {
      isQuoted = !isQuoted;
    } else {
      argument += text[0];
    }
    text.remove_prefix(taken);
  }
  return argument;
}

}  // namespace

ChildProcess::File::~File() {
  if (number_ >= 0) close(number_);
}

/// Cuts what comes out of a pipe into lines.
class ChildProcess::Lines {
 public:
  Lines(const File& pipe, const std::function<void(std::string_view)>& listener)
      : pipe_(pipe), listener_(listener) {}
  ~Lines() {
    if (!pending_.empty()) Tell(pending_);
  }

  /// Reads all there is. False once the other end has been closed.
  bool Read() {
    char part[4096];
    for (;;) {
      const auto count = read(pipe_.Number(), part, sizeof part);
      if (count < 0 && errno == EINTR) continue;
      if (count <= 0) return count < 0 && errno == EAGAIN;
      pending_.append(part, static_cast<std::size_t>(count));
      TellWholeLines();
    }
  }

 private:
  void TellWholeLines() {
    std::size_t begin = 0;
    for (std::size_t end; (end = pending_.find('\n', begin)) != pending_.npos; begin = end + 1) {
      Tell(std::string_view(pending_).substr(begin, end - begin));
    }
    pending_.erase(0, begin);
  }
  void Tell(std::string_view line) const {
    if (!listener_) return;
    engine::Guarded("A line of a process was handled badly", nullptr, [&] { listener_(line); });
  }

  const File& pipe_;
  const std::function<void(std::string_view)>& listener_;
  std::string pending_;
};

ChildProcess::ChildProcess(const std::string& executable, const std::vector<std::string>& arguments,
                           Listeners listeners)
    : listeners_(std::move(listeners)) {
  const auto makePipe = [] {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) Fail(errno, "A pipe can't be made");
    fcntl(ends[0], F_SETFL, O_NONBLOCK);  // the child's end waits while the pipe is full
    return std::pair(File(ends[0]), File(ends[1]));
  };
  auto [output, outputEnd] = makePipe();
  auto [error, errorEnd] = makePipe();
  Start(executable, arguments, outputEnd, errorEnd);
  thread_ = std::thread(
      [this, output = std::move(output), error = std::move(error)] { Listen(output, error); });
}

void ChildProcess::Start(const std::string& executable, const std::vector<std::string>& arguments,
                         const File& output, const File& error) {
  std::vector<char*> texts{const_cast<char*>(executable.c_str())};
  for (const auto& argument : arguments) texts.push_back(const_cast<char*>(argument.c_str()));
  texts.push_back(nullptr);

  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_adddup2(&files, output.Number(), STDOUT_FILENO);
  posix_spawn_file_actions_adddup2(&files, error.Number(), STDERR_FILENO);
  const int problem =
      posix_spawnp(&id_, executable.c_str(), &files, nullptr, texts.data(), environ);
  posix_spawn_file_actions_destroy(&files);
  if (problem != 0) Fail(problem, executable + " can't be started");
  handle_ = File(pidfd_open(id_, 0));
}

ChildProcess::~ChildProcess() {
  Kill();
  thread_.join();
}

void ChildProcess::Kill() {
  pidfd_send_signal(handle_.Number(), SIGKILL, nullptr, 0);
}

void ChildProcess::Listen(const File& output, const File& error) {
  {
    Lines outputLines(output, listeners_.onOutput), errorLines(error, listeners_.onError);
    pollfd events[] = {
        {handle_.Number(), POLLIN, 0}, {output.Number(), POLLIN, 0}, {error.Number(), POLLIN, 0}};
    while (events[0].revents == 0) {
      poll(events, std::size(events), -1);
      // Also once after the end: what it wrote last is still in the pipes.
      if (!outputLines.Read()) events[1].fd = -1;
      if (!errorLines.Read()) events[2].fd = -1;
    }
  }
  int status = 0;
  waitpid(id_, &status, 0);
  const int exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
  if (listeners_.onExit) {
    engine::Guarded("The end of a process was handled badly", nullptr,
                    [&] { listeners_.onExit(exitCode); });
  }
  ending_.set_value(exitCode);
}

std::optional<int> ChildProcess::WaitForExit(TimeSpan atMost) const {
  if (exitCode_.wait_for(atMost) != std::future_status::ready) return {};
  return exitCode_.get();
}

std::vector<std::string> SplitArguments(std::string_view text) {
  std::vector<std::string> arguments;
  for (;;) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    if (text.empty()) return arguments;
    arguments.push_back(TakeArgument(text));
  }
}

}  // namespace quellin
