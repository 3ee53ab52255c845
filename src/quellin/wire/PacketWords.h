#pragma once
#include <cstdint>
#include <span>
#include <string>

#include "quellin/foundation/IDefinition.h"

namespace quellin::wire {

/// Says in plain words what a captured packet holds, from the reliability header on; a line for
/// each thing. Where the packet makes no sense, or names something that the schema does not know,
/// the last line tells why.
std::string DescribePacket(std::span<const std::uint8_t> packet,
                           const ISchemaSpecificComponentDeserialize& schema);

}  // namespace quellin::wire
