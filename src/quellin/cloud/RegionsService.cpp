#include "quellin/cloud/RegionsService.h"

#include <arpa/inet.h>

#include <algorithm>

#include "quellin/cloud/ReadAnswer.h"

namespace quellin::cloud {
namespace {

constexpr const char* kRegionsPath = "/regions";

bool IsAddress(int family, const std::string& text) {
  in6_addr address;  // has room for both families
  return inet_pton(family, text.c_str(), &address) == 1;
}

struct RegionFetchResponse {
  std::vector<std::string> regions;
  std::vector<PingServer> pingServers;
  static constexpr engine::JsonName jsonNames[] = {{"pingServers", "ping_servers"}};
};
BOOST_DESCRIBE_STRUCT(RegionFetchResponse, (), (regions, pingServers))

engine::Task<std::vector<Region>> FetchRegionList(std::shared_ptr<AuthClient> auth) {
  const Request request{
      .name = "RegionsService.FetchRegions", .method = "GET", .basePath = kRegionsPath};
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

std::pair<bool, std::string> PingServer::Validate() const {
  if (ip.empty()) return {false, "Empty ip address"};
  if (port < 1) return {false, TextOf("Invalid port: ", port)};
  if (IsAddress(AF_INET, ip)) return {true, ""};
  return {false, (IsAddress(AF_INET6, ip) ? "Non IPv4 address: " : "Invalid ip address: ") + ip};
}

engine::Task<std::vector<Region>> RegionsService::FetchRegions() {
  if (!fetch_ || fetch_.IsDone()) {
    earlier_ = Regions();
    fetch_ = FetchRegionList(auth_);
  }
  return fetch_;
}

double RegionsService::GetFetchRegionsCooldown() const {
  return auth_->GetRequestCooldown(kRegionsPath, "GET");
}

std::optional<std::vector<Region>> RegionsService::Regions() const {
  if (fetch_ && fetch_.Status() == engine::TaskStatus::Succeeded) return fetch_.Result();
  return earlier_;
}

}  // namespace quellin::cloud
