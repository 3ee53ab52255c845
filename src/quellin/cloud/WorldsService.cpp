/*
 * Lists the project's worlds through the AuthClient and turns a world into an endpoint.
 * FetchWorlds() keeps the latest task of each query, and FetchWorldList() puts the session token
 * into each world, from where GetWorldEndpoint() passes it on.
 */
#include "quellin/cloud/WorldsService.h"

#include "engine/text/Encoding.h"
#include "quellin/cloud/ReadAnswer.h"

namespace quellin::cloud {
namespace {

// Holds the client and the request itself, so a fetch under way does not need the service any
// more.
engine::Task<std::vector<WorldData>> FetchWorldList(std::shared_ptr<AuthClient> auth,
                                                    Request request) {
  const auto answer = co_await auth->SendRequest(request);
  std::vector<WorldData> worlds;
  if (!IsNothing(answer)) worlds = ReadAnswer<std::vector<WorldData>>(request.name, answer);
  // Read after the answer has come, so a token renewed during the wait is the one used.
  for (auto& world : worlds) world.authToken = auth->GetSessionToken().text;
  co_return worlds;
}

}  // namespace

std::string HostData::ToString() const {
  return TextOf("Ip: ", ip, ",UDPPort: ", udpPort, ",SigURL: ", sigURL, ",SigPort: ", sigPort,
                ",WebPort: ", webPort, "Region: ", region);
}

WorldData WorldData::GetLocalWorld(std::string ip) {
  WorldData world;
  world.worldId = 123;
  world.name = "LocalWorld";
  world.host = {.ip = std::move(ip),
                .udpPort = Constants::localWorldUDPPort,
                .webPort = Constants::localWorldWebPort,
                .region = "local"};
  world.region = "local";
  return world;
}

Endpoint WorldData::GetWorldEndpoint() const {
  EndpointData data;
  data.host = host.ip;
  data.port = host.udpPort;
  data.authToken = authToken;
  data.worldId = worldId;
  data.region = region;
  data.simulatorType = "world";
  data.roomSecret = roomSecret;
  const auto& settings = RuntimeSettings::Instance();
  // Unlike a room, a world counts as local by its address and not by its region.
  return CompleteEndpoint(data, host.ip == settings.localHost, settings.localWorldUDPPort);
}

std::string WorldData::ToString() const {
  return TextOf(host.ip, ":", host.udpPort, " (", worldId, ")");
}

engine::Task<std::vector<WorldData>> WorldsService::FetchWorlds(const std::string& region,
                                                                const std::string& simSlug) {
  const auto query = TextOf("?rs_version=", engine::PercentEncode(settings_.RsVersion()),
                            "&schema_id=", engine::PercentEncode(settings_.schemaID),
                            "&region=", engine::PercentEncode(region),
                            "&sim_slug=", engine::PercentEncode(simSlug));
  auto& list = lists_[query];
  // A new query starts with an empty task. One that has ended, even by failing, is replaced, while
  // one under way is shared: two calls for the same region in a row send one request.
  if (!list || list.IsDone()) {
    const Request request{.name = "WorldsService.FetchWorlds",
                          .method = "GET",
                          .basePath = "/worlds",
                          .pathParams = query,
                          .body = ""};
    // The cooldown is looked up by this very path, query included, so it speaks for the latest
    // request and not for other regions.
    lastFetch_ = request.Path();
    list = FetchWorldList(auth_, request);
  }
  return list;
}

}  // namespace quellin::cloud
