#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "quellin/foundation/ClientID.h"
#include "quellin/foundation/ConnectionException.h"
#include "quellin/foundation/DateTimeProvider.h"
#include "quellin/foundation/EndpointData.h"
#include "quellin/foundation/Logger.h"
#include "quellin/foundation/Pool.h"
#include "quellin/foundation/Signal.h"
#include "quellin/wire/FendleHeader.h"
#include "quellin/wire/ITransport.h"
#include "quellin/wire/LatencyCollection.h"
#include "quellin/wire/OobMessages.h"
#include "quellin/wire/Ostel.h"
#include "quellin/wire/Packet.h"
#include "quellin/wire/SendPacing.h"

namespace quellin::wire {

enum class ConnectionState : std::uint8_t {
  Disconnected,
  Opening,     // the transport opens
  Connecting,  // the server has been asked and has not answered
  Connected,
};

/// The host's answer to the question whether somebody may join.
struct ConnectionValidationResponse {
  bool accepted = false;
  CustomPayload hostPayload;
};

/// Somebody wants to join the room that this client hosts. Respond when it is decided, from the
/// main thread; after the connection has ended that does nothing.
struct ConnectionValidationRequest {
  ClientID clientID;
  CustomPayload userPayload;
  std::function<void(const ConnectionValidationResponse&)> Respond;
};

/// What a connection takes from whoever makes it.
struct FendleServices {
  /// Calls something now and then regularly, from any thread, until what it returns has gone.
  using KeepAliveTimer = std::function<std::shared_ptr<void>(std::function<void()> call)>;
  static std::shared_ptr<void> EverySecond(std::function<void()> call);

  std::function<std::shared_ptr<ITransport>(const Logger&)> transportFactory;
  KeepAliveTimer keepAliveTimer = &EverySecond;  // none: nothing is kept alive
  const IDateTimeProvider& clock = SteadyDateTimeProvider::Instance();
};

/// The connection to a replication server. It shakes hands, keeps itself alive, sends as often as
/// the server wants, acknowledges what has come, and measures the latency. On the main thread.
///
/// Each frame: Receive(); then, while CanSend(), at most one packet; then Update().
///
/// It never ends by itself: whoever hears OnError decides, and calls Disconnect().
class Fendle {
 public:
  Signal<const ConnectResponse&> OnConnect;
  Signal<ConnectionCloseReason> OnDisconnect;  // only after OnConnect
  Signal<const ConnectionException&> OnError;
  Signal<DeliveryInfo> OnDeliveryInfo;  // one for each packet sent, in order
  /// Somebody wants to join. When nobody listens, everybody may.
  Signal<const ConnectionValidationRequest&> OnValidateConnectionRequest;

  // What the server is told when connecting.
  std::uint32_t initialScene = 0;
  CustomPayload connectionValidationPayload;

  Fendle(const Logger& logger, FendleServices services);
  ~Fendle();
  Fendle(const Fendle&) = delete;
  Fendle& operator=(const Fendle&) = delete;

  void Connect(const EndpointData& endpoint, ConnectionType connectionType,
               const ConnectionSettings& settings = {});
  /// Tells the server, unless it was the one who ended the connection.
  void Disconnect(ConnectionCloseReason reason, bool serverInitiated);

  /// Adds the packets that have come for the client core.
  void Receive(std::vector<InPacket>& packets);

  /// Whether a packet is due and may go. Ask before CreatePacket().
  bool CanSend() const;
  /// A packet as large as the server takes.
  OutPacket CreatePacket();
  /// The octets that it has behind its headers; before the server has told, in one of the usual
  /// size.
  std::uint32_t PacketCapacity() const;
  void Send(OutPacket packet);

  /// Sends what the connection itself needs, if nothing else was sent when it was due.
  void Update();

  /// Puts a client out. For simulators.
  void SendKickRequest(ClientID clientID, const CustomPayload& hostPayload);

  ConnectionState State() const { return state_; }
  quellin::ClientID ClientID() const { return clientID_; }  // 0 before the server has given one
  quellin::Ping Ping() const { return latencies_.Ping(); }
  std::uint8_t SendFrequency() const { return pacing_.Frequency(); }  // packets a second
  const CustomPayload& ValidatedHostPayload() const { return validatedHostPayload_; }
  std::string TransportDescription() const;  // empty without a transport

 private:
  struct Attempt;

  void BeginHandshake();
  void CleanUp();
  void KeepSaying(const OobMessage& message);
  ConnectRequest MakeConnectRequest() const;

  void SendConnectRequest();
  void SendOobMessage(const OobMessage& message);
  void SendWaitingMessages();
  void SendLastPacketAgain();
  OutPacket NewPacket(std::uint32_t capacity, bool isReliable, FendleHeader::Mode mode);
  Rented<OutOctetStream> NewStream(std::uint32_t capacity) const;
  void Transmit(OutPacket packet, bool isReliable);

  void Process(Rented<InOctetStream> stream, std::vector<InPacket>& packets);
  void Handle(const OobMessage& message);
  void Accept(const ConnectResponse& response);
  void Validate(const ValidateConnectionRequest& request);
  void HandleDelivery(DeliveryInfo info);
  void MeasureLatency(SequenceID acknowledged);

  const Logger logger_;
  const FendleServices services_;
  const Pool<OutOctetStream> streams_;
  SendPacing pacing_;

  ConnectionState state_ = ConnectionState::Disconnected;
  quellin::ClientID clientID_;
  CustomPayload validatedHostPayload_;
  LatencyCollection latencies_;
  std::shared_ptr<Attempt> attempt_;  // none while disconnected
};

}  // namespace quellin::wire
