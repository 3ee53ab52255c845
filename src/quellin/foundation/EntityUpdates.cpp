/*
 * Combines, copies and clears the pending updates of single entities. Both kinds are rented from
 * pools, filled by folding later changes into earlier ones, and cleared by ResetState() for reuse.
 * A field added to either struct therefore also needs a line in its ResetState(), and for outgoing
 * updates one in Clone().
 */
#include "quellin/foundation/EntityUpdates.h"

namespace quellin {
namespace {

template <class Update>
Rented<Update> TakeSpare() {
  // Each update type gets its own pool, built at first use and never deleted.
  static const auto* pool =
      new auto(Pool<Update>::Builder().Prefill(0).Concurrent().WithReusables().Build());
  return pool->Rent();
}

}  // namespace

Rented<IncomingEntityUpdate> IncomingEntityUpdate::New() {
  return TakeSpare<IncomingEntityUpdate>();
}

void IncomingEntityUpdate::Merge(const IncomingEntityUpdate& later) {
  // Worked out before meta is overwritten: Create followed by Update stays Create, followed by
  // Destroy it becomes Destroy. The qualifier is needed because the member Merge() hides the free
  // function.
  const auto operation = quellin::Merge(meta.operation, later.meta.operation);
  meta = later.meta;
  meta.operation = operation;
  components.Merge(later.components);
}

void IncomingEntityUpdate::ResetState() {
  meta = {};
  components.Reset();
  components.Updates().floatingOrigin = {};
  channelID = {};
}

std::string IncomingEntityUpdate::ToString() const {
  return TextOf("Meta: [", meta, "], Components: [", components, "]");
}

Rented<OutgoingEntityUpdate> OutgoingEntityUpdate::New() {
  return TakeSpare<OutgoingEntityUpdate>();
}

Rented<OutgoingEntityUpdate> OutgoingEntityUpdate::Clone() const {
  auto clone = New();
  clone->operation = operation;
  clone->priority = priority;
  clone->components.CloneFrom(components);
  return clone;
}

void OutgoingEntityUpdate::Add(const OutgoingEntityUpdate& newer) {
  // Destruction is final, so nothing can be queued behind it.
  if (IsDestroy()) return;
  if (newer.IsDestroy()) {
    operation = EntityOperation::Destroy;
    return;
  }
  components.Merge(newer.components);
  // A newer Update leaves the operation alone, so a Create still pending is not lost.
  if (newer.IsCreate()) operation = EntityOperation::Create;
}

void OutgoingEntityUpdate::Subtract(const OutgoingEntityUpdate& newer,
                                    const IComponentInfo& definition) {
  if (IsDestroy()) return;
  if (newer.IsDestroy()) {
    operation = EntityOperation::Destroy;
    return;
  }
  components.Subtract(newer.components);
  // Checked after subtracting, since only the components left over decide whether the ordered time
  // still applies.
  if (!components.ContainsOrderedComponent(definition)) components.orderedUpdateTime.reset();
}

void OutgoingEntityUpdate::ResetState() {
  operation = EntityOperation::Unknown;
  priority = 0;
  components.Reset();
}

std::string OutgoingEntityUpdate::ToString() const {
  return TextOf("Op: ", operation, " Prio: ", priority, " Comps: ", components);
}

}  // namespace quellin
