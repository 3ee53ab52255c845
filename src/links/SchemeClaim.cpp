#include "links/SchemeClaim.h"

#include <cstdlib>

#include "engine/core/Guard.h"
#include "engine/platform/ChildProcess.h"
#include "engine/platform/Files.h"
#include "engine/text/Texts.h"

namespace zevrin::links {

namespace fs = std::filesystem;

namespace {

/// Where the desktop looks for the programs of its user.
fs::path Applications() {
  const char *data = std::getenv("XDG_DATA_HOME"), *home = std::getenv("HOME");
  if (data && *data == '/') return fs::path(data) / "applications";
  return fs::path(home ? home : "") / ".local/share/applications";
}

}  // namespace

SchemeClaim::SchemeClaim(const std::string& scheme, const std::vector<std::string>& command)
    : entry_(Applications() / (scheme + "-links.desktop")) {
  const std::string type = "x-scheme-handler/" + scheme;
  text_ = "[Desktop Entry]\nType=Application\nNoDisplay=true\nName=" + scheme +
          "\nMimeType=" + type + ";\nExec=" + Quoted(command) + " %u\n";
  fs::create_directories(entry_.parent_path());
  engine::WriteFile(entry_, text_);
  engine::ChildProcess({.program = "xdg-mime", .arguments = {"default", entry_.filename(), type}});
}

void SchemeClaim::Renew() {
  if (entry_.empty() || fs::exists(entry_)) return;
  const auto enter = [this] { engine::WriteFile(entry_, text_); };
  if (!engine::Guarded("Taking the links again", nullptr, enter)) entry_.clear();
}

/// Unless another run has written its own by now.
SchemeClaim::~SchemeClaim() {
  if (entry_.empty() || !fs::exists(entry_)) return;
  engine::Guarded("Giving back the links", nullptr, [this] {
    if (engine::ReadFile(entry_) == text_) fs::remove(entry_);
  });
}

/// Within quotes, what means something has a backslash, and each backslash is written twice. Simple
/// openers of links don't know quotes, so there are none without need.
std::string SchemeClaim::Quoted(const std::vector<std::string>& command) {
  std::vector<std::string> arguments;
  for (const std::string& argument : command) {
    std::string inside;
    for (const char c : argument) {
      if (c == '"' || c == '`' || c == '$') inside += R"(\\)";
      if (c == '\\') inside += R"(\\\)";
      if (c == '%') inside += '%';
      inside += c;
    }
    const bool isPlain = argument.find_first_of(" \t\"'\\><~|&;$*?#()`") == argument.npos;
    arguments.push_back(isPlain ? inside : '"' + inside + '"');
  }
  return engine::Join(arguments, " ");
}

}  // namespace zevrin::links
