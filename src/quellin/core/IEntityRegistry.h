#pragma once
#include "quellin/foundation/AuthorityType.h"
#include "quellin/foundation/Entity.h"

namespace quellin::core {

/// Which entities a client knows, and what it may decide about them.
class IEntityRegistry {
 public:
  virtual ~IEntityRegistry() = default;
  virtual bool EntityExists(const Entity& entity) const = 0;
  virtual bool HasAuthorityOverEntity(const Entity& entity, AuthorityType authority) const = 0;
};

}  // namespace quellin::core
