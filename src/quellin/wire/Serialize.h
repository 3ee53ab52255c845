#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "quellin/foundation/Channel.h"
#include "quellin/foundation/EntityUpdates.h"
#include "quellin/foundation/IDefinition.h"
#include "quellin/foundation/MessageTypes.h"
#include "quellin/foundation/SimulationFrame.h"
#include "quellin/foundation/Vector3d.h"
#include "quellin/wire/SerializerContext.h"

namespace quellin::wire {

// The bits of a normal packet, in this order: the floating origin; then each channel that has
// something to say, as its id and its messages up to the end of messages; then the end of channels.
// A scope that reserves the bits of an end marker is opened before the list that it ends, and
// closed after the marker has been written.

void WriteFloatingOrigin(const Vector3d& floatingOrigin, SerializerContext& ctx);

SerializerContext::ReservationScope NewEndOfChannelsReservationScope(SerializerContext& ctx);
void WriteChannelID(ChannelID channel, SerializerContext& ctx);
void WriteEndOfChannels(SerializerContext& ctx);

SerializerContext::ReservationScope NewEndOfMessagesReservationScope(SerializerContext& ctx);
void WriteMessageType(MessageType type, SerializerContext& ctx);
void WriteEndOfMessages(SerializerContext& ctx);

/// Writes a message with as many of the changes as fit, in their order and each one whole, and adds
/// the entities written to the list. One that is too big for any packet is passed over, and added
/// to the other list if there is one. Without changes there is no message.
void WriteEntityUpdates(std::vector<Entity>& writtenEntities, std::span<const EntityChange> changes,
                        AbsoluteSimulationFrame packetFrame,
                        const ISchemaSpecificComponentSerialize& schema, SerializerContext& ctx,
                        std::vector<Entity>* tooBigEntities = nullptr);

}  // namespace quellin::wire
