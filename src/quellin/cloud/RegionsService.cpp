#include "quellin/cloud/RegionsService.h"

#include <algorithm>

#include "quellin/cloud/ReadAnswer.h"

namespace quellin::cloud {
namespace {

struct RegionFetchResponse {
  std::vector<std::string> regions;
  std::vector<PingServer> pingServers;
  static constexpr engine::JsonName jsonNames[] = {{"pingServers", "ping_servers"}};
};
BOOST_DESCRIBE_STRUCT(RegionFetchResponse, (), (regions, pingServers))

engine::Task<std::vector<Region>> FetchRegionList(std::shared_ptr<AuthClient> auth) {
  const Request request{
      .name = "RegionsService.FetchRegions", .method = "GET", .basePath = "/regions"};
  const auto answer = co_await auth->SendRequest(request);
  const auto response = ReadAnswer<RegionFetchResponse>(request.name, answer);
  std::vector<Region> regions;
  for (const auto& name : response.regions) {
    const auto& servers = response.pingServers;
    const auto server = std::ranges::find(servers, name, &PingServer::region);
    regions.push_back({name, server == servers.end() ? std::nullopt : std::optional(*server)});
  }
  co_return regions;
}

}  // namespace

engine::Task<std::vector<Region>> RegionsService::FetchRegions() {
  if (!regions_ || regions_.IsDone()) regions_ = FetchRegionList(auth_);
  return regions_;
}

}  // namespace quellin::cloud
