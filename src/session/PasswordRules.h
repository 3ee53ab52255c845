#pragma once
#include <string>

namespace zevrin::session {

/// What a new password must be like. An empty one is like none of it.
struct PasswordRules {
  explicit PasswordRules(const std::string& password);

  bool IsAtLeast8Chars;
  bool IsUppercaseAndLowercase;
  bool IsLatinLettersOnly;  // digits, blanks and punctuation are fine
  bool IsAtLeastOneNumeral;

  bool IsAllConditionsFulfilled() const {
    return IsAtLeast8Chars && IsUppercaseAndLowercase && IsLatinLettersOnly && IsAtLeastOneNumeral;
  }
};

}  // namespace zevrin::session
