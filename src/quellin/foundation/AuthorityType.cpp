/*
 * Removes one authority from another by clearing its bits: Full without State is 3 & ~1 = 2, which
 * is Input.
 */
#include "quellin/foundation/AuthorityType.h"

#include <stdexcept>

namespace quellin {

AuthorityType Subtract(AuthorityType a, AuthorityType other) {
  const auto bits = static_cast<std::uint8_t>(a);
  const auto otherBits = static_cast<std::uint8_t>(other);
  if (bits > 3) throw std::invalid_argument("Unsupported AuthorityType (authorityType)");
  // An unknown value leaves None, State and Input as they are.
  if (otherBits > 3) {
    if (a == AuthorityType::Full) throw std::invalid_argument("Unsupported AuthorityType (other)");
    return a;
  }
  return static_cast<AuthorityType>(bits & ~otherBits);
}

}  // namespace quellin
