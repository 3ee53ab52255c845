#pragma once
#include <deque>
#include <functional>
#include <mutex>

#include "quellin/foundation/DateTimeProvider.h"
#include "quellin/foundation/Random.h"
#include "quellin/wire/ITransport.h"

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
class TransportConditioner final : public ITransport {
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
  bool CanSend() const override;
  std::uint32_t HeaderSize() const override { return transport_->HeaderSize(); }
  std::string Description() const override { return transport_->Description() + " (Conditioned)"; }

  void Open(const EndpointData& endpoint, const ConnectionSettings& settings) override;
  void Close() override { transport_->Close(); }
  void Send(Rented<OutOctetStream> packet) override;
  void Receive(std::vector<Rented<InOctetStream>>& packets) override;

  void ReleaseAllHeldOutgoingPackets();

 private:
  template <class Packet>
  struct Delayed {
    Packet packet;
    UtcTime deliveryTime;
  };

  void SendConditioned(Rented<OutOctetStream> packet, UtcTime now);
  void PassDelayed(UtcTime until);
  void SendDuplicate();

  const std::unique_ptr<ITransport> transport_;
  const std::shared_ptr<Configuration> configuration_;  // its lock guards the rest
  const IDateTimeProvider& clock_;
  const Pool<OutOctetStream> duplicates_;

  std::deque<Rented<OutOctetStream>> held_;
  std::deque<Delayed<Rented<OutOctetStream>>> outgoing_;
  std::deque<Delayed<Rented<InOctetStream>>> incoming_;
  std::vector<std::uint8_t> lastSent_;
  UtcTime lastSendTime_;

  std::vector<Rented<InOctetStream>> received_;
};

}  // namespace quellin::wire
