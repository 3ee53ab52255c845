#pragma once
#include <filesystem>
#include <string>

// Scenes are downloaded, so a path that one of them gives is a stranger's. Whoever reads or writes
// a file by such a path goes through here. Both throw std::invalid_argument for one that leads
// elsewhere.

namespace engine {

/// A place below "files" in the persistent folder, where nothing else of the program lies. A
/// relative path begins there.
std::filesystem::path PathToWrite(const std::string& fromScene);

/// The same, or a file of the program's assets or of its cache.
std::filesystem::path PathToRead(const std::string& fromScene);

}  // namespace engine
