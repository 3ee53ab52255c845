#pragma once
#include <filesystem>

namespace engine {

/// An empty file that a process holds while it is in the middle of something. It stays when that
/// has ended or the process has died; only then nobody holds it any more.
class HeldFile {
 public:
  /// Tells the log if it can't be held.
  explicit HeldFile(const std::filesystem::path& file);
  ~HeldFile();
  HeldFile(const HeldFile&) = delete;
  HeldFile& operator=(const HeldFile&) = delete;

  /// By this process or another.
  static bool IsHeld(const std::filesystem::path& file);

 private:
  int file_;
};

}  // namespace engine
