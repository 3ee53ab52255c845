#pragma once
#include <filesystem>
#include <string>

namespace engine {

/// The folders that the program may use. Only the user can look into the first three, which are
/// made when they are missing. The names end without a slash.
class Folders {
 public:
  /// For what must last: "/home/ann/.local/share/zevrin/data".
  static std::string Persistent();
  /// For what can be fetched or made again.
  static std::string Cache();
  static std::string Temporary();
  /// Throws, with the place and the cause, when nothing can be saved there.
  static void CheckWritable();

  /// The program's own data, and the part of it that is read as plain files. Not for writing.
  static std::string Assets();
  static std::string Streaming() { return Assets() + "/streaming"; }
  static void SetAssets(const std::filesystem::path& folder);

  /// Where the program's executable lies.
  static std::string Program();

  /// Whose folders these are: the user's, for a program of this name.
  static void SetProgram(const std::string& name);
  /// Puts the first three below another folder.
  static void SetRoot(const std::filesystem::path& root);
  /// Another one for what must last, before anything is kept.
  static void SetPersistent(const std::filesystem::path& folder);
};

}  // namespace engine
