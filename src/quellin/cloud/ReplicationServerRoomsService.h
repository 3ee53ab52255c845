#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "quellin/cloud/IRoomsService.h"
#include "quellin/foundation/HostAuthority.h"
#include "quellin/foundation/RuntimeSettings.h"

namespace quellin::cloud {

/// What a server nearby wants to know of a new room besides.
struct SelfHostedRoomCreationOptions : RoomCreationOptions {
  SelfHostedRoomCreationOptions();  // with what the program's settings say

  int uniqueId;  // a random one
  int cleanupTimeout = 60;
  std::uint32_t maxEntities = 1000;
  std::string secret;
  std::string projectId = "local";
  std::vector<std::string> schemas;  // texts
  HostAuthority hostAuthority{};
  bool useDebugStreams;
};

/// The rooms of a replication server on this machine or in this network. They are joined without a
/// login to the cloud.
class ReplicationServerRoomsService : public IRoomsService {
 public:
  /// Without an address or a port it takes those of the settings, which must outlive it.
  explicit ReplicationServerRoomsService(
      std::string ip = {}, int apiPort = 0,
      const RuntimeSettings& settings = RuntimeSettings::Instance());

  /// Whether the server answers.
  engine::Task<bool> IsOnline() const;

  engine::Task<std::vector<RoomData>> FetchRooms(std::vector<std::string> tags = {}) override;
  /// Only self-hosted options can say that a room which is there already will do.
  engine::Task<RoomData> CreateRoom(const RoomCreationOptions& options) override;
  engine::Task<> RemoveRoom(const RoomData& room) override;
  RoomsCache& Cache() const override { return *cache_; }

 private:
  RoomHostData Host() const;

  const RuntimeSettings& settings_;
  const std::string ip_;
  const int apiPort_;
  const std::string endpoint_;
  const RoomsCache::Ptr cache_;
};

/// Whether a replication server answers at its interface for HTTP.
engine::Task<bool> PingHttpServer(std::string host, int port);

}  // namespace quellin::cloud
