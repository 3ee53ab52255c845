#pragma once
#include "quellin/core/EntityMap.h"
#include "quellin/core/IEntityRegistry.h"

namespace quellin::core {

/// A registry for channels that are used without a client. It refers to what it is given.
class EntityRegistry final : public IEntityRegistry {
 public:
  EntityRegistry(const EntitySet& knownEntities, const EntityMap<AuthorityType>& authorities)
      : knownEntities_(knownEntities), authorities_(authorities) {}

  bool EntityExists(const Entity& entity) const override { return knownEntities_.Contains(entity); }
  bool HasAuthorityOverEntity(const Entity& entity, AuthorityType authority) const override {
    const AuthorityType* const held = authorities_.Find(entity);
    return held && Contains(*held, authority);
  }

 private:
  const EntitySet& knownEntities_;
  const EntityMap<AuthorityType>& authorities_;
};

}  // namespace quellin::core
