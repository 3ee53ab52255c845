#pragma once
#include <cstdint>
#include <filesystem>
#include <string>

namespace engine {

/// A part of a file, at first all of it. Its octets stay where they are until somebody reads them,
/// and are those of the file that was opened, whatever becomes of its name.
class FilePart {
 public:
  /// Throws std::runtime_error when there is no such file, or nobody may read it.
  explicit FilePart(const std::filesystem::path& file);
  ~FilePart();
  FilePart(const FilePart&) = delete;
  FilePart& operator=(const FilePart&) = delete;

  std::uint64_t Size() const { return size_; }
  void Narrow(std::uint64_t first, std::uint64_t size);

  /// At most so many octets from there on. Throws std::runtime_error once somebody has written into
  /// the file: what was read before doesn't go with the rest.
  std::string Read(std::uint64_t from, std::size_t most) const;

 private:
  /// When it was written to for the last time, and what that made of it.
  struct Version {
    std::int64_t size, seconds, nanoseconds;
    bool operator==(const Version&) const = default;
  };
  Version Now() const;

  int file_;
  Version opened_;
  std::uint64_t first_ = 0, size_ = 0;
};

}  // namespace engine
