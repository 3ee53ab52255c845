/*
 * Holds the checks that keep absolute and relative ids apart, along with the hash and the text
 * form of an id.
 */
#include "quellin/foundation/Entity.h"

#include <stdexcept>

#include "quellin/foundation/Text.h"

namespace quellin {

void Entity::AssertAbsolute() const {
  if (!isAbsolute) {
    throw std::logic_error(TextOf("expected absolute entityID, got relative ", index));
  }
}

void Entity::AssertRelative() const {
  if (isAbsolute) {
    throw std::logic_error(TextOf("expected relative entityID, got absolute ", index));
  }
}

void Entity::AssertSameType(const Entity& a, const Entity& b) {
  // Demands of b the kind that a has, so the message names b's index.
  a.isAbsolute ? b.AssertAbsolute() : b.AssertRelative();
}

std::uint32_t Entity::GetHashCode() const {
  std::uint32_t hash = 2166136261;
  // The kind is part of the hash, so equal numbers of different kinds usually hash apart. Unsigned
  // overflow simply wraps.
  for (const std::uint32_t field : {index, std::uint32_t{version}, std::uint32_t{isAbsolute}}) {
    hash = hash * 16777619 ^ field;
  }
  return hash;
}

std::string Entity::ToString() const {
  // The text does not show the kind: a relative and an absolute 12 look alike.
  return version == 0 ? TextOf(index) : TextOf(index, "(", version, ")");
}

}  // namespace quellin
