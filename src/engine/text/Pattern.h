#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// A regular expression over UTF-8 text, with Unicode categories (\p{Lu}), look-ahead and
/// look-behind. Throws std::invalid_argument for one that makes no sense.
class Pattern {
 public:
  enum class Case { Exact, Ignored };

  explicit Pattern(std::string_view pattern, Case letters = Case::Exact);
  ~Pattern();
  Pattern(Pattern&&) noexcept;
  Pattern& operator=(Pattern&&) noexcept;

  /// The whole text, and each (group) of it; "" for a group that took no part.
  using Match = std::vector<std::string>;

  bool MatchesAll(std::string_view text) const;
  bool IsIn(std::string_view text) const;
  std::optional<Match> First(std::string_view text) const;
  std::vector<Match> Each(std::string_view text) const;
  /// $1 in the replacement stands for the first group.
  std::string Replace(std::string_view text, std::string_view replacement) const;

 private:
  class Compiled;
  std::unique_ptr<Compiled> compiled_;
};

}  // namespace engine
