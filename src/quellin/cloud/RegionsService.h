#pragma once
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "quellin/cloud/AuthClient.h"

namespace quellin::cloud {

/// A server that tells, by the time it takes to answer, how far away a region is.
struct PingServer {
  std::string region;
  std::string ip;
  int port = 0;

  /// Whether it can be pinged, and if not, why.
  std::pair<bool, std::string> Validate() const;
  std::string ToString() const { return TextOf(region, ":", ip, ":", port); }
};
BOOST_DESCRIBE_STRUCT(PingServer, (), (region, ip, port))

/// A part of the world in which the cloud has servers.
struct Region {
  std::string name;
  std::optional<PingServer> pingServer;
};

/// Asks the cloud for its regions.
class RegionsService {
 public:
  explicit RegionsService(std::shared_ptr<AuthClient> auth) : auth_(std::move(auth)) {}

  /// Who asks while an answer is on its way gets that one.
  engine::Task<std::vector<Region>> FetchRegions();
  /// Seconds until they can be fetched again.
  double GetFetchRegionsCooldown() const;
  /// Those of the last fetch that has succeeded; none before that.
  std::optional<std::vector<Region>> Regions() const;

 private:
  const std::shared_ptr<AuthClient> auth_;
  engine::Task<std::vector<Region>> fetch_;     // the last one
  std::optional<std::vector<Region>> earlier_;  // what was known before it
};

}  // namespace quellin::cloud
