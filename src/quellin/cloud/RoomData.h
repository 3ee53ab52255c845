#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/json/JsonForm.h"
#include "quellin/cloud/Endpoint.h"

namespace quellin::cloud {

/// Where the replication server of a room listens.
struct RoomHostData {
  std::string ip;
  int port = 0;
  std::string region;  // "local" for one of this machine or network
  std::string rsVersion;

  std::string ToString() const;

  static constexpr engine::JsonName jsonNames[] = {{"rsVersion", "rs_version"}};
  friend bool operator==(const RoomHostData&, const RoomHostData&) = default;
};
BOOST_DESCRIBE_STRUCT(RoomHostData, (), (ip, port, region, rsVersion))

/// A room in which people meet.
struct RoomData {
  std::uint16_t id = 0;        // on its server
  std::uint64_t uniqueId = 0;  // everywhere
  RoomHostData host;
  int maxPlayers = 0;
  int connectedPlayers = 0;
  std::map<std::string, std::string> kv;  // what its makers noted; its name among it
  std::vector<std::string> tags;
  std::string simSlug;  // the simulator that it is for
  std::string secret;   // known to its maker: he can remove it
  std::string createdAt;
  std::string authToken;  // shows the server who connects

  bool IsFull() const { return connectedPlayers >= maxPlayers; }
  std::string RoomName() const;
  Endpoint GetRoomEndpointData() const;
  std::string ToString() const;  // 10.0.0.5:7000:12 (3/10)

  static constexpr engine::JsonName jsonNames[] = {
      {"id", "room_id"},
      {"uniqueId", "unique_id"},
      {"maxPlayers", "max_players"},
      {"connectedPlayers", "connected_players"},
      {"simSlug", "sim_slug"},
      {"createdAt", "created_at"},
  };
  friend bool operator==(const RoomData&, const RoomData&) = default;
};
BOOST_DESCRIBE_STRUCT(RoomData, (),
                      (id, uniqueId, host, maxPlayers, connectedPlayers, kv, tags, simSlug, secret,
                       createdAt))

/// What a new room shall be like.
struct RoomCreationOptions {
  virtual ~RoomCreationOptions() = default;

  int maxClients = 10;
  std::vector<std::string> tags;
  std::map<std::string, std::string> keyValues;
  std::string simPayload;     // for the simulator
  bool findOrCreate = false;  // one that is there already will do

  std::string Name() const;
  void SetName(std::string name) { keyValues["name"] = std::move(name); }
};

}  // namespace quellin::cloud
