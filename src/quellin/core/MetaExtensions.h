#pragma once
#include "quellin/foundation/AuthorityType.h"
#include "quellin/foundation/EntityMeta.h"

namespace quellin::core {

constexpr AuthorityType GetAuthorityType(bool hasStateAuthority, bool hasInputAuthority) {
  return static_cast<AuthorityType>(hasStateAuthority | hasInputAuthority << 1);
}

/// What the server says that this client may decide about the entity.
constexpr AuthorityType Authority(const EntityWithMeta& meta) {
  return GetAuthorityType(meta.hasStateAuthority, meta.hasInputAuthority);
}

}  // namespace quellin::core
