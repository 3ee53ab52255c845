/*
 * Takes the process's arguments from the kernel when something first asks for them, and keeps them
 * behind a mutex. Has() and Value() search a copy that All() makes, so a Set() from another thread
 * doesn't disturb a search.
 */
#include "engine/platform/CommandLine.h"

#include <algorithm>
#include <fstream>
#include <mutex>

namespace engine {
namespace {

struct CommandLineState {
  std::mutex mutex;
  std::vector<std::string> arguments;
};

CommandLineState& TheCommandLine() {
  static auto* state = [] {
    auto* made = new CommandLineState;
    std::ifstream file("/proc/self/cmdline", std::ios::binary);
    // Each argument ends with a NUL there, so one with spaces stays whole and an empty one is
    // kept.
    for (std::string argument; std::getline(file, argument, '\0');) {
      made->arguments.push_back(argument);
    }
    return made;
  }();
  return *state;
}

}  // namespace

std::vector<std::string> CommandLine::All() {
  const std::lock_guard lock(TheCommandLine().mutex);
  return TheCommandLine().arguments;
}

void CommandLine::Set(std::vector<std::string> arguments) {
  const std::lock_guard lock(TheCommandLine().mutex);
  TheCommandLine().arguments = std::move(arguments);
}

bool CommandLine::Has(std::string_view option) {
  const auto all = All();
  return std::ranges::find(all, option) != all.end();
}

std::optional<std::string> CommandLine::Value(std::string_view option) {
  const auto all = All();
  for (std::size_t i = 1; i < all.size(); ++i) {
    const std::string_view argument = all[i];
    if (!argument.starts_with(option)) continue;
    if (argument.size() == option.size()) {
      // The next argument is taken whatever it looks like: "--a --b" gives "--b" as the value of
      // "--a".
      if (i + 1 < all.size()) return all[i + 1];
    } else if (argument[option.size()] == '=') {
      return std::string(argument.substr(option.size() + 1));
    }
  }
  return std::nullopt;
}

}  // namespace engine
