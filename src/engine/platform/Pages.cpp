#include "engine/platform/Pages.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>
#include <thread>

#include "engine/core/Console.h"
#include "engine/platform/Device.h"

namespace engine {
namespace {

CaughtPages* catching = nullptr;

// The system's own starter for whatever the user prefers. It gets the address as an argument; no
// shell reads it.
bool Start(std::string address) {
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
  std::string program = "xdg-open";
  char* arguments[] = {program.data(), address.data(), nullptr};
  pid_t process;
  const int error = posix_spawnp(&process, program.c_str(), &files, nullptr, arguments, environ);
  posix_spawn_file_actions_destroy(&files);
  if (error != 0) {
    LogError("Nothing can be opened, xdg-open does not start: " + std::string(strerror(error)));
    return false;
  }
  std::thread([process] { waitpid(process, nullptr, 0); }).detach();
  return true;
}

bool IsAllowed(std::string_view address) {
  const auto colon = address.find(':');
  std::string scheme(address.substr(0, colon));
  for (char& c : scheme) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  return colon != std::string_view::npos &&
         (scheme == "http" || scheme == "https" || scheme == "mailto");
}

// An address may hold only these characters; others are written as %XX.
std::string Escaped(std::string_view address) {
  constexpr std::string_view kMarks = "-._~:/?#[]@!$&()*+,;=%";
  std::string escaped;
  for (const unsigned char c : address) {
    const bool isPlain =
        c < 128 && (std::isalnum(c) || kMarks.find(static_cast<char>(c)) != kMarks.npos);
    if (isPlain) {
      escaped += static_cast<char>(c);
    } else {
      constexpr char kDigits[] = "0123456789ABCDEF";
      escaped += {'%', kDigits[c >> 4], kDigits[c & 15]};
    }
  }
  return escaped;
}

}  // namespace

bool OpenPage(std::string_view address) {
  if (!IsAllowed(address)) {
    LogWarning("Only http, https and mailto addresses are opened");
    return false;
  }
  const std::string escaped = Escaped(address);
  if (catching) {
    catching->opened.push_back(escaped);
    return true;
  }
  if (!Device::HasDisplay()) {
    // What follows may hold secrets.
    LogInfo("A page to look at: " + escaped.substr(0, escaped.find_first_of("?#")));
    return true;
  }
  return Start(escaped);
}

bool OpenFolder(const std::filesystem::path& folder) {
  if (!std::filesystem::is_directory(folder)) {
    LogWarning("There is no folder " + folder.string());
    return false;
  }
  const std::string path = std::filesystem::absolute(folder);
  if (catching) {
    catching->opened.push_back(path);
    return true;
  }
  if (!Device::HasDisplay()) {
    LogInfo("A folder to look at: " + path);
    return true;
  }
  return Start(path);
}

CaughtPages::CaughtPages() : outer_(std::exchange(catching, this)) {}
CaughtPages::~CaughtPages() {
  catching = outer_;
}

}  // namespace engine
