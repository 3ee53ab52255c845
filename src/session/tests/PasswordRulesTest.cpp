/*
 * Writes the rules that a password meets as a short text, so that each line shows one rule failing
 * by itself.
 */
#include "session/PasswordRules.h"

#include <gtest/gtest.h>

namespace zevrin::session {
namespace {

TEST(PasswordRules, EachFailsOnItsOwn) {
  const auto met = [](const char* password) {
    const PasswordRules rules(password);
    return std::string(rules.IsAtLeast8Chars ? "8" : "") +
           (rules.IsUppercaseAndLowercase ? "A" : "") + (rules.IsLatinLettersOnly ? "L" : "") +
           (rules.IsAtLeastOneNumeral ? "1" : "");
  };
  // A blank and a tilde are no letters, so they don't break the rule on Latin ones.
  EXPECT_EQ(met("Abc ~ef1"), "8AL1");
  EXPECT_EQ(met("Abcdef1"), "AL1");
  EXPECT_EQ(met("abcdefg1"), "8L1");
  EXPECT_EQ(met("Abcdéfg1"), "8A1");
  EXPECT_EQ(met("Abcdefgh"), "8AL");
  EXPECT_EQ(met(""), "");
}

}  // namespace
}  // namespace zevrin::session
