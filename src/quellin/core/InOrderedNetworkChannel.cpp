/*
 * Commands pass through two queues: the sequence buffer holds them until their turn comes, then
 * receivedCommands_ until they can be resolved. Each flush moves them on and hands over what is
 * ready at the front.
 */
#include "quellin/core/InOrderedNetworkChannel.h"

namespace quellin::core {

InOrderedNetworkChannel::InOrderedNetworkChannel(const IDefinition& schema,
                                                 const IEntityRegistry& entityRegistry,
                                                 IStats& stats, const IDateTimeProvider& clock,
                                                 const Logger& logger)
    : stats_(stats),
      clock_(clock),
      messageDeserializer_(schema, logger),
      messageResolver_(entityRegistry) {}

bool InOrderedNetworkChannel::Deserialize(wire::InBitStream& stream, AbsoluteSimulationFrame,
                                          const Vector3d&) {
  read_.clear();
  messageDeserializer_.ReadOrderedCommands(read_, stream);
  stats_.TrackIncomingMessages(MessageType::Command, read_.size());
  for (auto& [id, command] : read_) sequenceBuffer_.InsertMessage(id, std::move(command));
  // There are only commands here, never updates of entities.
  return false;
}

bool InOrderedNetworkChannel::FlushBuffer(const RefsResolver&, IInListener& listener) {
  while (auto command = sequenceBuffer_.TakeNext()) {
    // The time to live starts when a command's turn comes, not when it arrives.
    receivedCommands_.push_back({std::move(command), clock_.UtcNow() + kMessageTTL});
  }
  TakeReceived();
  // Walks a list of its own, as the listener may call Clear(), which empties receivedCommands_.
  for (const auto& command : delivered_) listener.HandleCommand(command);
  const bool hasDelivered = !delivered_.empty();
  delivered_.clear();
  return hasDelivered;
}

void InOrderedNetworkChannel::TakeReceived() {
  if (receivedCommands_.empty()) return;
  const UtcTime now = clock_.UtcNow();
  auto next = receivedCommands_.begin();
  // Say A cannot be resolved and has expired, B is resolvable, C still waits and D is resolvable:
  // A is dropped, B delivered, and C and D stay.
  for (; next != receivedCommands_.end(); ++next) {
    if (messageResolver_.IsResolvable(*next->message)) {
      delivered_.push_back(std::move(next->message));
    } else if (!next->HasExpired(now)) {
      break;
    }
  }
  receivedCommands_.erase(receivedCommands_.begin(), next);
}

void InOrderedNetworkChannel::Clear() {
  receivedCommands_.clear();
  sequenceBuffer_.Clear();
}

}  // namespace quellin::core
