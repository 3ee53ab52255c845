#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "quellin/cloud/AuthClient.h"
#include "quellin/cloud/Endpoint.h"

namespace quellin::cloud {

/// Where the replication server of a world listens.
struct HostData {
  std::string ip;
  int udpPort = 0;
  std::string sigURL;  // where browsers arrange their connection
  int sigPort = 0;
  int webPort = 0;  // for web sockets
  std::string region;

  std::string ToString() const;

  static constexpr engine::JsonName jsonNames[] = {{"udpPort", "udp_port"},
                                                   {"sigURL", "sig_url"},
                                                   {"sigPort", "sig_port"},
                                                   {"webPort", "web_port"}};
};
BOOST_DESCRIBE_STRUCT(HostData, (), (ip, udpPort, sigURL, sigPort, webPort, region))

/// A replication server of the project's own, which is there all the time.
struct WorldData {
  std::uint64_t worldId = 0;
  std::string name;
  HostData host;
  std::vector<std::string> tags;
  std::string region;      // "local" for one of this machine or network
  std::string authToken;   // shows the server who connects
  std::string roomSecret;  // that it wants to hear

  /// The world of a replication server nearby.
  static WorldData GetLocalWorld(std::string ip);

  Endpoint GetWorldEndpoint() const;
  std::string ToString() const;  // 10.0.0.5:32001 (123)

  static constexpr engine::JsonName jsonNames[] = {{"worldId", "id"}};
};
BOOST_DESCRIBE_STRUCT(WorldData, (), (worldId, name, host, tags, region, authToken, roomSecret))

/// Lists the worlds of the project.
class WorldsService {
 public:
  /// The settings must outlive it.
  WorldsService(std::shared_ptr<AuthClient> auth, const RuntimeSettings& settings)
      : auth_(std::move(auth)), settings_(settings) {}

  /// Those of all regions and simulators, unless some are named. Who asks while the same list is on
  /// its way gets that one.
  engine::Task<std::vector<WorldData>> FetchWorlds(const std::string& region = {},
                                                   const std::string& simSlug = {});
  /// Seconds until the last fetch can be repeated.
  double GetFetchWorldsCooldown() const { return auth_->GetRequestCooldown(lastFetch_, "GET"); }
  bool IsLoggedIn() const { return auth_->IsReady(); }

 private:
  const std::shared_ptr<AuthClient> auth_;
  const RuntimeSettings& settings_;
  std::map<std::string, engine::Task<std::vector<WorldData>>> lists_;  // the last of each query
  std::string lastFetch_;                                              // its whole path
};

}  // namespace quellin::cloud
