#pragma once
#include <filesystem>
#include <set>

namespace engine {

/// An empty file that a process holds while it is in the middle of something. It stays when that
/// has ended or the process has died; only then nobody holds it any more.
class HeldFile {
 public:
  /// If there can't be a file, such as on a full disk, the log is told, and only this process knows
  /// that it is held.
  explicit HeldFile(const std::filesystem::path& file);
  ~HeldFile();
  HeldFile(const HeldFile&) = delete;
  HeldFile& operator=(const HeldFile&) = delete;

  /// From now on only this process still counts it as held.
  void LetGo();
  /// Whether it lies there: another may have taken its name.
  bool IsAt(const std::filesystem::path& place) const;

  enum class State {
    Missing,
    Left,  // whoever held it has ended in the middle of it
    Held   // by this process or another
  };
  static State Find(const std::filesystem::path& file);

 private:
  inline static std::multiset<std::filesystem::path> own_;

  std::filesystem::path path_;
  int file_;
};

}  // namespace engine
