#pragma once
#include "quellin/core/AckedEntities.h"
#include "quellin/core/InConnection.h"
#include "quellin/core/OutConnection.h"
#include "quellin/core/Stats.h"
#include "quellin/foundation/DateTimeProvider.h"
#include "quellin/foundation/IDefinition.h"

namespace quellin::core {

// The channels that both sides of a connection have: Default for short things in any order, Ordered
// for commands in order, Fragmented and FragmentedOrdered for the same with long ones, and Voice.
// They refer to all that they are given.

InConnection::Channels MakeInChannels(const IDefinition& schema,
                                      const IEntityRegistry& entityRegistry, IStats& stats,
                                      const IDateTimeProvider& clock, const Logger& logger);
OutConnection::Channels MakeOutChannels(const IDefinition& schema, AckedEntities& ackedEntities,
                                        IStats& stats, const IDateTimeProvider& clock,
                                        const Logger& logger);

}  // namespace quellin::core
