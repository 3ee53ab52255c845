#pragma once
#include <compare>
#include <optional>
#include <string>
#include <string_view>

namespace quellin {

/// A version as in 1.2.3-rc.1+b5, ordered by the rules of semantic versioning: a release stands
/// above its pre-releases, the build does not count.
struct SemVersion {
  int major = 0;
  int minor = 0;
  int patch = 0;
  std::string prerelease;  // behind "-"
  std::string build;       // behind "+"

  /// Minor and patch may be missing, and whatever follows the version is left aside. Parse throws
  /// for a text that does not begin with a number.
  static SemVersion Parse(std::string_view text);
  static std::optional<SemVersion> TryParse(std::string_view text);

  std::string ToString() const;

  friend std::strong_ordering operator<=>(const SemVersion& a, const SemVersion& b);
  friend bool operator==(const SemVersion& a, const SemVersion& b);
};

}  // namespace quellin
