#pragma once
#include <filesystem>
#include <string>
#include <string_view>

namespace engine {

/// The whole content. Throws std::runtime_error that names the file when it can't be read.
std::string ReadFile(const std::filesystem::path& file);

/// Makes the file and its folder, or replaces the file in one go: whoever reads it meanwhile, or
/// after a crash, finds the old content or the new. Only its owner can read it. Throws
/// std::runtime_error, and then the old content is still there.
void WriteFile(const std::filesystem::path& file, std::string_view content);

/// Adds to the end of a file, which is made when it is missing. Throws std::runtime_error.
void AppendToFile(const std::filesystem::path& file, std::string_view content);

}  // namespace engine
