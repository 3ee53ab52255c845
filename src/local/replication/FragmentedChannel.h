#pragma once
#include <memory>
#include <optional>

#include "local/replication/OutChannel.h"
#include "quellin/wire/FragmentationSerializer.h"

namespace zevrin::local {

/// Cuts what another channel says into pieces, so that it may be longer than a packet. The next
/// body begins when all of the last one has arrived.
class FragmentedChannel final : public OutChannel {
 public:
  explicit FragmentedChannel(std::unique_ptr<OutChannel> whole) : whole_(std::move(whole)) {}

  void Add(quellin::MessageType type, quellin::wire::SerializedEntityMessage message) override {
    whole_->Add(type, std::move(message));
  }
  bool Write(PacketDraft& packet) override;

 private:
  struct Body {
    quellin::wire::ChunkedOutOctetStream octets;
    quellin::AbsoluteSimulationFrame frame;
    quellin::Vector3d floatingOrigin;
    std::vector<PacketDraft::Outcome> outcomes;
    std::vector<quellin::wire::FragmentSection> pending;
    std::uint32_t missing = 0;  // fragments that have not arrived
  };
  using Sections = std::vector<quellin::wire::FragmentSection>;

  std::unique_ptr<Body> NextBody(const PacketDraft& packet);
  void Settle(const Sections& sections, bool hasArrived);

  const std::unique_ptr<OutChannel> whole_;
  const quellin::wire::FragmentationSerializer fragments_;
  std::unique_ptr<Body> body_;  // none: nothing is on its way
  quellin::wire::ChannelPacketID id_{1, fragments_.MaxChannelPacketID()};
};

}  // namespace zevrin::local
