#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "quellin/cloud/AuthClient.h"
#include "quellin/cloud/CloudFeature.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin::periphery::server {

/// A process of the application that the cloud hosts.
struct GameServerData {
  std::uint64_t id = 0;
  std::string region;
  std::string slug;  // the name of its build
  std::string tag;
  std::map<std::string, std::string> kv;
  std::string size;  // of its machine
  int maxPlayers = 0;
  int connectedPlayers = 0;
  bool suspended = false;
  std::string ip;
  int port = 0;
  int createdAt = 0;  // seconds since 1970
  int lastStartedAt = 0;

  static constexpr engine::JsonName jsonNames[] = {{"maxPlayers", "max_players"},
                                                   {"connectedPlayers", "connected_players"},
                                                   {"createdAt", "created_at"},
                                                   {"lastStartedAt", "last_started_at"}};
};
BOOST_DESCRIBE_STRUCT(GameServerData, (),
                      (id, region, slug, tag, kv, size, maxPlayers, connectedPlayers, suspended, ip,
                       port, createdAt, lastStartedAt))

struct GameServerDeployOptions {
  std::optional<std::map<std::string, std::string>> kv;  // it finds them on its command line
  int maxPlayers = 0;
  NullableText region, size, slug, tag;

  static constexpr engine::JsonName jsonNames[] = {{"maxPlayers", "max_players"}};
};
BOOST_DESCRIBE_STRUCT(GameServerDeployOptions, (), (kv, maxPlayers, region, size, slug, tag))

struct GameServerDeployResult {
  std::uint64_t id = 0;
  std::string secret;  // who knows it can suspend and delete the server
};
BOOST_DESCRIBE_STRUCT(GameServerDeployResult, (), (id, secret))

struct GameServerMatchOptions {
  int maxPlayers = 0;
  NullableText region, size, slug, tag;

  static constexpr engine::JsonName jsonNames[] = {{"maxPlayers", "max_players"}};
};
BOOST_DESCRIBE_STRUCT(GameServerMatchOptions, (), (maxPlayers, region, size, slug, tag))

struct GameServerListOptions {
  int limit = 0;
  int maxPlayers = 0;
  std::string region, size, slug, tag;
  bool suspended = false;
};

/// Has the cloud start, find and end game servers: `services->Get<GameServersService>()`. It keeps
/// the secrets of those that it has deployed itself. Main thread only.
class GameServersService : public cloud::CloudFeature,
                           public std::enable_shared_from_this<GameServersService> {
 public:
  explicit GameServersService(std::shared_ptr<cloud::AuthClient> auth) : auth_(std::move(auth)) {}

  engine::Task<GameServerDeployResult> DeployAsync(GameServerDeployOptions options);
  engine::Task<std::vector<GameServerData>> ListAsync(GameServerListOptions options);
  /// One that the cloud finds fitting; none if there is none.
  engine::Task<std::optional<GameServerData>> MatchAsync(GameServerMatchOptions options);
  engine::Task<GameServerData> GetAsync(std::uint64_t serverId);

  engine::Task<> SuspendAsync(std::uint64_t serverId) { return SetStateAsync(serverId, true); }
  engine::Task<> ResumeAsync(std::uint64_t serverId) { return SetStateAsync(serverId, false); }
  engine::Task<> DeleteAsync(std::uint64_t serverId);

 private:
  engine::Task<> SetStateAsync(std::uint64_t serverId, bool suspended);
  /// Null for a server that somebody else has deployed.
  engine::Json SecretOf(std::uint64_t serverId) const;

  const std::shared_ptr<cloud::AuthClient> auth_;
  std::map<std::uint64_t, std::string> secrets_;  // by server
};

}  // namespace quellin::periphery::server
