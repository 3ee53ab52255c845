/*
 * Runs the servers of one small world in a single process and joins them to each other. The
 * constructor gives each its port, registers what the content server and the backend answer, hands
 * the cloud the functions by which it opens, closes and counts rooms, and starts replication last.
 * A client can ask the backend for the ports of them all. Lists of spaces are made for each
 * request, with picture addresses that lead back to the host that was asked.
 */
#include "local/world/WorldServers.h"

#include <algorithm>

#include "engine/json/JsonForm.h"
#include "engine/web/ServedFolder.h"
#include "local/content/ServedSpaces.h"
#include "schema/Definition.h"

namespace zevrin::local {

namespace {

/// Portals and lists show a space's own picture, or else the program's that has its name.
std::string PictureOf(const std::filesystem::path& assets, const engine::Json& space) {
  // Keeps the folder of the module link: "spaces/park/module.json" leads to
  // "spaces/park/space.jpg".
  const std::string catalog = space["module_link"].Text();
  for (const auto& picture : {catalog.substr(0, catalog.rfind('/')) + "/space.jpg",
                              "pictures/" + space["engine_name"].Text() + ".jpg"}) {
    if (std::filesystem::exists(assets / picture)) return picture;
  }
  return "";
}

engine::Json SpacesOf(const std::filesystem::path& assets, const engine::HttpRequest& request) {
  auto spaces = ServedSpaces::List(assets, request.headers.Get("X-App-Lang")).Items();
  for (auto& space : spaces) {
    const auto picture = PictureOf(assets, space);
    if (picture.empty()) continue;
    const auto address = "http://" + request.headers.Get("Host") + '/' + picture;
    space.Set("image_url", address);
    space.Set("portal_image_url", address);
  }
  return spaces;
}

}  // namespace

WorldServers::WorldServers(const Settings& settings)
    : cloud_(settings.ports.cloud),
      replication_(schema::Definition::Instance(),
                   {.address = settings.address,
                    .port = settings.ports.replication,
                    .schemaID = std::string(schema::Definition::schemaId),
                    .network = settings.network,
                    .isTokenValid =
                        [this](std::string_view token) {
                          // cloud_ is declared ahead of replication_, so it is built before it and
                          // destroyed after it, and this check never meets a cloud that is gone.
                          return quellin::AuthToken::IsForLocalDevelopment(token) ||
                                 cloud_.HasSession(token);
                        }}),
      rooms_(replication_, settings.ports.rooms, settings.address),
      voice_(settings.ports.voice, settings.address, settings.network.lossRate),
      assistant_(settings.ports.assistant, settings.address),
      content_(settings.ports.content, settings.address),
      backend_(settings.data, settings.ports.backend, settings.address) {
  content_.Answer("/1/**", ServedSpaces(settings.assets));
  backend_.Answer(
      "GET /api/v1/virtual-space/space-aliases",
      [assets = settings.assets](auto&, auto& request) { return SpacesOf(assets, request); });
  backend_.OfferSpaces([assets = settings.assets] { return ServedSpaces::List(assets); });
  backend_.AnswerRaw("GET /pictures/*",
                     [pictures = engine::ServedFolder(settings.assets / "pictures")](
                         auto&, auto& request) { return pictures(request); });
  backend_.AnswerRaw("GET /spaces/**",
                     [spaces = ServedSpaces(settings.assets)](auto&, engine::HttpRequest request) {
                       // The route's pattern has taken "spaces/" off the path, but files are
                       // looked up from the assets folder: "park/space.jpg" becomes
                       // "spaces/park/space.jpg" again.
                       request.wildcards = {"spaces/" + request.wildcards.back()};
                       return spaces(request);
                     });
  // Ports() is read once, here, when all servers have been built; each request gets that same
  // answer.
  backend_.Answer(std::string("GET ").append(WorldPorts::kPath),
                  [ports = engine::ToJson(Ports())](auto&, auto&) { return ports; });
  cloud_.HostRooms({
      .open =
          [this](const RoomWish& wish) {
            const auto room = replication_.AddRoom(
                {.uniqueID = wish.uniqueId, .maxClients = wish.maxPlayers, .secret = wish.secret});
            return RoomPlace{room.host, room.port, room.roomId};
          },
      .close = [this](const RoomPlace& place) { replication_.RemoveRoom(place.roomId); },
      .countPlayers =
          [this](const RoomPlace& place) {
            const auto rooms = replication_.Rooms();
            const auto room =
                std::ranges::find(rooms, place.roomId, &ReplicationServer::RoomState::id);
            // A room that has ended meanwhile counts as empty.
            return room == rooms.end() ? 0 : static_cast<int>(room->clientCount);
          },
  });
  replication_.Start();
}

// Members go in reverse order of declaration, so cloud_ outlives replication_. The functions that
// use replication_ must therefore be taken from it first.
WorldServers::~WorldServers() {
  cloud_.HostRooms({});
}

WorldPorts WorldServers::Ports() const {
  return {.backend = backend_.Port(),
          .content = content_.Port(),
          .rooms = rooms_.Port(),
          .replication = replication_.Port(),
          .cloud = cloud_.Port(),
          .voice = voice_.Port(),
          .assistant = assistant_.Port()};
}

}  // namespace zevrin::local
