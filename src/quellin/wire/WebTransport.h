#pragma once
#include <deque>

#include "quellin/wire/ITransport.h"
#include "quellin/wire/WebInterop.h"

namespace quellin::wire {

/// Sends packets through the page that the client runs in. Cannot be made where there is no page.
class WebTransport final : public ITransport {
 public:
  WebTransport(IStats& stats, const Logger& logger);
  ~WebTransport() override;

  TransportState State() const override { return state_; }
  bool IsReliable() const override { return true; }
  std::uint32_t HeaderSize() const override { return 0; }
  std::string Description() const override { return "Web"; }

  void Open(const EndpointData& endpoint, const ConnectionSettings& settings) override;
  void Close() override;
  void Send(Rented<OutOctetStream> packet) override;
  void Receive(std::vector<Rented<InOctetStream>>& packets) override;

 private:
  /// A packet, or a failure that came behind the packets before it.
  struct Event {
    Rented<InOctetStream> packet;
    std::shared_ptr<const ConnectionException> failure;
  };

  void HandleOpened();
  void HandlePacket(std::span<const std::uint8_t> packet);
  void HandleError(const JsError& error);

  IStats& stats_;
  const Pool<InOctetStream> streams_;
  TransportState state_ = TransportState::Closed;
  std::deque<Event> events_;
  int channel_ = -1;
};

}  // namespace quellin::wire
