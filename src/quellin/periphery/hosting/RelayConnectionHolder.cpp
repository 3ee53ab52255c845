#include "quellin/periphery/hosting/RelayConnectionHolder.h"

#include "quellin/foundation/Version.h"
#include "quellin/wire/FendleHeader.h"
#include "quellin/wire/OobMessages.h"
#include "quellin/wire/OstelHeader.h"
#include "quellin/wire/UdpTransport.h"

namespace quellin::periphery::hosting {
namespace {

using wire::OutOctetStream;

constexpr std::uint32_t kPacketSize = ConnectionSettings::DefaultMtu;

}  // namespace

RelayConnectionHolder::RelayConnectionHolder(const EndpointData& server,
                                             std::shared_ptr<IRelayConnection> connection,
                                             const Logger& logger,
                                             std::unique_ptr<wire::ITransport> transport)
    : connection_(std::move(connection)),
      logger_(logger),
      streams_(Pool<OutOctetStream>::Builder(
                   [] { return std::make_unique<OutOctetStream>(kPacketSize); })
                   .Prefill(1)
                   .Concurrent()
                   .Build()),
      transport_(transport ? std::move(transport)
                           : std::make_unique<wire::UdpTransport>(TransportConfiguration::Default,
                                                                  stats_, logger)) {
  // Told at the end of an update: nobody listens yet, and later it would come in the middle of one.
  transport_->OnError.Add([this](const ConnectionException& failure) { failure_ = failure; });
  transport_->Open(server, {});
  connection_->OnConnectionOpened();
}

void RelayConnectionHolder::Update() {
  if (isClosed_) return;
  Forward();
  if (const auto failure = std::exchange(failure_, {})) OnError.Raise(*connection_, *failure);
}

/// The player's side may close the holder meanwhile.
void RelayConnectionHolder::Forward() {
  const auto isOpen = [&] { return transport_->State() != wire::TransportState::Closed; };
  if (!isOpen()) {
    logger_.Error(log::Error::ToolkitRelayUpdateFailed);
    return;
  }
  isForwarding_ = true;
  try {
    const auto fromClient = clientToServer_.Use();
    connection_->ReceiveMessagesFromClient(clientToServer_);
    for (const auto& octets : clientToServer_) {
      if (!isOpen()) break;
      auto packet = NewPacket(octets.size());
      packet->WriteOctets(octets);
      transport_->Send(std::move(packet));
    }
    const auto fromServer = serverToClient_.Use();
    if (isOpen()) transport_->Receive(serverToClient_);
    for (const auto& packet : serverToClient_) {
      if (isOpen()) connection_->SendMessageToClient(packet->GetOffsetBuffer());
    }
  } catch (...) {
    logger_.Error(log::Error::ToolkitRelayUpdateException, FailureText(std::current_exception()));
    failure_.emplace("Update error", std::current_exception());
  }
  isForwarding_ = false;
}

void RelayConnectionHolder::Close() {
  if (std::exchange(isClosed_, true)) return;
  if (transport_->State() != wire::TransportState::Closed) {
    if (!isForwarding_) Forward();
    SendDisconnectRequest();
  }
  transport_->Close();
  try {
    connection_->OnConnectionClosed();
  } catch (...) {
    logger_.Error(log::Error::ToolkitRelayCloseException, FailureText(std::current_exception()));
  }
}

Rented<OutOctetStream> RelayConnectionHolder::NewPacket(std::size_t size) const {
  auto packet = streams_.Rent();
  packet->ResizeAndReset(transport_->HeaderSize() + static_cast<std::uint32_t>(size));
  packet->Seek(transport_->HeaderSize());
  return packet;
}

void RelayConnectionHolder::SendDisconnectRequest() {
  auto packet = NewPacket(kPacketSize);
  wire::OstelHeader().Serialize(*packet);
  wire::FendleHeader{wire::FendleHeader::Mode::OobMode}.Serialize(*packet);
  const wire::DisconnectRequest request{.reason = ConnectionCloseReason::SocketClosedByPeer};
  SerializeOobMessage(*packet, request, Version::CurrentVersion);
  transport_->Send(std::move(packet));
}

}  // namespace quellin::periphery::hosting
