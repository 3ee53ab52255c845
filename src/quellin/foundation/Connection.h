#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "quellin/foundation/Text.h"

namespace quellin {

enum class ConnectionType : std::uint8_t { Client, Simulator, Replicator, Persistence };
BOOST_DESCRIBE_ENUM(ConnectionType, Client, Simulator, Replicator, Persistence)

/// Why a connection ended or was refused, as it travels in messages.
enum class ConnectionCloseReason : std::uint8_t {
  Unknown,
  InvalidChallenge,
  ServerError,
  MaxEntitiesReached,
  RoomFull,
  GracefulClose,
  InvalidData,
  Timeout,
  RoomNotFound,
  ReceiveFrequencyExceeded,
  PersistenceNotReady,
  VersionIncompatible,
  ServerHighLoad,
  SocketClosedByPeer,
  HostNotReady,
  ConnectionRejectedByHost,
  ConnectionValidationTimeout,
  KickedByHost,
  HostDisconnected,
};
BOOST_DESCRIBE_ENUM(ConnectionCloseReason, Unknown, InvalidChallenge, ServerError,
                    MaxEntitiesReached, RoomFull, GracefulClose, InvalidData, Timeout, RoomNotFound,
                    ReceiveFrequencyExceeded, PersistenceNotReady, VersionIncompatible,
                    ServerHighLoad, SocketClosedByPeer, HostNotReady, ConnectionRejectedByHost,
                    ConnectionValidationTimeout, KickedByHost, HostDisconnected)

/// Octets of the application's own that travel with connecting, kicking and disconnecting.
class CustomPayload {
 public:
  static constexpr std::size_t MaxCustomPayloadLen = 512;  // octets, checked when it is written
  static const CustomPayload Empty;

  CustomPayload() = default;
  explicit CustomPayload(std::vector<std::uint8_t> bytes) : bytes_(std::move(bytes)) {}
  explicit CustomPayload(std::string_view text) : bytes_(text.begin(), text.end()) {}

  bool IsEmpty() const { return bytes_.empty(); }
  std::span<const std::uint8_t> Bytes() const { return bytes_; }
  std::string AsString() const { return {bytes_.begin(), bytes_.end()}; }

 private:
  std::vector<std::uint8_t> bytes_;
};

/// The latency of a connection. All zero before anything has been measured.
struct Ping {
  int averageLatencyMs = 0;  // one way
  bool isStable = false;     // enough samples, and they agree
  int latestLatencyMs = 0;   // one way

  int AverageRoundTripMs() const { return 2 * averageLatencyMs; }
  std::string ToString() const {
    return TextOf("AverageRoundTripMs: ", AverageRoundTripMs(), ", IsStable: ", isStable);
  }
};

/// How a connection behaves. Set up before it starts; the connection and its transport read it.
class ConnectionSettings {
 public:
  static constexpr std::uint16_t DefaultMtu = 1280;

  struct PingSettings {
    int minSamplesForStability = 3;
    int maxStablePingDeviation = 17;  // milliseconds
    int maxSamples = 10;
  };

  bool useDebugStreams = false;  // packets name their fields, for debugging
  PingSettings ping;
  bool suppressConnectionErrors = false;  // the client then logs none
  std::uint16_t mtu = DefaultMtu;         // octets of the largest packet

  /// After so long a silence a connection counts as lost. Never negative.
  float DisconnectTimeoutMilliseconds() const { return disconnectTimeoutMilliseconds_; }
  void SetDisconnectTimeoutMilliseconds(float milliseconds);
  TimeSpan DisconnectTimeout() const;  // to the nearest millisecond
  void SetDisconnectTimeout(TimeSpan timeout);

 private:
  float disconnectTimeoutMilliseconds_ = 5000;
};

}  // namespace quellin
