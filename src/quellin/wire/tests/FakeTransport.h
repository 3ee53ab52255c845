/*
 * Replaces the network in tests: what is sent is kept as plain octets, and what a test puts into
 * incoming comes out at the next Receive. The helpers at the end turn octets written by hand into
 * packets for any transport.
 */
#pragma once
#include <deque>
#include <optional>
#include <utility>
#include <vector>

#include "quellin/wire/ITransport.h"

namespace quellin::wire {

/// Keeps what is sent, and has received what a test says.
class FakeTransport : public ITransport {
 public:
  explicit FakeTransport(std::string name = "Fake") : name_(std::move(name)) {}
  TransportState State() const override { return state_; }
  std::uint32_t HeaderSize() const override { return 0; }
  std::string Description() const override { return name_; }
  void Open(const EndpointData&, const ConnectionSettings&) override {
    // The state changes before the event, so a listener that asks finds the transport open.
    state_ = TransportState::Open;
    OnOpen.Raise();
  }
  void PrepareDisconnect() override { sentWhenPrepared = sent.size(); }
  void Close() override { state_ = TransportState::Closed; }
  void Send(Rented<OutOctetStream> packet) override {
    // The octets are copied, because the packet is only rented and is given up when this call
    // ends.
    sent.emplace_back(packet->Octets().begin(), packet->Octets().end());
  }
  void Receive(std::vector<Rented<InOctetStream>>& packets) override {
    // The list is emptied as it is taken, so each packet arrives just once.
    for (const auto& octets : std::exchange(incoming, {})) {
      packets.push_back(streams_.Rent());
      packets.back()->ResetAndWrite(octets);
    }
  }

  std::vector<std::vector<std::uint8_t>> incoming, sent;
  std::optional<std::size_t> sentWhenPrepared;  // for the end of the connection

 private:
  const std::string name_;
  const Pool<InOctetStream> streams_ = Pool<InOctetStream>::Builder().Build();
  TransportState state_ = TransportState::Closed;
};

/// Of octets that somebody put together by hand.
inline Rented<OutOctetStream> PacketOf(const ITransport& transport,
                                       const std::vector<std::uint8_t>& octets) {
  static const auto pool =
      Pool<OutOctetStream>::Builder([] { return std::make_unique<OutOctetStream>(40000); }).Build();
  auto packet = pool.Rent();
  // Leaves room at the front for the transport's own header.
  packet->Seek(transport.HeaderSize());
  packet->WriteOctets(octets);
  return packet;
}

inline void Send(ITransport& transport, const std::vector<std::uint8_t>& octets) {
  transport.Send(PacketOf(transport, octets));
}

}  // namespace quellin::wire
