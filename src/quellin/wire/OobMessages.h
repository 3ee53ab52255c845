#pragma once
#include <cstdint>
#include <string>
#include <variant>

#include "quellin/foundation/ClientID.h"
#include "quellin/foundation/Connection.h"

namespace quellin::wire {

class InOctetStream;
class OutOctetStream;

// What client and server tell each other about the connection itself. Such a message fills a packet
// of its own and never reaches the client core. IsReliable says how the packet is sent.

enum class OobMessageType : std::uint8_t {
  ChangeSendFrequencyRequest = 1,
  KeepAlive = 2,
  KickRequest = 4,
  ValidateConnectionRequest = 5,
  ValidateConnectionResponse = 6,
  ConnectRequest = 7,
  ConnectResponse = 8,
  DisconnectRequest = 9,
  Ack = 11,
};

/// From the server: how many packets a second the client may send.
struct ChangeSendFrequencyRequest {
  static constexpr auto Type = OobMessageType::ChangeSendFrequencyRequest;
  static constexpr bool IsReliable = true;

  std::uint8_t sendFrequency = 0;

  std::string ToString() const;
};

/// From either side: I am still there.
struct KeepAlive {
  static constexpr auto Type = OobMessageType::KeepAlive;
  static constexpr bool IsReliable = false;

  std::string ToString() const { return "KeepAlive"; }
};

/// From a hosting simulator: put this client out.
struct KickRequest {
  static constexpr auto Type = OobMessageType::KickRequest;
  static constexpr bool IsReliable = true;

  ClientID clientID;
  CustomPayload hostPayload;

  std::string ToString() const;
};

/// From the server to a hosting client: may this client join?
struct ValidateConnectionRequest {
  static constexpr auto Type = OobMessageType::ValidateConnectionRequest;
  static constexpr bool IsReliable = true;

  ClientID clientID;
  CustomPayload userPayload;

  std::string ToString() const;
};

/// The host's answer.
struct ValidateConnectionResponse {
  static constexpr auto Type = OobMessageType::ValidateConnectionResponse;
  static constexpr bool IsReliable = true;

  ClientID clientID;
  bool accepted = false;
  CustomPayload hostPayload;

  std::string ToString() const;
};

/// Who wants to connect, to which room and with which rights. Texts that are too long for the
/// request are refused when it is written: all but the token have at most 255 octets.
struct ConnectInfo {
  std::uint32_t protocolVersion = 0;
  std::uint64_t roomUid = 0;
  std::string schemaId;
  std::string authToken;
  std::string roomSecret;
  bool isSimulator = false;
  std::uint32_t scene = 0;
  std::string rsVersion;
  std::uint16_t mtu = ConnectionSettings::DefaultMtu;
  CustomPayload userPayload;

  /// Shows no secret and only the beginning of the token.
  std::string ToString() const;
};

struct ConnectRequest {
  static constexpr auto Type = OobMessageType::ConnectRequest;
  static constexpr bool IsReliable = false;

  ConnectInfo info;

  std::string ToString() const;
};

/// The server lets the client in.
struct ConnectResponse {
  static constexpr auto Type = OobMessageType::ConnectResponse;
  static constexpr bool IsReliable = false;

  ClientID clientID;               // the id that the client has from now on
  std::uint8_t sendFrequency = 0;  // packets a second
  std::uint64_t simulationFrame = 0;
  std::uint16_t mtu = ConnectionSettings::DefaultMtu;
  CustomPayload hostPayload;

  std::string ToString() const;
};

/// From either side: the connection ends here.
struct DisconnectRequest {
  static constexpr auto Type = OobMessageType::DisconnectRequest;
  static constexpr bool IsReliable = false;

  ConnectionCloseReason reason = ConnectionCloseReason::Unknown;
  CustomPayload hostPayload;

  std::string ToString() const;
};

/// Carries nothing but the acknowledgements in its packet's header.
struct Ack {
  static constexpr auto Type = OobMessageType::Ack;
  static constexpr bool IsReliable = true;

  std::string ToString() const { return "Ack"; }
};

using OobMessage = std::variant<ChangeSendFrequencyRequest, KeepAlive, KickRequest,
                                ValidateConnectionRequest, ValidateConnectionResponse,
                                ConnectRequest, ConnectResponse, DisconnectRequest, Ack>;

OobMessageType TypeOf(const OobMessage& message);
bool IsReliable(const OobMessage& message);
std::string ToString(const OobMessage& message);

/// The message's type, then its fields as that version of the protocol has them. A text or payload
/// that is too long throws.
void SerializeOobMessage(OutOctetStream& stream, const OobMessage& message,
                         std::uint32_t protocolVersion);
OobMessage DeserializeOobMessage(InOctetStream& stream, std::uint32_t protocolVersion);

/// Names a program and its version. No message carries one. Texts have at most 255 octets.
struct NameVersion {
  struct Version {
    std::uint16_t major = 0, minor = 0, patch = 0;
    std::string prerelease;

    void Serialize(OutOctetStream& stream) const;
    static Version Deserialize(InOctetStream& stream);
    std::string ToString() const;  // 1.2.3-beta
  };

  std::string name;
  Version version;

  void Serialize(OutOctetStream& stream) const;
  static NameVersion Deserialize(InOctetStream& stream);
  std::string ToString() const;
};

}  // namespace quellin::wire
