#include "engine/platform/Processes.h"

#include <signal.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace engine {
namespace {

namespace fs = std::filesystem;

/// The numbers that entries of a folder are called by. They come and go while it is read.
std::vector<int> NumbersIn(const fs::path& folder) {
  std::vector<int> numbers;
  std::error_code failure;
  for (fs::directory_iterator each(folder, failure), end; each != end; each.increment(failure)) {
    if (const int number = std::atoi(each->path().filename().c_str())) numbers.push_back(number);
  }
  return numbers;
}

/// The file reads "number (name) state ...", and the name may hold anything.
bool IsStopped(const fs::path& status) {
  std::ifstream file(status);
  std::string text;
  std::getline(file, text, '\0');
  const auto nameEnd = text.rfind(')');
  return nameEnd != text.npos && text.compare(nameEnd, 3, ") T") == 0;
}

}  // namespace

std::vector<Processes::Running> Processes::All() {
  std::vector<Running> all;
  for (const int id : NumbersIn("/proc")) {
    std::error_code failure;
    const auto program = fs::read_symlink("/proc/" + std::to_string(id) + "/exe", failure);
    if (!failure) all.push_back({id, program});
  }
  return all;
}

std::vector<std::uint64_t> Processes::SuspendedThreads(int process) {
  const fs::path folder = "/proc/" + std::to_string(process) + "/task";
  std::vector<std::uint64_t> suspended;
  for (const int thread : NumbersIn(folder)) {
    if (IsStopped(folder / std::to_string(thread) / "stat")) suspended.push_back(thread);
  }
  return suspended;
}

bool Processes::Resume(int process, std::uint64_t thread) {
  return tgkill(process, static_cast<pid_t>(thread), SIGCONT) == 0;
}

}  // namespace engine
