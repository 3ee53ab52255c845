#pragma once
#include "quellin/foundation/DateTimeProvider.h"
#include "quellin/wire/ITransport.h"

namespace quellin::wire {

/// Tries a first transport and, when the server stays silent there, a second one, all within one
/// attempt to connect: whoever uses it only sees OnOpen once more.
class CompoundTransport final : public ITransport {
 public:
  /// The flag is shared by all attempts of the program: once the first transport has found nobody,
  /// later ones begin with the second, until that finds nobody either.
  CompoundTransport(std::unique_ptr<ITransport> primary, std::unique_ptr<ITransport> fallback,
                    bool& useFallBack,
                    const IDateTimeProvider& clock = SteadyDateTimeProvider::Instance());

  TransportState State() const override { return Current().State(); }
  bool IsReliable() const override { return Current().IsReliable(); }
  bool CanSend() const override { return Current().CanSend(); }
  std::uint32_t HeaderSize() const override { return Current().HeaderSize(); }
  std::string Description() const override;

  void Open(const EndpointData& endpoint, const ConnectionSettings& settings) override;
  void PrepareDisconnect() override { Current().PrepareDisconnect(); }
  void Close() override { Current().Close(); }
  void Send(Rented<OutOctetStream> packet) override { Current().Send(std::move(packet)); }
  void Receive(std::vector<Rented<InOctetStream>>& packets) override;

 private:
  ITransport& Current() const { return isFallbackCurrent_ ? *fallback_ : *primary_; }
  void HandleOpened();
  void HandleError(const ConnectionException& failure);
  bool ShouldFallBack(const ConnectionException& failure) const;

  const std::unique_ptr<ITransport> primary_;
  const std::unique_ptr<ITransport> fallback_;
  bool& useFallBack_;
  const IDateTimeProvider& clock_;

  bool isFallbackCurrent_;  // changes only before a packet has come
  bool anyPacketReceived_ = false;
  UtcTime openTime_;
  EndpointData endpoint_;
  ConnectionSettings settings_;
};

}  // namespace quellin::wire
