#include "local/world/WorldServers.h"

#include "engine/json/JsonForm.h"
#include "local/content/ServedSpaces.h"
#include "schema/Definition.h"

namespace zevrin::local {

WorldServers::WorldServers(const Settings& settings)
    : replication_(schema::Definition::Instance(),
                   {.address = settings.address,
                    .port = settings.ports.replication,
                    .schemaID = std::string(schema::Definition::schemaId),
                    .network = settings.network}),
      rooms_(replication_, settings.ports.rooms, settings.address),
      voice_(settings.ports.voice, settings.address),
      assistant_(settings.ports.assistant, settings.address),
      content_(settings.ports.content, settings.address),
      backend_(settings.data, settings.ports.backend, settings.address) {
  content_.Answer("/1/**", ServedSpaces(settings.assets));
  backend_.Answer("GET /api/v1/virtual-space/space-aliases",
                  [assets = settings.assets](auto&, auto&) { return ServedSpaces::List(assets); });
  backend_.Answer(std::string("GET ") + WorldPorts::kPath,
                  [ports = engine::ToJson(Ports())](auto&, auto&) { return ports; });
  replication_.Start();
}

WorldPorts WorldServers::Ports() const {
  return {backend_.Port(),     content_.Port(), rooms_.Port(),
          replication_.Port(), voice_.Port(),   assistant_.Port()};
}

}  // namespace zevrin::local
