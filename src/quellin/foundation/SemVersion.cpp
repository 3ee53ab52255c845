#include "quellin/foundation/SemVersion.h"

#include <charconv>
#include <stdexcept>
#include <tuple>

#include "quellin/foundation/Text.h"

namespace quellin {
namespace {

/// Takes a run of digits off the text.
bool TakeNumber(std::string_view& text, int& number) {
  const auto digits = text.substr(0, text.find_first_not_of("0123456789"));
  text.remove_prefix(digits.size());
  return std::from_chars(digits.data(), digits.data() + digits.size(), number).ec == std::errc();
}

bool Take(std::string_view& text, char mark) {
  if (!text.starts_with(mark)) return false;
  text.remove_prefix(1);
  return true;
}

/// Takes what stands before the mark, or all of it.
std::string_view TakeUntil(std::string_view& text, char mark) {
  const auto part = text.substr(0, text.find(mark));
  text.remove_prefix(part.size());
  return part;
}

std::optional<int> AsNumber(std::string_view identifier) {
  int number;
  const auto* end = identifier.data() + identifier.size();
  const auto result = std::from_chars(identifier.data(), end, number);
  if (result.ec != std::errc() || result.ptr != end) return {};
  return number;
}

std::strong_ordering CompareIdentifiers(std::string_view a, std::string_view b) {
  const auto x = AsNumber(a), y = AsNumber(b);
  if (x && y) return *x <=> *y;
  if (x || y) return y.has_value() <=> x.has_value();  // numbers rank lower
  return a <=> b;
}

std::strong_ordering ComparePrereleases(std::string_view a, std::string_view b) {
  if (a.empty() || b.empty()) return a.empty() <=> b.empty();
  for (;;) {
    const auto order = CompareIdentifiers(TakeUntil(a, '.'), TakeUntil(b, '.'));
    if (order != 0) return order;
    const bool hasMore = Take(a, '.'), otherHasMore = Take(b, '.');
    if (!hasMore || !otherHasMore) return hasMore <=> otherHasMore;
  }
}

}  // namespace

std::optional<SemVersion> SemVersion::TryParse(std::string_view text) {
  SemVersion version;
  if (!TakeNumber(text, version.major)) return {};
  if (Take(text, '.') && !TakeNumber(text, version.minor)) return {};
  if (Take(text, '.') && !TakeNumber(text, version.patch)) return {};
  if (Take(text, '-')) version.prerelease = TakeUntil(text, '+');
  if (Take(text, '+')) version.build = text;
  return version;
}

SemVersion SemVersion::Parse(std::string_view text) {
  if (auto version = TryParse(text)) return *std::move(version);
  throw std::invalid_argument(TextOf(text, " is not valid Semantic Version"));
}

std::string SemVersion::ToString() const {
  auto text = TextOf(major, ".", minor, ".", patch);
  if (!prerelease.empty()) text += "-" + prerelease;
  if (!build.empty()) text += "+" + build;
  return text;
}

bool operator==(const SemVersion& a, const SemVersion& b) {
  return std::tie(a.major, a.minor, a.patch, a.prerelease) ==
         std::tie(b.major, b.minor, b.patch, b.prerelease);
}

std::strong_ordering operator<=>(const SemVersion& a, const SemVersion& b) {
  const auto order = std::tie(a.major, a.minor, a.patch) <=> std::tie(b.major, b.minor, b.patch);
  return order != 0 ? order : ComparePrereleases(a.prerelease, b.prerelease);
}

}  // namespace quellin
