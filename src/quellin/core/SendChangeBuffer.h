#pragma once
#include <span>
#include <vector>

#include "quellin/core/AckedEntities.h"
#include "quellin/core/ChangeBuffer.h"
#include "quellin/core/SentCache.h"
#include "quellin/foundation/DateTimeProvider.h"

namespace quellin::core {

using ChangeBufferSentCache = SentCache<ChangeBuffer>;

/// What a channel still has to tell the server: for each entity one update, into which all its
/// changes are merged, and commands and inputs. Urgent updates come first, and all become more
/// urgent while they wait.
///
/// A lost update is queued again without what later packets carry anyway. As long as changes that
/// must arrive in order are not acknowledged, each newer update of their entity carries them too.
class SendChangeBuffer : public ChangeBuffer {
 public:
  SendChangeBuffer(const IComponentInfo& definition, const AckedEntities& ackedEntities,
                   const IDateTimeProvider& clock)
      : definition_(definition), ackedEntities_(ackedEntities), clock_(clock) {}

  /// Throws when something is queued for the entity already.
  void CreateEntity(const Entity& entity, std::span<const ComponentData> data);
  void UpdateEntity(const Entity& entity, std::span<const ComponentData> data);
  void RemoveComponents(const Entity& entity, std::span<const std::uint32_t> componentTypes);
  /// Of an entity that the server never heard of nothing is sent.
  void DestroyEntity(const Entity& entity, std::int64_t priority = kDestroyPriority);

  /// Whether there is something to send. The destruction of an entity can wait until the server has
  /// heard of it.
  bool HasChanges() const;

  /// Adds the updates that are waiting, most urgent first: creations and destructions to the first
  /// list, all others to the second. They point into this buffer.
  void GetPrioritizedChanges(std::vector<EntityChange>& existenceChanges,
                             std::vector<EntityChange>& updateChanges) const;
  /// To be called before that.
  void ApplyOrderedComponentsFromSent(const ChangeBufferSentCache& sentCache);

  /// Moves updates that have been written into the record of their packet.
  void AppendSentUpdates(ChangeBuffer& record, std::span<const Entity> written);

  /// A packet has arrived.
  void Acknowledge(const ChangeBuffer& delivered, ChangeBufferSentCache& sentCache);
  /// A packet is lost. Empties its record.
  void ResetWithLostChanges(ChangeBuffer& lost, ChangeBufferSentCache& sentCache);

  void Clear();

 private:
  static constexpr std::int64_t kCreatePriority = 100;
  static constexpr std::int64_t kChangePriority = 1;
  static constexpr std::int64_t kDestroyPriority = 1000;

  OutgoingEntityUpdate& Pending(const Entity& entity);
  void Fold(OutgoingEntityUpdate& update, std::span<const ComponentData> data);
  void RequeueCreation(const Entity& entity, Rented<OutgoingEntityUpdate> lost,
                       ChangeBufferSentCache& sentCache);
  void RequeueUpdate(const Entity& entity, Rented<OutgoingEntityUpdate> lost,
                     const ChangeBufferSentCache& sentCache);
  void PutBeforePending(const Entity& entity, Rented<OutgoingEntityUpdate> earlier);

  const IComponentInfo& definition_;
  const AckedEntities& ackedEntities_;
  const IDateTimeProvider& clock_;
  EntitySet sentEntities_;                 // written into a packet since they were last destroyed
  DeltaComponents orderedComponents_{16};  // scratch
};

}  // namespace quellin::core
