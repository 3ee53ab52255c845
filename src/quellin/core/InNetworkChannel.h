/*
 * Unordered receiving side of a channel: messages wait in a change buffer between Deserialize()
 * and FlushBuffer(). Updates, commands and inputs each have a reading method and a scratch list,
 * but share that one buffer.
 */
#pragma once
#include <memory>

#include "quellin/core/IInNetworkChannel.h"
#include "quellin/core/ReceiveChangeBuffer.h"
#include "quellin/core/Stats.h"
#include "quellin/foundation/CacheList.h"
#include "quellin/foundation/IDefinition.h"
#include "quellin/wire/MessageDeserializer.h"

namespace quellin::core {

/// Receives what an OutNetworkChannel sends.
class InNetworkChannel final : public IInNetworkChannel {
 public:
  // The schema and the stats are kept as references and must outlive the channel.
  InNetworkChannel(ChannelID channelID, const IDefinition& schema,
                   const IEntityRegistry& entityRegistry, IStats& stats,
                   const IDateTimeProvider& clock, const Logger& logger);

  bool Deserialize(wire::InBitStream& stream, AbsoluteSimulationFrame packetFrame,
                   const Vector3d& floatingOrigin) override;
  void GetRefsInfos(RefsResolver& resolver) const override { changeBuffer_.GetRefsInfos(resolver); }
  bool FlushBuffer(const RefsResolver& resolver, IInListener& listener) override;
  // Leaves the scratch lists alone, because the call may come from a listener while FlushBuffer()
  // walks them.
  void Clear() override { changeBuffer_.Clear(); }

 private:
  // Only updates need the frame and the origin; commands and inputs are read without them.
  void ReadUpdates(wire::InBitStream& stream, AbsoluteSimulationFrame packetFrame,
                   const Vector3d& floatingOrigin);
  void ReadCommands(wire::InBitStream& stream);
  void ReadInputs(wire::InBitStream& stream);

  const ChannelID channelID_;
  const IDefinition& schema_;
  IStats& stats_;
  const Logger logger_;
  const wire::MessageDeserializer messageDeserializer_;
  ReceiveChangeBuffer changeBuffer_;

  // What has just been read, or is just handed over.
  CacheList<Rented<IncomingEntityUpdate>> updates_;
  CacheList<std::shared_ptr<IEntityCommand>> commands_;
  CacheList<std::shared_ptr<IEntityInput>> inputs_;
};

}  // namespace quellin::core
