#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "quellin/cloud/AuthClient.h"

namespace quellin::cloud {

/// A server that tells, by the time it takes to answer, how far away a region is.
struct PingServer {
  std::string region;
  std::string ip;
  int port = 0;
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

 private:
  const std::shared_ptr<AuthClient> auth_;
  engine::Task<std::vector<Region>> regions_;  // the last ones
};

}  // namespace quellin::cloud
