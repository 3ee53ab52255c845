#pragma once
#include <string>
#include <vector>

#include "engine/platform/ChildProcess.h"
#include "engine/platform/Folders.h"

namespace zevrin::app {

/// One of the programs as a person starts it, without a display. Its files lie below `home`.
class StartedProgram {
 public:
  std::string output, errors;  // as far as they have been read

  StartedProgram(const std::string& name, std::vector<std::string> arguments,
                 const std::string& home)
      : process_({.program = engine::Folders::Program() + '/' + name,
                  .arguments = std::move(arguments),
                  .environment = {{"XDG_DATA_HOME", home},
                                  {"XDG_CACHE_HOME", home + "/cache"},
                                  {"DISPLAY", ""},
                                  {"WAYLAND_DISPLAY", ""}},
                  .readsOutput = true,
                  .readsErrors = true}) {}
  ~StartedProgram() {
    process_.Stop();
    if (Status(20) < 0) process_.Kill();
  }

  bool HasSaid(const std::string& text) {
    Read();
    return output.find(text) != output.npos;
  }
  /// Waits for its end; -1 if that doesn't come.
  int Status(int seconds = 120) {
    for (int i = 0; i < 20 * seconds && !process_.ExitCode(0.05); ++i) Read();
    Read();
    return process_.ExitCode().value_or(-1);
  }

 private:
  void Read() {
    while (Add(output, process_.ReadOutput()) | Add(errors, process_.ReadErrors())) continue;
  }
  static int Add(std::string& text, const std::optional<std::string>& more) {
    text += more.value_or("");
    return more && !more->empty();
  }

  engine::ChildProcess process_;
};

}  // namespace zevrin::app
