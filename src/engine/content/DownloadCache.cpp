#include "engine/content/DownloadCache.h"

#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <functional>
#include <map>

#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/web/DiskRoom.h"

namespace engine {
namespace {

std::filesystem::path Folder() {
  return std::filesystem::path(Folders::Cache()) / "content";
}

/// A new version of a file gets a folder of its own, and nobody tells that the old one is done
/// with. So what wasn't needed for two months goes, and parts of files that no process can still be
/// fetching.
void RemoveOld() {
  using Time = std::filesystem::file_time_type;
  constexpr std::chrono::days kKept(60), kLongestDownload(1);
  std::error_code ignored;
  std::vector<std::filesystem::path> old;
  const auto removeIfOld = [&](const auto& entry, std::chrono::days kept) {
    const Time needed = entry.last_write_time(ignored);
    if (!ignored && needed < Time::clock::now() - kept) old.push_back(entry);
  };
  for (const auto& entry : std::filesystem::recursive_directory_iterator(Folder(), ignored)) {
    if (entry.is_directory(ignored)) removeIfOld(entry, kKept);
    if (entry.path().extension() == ".part") removeIfOld(entry, kLongestDownload);
  }
  for (const auto& path : old) std::filesystem::remove_all(path, ignored);
}

using ByTime =
    std::multimap<std::filesystem::file_time_type, std::filesystem::path, std::greater<>>;

/// What was needed last comes first.
ByTime AllKept() {
  std::error_code ignored;
  ByTime folders;
  for (const auto& entry : std::filesystem::directory_iterator(Folder(), ignored)) {
    folders.emplace(entry.last_write_time(ignored), entry);
  }
  return folders;
}

std::uint64_t SizeOf(const std::filesystem::path& folder) {
  std::error_code ignored, gone;
  std::uint64_t octets = 0;
  for (const auto& file : std::filesystem::directory_iterator(folder, ignored)) {
    const std::uint64_t size = file.file_size(gone);
    if (!gone) octets += size;
  }
  return octets;
}

/// Of the others those stay that were needed last.
void RemoveBeyond(std::uint64_t room) {
  std::error_code ignored;
  for (const auto& [needed, folder] : AllKept()) {
    room -= std::min(room, SizeOf(folder));
    if (room == 0) std::filesystem::remove_all(folder, ignored);
  }
}

using Verdict = std::pair<std::filesystem::file_time_type, bool>;

/// Of the files that this run has needed.
std::map<std::filesystem::path, Verdict>& Verdicts() {
  static auto* verdicts = new std::map<std::filesystem::path, Verdict>;
  return *verdicts;
}

// Each file is looked into once in a run, and again when it has changed.
bool IsUndamaged(const std::filesystem::path& place, const std::string& sha256) {
  auto& verdicts = Verdicts();
  try {
    const auto changed = std::filesystem::last_write_time(place);
    const auto [known, isNew] = verdicts.try_emplace(place);
    if (isNew) last_write_time(place.parent_path(), std::filesystem::file_time_type::clock::now());
    if (isNew || known->second.first != changed) {
      known->second = {changed, ToHex(Sha256(ReadFile(place))) == sha256};
    }
    if (known->second.second) return true;
    verdicts.erase(known);
    std::filesystem::remove(place);
  } catch (const std::runtime_error&) {
    // What can't be read is fetched again as well.
  }
  return false;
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

bool DownloadCache::MakeRoom(std::uint64_t octets) {
  const auto hasRoom = [](std::uint64_t needed) {
    return DiskRoom::Has(Folder(), needed, DiskRoom::ToLeave(Folder()));
  };
  if (hasRoom(octets)) return true;
  constexpr std::chrono::days kMaybeInUse(1);  // by another window
  const auto old = std::filesystem::file_time_type::clock::now() - kMaybeInUse;
  std::vector<std::filesystem::path> spare;  // what was needed last comes first
  std::uint64_t lacking = octets;            // without all that
  for (const auto& [needed, folder] : AllKept()) {
    const auto isThere = [&](const auto& file) { return file.first.parent_path() == folder; };
    if (needed > old || std::ranges::any_of(Verdicts(), isThere)) continue;
    spare.push_back(folder);
    lacking -= std::min(lacking, SizeOf(folder));
  }
  if (!hasRoom(lacking)) return false;
  for (; !spare.empty() && !hasRoom(octets); spare.pop_back()) {
    std::error_code ignored;
    std::filesystem::remove_all(spare.back(), ignored);
  }
  return hasRoom(octets);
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
  constexpr std::uint64_t kMost = 5ull << 30;
  static const bool isTidy = (RemoveOld(), RemoveBeyond(kMost), true);
  (void)isTidy;
  std::error_code missing;
  const auto place = PlaceOf(path, file);
  return std::filesystem::file_size(place, missing) == file.size && !missing &&
         IsUndamaged(place, file.sha256);
}

}  // namespace engine
