/*
 * Moves commands from a queue into a window of numbered messages and from there into packets.
 * PushCommand() only serializes and queues; Serialize() fills the window from the queue and writes
 * what the window wants sent. The IDs it wrote stay in written_ until MarkAsSent() files them
 * under the packet's ID or ClearLastSerializationResult() drops them. OnDeliveryInfo() later looks
 * them up and tells the window how the packet fared.
 */
#include "quellin/core/OutOrderedNetworkChannel.h"

#include <stdexcept>

namespace quellin::core {
namespace {

[[noreturn]] void ThrowNotImplemented(std::string_view operation) {
  throw std::logic_error(TextOf(operation, " not implemented"));
}

}  // namespace

OutOrderedNetworkChannel::OutOrderedNetworkChannel(const IDefinition& schema, IStats& stats,
                                                   const Logger& logger)
    : stats_(stats),
      logger_(logger.With<OutOrderedNetworkChannel>()),
      messageSerializer_(schema, logger),
      sentCache_(logger_) {}

void OutOrderedNetworkChannel::CreateEntity(const Entity&, std::span<const ComponentData>) {
  ThrowNotImplemented("CreateEntity");
}
void OutOrderedNetworkChannel::UpdateComponents(const Entity&, std::span<const ComponentData>) {
  ThrowNotImplemented("UpdateComponents");
}
void OutOrderedNetworkChannel::RemoveComponents(const Entity&, std::span<const std::uint32_t>) {
  ThrowNotImplemented("RemoveComponents");
}
void OutOrderedNetworkChannel::DestroyEntity(const Entity&) {
  ThrowNotImplemented("DestroyEntity");
}
void OutOrderedNetworkChannel::PushInput(const InputData&, wire::BitTags, std::uint32_t) {
  ThrowNotImplemented("PushInput");
}

void OutOrderedNetworkChannel::PushCommand(const IEntityCommand& command, wire::BitTags tags,
                                           std::uint32_t maxBitCount) {
  commandQueue_.push_back(
      CheckSize(messageSerializer_.SerializeCommand(command, tags), maxBitCount));
}

void OutOrderedNetworkChannel::FillWindow() {
  auto next = commandQueue_.begin();
  // With room for two in the window and five commands queued, two are moved and three stay in the
  // queue, in their order.
  for (; next != commandQueue_.end() && !sequenceBuffer_.IsFull(); ++next) {
    sequenceBuffer_.AppendMessage(std::move(*next));
  }
  commandQueue_.erase(commandQueue_.begin(), next);
}

bool OutOrderedNetworkChannel::Serialize(wire::SerializerContext& ctx, AbsoluteSimulationFrame,
                                         const Vector3d&, bool holdOnToCommands) {
  FillWindow();
  sequenceBuffer_.GetMessagesToSend(messagesToSend_);
  // When commands are held back they still enter the window, but written_ stays as it was. An
  // earlier result must therefore have been marked as sent or cleared, or the return value would
  // speak of that one.
  if (!holdOnToCommands) wire::WriteOrderedCommands(written_, messagesToSend_, ctx);
  return !written_.empty();
}

const ChangeBuffer::Updates* OutOrderedNetworkChannel::MarkAsSent(std::uint32_t packetID) {
  sequenceBuffer_.OnMessagesSent(written_);
  stats_.TrackOutgoingMessages(MessageType::Command, written_.size());
  // Comes last because the swap takes the IDs out of written_, which the window and the statistics
  // still had to read.
  sentCache_.Enqueue(packetID).swap(written_);
  return nullptr;
}

void OutOrderedNetworkChannel::OnDeliveryInfo(std::uint32_t packetID, bool wasDelivered) {
  MessageIDs* const ids = sentCache_.TryDequeue(packetID);
  if (!ids) {
    logger_.Error(log::Error::CoreChannelOutOrderedNetworkChannelInvalidAck);
    return;
  }
  sequenceBuffer_.OnMessagesDelivered(*ids, wasDelivered);
  // MarkAsSent() swaps a record's vector into written_, so none may keep old IDs.
  ids->clear();
}

void OutOrderedNetworkChannel::Reset() {
  commandQueue_.clear();
  sequenceBuffer_.Clear();
  sentCache_.Clear();
  written_.clear();
}

}  // namespace quellin::core
