#include "session/PasswordRules.h"

#include <algorithm>

#include "engine/text/Texts.h"

namespace zevrin::session {

PasswordRules::PasswordRules(const std::string& password) {
  using std::ranges::all_of, std::ranges::any_of;
  const auto isLatin = [](char32_t c) { return (c >= ' ' && c <= '~') || engine::IsDigit(c); };
  const auto characters = engine::ToUtf32(password);
  IsAtLeast8Chars = engine::LengthInUnits(password) >= 8;
  IsUppercaseAndLowercase =
      any_of(characters, engine::IsUpper) && any_of(characters, engine::IsLower);
  IsLatinLettersOnly = !characters.empty() && all_of(characters, isLatin);
  IsAtLeastOneNumeral = any_of(characters, engine::IsDigit);
}

}  // namespace zevrin::session
