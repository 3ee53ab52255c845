#pragma once
#include <vector>

#include "quellin/core/IInNetworkChannel.h"
#include "quellin/core/ReceiveChangeBuffer.h"
#include "quellin/core/ReceiveSequenceBuffer.h"
#include "quellin/core/Stats.h"
#include "quellin/foundation/IDefinition.h"
#include "quellin/wire/MessageDeserializer.h"

namespace quellin::core {

/// Receives what an OutOrderedNetworkChannel sends. A command whose entities are not known yet
/// holds up all behind it, until it is dropped.
class InOrderedNetworkChannel final : public IInNetworkChannel {
 public:
  InOrderedNetworkChannel(const IDefinition& schema, const IEntityRegistry& entityRegistry,
                          IStats& stats, const IDateTimeProvider& clock, const Logger& logger);

  bool Deserialize(wire::InBitStream& stream, AbsoluteSimulationFrame packetFrame,
                   const Vector3d& floatingOrigin) override;
  void GetRefsInfos(RefsResolver&) const override {}
  bool FlushBuffer(const RefsResolver& resolver, IInListener& listener) override;
  void Clear() override;

 private:
  void TakeReceived();

  IStats& stats_;
  const IDateTimeProvider& clock_;
  const wire::MessageDeserializer messageDeserializer_;
  MessageResolver messageResolver_;

  ReceiveSequenceBuffer sequenceBuffer_;                            // commands that wait for others
  std::vector<ExpirableMessage<IEntityCommand>> receivedCommands_;  // and for their entities

  wire::MessageDeserializer::OrderedCommands read_;  // scratch, like the next
  wire::MessageDeserializer::Commands delivered_;
};

}  // namespace quellin::core
