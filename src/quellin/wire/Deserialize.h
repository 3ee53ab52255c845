#pragma once
#include <optional>
#include <vector>

#include "quellin/foundation/Channel.h"
#include "quellin/foundation/EntityUpdates.h"
#include "quellin/foundation/IDefinition.h"
#include "quellin/foundation/MessageTypes.h"
#include "quellin/foundation/SimulationFrame.h"
#include "quellin/foundation/Vector3d.h"
#include "quellin/wire/InBitStream.h"

namespace quellin::wire {

// Read what the functions of Serialize.h write. They throw when the packet makes no sense.

Vector3d ReadFloatingOrigin(InBitStream& stream);

/// None at the end of channels.
std::optional<ChannelID> ReadChannelID(InBitStream& stream);

/// None at the end of messages, also of a stream that ends without one. Values that MessageType
/// does not know may come.
std::optional<MessageType> ReadMessageType(InBitStream& stream);

/// Adds one update for each entity of the message.
void ReadWorldUpdate(std::vector<Rented<IncomingEntityUpdate>>& updates,
                     AbsoluteSimulationFrame packetFrame, const Vector3d& floatingOrigin,
                     const ISchemaSpecificComponentDeserialize& schema, InBitStream& stream,
                     ChannelID channel, const Logger& logger);

}  // namespace quellin::wire
