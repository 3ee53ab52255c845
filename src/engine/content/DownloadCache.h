#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "engine/content/ContentCatalog.h"

namespace engine {

/// Fetched files, kept for the next time, each in a folder that is named by the hash of its
/// content. A file appears here only when it is whole.
class DownloadCache {
 public:
  static std::vector<std::string> Folders();
  static bool IsReady();  // false when there is no place to write
  /// On a nearly full disk what is needed now takes the place of what was needed least lately, but
  /// of nothing that may be in use. Answers whether there is room; if not, all stays.
  static bool MakeRoom(std::uint64_t octets);
  /// Answers whether all is gone.
  static bool Clear();

  /// Where a file belongs that is called `path` in its catalog, there already or not.
  static std::filesystem::path PlaceOf(const std::string& path, const ContentFile& file);
  static bool Has(const std::string& path, const ContentFile& file);
};

}  // namespace engine
