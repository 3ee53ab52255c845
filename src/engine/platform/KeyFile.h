#pragma once
#include <filesystem>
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

 private:
  using Values = std::map<std::string, Json, std::less<>>;

  struct Version {
    std::uint64_t file = 0;
    std::int64_t time = 0, size = -1;
    friend bool operator==(const Version&, const Version&) = default;
  };
  Version Present() const;
  void ReadIfChanged();
  Values Read() const;

  RecordFile file_;
  Values saved_;  // as last read
  Version version_;
  Values changes_;           // null: deleted
  bool deletedAll_ = false;  // before the changes
};

}  // namespace engine
