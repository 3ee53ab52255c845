/*
 * Starts a program and listens to it on a thread of its own, which polls both pipes and the exit
 * code and cuts the output into lines for the listeners. When the program has ended, that thread
 * calls onExit and then fulfils the promise that WaitForExit waits for. RunProcess builds on this
 * to collect the output of a program within a time limit.
 */
#include "quellin/foundation/ChildProcess.h"

#include <filesystem>

#include "engine/core/Guard.h"

namespace quellin {
namespace {

/// Cuts what comes out of a pipe into lines.
class Lines {
 public:
  explicit Lines(const std::function<void(std::string_view)>& listener) : listener_(listener) {}
  // Text behind the last newline counts as a line too. Both Lines of ReadUntilExit die when it
  // returns, so this happens before onExit.
  ~Lines() {
    if (!pending_.empty()) Tell(pending_);
  }

  /// False once there is no more to come.
  bool Add(const std::optional<std::string>& text) {
    if (!text) return false;
    pending_ += *text;
    std::size_t begin = 0;
    // With "ab\ncd\nef" this tells "ab" and "cd" and leaves begin at 6, so that "ef" waits for the
    // rest of its line.
    for (std::size_t end; (end = pending_.find('\n', begin)) != pending_.npos; begin = end + 1) {
      Tell(std::string_view(pending_).substr(begin, end - begin));
    }
    pending_.erase(0, begin);
    return true;
  }

 private:
  void Tell(std::string_view line) const {
    if (!listener_) return;
    engine::Guarded("A line of a process was handled badly", nullptr, [&] { listener_(line); });
  }

  // Only a reference: the function must outlive this object.
  const std::function<void(std::string_view)>& listener_;
  std::string pending_;
};

void TrimEnd(std::string& text) {
  // For text that is all white space the search gives npos, and npos + 1 wraps to 0, which erases
  // everything.
  text.erase(text.find_last_not_of(" \t\n\v\f\r") + 1);
}

/// Takes the argument that the text begins with.
std::string TakeArgument(std::string_view& text) {
  std::string argument;
  bool isQuoted = false;
  // Blanks end an argument only outside quotes; without a closing quote it runs to the end of the
  // text.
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

// Members are set up in the order of their declaration. The thread must stay the last of them,
// since Listen uses all the others at once.
ChildProcess::ChildProcess(const std::string& executable, const std::vector<std::string>& arguments,
                           Listeners listeners)
    : listeners_(std::move(listeners)),
      process_({.program = executable,
                .arguments = arguments,
                .readsOutput = true,
                .readsErrors = true}),
      thread_(&ChildProcess::Listen, this) {}

ChildProcess::~ChildProcess() {
  // Without this the join would last until the program ended by itself. A listener must not
  // destroy this object, as the thread would then join itself.
  Kill();
  thread_.join();
}

// The pipes don't tell the end: what the process leaves behind may keep them open.
int ChildProcess::ReadUntilExit() {
  constexpr double kPause = 0.05;  // seconds
  Lines output(listeners_.onOutput), errors(listeners_.onError);
  for (bool areOpen = true;;) {
    if (areOpen) process_.WaitForOutput(kPause);
    // Asked before the pipes are read: the other way round, output written between the read and
    // the exit would be lost. Once both pipes are closed the pause moves here, so that the loop
    // doesn't spin.
    const auto exitCode = process_.ExitCode(areOpen ? 0 : kPause);
    areOpen = output.Add(process_.ReadOutput());
    // Uses |= and not ||, which would skip reading the errors while the output is still open.
    areOpen |= errors.Add(process_.ReadErrors());
    if (exitCode) return *exitCode;
  }
}

void ChildProcess::Listen() {
  const int exitCode = ReadUntilExit();
  if (listeners_.onExit) {
    engine::Guarded("The end of a process was handled badly", nullptr,
                    [&] { listeners_.onExit(exitCode); });
  }
  // Comes after onExit, so a listener that calls WaitForExit on this thread only uses up its whole
  // waiting time.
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
    // A quoted empty argument counts: a "b c" "" gives three arguments, the last one empty.
    arguments.push_back(TakeArgument(text));
  }
}

ProcessResult RunProcess(const std::string& application, std::string_view arguments,
                         TimeSpan waitTime) {
  ProcessResult result;
  const auto collectIn = [](std::string& text) {
    return [&text](std::string_view line) { text.append(line) += '\n'; };
  };
  {
    // The end of this block kills the process if need be and joins its thread. Only then may the
    // texts be trimmed, since the listeners append to them from that thread.
    const ChildProcess process(application, SplitArguments(arguments),
                               {collectIn(result.output), collectIn(result.errors), nullptr});
    result.exitCode = process.WaitForExit(waitTime);
  }
  TrimEnd(result.output);
  TrimEnd(result.errors);
  return result;
}

bool FixUnixPermissions(const std::string& path) {
  std::error_code failure;
  // Replaces the whole mode instead of adding to it; the error code keeps a failure from being
  // thrown.
  std::filesystem::permissions(path, std::filesystem::perms(0755), failure);
  return !failure;
}

}  // namespace quellin
