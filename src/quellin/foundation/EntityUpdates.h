#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "quellin/foundation/Channel.h"
#include "quellin/foundation/DeltaComponents.h"
#include "quellin/foundation/EntityMeta.h"
#include "quellin/foundation/Pool.h"

namespace quellin {

/// What has been received about one entity.
struct IncomingEntityUpdate {
  EntityWithMeta meta;
  DeltaComponents components;
  ChannelID channelID;

  /// Taken from a store of spare ones that the whole process shares.
  static Rented<IncomingEntityUpdate> New();

  const Entity& GetEntity() const { return meta.entityId; }
  bool IsCreate() const { return meta.operation == EntityOperation::Create; }
  bool IsDestroy() const { return meta.operation == EntityOperation::Destroy; }

  /// Folds in what came later about the same entity.
  void Merge(const IncomingEntityUpdate& later);
  void ResetState();
  std::string ToString() const;
};

/// What is to be sent about one entity.
struct OutgoingEntityUpdate {
  EntityOperation operation = EntityOperation::Unknown;
  std::int64_t priority = 0;
  DeltaComponents components{16};

  /// Taken from a store of spare ones that the whole process shares.
  static Rented<OutgoingEntityUpdate> New();
  Rented<OutgoingEntityUpdate> Clone() const;

  bool IsCreate() const { return operation == EntityOperation::Create; }
  bool IsUpdate() const { return operation == EntityOperation::Update; }
  bool IsDestroy() const { return operation == EntityOperation::Destroy; }
  bool HasExistenceOperation() const { return IsCreate() || IsDestroy(); }

  /// Queues a further change behind this one.
  void Add(const OutgoingEntityUpdate& newer);
  /// Takes out what a newer update carries too: this one was lost, the newer one is on its way.
  void Subtract(const OutgoingEntityUpdate& newer, const IComponentInfo& definition);
  void ResetState();
  std::string ToString() const;
};

/// An entity's pending update with what goes in front of it. Refers to the update, does not keep
/// it.
struct EntityChange {
  Entity id;
  const OutgoingEntityUpdate* update = nullptr;
  SerializedMeta meta;
};

struct EntityCreateChange {
  Entity id;
  ComponentUpdates data;
};

struct EntityUpdateChange {
  Entity id;
  ComponentUpdates data;
  std::int64_t priority = 0;
};

struct EntityRemoveChange {
  Entity id;
  std::vector<std::uint32_t> remove;  // component types
  std::int64_t priority = 0;
};

}  // namespace quellin
