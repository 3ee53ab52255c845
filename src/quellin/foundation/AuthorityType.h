#pragma once
#include <cstdint>

#include "engine/text/Enumeration.h"

namespace quellin {

/// What a client may decide about an entity: its replicated state, its input, or both.
enum class AuthorityType : std::uint8_t { None = 0, State = 1, Input = 2, Full = 3 };
BOOST_DESCRIBE_ENUM(AuthorityType, None, State, Input, Full)

constexpr bool ControlsState(AuthorityType a) {
  return a == AuthorityType::State || a == AuthorityType::Full;
}
constexpr bool ControlsInput(AuthorityType a) {
  return a == AuthorityType::Input || a == AuthorityType::Full;
}

/// Full contains State and Input, but not None.
constexpr bool Contains(AuthorityType a, AuthorityType other) {
  return a == other || (a == AuthorityType::Full && other != AuthorityType::None);
}

/// Whether a holder of `a` may pass `other` on.
constexpr bool CanTransfer(AuthorityType a, AuthorityType other) {
  return a != AuthorityType::None && (a == other || ControlsState(a));
}

/// What is left of `a` without `other`. Throws for values that are no authority type.
AuthorityType Subtract(AuthorityType a, AuthorityType other);

}  // namespace quellin
