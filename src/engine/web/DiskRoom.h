#pragma once
#include <atomic>
#include <cstdint>
#include <filesystem>

namespace engine {

/// What others have made never fills a disk: the last part stays for other programs. That is an
/// eighth of what is free, and half a gigabyte at most, so who has little room still enters a
/// space. Where he goes next may take half of that, but no more, also in many steps: a space can
/// lead on by itself.
class DiskRoom {
 public:
  static constexpr char kNone[] = "The file cannot be written: the disk is nearly full";

  static constexpr std::uint64_t kMostToLeave = 512 << 20;

  /// Octets that stay free. All that spaces ask for in a run leaves the same, so that they can't
  /// take an eighth after the other. Main thread only.
  static std::uint64_t ToLeave(const std::filesystem::path& folder);
  /// The whole of it, as if this run had taken nothing, nor earlier ones what they have `kept`.
  static std::uint64_t Reserve(const std::filesystem::path& folder, std::uint64_t kept = 0);
  static std::uint64_t Free(const std::filesystem::path& folder);
  static bool Has(const std::filesystem::path& folder, std::uint64_t octets, std::uint64_t toLeave);
  /// Throws where there is no room for so much more. Main thread only.
  static void Need(const std::filesystem::path& folder, std::uint64_t octets);

  /// What has come to stay in this run, and what of that has gone again. Main thread only.
  static void Take(std::uint64_t octets) { taken_ += octets; }
  static void GiveBack(std::uint64_t octets) { taken_ -= octets; }

  /// For tests: as if no disk had more left.
  static void SetFree(std::uint64_t octets) { most_ = octets; }

 private:
  inline static std::atomic<std::uint64_t> most_ = UINT64_MAX;
  inline static std::uint64_t taken_ = 0;
};

}  // namespace engine
