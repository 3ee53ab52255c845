#pragma once
#include <deque>
#include <functional>
#include <mutex>
#include <optional>

#include "quellin/foundation/DateTimeProvider.h"
#include "quellin/foundation/Random.h"
#include "quellin/wire/IListenTransport.h"

namespace quellin::wire {

/// How bad a network is. All rates go from 0 to 1.
struct Condition {
  float sendDelaySec = 0;
  float sendDropRate = 0;
  float receiveDelaySec = 0;
  float receiveDropRate = 0;
  float sendDuplicateRateSec = 0;  // so often the last packet is sent once more
  float packetTamperRate = 0;      // of outgoing packets that are altered
  float tamperRate = 0;            // of bits that are flipped in them
  float tamperStart = 0;           // where in the packet that begins, on average, from 0 to 1
  float tamperStartDeviation = 0;
};

/// Stands between a connection and its transport and lets debugging tools spoil the network. With
/// an untouched configuration everything passes as it is.
class TransportConditioner : public virtual ITransport {
 public:
  /// What is done to packets. Outlives connections, so that it holds for the next one, too. From
  /// every thread.
  class Configuration {
   public:
    explicit Configuration(std::unique_ptr<IRandom> random = std::make_unique<SystemRandom>())
        : random_(std::move(random)) {}

    void SetConditions(const Condition& conditions);
    void SetCanSend(bool canSend);
    void HoldOutgoingPackets(bool hold);
    void DropNextOutPacket(std::function<void()> onDropped);
    /// The call comes once, behind the next packet, whatever happens to it.
    void OnNextPacketSentOneShot(std::function<void()> onSent);

   private:
    friend class TransportConditioner;
    bool Happens(float rate) { return rate > 0 && random_->NextDouble() <= rate; }
    void Tamper(OutOctetStream& packet);

    std::mutex mutex_;
    Condition conditions_;
    bool canSend_ = true;
    bool holdsOutgoingPackets_ = false;
    bool dropsNextOutPacket_ = false;
    std::function<void()> onDropped_;
    std::vector<std::function<void()>> onSent_;
    const std::unique_ptr<IRandom> random_;
  };

  TransportConditioner(std::unique_ptr<ITransport> transport,
                       std::shared_ptr<Configuration> configuration,
                       const IDateTimeProvider& clock = SteadyDateTimeProvider::Instance());

  TransportState State() const override { return transport_->State(); }
  bool IsReliable() const override { return transport_->IsReliable(); }
  bool CanSend() const override;
  std::uint32_t HeaderSize() const override { return transport_->HeaderSize(); }
  std::string Description() const override { return transport_->Description() + " (Conditioned)"; }

  void Open(const EndpointData& endpoint, const ConnectionSettings& settings) override;
  void PrepareDisconnect() override { transport_->PrepareDisconnect(); }
  void Close() override { transport_->Close(); }
  void Send(Rented<OutOctetStream> packet) override;
  void Receive(std::vector<Rented<InOctetStream>>& packets) override;

  void ReleaseAllHeldOutgoingPackets();

 protected:
  struct Outgoing {
    Rented<OutOctetStream> stream;
    std::optional<IPEndPoint> to = {};  // none: to the server
    SessionID session = {};
  };

  ITransport& Transport() const { return *transport_; }
  void SendConditioned(Outgoing packet);
  /// Hands a packet over to the transport.
  virtual void Pass(Outgoing packet) { transport_->Send(std::move(packet.stream)); }
  /// Hands on what gets through now, of what has just been received and of what was delayed.
  using Taker = std::function<void(ReceivedPacket)>;
  void ReceiveConditioned(std::vector<ReceivedPacket>& received, const Taker& take);

 private:
  template <class Packet>
  struct Delayed {
    Packet packet;
    UtcTime deliveryTime;
  };

  void SpoilAndPass(Outgoing packet, UtcTime now);
  void PassDelayed(UtcTime until);
  void SendDuplicate();

  const std::unique_ptr<ITransport> transport_;
  const std::shared_ptr<Configuration> configuration_;  // its lock guards the rest
  const IDateTimeProvider& clock_;
  const Pool<OutOctetStream> duplicates_;

  std::deque<Outgoing> held_;
  std::deque<Delayed<Outgoing>> outgoing_;
  std::deque<Delayed<ReceivedPacket>> incoming_;
  std::vector<std::uint8_t> lastSent_;
  UtcTime lastSendTime_;

  std::vector<Rented<InOctetStream>> streams_;  // scratch, like the next
  std::vector<ReceivedPacket> received_;
};

/// The same for a process that hosts clients. What it sends to them is neither altered nor sent
/// twice.
class ListenTransportConditioner final : public TransportConditioner, public IListenTransport {
 public:
  ListenTransportConditioner(std::unique_ptr<IListenTransport> transport,
                             std::shared_ptr<Configuration> configuration,
                             const IDateTimeProvider& clock = SteadyDateTimeProvider::Instance())
      : TransportConditioner(std::move(transport), std::move(configuration), clock) {}

  void Listen(const EndpointData& endpoint, const ConnectionSettings& settings) override;
  void SendTo(Rented<OutOctetStream> packet, const IPEndPoint& to, SessionID session) override;
  void ReceiveFrom(std::vector<ReceivedPacket>& packets) override;

 private:
  void Pass(Outgoing packet) override;

  IListenTransport& listener_ = dynamic_cast<IListenTransport&>(Transport());
};

}  // namespace quellin::wire
