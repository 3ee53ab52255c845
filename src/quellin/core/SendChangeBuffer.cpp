/*
 * Merges outgoing changes into one update per entity and keeps account of them until their packet
 * has arrived or is lost. ApplyOrderedComponentsFromSent() and GetPrioritizedChanges() prepare the
 * updates for writing, and AppendSentUpdates() moves the written ones into the record of their
 * packet. From there Acknowledge() settles ordered changes that later records repeat, or
 * ResetWithLostChanges() brings the content back into the queue. The other records in flight are
 * consulted both times, so that nothing is repeated needlessly or out of turn.
 */
#include "quellin/core/SendChangeBuffer.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <stdexcept>
#include <tuple>

namespace quellin::core {
namespace {

void MoveBehind(std::vector<wire::SerializedEntityMessage>& queue,
                std::vector<wire::SerializedEntityMessage>& lost) {
  std::ranges::move(lost, std::back_inserter(queue));
  lost.clear();
}

/// Entities of equal priority by index: their ids then take the fewest bits.
auto SendingOrder(const EntityChange& change) {
  // Negated so that the highest priority sorts first: a destruction at 1000 gives -1000 and goes
  // before a creation at 100.
  return std::tuple(-change.update->priority, change.id.index);
}

}  // namespace

OutgoingEntityUpdate& SendChangeBuffer::Pending(const Entity& entity) {
  auto& update = updates[entity];
  if (!update) update = OutgoingEntityUpdate::New();
  return *update;
}

void SendChangeBuffer::Fold(OutgoingEntityUpdate& update, std::span<const ComponentData> data) {
  for (const ComponentData& record : data) {
    update.components.UpdateComponent(ComponentChange(record));
    // The time does more than mark the update as ordered: Acknowledge() compares it to tell
    // whether a later record repeats the same changes.
    if (record->IsSendOrdered()) update.components.orderedUpdateTime = clock_.UtcNow();
  }
}

void SendChangeBuffer::CreateEntity(const Entity& entity, std::span<const ComponentData> data) {
  if (HasChangesForEntity(entity)) {
    throw std::logic_error(TextOf("Can't create entity ", entity, ", already exists"));
  }
  OutgoingEntityUpdate& update = Pending(entity);
  update.operation = EntityOperation::Create;
  update.priority = kCreatePriority;
  Fold(update, data);
}

void SendChangeBuffer::UpdateEntity(const Entity& entity, std::span<const ComponentData> data) {
  OutgoingEntityUpdate& update = Pending(entity);
  update.operation = Merge(update.operation, EntityOperation::Update);
  // Adds to what is there, so a creation queued at 100 and then changed twice goes out at 102.
  update.priority += kChangePriority;
  Fold(update, data);
}

void SendChangeBuffer::RemoveComponents(const Entity& entity,
                                        std::span<const std::uint32_t> componentTypes) {
  OutgoingEntityUpdate& update = Pending(entity);
  update.operation = Merge(update.operation, EntityOperation::Update);
  update.priority += kChangePriority;
  update.components.RemoveComponents(componentTypes);
  const auto isSentOrdered = [&](auto type) { return definition_.IsSendOrderedComponent(type); };
  if (std::ranges::any_of(componentTypes, isSentOrdered)) {
    update.components.orderedUpdateTime = clock_.UtcNow();
  }
}

void SendChangeBuffer::DestroyEntity(const Entity& entity, std::int64_t priority) {
  ClearAllChangesForEntity(entity);
  const bool wasSent = sentEntities_.Remove(entity);
  // An entity counts as heard of once it was written into a packet, even if that is not
  // acknowledged yet. One that is created and destroyed before any packet took it leaves nothing
  // behind, since its creation was dropped above.
  if (!wasSent && !ackedEntities_.Contains(entity)) return;
  OutgoingEntityUpdate& update = Pending(entity);
  update.operation = EntityOperation::Destroy;
  update.priority = priority;
}

bool SendChangeBuffer::HasChanges() const {
  return HasMessages() || std::ranges::any_of(updates, [&](const auto& pending) {
           return !pending.value->IsDestroy() || ackedEntities_.Contains(pending.entity);
         });
}

void SendChangeBuffer::ApplyOrderedComponentsFromSent(const ChangeBufferSentCache& sentCache) {
  for (auto& [entity, update] : updates) {
    if (update->components.Count() == 0) continue;
    // The ordered changes in flight are gathered first and the waiting ones merged in last, as
    // they are the newest. The swap then gives the update the whole set.
    for (const auto& sent : sentCache.InFlight()) {
      sent.record.MergeIfOrderedComponents(entity, orderedComponents_, definition_);
    }
    if (orderedComponents_.Count() > 0) {
      orderedComponents_.Merge(update->components);
      std::swap(update->components, orderedComponents_);
    }
    orderedComponents_.Reset();
  }
}

void SendChangeBuffer::GetPrioritizedChanges(std::vector<EntityChange>& existenceChanges,
                                             std::vector<EntityChange>& updateChanges) const {
  for (const auto& [entity, update] : updates) {
    auto& changes = update->HasExistenceOperation() ? existenceChanges : updateChanges;
    changes.push_back({entity, update.get(),
                       SerializedMeta{.version = entity.version,
                                      .hasStateAuthority = true,
                                      .operation = update->operation,
                                      .destroyReason = DestroyReason::ClientDestroy}});
  }
  std::ranges::sort(existenceChanges, {}, SendingOrder);
  std::ranges::sort(updateChanges, {}, SendingOrder);
}

void SendChangeBuffer::AppendSentUpdates(ChangeBuffer& record, std::span<const Entity> written) {
  for (const Entity& entity : written) {
    sentEntities_.Add(entity);
    // The update leaves the queue here, so the next change to the entity starts a fresh one.
    record.updates.Add(entity, updates.Take(entity));
  }
}

void SendChangeBuffer::Acknowledge(const ChangeBuffer& delivered,
                                   ChangeBufferSentCache& sentCache) {
  for (const auto& [entity, update] : delivered.updates) {
    const auto& time = update->components.orderedUpdateTime;
    if (!time) continue;
    for (auto& sent : sentCache.InFlight()) {
      auto* const newer = sent.record.updates.Find(entity);
      // Equal times mean that the later record holds no ordered change newer than the delivered
      // one. If the delivered packet has time t, a later record with t is settled, while one
      // stamped anew at u keeps its time.
      if (newer && (*newer)->components.orderedUpdateTime == time) {
        (*newer)->components.orderedUpdateTime.reset();
      }
    }
  }
}

void SendChangeBuffer::ResetWithLostChanges(ChangeBuffer& lost, ChangeBufferSentCache& sentCache) {
  MoveBehind(commands, lost.commands);
  MoveBehind(inputs, lost.inputs);
  for (auto& [entity, update] : lost.updates) {
    if (update->IsDestroy()) {
      // AppendSentUpdates() noted the entity also when it wrote the destruction, which is why
      // DestroyEntity() can queue it again here. It keeps its priority.
      DestroyEntity(entity, update->priority);
    } else if (update->IsCreate()) {
      RequeueCreation(entity, std::move(update), sentCache);
    } else {
      RequeueUpdate(entity, std::move(update), sentCache);
    }
  }
  // Creations and updates were moved out and left null entries, which must not stay in the record.
  lost.updates.Clear();
}

/// Without its creation the server has no use for what later packets say about an entity.
void SendChangeBuffer::RequeueCreation(const Entity& entity, Rented<OutgoingEntityUpdate> lost,
                                       ChangeBufferSentCache& sentCache) {
  for (auto& sent : sentCache.InFlight()) {
    if (auto* const newer = sent.record.updates.Find(entity)) {
      // If the creation was in packet 4 and updates in 5 and 6, all become one creation again.
      // They are taken out of their records so that the loss of 5 or 6 does not queue them a
      // second time.
      lost->Add(**newer);
      sent.record.ClearAllChangesForEntity(entity);
    }
  }
  PutBeforePending(entity, std::move(lost));
}

void SendChangeBuffer::RequeueUpdate(const Entity& entity, Rented<OutgoingEntityUpdate> lost,
                                     const ChangeBufferSentCache& sentCache) {
  // The records stay untouched here, unlike with a lost creation, as their updates are of use
  // without this one. If the lost update changed components 1 and 2 and a later packet carries 2,
  // only 1 is queued again.
  for (const auto& sent : std::views::reverse(sentCache.InFlight())) {
    if (const auto* const newer = sent.record.updates.Find(entity)) {
      lost->Subtract(**newer, definition_);
    }
    // Destructions never get here from ResetWithLostChanges(), so only the subtraction can have
    // turned the update into one.
    if (lost->IsDestroy()) return;  // which is on its way
  }
  PutBeforePending(entity, std::move(lost));
}

void SendChangeBuffer::PutBeforePending(const Entity& entity,
                                        Rented<OutgoingEntityUpdate> earlier) {
  auto& pending = updates[entity];
  // The lost update is the base and the waiting one is laid over it. The other way round, old
  // values would replace newer ones.
  if (pending) earlier->Add(*pending);
  pending = std::move(earlier);
}

void SendChangeBuffer::Clear() {
  ChangeBuffer::Clear();
  // Otherwise DestroyEntity() would still announce the end of entities written before the buffer
  // was cleared.
  sentEntities_.Clear();
}

}  // namespace quellin::core
