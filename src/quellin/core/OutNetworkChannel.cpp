/*
 * Gathers changes to entities, commands and inputs in a buffer, writes what fits into a packet and
 * keeps a record of each sent packet until its fate is known. Serialize fills written_; after it
 * must come either MarkAsSent, which moves the result into a record, or
 * ClearLastSerializationResult, which undoes it. OnDeliveryInfo then confirms the record or gives
 * its changes back to the buffer.
 */
#include "quellin/core/OutNetworkChannel.h"

#include <algorithm>
#include <iterator>

#include "quellin/wire/Serialize.h"

namespace quellin::core {
namespace {

constexpr int kHeldBackPriority = 1000;  // gained with each packet that left without the change

/// Puts messages back where they were taken from.
void PutBack(std::vector<wire::SerializedEntityMessage>& queue,
             std::vector<wire::SerializedEntityMessage>& taken) {
  // They go to the front to keep the order: with A and B taken and C still waiting, the queue
  // becomes A, B, C. The moved elements are left as empty shells, hence the clearing.
  queue.insert(queue.begin(), std::move_iterator(taken.begin()), std::move_iterator(taken.end()));
  taken.clear();
}

}  // namespace

OutNetworkChannel::OutNetworkChannel(const IDefinition& schema, AckedEntities& ackedEntities,
                                     IStats& stats, const IDateTimeProvider& clock,
                                     const Logger& logger)
    : schema_(schema),
      ackedEntities_(ackedEntities),
      stats_(stats),
      logger_(logger.With<OutNetworkChannel>()),
      messageSerializer_(schema, logger),
      changeBuffer_(schema, ackedEntities, clock),
      sentCache_(logger_) {}

void OutNetworkChannel::CreateEntity(const Entity& entity, std::span<const ComponentData> data) {
  changeBuffer_.CreateEntity(entity, data);
}

void OutNetworkChannel::UpdateComponents(const Entity& entity,
                                         std::span<const ComponentData> data) {
  if (!data.empty()) changeBuffer_.UpdateEntity(entity, data);
}

void OutNetworkChannel::RemoveComponents(const Entity& entity,
                                         std::span<const std::uint32_t> componentTypes) {
  removedComponents_.clear();
  for (const std::uint32_t type : componentTypes) {
    // A removal is sent only for a component that the server may know of. For others it is enough
    // to forget the change that still waits.
    if (MayServerHave(entity, type)) {
      removedComponents_.push_back(type);
    } else {
      changeBuffer_.ClearComponentChangesForEntity(entity, type);
    }
  }
  if (!removedComponents_.empty()) changeBuffer_.RemoveComponents(entity, removedComponents_);
}

bool OutNetworkChannel::MayServerHave(const Entity& entity, std::uint32_t componentType) const {
  // What is in flight counts too, since it may arrive before the removal does.
  return ackedEntities_.MayHaveComponent(entity, componentType) ||
         std::ranges::any_of(sentCache_.InFlight(), [&](const auto& sent) {
           return sent.record.HasComponentChangesForEntity(entity, componentType);
         });
}

void OutNetworkChannel::DestroyEntity(const Entity& entity) {
  changeBuffer_.DestroyEntity(entity);
}

void OutNetworkChannel::PushCommand(const IEntityCommand& command, wire::BitTags tags,
                                    std::uint32_t maxBitCount) {
  // Serialized when pushed and not when sent. If that or the check of the size throws, nothing has
  // been queued.
  changeBuffer_.commands.push_back(
      CheckSize(messageSerializer_.SerializeCommand(command, tags), maxBitCount));
}

void OutNetworkChannel::PushInput(const InputData& input, wire::BitTags tags,
                                  std::uint32_t maxBitCount) {
  changeBuffer_.inputs.push_back(
      CheckSize(messageSerializer_.SerializeInput(input, MessageTarget::StateAuthorityOnly, tags),
                maxBitCount));
}

bool OutNetworkChannel::HasChangesForEntity(const Entity& entity) const {
  // An entity that the last Serialize found too big does not count as waiting. Otherwise a hold on
  // it could never end, as OutConnection waits for this to become false before it clears such
  // changes.
  const bool waits = changeBuffer_.HasChangesForEntity(entity) &&
                     std::ranges::find(tooBigEntities_, entity) == tooBigEntities_.end();
  return waits || std::ranges::any_of(sentCache_.InFlight(), [&](const auto& sent) {
           return sent.record.HasChangesForEntity(entity);
         });
}

void OutNetworkChannel::ClearAllChangesForEntity(const Entity& entity) {
  changeBuffer_.ClearAllChangesForEntity(entity);
  // The records are cleaned as well, or the loss of a packet would bring the changes back.
  for (auto& sent : sentCache_.InFlight()) sent.record.ClearAllChangesForEntity(entity);
}

bool OutNetworkChannel::Serialize(wire::SerializerContext& ctx, AbsoluteSimulationFrame packetFrame,
                                  const Vector3d&, bool holdOnToCommands) {
  existenceChanges_.clear();
  updateChanges_.clear();
  tooBigEntities_.clear();
  changeBuffer_.ApplyOrderedComponentsFromSent(sentCache_);
  changeBuffer_.GetPrioritizedChanges(existenceChanges_, updateChanges_);

  const auto endOfMessages = wire::NewEndOfMessagesReservationScope(ctx);
  // Changes of existence get the first call on the room, then messages, and updates take what is
  // left.
  wire::WriteEntityUpdates(written_.entities, existenceChanges_, packetFrame, schema_, ctx,
                           &tooBigEntities_);
  // Messages held back stay in their queues for a later packet.
  if (!holdOnToCommands) {
    wire::WriteMessages(written_.commands, MessageType::Command, changeBuffer_.commands, ctx);
    wire::WriteMessages(written_.inputs, MessageType::Input, changeBuffer_.inputs, ctx);
  }
  wire::WriteEntityUpdates(written_.entities, updateChanges_, packetFrame, schema_, ctx,
                           &tooBigEntities_);
  if (written_.IsEmpty()) return false;
  wire::WriteEndOfMessages(ctx);
  return true;
}

const ChangeBuffer::Updates* OutNetworkChannel::MarkAsSent(std::uint32_t packetID) {
  // Done even when nothing was written, because delivery news comes for such packets too and would
  // be logged as an error if there were no record.
  ChangeBuffer& record = sentCache_.Enqueue(packetID);
  if (written_.IsEmpty()) return nullptr;
  changeBuffer_.AppendSentUpdates(record, written_.entities);
  written_.entities.clear();
  // Swapping needs the record's queues to be empty, as written_ must be empty again for the next
  // Serialize.
  record.commands.swap(written_.commands);
  record.inputs.swap(written_.inputs);

  changeBuffer_.ReprioritizeChanges(kHeldBackPriority);
  // Changes in flight gain priority as well, so one that is lost comes back with credit for the
  // time it was away.
  for (auto& sent : sentCache_.InFlight()) sent.record.ReprioritizeChanges(kHeldBackPriority);
  stats_.TrackOutgoingMessages(MessageType::EcsWorldUpdate, record.updates.Count());
  stats_.TrackOutgoingMessages(MessageType::Command, record.commands.size());
  stats_.TrackOutgoingMessages(MessageType::Input, record.inputs.size());
  // Leads into the cached record and is no copy, so it is good only until the packet's fate is
  // reported or the channel is reset.
  return &record.updates;
}

void OutNetworkChannel::ClearLastSerializationResult() {
  // Entity changes can simply be dropped from the result, as they leave the buffer only in
  // MarkAsSent. Messages were taken out of their queues and have to be put back.
  written_.entities.clear();
  PutBack(changeBuffer_.commands, written_.commands);
  PutBack(changeBuffer_.inputs, written_.inputs);
}

void OutNetworkChannel::OnDeliveryInfo(std::uint32_t packetID, bool wasDelivered) {
  ChangeBuffer* const record = sentCache_.TryDequeue(packetID);
  if (!record) {
    logger_.Error(log::Error::CoreChannelOutOrderedNetworkChannelAckNoSent);
    return;
  }
  if (!wasDelivered) {
    changeBuffer_.ResetWithLostChanges(*record, sentCache_);
    return;
  }
  changeBuffer_.Acknowledge(*record, sentCache_);
  // From here on MayServerHave finds these components among the acknowledged ones, now that the
  // record no longer vouches for them.
  for (const auto& [entity, update] : record->updates) ackedEntities_.Acknowledge(entity, *update);
  record->Clear();
}

void OutNetworkChannel::Reset() {
  // Comes before the buffer is cleared, since it puts messages back into it; the other way round
  // they would outlive the reset.
  ClearLastSerializationResult();
  tooBigEntities_.clear();
  changeBuffer_.Clear();
  sentCache_.Clear();
}

}  // namespace quellin::core
