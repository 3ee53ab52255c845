/*
 * Sorts the messages of a channel's body by type, reads them into scratch lists and moves them on
 * into the change buffer. Nothing reaches the listener while reading; FlushBuffer later takes out
 * what the buffer gives as usable, in the order updates, commands, inputs. The scratch lists serve
 * both directions, so each use is bracketed by a guard from Use().
 */
#include "quellin/core/InNetworkChannel.h"

#include <ranges>

#include "quellin/wire/Deserialize.h"

namespace quellin::core {

InNetworkChannel::InNetworkChannel(ChannelID channelID, const IDefinition& schema,
                                   const IEntityRegistry& entityRegistry, IStats& stats,
                                   const IDateTimeProvider& clock, const Logger& logger)
    : channelID_(channelID),
      schema_(schema),
      stats_(stats),
      logger_(logger.With<InNetworkChannel>()),
      messageDeserializer_(schema, logger),
      changeBuffer_(entityRegistry, clock) {}

bool InNetworkChannel::Deserialize(wire::InBitStream& stream, AbsoluteSimulationFrame packetFrame,
                                   const Vector3d& floatingOrigin) {
  bool hasUpdates = false;
  while (const auto type = wire::ReadMessageType(stream)) {
    switch (*type) {
      case MessageType::EcsWorldUpdate:
        ReadUpdates(stream, packetFrame, floatingOrigin);
        // Set by the type of the message, not by how many updates it held.
        hasUpdates = true;
        break;
      case MessageType::Command:
        ReadCommands(stream);
        break;
      case MessageType::Input:
        ReadInputs(stream);
        break;
      default:
        logger_.Warning(log::Warning::CoreInNetworkChannelUnknownMessage,
                        {{"MessageCode", static_cast<int>(*type)},
                         {"SimFrame", packetFrame},
                         {"RemainingBits", stream.RemainingBits()}});
    }
  }
  return hasUpdates;
}

void InNetworkChannel::ReadUpdates(wire::InBitStream& stream, AbsoluteSimulationFrame packetFrame,
                                   const Vector3d& floatingOrigin) {
  const auto use = updates_.Use();
  wire::ReadWorldUpdate(updates_, packetFrame, floatingOrigin, schema_, stream, channelID_,
                        logger_);
  // Counted on arrival, whether or not the buffer ever hands them over.
  stats_.TrackIncomingMessages(MessageType::EcsWorldUpdate, updates_.size());
  for (auto& update : updates_) changeBuffer_.AddChange(std::move(update));
}

void InNetworkChannel::ReadCommands(wire::InBitStream& stream) {
  const auto use = commands_.Use();
  messageDeserializer_.ReadCommands(commands_, stream);
  stats_.TrackIncomingMessages(MessageType::Command, commands_.size());
  for (auto& command : commands_) {
    // The deserializer is not told the channel, so the command gets it here.
    command->channelID = channelID_;
    changeBuffer_.AddCommand(std::move(command));
  }
}

void InNetworkChannel::ReadInputs(wire::InBitStream& stream) {
  const auto use = inputs_.Use();
  messageDeserializer_.ReadInputs(inputs_, stream);
  stats_.TrackIncomingMessages(MessageType::Input, inputs_.size());
  for (auto& input : inputs_) changeBuffer_.AddInput(std::move(input));
}

bool InNetworkChannel::FlushBuffer(const RefsResolver& resolver, IInListener& listener) {
  const auto updates = updates_.Use();
  changeBuffer_.TakeUpdates(updates_, resolver);
  // The listener may call Clear() in the middle of this. That empties the change buffer but not
  // the list walked here, so the rest of the list is still handed over.
  for (const auto& update : updates_) listener.HandleEntityUpdate(*update);

  const auto commands = commands_.Use();
  // The buffer gives the newest first. What people do is seen in the order in which they did it,
  // and inputs are used in that of their frames.
  changeBuffer_.TakeCommands(commands_);
  // Commands are taken only after the updates were handed over, so the listener has had the chance
  // to make their entities known. If the buffer gives 3, 2, 1, the listener gets 1, 2, 3.
  for (const auto& command : std::views::reverse(commands_)) listener.HandleCommand(command);

  const auto inputs = inputs_.Use();
  changeBuffer_.TakeInputs(inputs_);
  for (const auto& input : std::views::reverse(inputs_)) listener.HandleInput(input);

  // True makes InConnection go round once more, since other channels may have waited for this.
  return !updates_.empty() || !commands_.empty() || !inputs_.empty();
}

}  // namespace quellin::core
