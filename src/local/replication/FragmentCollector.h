#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <optional>

#include "quellin/wire/FragmentationSerializer.h"

namespace zevrin::local {

/// Puts together what a client sends in pieces on one channel.
class FragmentCollector {
 public:
  using Handler =
      std::function<void(quellin::wire::InBitStream& body, quellin::AbsoluteSimulationFrame frame,
                         const quellin::Vector3d& floatingOrigin)>;

  /// Reads the pieces in one packet. Each body is handed over when it is whole; older ones that are
  /// not are given up then, and the client begins them anew.
  void Read(quellin::wire::InBitStream& stream, quellin::AbsoluteSimulationFrame frame,
            const quellin::Vector3d& floatingOrigin, const Handler& handle);

 private:
  struct Body {
    quellin::wire::ChunkedOutOctetStream octets;
    quellin::AbsoluteSimulationFrame frame;
    quellin::Vector3d floatingOrigin;
    std::uint32_t received = 0;           // fragments
    std::optional<std::uint32_t> length;  // known with the last one
  };
  Body* Find(quellin::wire::ChannelPacketID id);

  const quellin::wire::FragmentationSerializer fragments_;
  quellin::wire::ChannelPacketID last_{fragments_.MaxChannelPacketID(),
                                       fragments_.MaxChannelPacketID()};  // that was read
  std::deque<std::unique_ptr<Body>> bodies_;                              // those behind it
};

}  // namespace zevrin::local
