#pragma once
#include <filesystem>
#include <string_view>

#include "engine/json/Json.h"

namespace engine {

/// A JSON object in a file that somebody would miss, with a copy beside it. If the file gets
/// damaged, as by a slip of whoever edits it or by a failing disk, it is put aside, and the copy
/// takes its place. If it is deleted there is none any more. Only the user can read the two.
class RecordFile {
 public:
  explicit RecordFile(std::filesystem::path file) : file_(std::move(file)) {}

  const std::filesystem::path& Path() const { return file_; }
  /// Null when there is none.
  Json Read() const;
  /// Throws std::runtime_error, and then what was there still is. Several writers need a lock.
  void Write(std::string_view text) const;

 private:
  std::filesystem::path Copy() const { return file_.string() + ".copy"; }
  void RenewCopy() const;
  std::filesystem::path PutAside() const;

  std::filesystem::path file_;
};

}  // namespace engine
