/*
 * Starts a program with posix_spawnp, reads what it writes through pipes and finds out how it
 * ended. The constructor opens the pipes asked for, hands their writing ends to the child and
 * keeps the reading ends. From then on the owner waits with WaitForOutput(), reads the streams and
 * asks for the exit code, which is kept once it is known. A mutex guards that code, so that a
 * signal can't go out while the child is being collected.
 */
#include "engine/platform/ChildProcess.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <system_error>
#include <thread>

namespace engine {
namespace {

// An added variable takes the place of an inherited one of the same name, so the child doesn't get
// both.
std::vector<std::string> Environment(const std::map<std::string, std::string>& added) {
  std::vector<std::string> all;
  for (char** each = environ; *each; ++each) {
    const std::string variable = *each;
    if (!added.contains(variable.substr(0, variable.find('=')))) all.push_back(variable);
  }
  for (const auto& [name, value] : added) all.push_back(name + '=' + value);
  return all;
}

// They point into the texts, which must outlive them unchanged. The null at the end tells the
// system where the list stops.
std::vector<char*> Pointers(std::vector<std::string>& texts) {
  std::vector<char*> pointers;
  for (auto& text : texts) pointers.push_back(text.data());
  pointers.push_back(nullptr);
  return pointers;
}

[[noreturn]] void FailWith(int error, const std::string& what) {
  throw std::system_error(error, std::generic_category(), what);
}

int ToExitCode(int status) {
  // As shells do it: a child killed by SIGKILL, which is 9, gives 137.
  return WIFSIGNALED(status) ? 128 + WTERMSIG(status) : WEXITSTATUS(status);
}

}  // namespace

ChildProcess::ChildProcess(const Start& start) {
  // By custom a program finds its own name in front of its arguments.
  std::vector<std::string> arguments{start.program};
  arguments.insert(arguments.end(), start.arguments.begin(), start.arguments.end());
  auto environment = Environment(start.environment);

  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  // Whoever reads there meets the end at once and takes nothing from our terminal.
  posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
  const int output = start.readsOutput ? output_.Open() : -1;
  const int errors = start.readsErrors ? errors_.Open() : -1;
  if (output >= 0) posix_spawn_file_actions_adddup2(&files, output, STDOUT_FILENO);
  if (errors >= 0) posix_spawn_file_actions_adddup2(&files, errors, STDERR_FILENO);
  // The actions run in the order they are added. Before the copies above, this would close the
  // pipes they copy from.
  posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
  const int error = posix_spawnp(&id_, start.program.c_str(), &files, nullptr,
                                 Pointers(arguments).data(), Pointers(environment).data());
  posix_spawn_file_actions_destroy(&files);
  // While we hold a writing end, the reading end never comes to its end.
  if (output >= 0) close(output);
  if (errors >= 0) close(errors);
  if (error != 0) FailWith(error, start.program + " can't be started");
}

ChildProcess::~ChildProcess() {
  // Somebody must ask for the exit code, or the system keeps it.
  if (!ExitCode()) std::thread([id = id_] { waitpid(id, nullptr, 0); }).detach();
}

std::optional<int> ChildProcess::ExitCode(double waitSeconds) {
  using Steady = std::chrono::steady_clock;
  const auto end = Steady::now() + std::chrono::duration<double>(waitSeconds);
  for (;;) {
    {
      const std::lock_guard lock(mutex_);
      int status;
      // The system gives the status out once, so it is kept for later calls. With no time to wait,
      // this looks once and returns.
      if (!exitCode_ && waitpid(id_, &status, WNOHANG) == id_) exitCode_ = ToExitCode(status);
      if (exitCode_ || Steady::now() >= end) return exitCode_;
    }
    // Outside the lock, so that Stop() and Kill() get through during a long wait.
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
}

void ChildProcess::WaitForOutput(double atMostSeconds) const {
  // A closed stream has -1 here, which poll passes over.
  pollfd pipes[] = {{output_.File(), POLLIN, 0}, {errors_.File(), POLLIN, 0}};
  poll(pipes, std::size(pipes), static_cast<int>(atMostSeconds * 1000));
}

void ChildProcess::Stop() {
  Signal(SIGTERM);
}
void ChildProcess::Kill() {
  Signal(SIGKILL);
}

void ChildProcess::Signal(int signal) {
  const std::lock_guard lock(mutex_);
  if (!exitCode_) kill(id_, signal);  // later its number may be another's
}

// To be called in the child. If the parent died before the request was made, no signal would come
// for it; a changed parent number shows that.
void ChildProcess::EndWithParent(int parent) {
  prctl(PR_SET_PDEATHSIG, SIGTERM);
  if (getppid() != parent) raise(SIGTERM);
}

int ChildProcess::Stream::Open() {
  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) FailWith(errno, "There can't be a pipe");
  file_ = ends[0];
  // Our end alone: the child still waits when the pipe is full.
  fcntl(file_, F_SETFL, O_NONBLOCK);
  return ends[1];
}

void ChildProcess::Stream::Close() {
  if (file_ >= 0) close(std::exchange(file_, -1));
}

// An empty text means that there is nothing yet, no value that the stream has ended. If the end
// comes right after some text, this call gives the text and the next one no value.
std::optional<std::string> ChildProcess::Stream::Read() {
  if (file_ < 0) return std::nullopt;
  std::string text;
  char part[1 << 14];
  ssize_t count;
  while ((count = read(file_, part, sizeof part)) > 0) {
    text.append(part, static_cast<std::size_t>(count));
  }
  if (count == 0) {
    Close();
    if (text.empty()) return std::nullopt;
  }
  return text;
}

}  // namespace engine
