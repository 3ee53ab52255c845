/*
 * Builds the two channel maps of a connection, incoming and outgoing, from three local recipes:
 * plain, ordered, and a fragmenting wrapper around either. Both maps hold the same five IDs with
 * the same nesting, so what is wrapped on sending meets a matching wrapper on receiving. A change
 * to one map needs the same change in the other.
 */
#include "quellin/core/BuiltInChannels.h"

#include "quellin/core/InFragmentedNetworkChannel.h"
#include "quellin/core/InNetworkChannel.h"
#include "quellin/core/InOrderedNetworkChannel.h"
#include "quellin/core/OutFragmentedNetworkChannel.h"
#include "quellin/core/OutNetworkChannel.h"
#include "quellin/core/OutOrderedNetworkChannel.h"

namespace quellin::core {

InConnection::Channels MakeInChannels(const IDefinition& schema,
                                      const IEntityRegistry& entityRegistry, IStats& stats,
                                      const IDateTimeProvider& clock, const Logger& logger) {
  // Voice, Default and Fragmented use this class, so each instance is told its ID. The ordered
  // recipe takes none.
  const auto plain = [&](ChannelID id) {
    return std::make_unique<InNetworkChannel>(id, schema, entityRegistry, stats, clock, logger);
  };
  const auto ordered = [&] {
    return std::make_unique<InOrderedNetworkChannel>(schema, entityRegistry, stats, clock, logger);
  };
  // The inner channel is moved into the wrapper, and the map then owns only the wrapper.
  const auto fragmented = [](std::unique_ptr<IInNetworkChannel> channel) {
    return std::make_unique<InFragmentedNetworkChannel>(std::move(channel));
  };
  InConnection::Channels channels;
  channels[ChannelID::Voice] = fragmented(plain(ChannelID::Voice));
  channels[ChannelID::Default] = plain(ChannelID::Default);
  channels[ChannelID::Ordered] = ordered();
  channels[ChannelID::Fragmented] = fragmented(plain(ChannelID::Fragmented));
  channels[ChannelID::FragmentedOrdered] = fragmented(ordered());
  return channels;
}

OutConnection::Channels MakeOutChannels(const IDefinition& schema, AckedEntities& ackedEntities,
                                        IStats& stats, const IDateTimeProvider& clock,
                                        const Logger& logger) {
  // Each call makes a separate channel, but they share one record of acknowledged entities.
  const auto plain = [&] {
    return std::make_unique<OutNetworkChannel>(schema, ackedEntities, stats, clock, logger);
  };
  const auto ordered = [&] {
    return std::make_unique<OutOrderedNetworkChannel>(schema, stats, logger);
  };
  const auto fragmented = [&](std::unique_ptr<IOutNetworkChannel> channel) {
    return std::make_unique<OutFragmentedNetworkChannel>(std::move(channel), logger);
  };
  OutConnection::Channels channels;
  channels[ChannelID::Voice] = fragmented(plain());
  channels[ChannelID::Default] = plain();
  channels[ChannelID::Ordered] = ordered();
  channels[ChannelID::Fragmented] = fragmented(plain());
  channels[ChannelID::FragmentedOrdered] = fragmented(ordered());
  return channels;
}

}  // namespace quellin::core
