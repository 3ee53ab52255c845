/*
 * Works out where the program keeps its data and its cache, holds the paths behind one mutex, and
 * makes a folder when its path is asked for. The paths start out for the name "engine".
 * SetProgram() and SetRoot() replace both and SetPersistent() only the one for data; none of them
 * moves what the old folders contain, and the new path counts from the next call.
 */
#include "engine/platform/Folders.h"

#include <unistd.h>

#include <cstdlib>
#include <mutex>
#include <stdexcept>

#include "engine/platform/Files.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

struct FoldersState {
  std::mutex mutex;
  fs::path persistent, cache, assets;
};

// What the environment names, else a place below the home folder, else one for temporary files.
fs::path UserFolder(const char* variable, const char* belowHome, const std::string& program) {
  const auto named = [](const char* name) -> fs::path {
    const char* value = std::getenv(name);
    // A relative path is passed over like a missing one, since it would change with the working
    // directory.
    return value && *value == '/' ? value : "";
  };
  if (const auto folder = named(variable); !folder.empty()) return folder / program;
  // With HOME=/home/ann, no XDG_CACHE_HOME and the program "zevrin", the cache is
  // /home/ann/.cache/zevrin.
  if (const auto home = named("HOME"); !home.empty()) return home / belowHome / program;
  // The user's number keeps users apart who share the temporary folder.
  return fs::temp_directory_path() / (program + "-" + std::to_string(getuid()));
}

void Place(FoldersState& state, const std::string& program) {
  state.persistent = UserFolder("XDG_DATA_HOME", ".local/share", program) / "data";
  state.cache = UserFolder("XDG_CACHE_HOME", ".cache", program);
}

FoldersState& TheFolders() {
  static auto* state = [] {
    auto* made = new FoldersState;
    Place(*made, "engine");
    return made;
  }();
  return *state;
}

// Gets a pointer to the member rather than the path, so that the path is read under the lock.
std::string Made(const fs::path FoldersState::*which, const char* below = "") {
  const std::lock_guard lock(TheFolders().mutex);
  const fs::path folder = *below ? TheFolders().*which / below : TheFolders().*which;
  std::error_code ignored;  // whoever writes there tells
  // True only if this call has made the folder; one that was there keeps its permissions.
  if (fs::create_directories(folder, ignored)) {
    fs::permissions(folder, fs::perms::owner_all, ignored);
  }
  return folder;
}

}  // namespace

std::string Folders::Persistent() {
  return Made(&FoldersState::persistent);
}
std::string Folders::Cache() {
  return Made(&FoldersState::cache);
}
std::string Folders::Temporary() {
  return Made(&FoldersState::cache, "temporary");
}

void Folders::CheckWritable() {
  const std::string content(1 << 16, ' ');  // a full disk may still take a few letters
  for (const std::string& folder : {Persistent(), Cache()}) {
    // The process's number keeps two programs that check at once from removing each other's
    // sample.
    const fs::path sample = folder + "/sample-" + std::to_string(getpid());
    try {
      WriteFile(sample, content);
    } catch (const std::exception& failure) {
      throw std::runtime_error(std::string("Nothing can be saved: ") + failure.what());
    }
    std::error_code ignored;
    fs::remove(sample, ignored);
  }
}

std::string Folders::Assets() {
  const std::lock_guard lock(TheFolders().mutex);
  // Empty until SetAssets() has been called.
  return TheFolders().assets;
}
void Folders::SetAssets(const fs::path& folder) {
  const std::lock_guard lock(TheFolders().mutex);
  TheFolders().assets = folder;
}

std::string Folders::Program() {
  return fs::read_symlink("/proc/self/exe").parent_path();
}

void Folders::SetProgram(const std::string& name) {
  const std::lock_guard lock(TheFolders().mutex);
  // Also replaces what SetRoot() or SetPersistent() has set, so those have to come after it.
  Place(TheFolders(), name);
}
void Folders::SetRoot(const fs::path& root) {
  const std::lock_guard lock(TheFolders().mutex);
  TheFolders().persistent = root / "data";
  TheFolders().cache = root / "cache";
}
void Folders::SetPersistent(const fs::path& folder) {
  const std::lock_guard lock(TheFolders().mutex);
  TheFolders().persistent = folder;
}

}  // namespace engine
