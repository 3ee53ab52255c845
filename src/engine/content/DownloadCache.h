#pragma once
#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "engine/content/ContentCatalog.h"
#include "engine/loop/Task.h"

namespace engine {

/// Fetched files, kept for the next time, each in a folder that is named by the hash of its
/// content. A file appears here only when it is whole. Main thread only.
class DownloadCache {
 public:
  using Files = std::map<std::string, ContentFile>;  // by their paths in a catalog

  static std::vector<std::string> Folders();
  static bool IsReady();  // false when there is no place to write
  /// What it takes of a disk. Of a space of small files that is far more than their octets.
  static std::uint64_t RoomFor(const ContentFile& file);
  /// On a nearly full disk what is needed now takes the place of what was needed least lately, but
  /// of nothing that this run or another may need. Answers for how much more of `files` there can
  /// be room; if that is less, all stays. They take of what DiskRoom leaves only as much as comes
  /// back with the space that the person leaves for them: else he could go nowhere from there.
  static std::uint64_t MakeRoom(std::uint64_t octets, const Files& files);
  /// Answers whether all is gone.
  static bool Clear();

  /// Where a file belongs that is called `path` in its catalog, there already or not.
  static std::filesystem::path PlaceOf(const std::string& path, const ContentFile& file);
  /// Never reads it: what nobody has looked into yet is there if it has its size.
  static bool Has(const std::string& path, const ContentFile& file);

  /// From now on this run may need them. Has another thread look for damage in those that it
  /// doesn't know yet, which takes seconds for a film. No task if it knows them all; otherwise to
  /// be asked again after it.
  static Task<> LookInto(const Files& files);
  /// Waits in place for the one that has begun last.
  static void AwaitLook();

  /// It has just come, and is the one that was announced.
  static void Add(const std::string& path, const ContentFile& file);
  /// The person goes on: of all that he has needed up to now he may only need these.
  static void LeaveAllBut(const std::vector<const Files*>& inUse);
  /// He has given these up, unless they are among the others. Answers whether he needed any.
  static bool Leave(const std::vector<const Files*>& left, const std::vector<const Files*>& inUse);
};

}  // namespace engine
