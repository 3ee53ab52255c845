/*
 * Runs regular expressions through ICU, which works on UTF-16, so texts are converted on the way
 * in and results on the way out. A pattern is compiled once, in the constructor, and each call
 * makes its own matcher from it. A bad pattern throws std::invalid_argument, while a failure
 * during matching throws std::runtime_error.
 */
#include "engine/text/Pattern.h"

#include <unicode/regex.h>

#include <stdexcept>

namespace engine {
namespace {

void Check(UErrorCode error) {
  if (U_FAILURE(error))
    throw std::runtime_error(std::string("Matching failed: ") + u_errorName(error));
}

std::string Utf8Of(const icu::UnicodeString& text) {
  std::string utf8;
  return text.toUTF8String(utf8);
}

}  // namespace

// Keeps the ICU types out of the header.
class Pattern::Compiled {
 public:
  Compiled(std::string_view pattern, Case letters) {
    UErrorCode error = U_ZERO_ERROR;
    UParseError place;
    pattern_.reset(icu::RegexPattern::compile(
        icu::UnicodeString::fromUTF8(pattern),
        letters == Case::Ignored ? UREGEX_CASE_INSENSITIVE : 0, place, error));
    if (U_FAILURE(error)) throw std::invalid_argument("No pattern: " + std::string(pattern));
  }

  /// The text must outlive the matcher.
  std::unique_ptr<icu::RegexMatcher> On(const icu::UnicodeString& text) const {
    UErrorCode error = U_ZERO_ERROR;
    std::unique_ptr<icu::RegexMatcher> matcher(pattern_->matcher(text, error));
    Check(error);
    return matcher;
  }

 private:
  std::unique_ptr<icu::RegexPattern> pattern_;
};

Pattern::Pattern(std::string_view pattern, Case letters)
    : compiled_(std::make_unique<Compiled>(pattern, letters)) {}
// The destructor and the moves are defined here because unique_ptr needs the complete Compiled to
// delete it.
Pattern::~Pattern() = default;
Pattern::Pattern(Pattern&&) noexcept = default;
Pattern& Pattern::operator=(Pattern&&) noexcept = default;

bool Pattern::MatchesAll(std::string_view text) const {
  // A named variable, since the matcher refers to the text instead of copying it.
  const auto wide = icu::UnicodeString::fromUTF8(text);
  UErrorCode error = U_ZERO_ERROR;
  const bool matches = compiled_->On(wide)->matches(error);
  Check(error);
  return matches;
}

bool Pattern::IsIn(std::string_view text) const {
  return First(text).has_value();
}

std::optional<Pattern::Match> Pattern::First(std::string_view text) const {
  // Collects all matches even though one is wanted, so on long texts this costs as much as Each.
  auto matches = Each(text);
  if (matches.empty()) return std::nullopt;
  return std::move(matches.front());
}

std::vector<Pattern::Match> Pattern::Each(std::string_view text) const {
  const auto wide = icu::UnicodeString::fromUTF8(text);
  const auto matcher = compiled_->On(wide);
  std::vector<Match> matches;
  UErrorCode error = U_ZERO_ERROR;
  // find also returns false on an error, so the check after the loop tells the end of the matches
  // from a failure.
  while (matcher->find(error)) {
    Match match;
    // Group 0 is the whole match and is not included in groupCount, hence <=.
    for (int group = 0; group <= matcher->groupCount(); ++group) {
      match.push_back(Utf8Of(matcher->group(group, error)));
    }
    matches.push_back(std::move(match));
  }
  Check(error);
  return matches;
}

std::string Pattern::Replace(std::string_view text, std::string_view replacement) const {
  const auto wide = icu::UnicodeString::fromUTF8(text);
  UErrorCode error = U_ZERO_ERROR;
  const auto replaced =
      compiled_->On(wide)->replaceAll(icu::UnicodeString::fromUTF8(replacement), error);
  Check(error);
  return Utf8Of(replaced);
}

}  // namespace engine
