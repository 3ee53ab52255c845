#pragma once
#include <filesystem>
#include <future>
#include <map>
#include <string>
#include <string_view>

#include "engine/platform/RecordFile.h"

namespace engine {

/// Values by key in one JSON file, which several processes share. Each reads what the others have
/// saved. Saving lays this one's own changes over the file, under a lock, and leaves the rest
/// alone. Only the user can read the file. Main thread only.
class KeyFile {
 public:
  explicit KeyFile(std::filesystem::path file) : file_(std::move(file)) {}

  /// Null when there is none.
  Json Get(std::string_view key);
  /// Of the keys that begin like this.
  int Count(std::string_view start);
  /// Null deletes.
  void Set(std::string_view key, Json value);
  void DeleteAll();

  /// Writes the changes. Throws std::runtime_error when that can't be; they are then still pending.
  void Save();
  /// The same without waiting for the disk or for other processes; if it fails the log is told.
  /// False while the last time hasn't ended: then nothing begins.
  bool BeginSaving();

 private:
  using Values = std::map<std::string, Json, std::less<>>;

  struct Changes {
    Values values;            // null: deleted
    bool deletedAll = false;  // before that

    bool IsEmpty() const { return values.empty() && !deletedAll; }
    void Add(Changes later);
    void ApplyTo(Values& all) const;
  };
  struct Version {
    std::uint64_t file = 0;
    std::int64_t time = 0, size = -1;
    friend bool operator==(const Version&, const Version&) = default;
  };
  struct Content {
    Values values;
    Version version;
  };
  static Version VersionOf(const RecordFile& file);
  static Values Read(const RecordFile& file);
  static Content Write(const RecordFile& file, const Changes& changes);
  bool IsSaving() const;
  void EndSaving();
  void ReadIfChanged();

  RecordFile file_;
  Content saved_;    // as last read
  Changes changes_;  // since then, but for those on their way
  Changes leaving_;  // on their way to the file
  std::future<Content> saving_;
};

}  // namespace engine
