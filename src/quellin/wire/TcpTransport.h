#pragma once
#include <atomic>
#include <mutex>

#include "quellin/wire/ITransport.h"
#include "quellin/wire/TcpFrames.h"
#include "quellin/wire/Timeout.h"

namespace quellin::wire {

/// Sends packets over one TCP connection, for networks that let no UDP through. What is sent before
/// the connection stands is dropped.
class TcpTransport final : public ITransport {
 public:
  explicit TcpTransport(IStats& stats,
                        const IDateTimeProvider& clock = SteadyDateTimeProvider::Instance());
  ~TcpTransport() override;

  TransportState State() const override { return state_; }
  bool IsReliable() const override { return true; }
  std::uint32_t HeaderSize() const override { return TcpFrame::HeaderSize; }
  std::string Description() const override { return "TCP"; }

  void Open(const EndpointData& endpoint, const ConnectionSettings& settings) override;
  void Close() override;
  void Send(Rented<OutOctetStream> packet) override;
  void Receive(std::vector<Rented<InOctetStream>>& packets) override;

 private:
  class Socket;

  void GoOnOpening();
  void TakePackets(std::vector<Rented<InOctetStream>>& packets);

  IStats& stats_;
  const Pool<InOctetStream> streams_;
  Timeout timeout_;
  std::uint64_t uniqueRoomId_ = 0;
  TcpFrameReader frames_;

  std::mutex mutex_;  // held to send, and to change what sending needs
  std::atomic<TransportState> state_ = TransportState::Closed;
  std::unique_ptr<Socket> socket_;
};

}  // namespace quellin::wire
