#include "engine/content/DownloadCache.h"

#include <unistd.h>

#include "engine/platform/Folders.h"

namespace engine {
namespace {

std::filesystem::path Folder() {
  return std::filesystem::path(Folders::Cache()) / "content";
}

}  // namespace

std::vector<std::string> DownloadCache::Folders() {
  return {Folder()};
}

bool DownloadCache::IsReady() {
  std::error_code ignored;
  std::filesystem::create_directories(Folder(), ignored);
  return access(Folder().c_str(), W_OK) == 0;
}

bool DownloadCache::Clear() {
  std::error_code error;
  std::filesystem::remove_all(Folder(), error);
  return !error;
}

std::filesystem::path DownloadCache::PlaceOf(const std::string& path, const ContentFile& file) {
  return Folder() / file.sha256 / std::filesystem::path(path).filename();
}

bool DownloadCache::Has(const std::string& path, const ContentFile& file) {
  std::error_code missing;
  return std::filesystem::file_size(PlaceOf(path, file), missing) == file.size && !missing;
}

}  // namespace engine
