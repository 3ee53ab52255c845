#pragma once
#include <cstdint>
#include <string>

#include "quellin/foundation/Entity.h"

#include "engine/text/Enumeration.h"

namespace quellin {

enum class EntityOperation : std::uint8_t { Unknown, Create, Update, Destroy };
BOOST_DESCRIBE_ENUM(EntityOperation, Unknown, Create, Update, Destroy)

/// What two operations on one entity come to: a creation stays one until the entity is destroyed.
constexpr EntityOperation Merge(EntityOperation current, EntityOperation newer) {
  const bool stays = current == EntityOperation::Create && newer != EntityOperation::Destroy;
  return stays ? EntityOperation::Create : newer;
}

enum class DestroyReason : std::uint8_t {
  BadReason,
  ClientDestroy,
  DuplicateDestroy,
  QueryMoved,
  MaxEntitiesReached,
  MaxQueriesReached,
  UnauthorizedCreate,
};
BOOST_DESCRIBE_ENUM(DestroyReason, BadReason, ClientDestroy, DuplicateDestroy, QueryMoved,
                    MaxEntitiesReached, MaxQueriesReached, UnauthorizedCreate)

/// What a replication server says about an entity beside its components.
struct EntityWithMeta {
  Entity entityId;
  bool hasMeta = false;  // whether the record carries anything below
  bool hasStateAuthority = false;
  bool hasInputAuthority = false;
  bool isOrphan = false;  // nobody has authority over it
  std::uint32_t lod = 0;
  EntityOperation operation = EntityOperation::Unknown;
  DestroyReason destroyReason = DestroyReason::BadReason;

  bool IsAlive() const {
    return operation == EntityOperation::Create || operation == EntityOperation::Update;
  }
  bool IsDestroyed() const { return operation == EntityOperation::Destroy; }
  std::string ToString() const;
};

/// The same as it goes into a packet, behind the entity's index.
struct SerializedMeta {
  std::uint8_t version = 0;
  bool hasStateAuthority = false;
  bool hasInputAuthority = false;
  bool isOrphan = false;
  std::uint32_t lod = 0;
  EntityOperation operation = EntityOperation::Unknown;
  DestroyReason destroyReason = DestroyReason::BadReason;

  bool IsDeleted() const { return operation == EntityOperation::Destroy; }
};

}  // namespace quellin
