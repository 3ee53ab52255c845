#pragma once
#include <atomic>
#include <cstdint>
#include <filesystem>

namespace engine {

/// What others have made never fills a disk: the last part stays for other programs. That is an
/// eighth of what is free, and half a gigabyte at most, so who has little room still enters a
/// space.
class DiskRoom {
 public:
  static constexpr char kNone[] = "The file cannot be written: the disk is nearly full";

  /// Octets that stay free. All that spaces ask for in a run leaves the same, so that they can't
  /// take an eighth after the other. Main thread only.
  static std::uint64_t ToLeave(const std::filesystem::path& folder);
  static bool Has(const std::filesystem::path& folder, std::uint64_t octets, std::uint64_t toLeave);
  /// Throws where there is no room for so much more. Main thread only.
  static void Need(const std::filesystem::path& folder, std::uint64_t octets);

  /// For tests: as if no disk had more left.
  static void SetFree(std::uint64_t octets) { most_ = octets; }

 private:
  static std::uint64_t Free(const std::filesystem::path& folder);

  inline static std::atomic<std::uint64_t> most_ = UINT64_MAX;
};

}  // namespace engine
